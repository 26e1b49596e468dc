#include "foundation/config/json/json_value.h"

#include <cmath>

#include "foundation/config/json/json_writer.h"
#include "foundation/text/ascii.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"

namespace {

constexpr size_t kChildrenWithoutIndex = 16;

JsonHandle newValue(JsonType type, TClibStr text = {}) {
  auto value = std::make_shared<clibJsonValue>();
  value->type = type;
  value->text = std::move(text);
  return value;
}

bool isContainer(JsonType type) { return type == JT_OBJECT || type == JT_ARRAY; }

// --- children and their keys ---

void indexKey(clibJsonValue& container, size_t position) {
  container.keys->try_emplace(container.children[position]->key, position);
}

void indexKeys(clibJsonValue& container) {
  container.keys.reset();
  if (container.type != JT_OBJECT || container.children.size() <= kChildrenWithoutIndex) return;
  container.keys = std::make_unique<clibJsonValue::KeyIndex>();
  for (size_t i = 0; i < container.children.size(); ++i) indexKey(container, i);
}

size_t positionOf(const clibJsonValue& container, std::string_view key) {
  if (container.keys) {
    const auto found = container.keys->find(key);
    return found == container.keys->end() ? container.children.size() : found->second;
  }
  size_t i = 0;
  while (i < container.children.size() && container.children[i]->key.view() != key) ++i;
  return i;
}

void setMember(clibJsonValue& object, const JsonHandle& member) {
  const size_t position = positionOf(object, member->key);
  if (position < object.children.size()) {
    if (object.keys) object.keys->erase(member->key);  // its key lives in the old member
    object.children[position] = member;
  } else {
    object.children.push_back(member);
  }
  if (object.keys)
    indexKey(object, position);
  else if (object.children.size() > kChildrenWithoutIndex)
    indexKeys(object);
}

bool setElement(clibJsonValue& array, int index, const JsonHandle& element) {
  if (index < 0) return false;
  while (array.children.size() < size_t(index)) array.children.push_back(newValue(JT_NULL));
  if (array.children.size() == size_t(index))
    array.children.push_back(element);
  else
    array.children[size_t(index)] = element;
  return true;
}

// --- copies and places ---

std::vector<JsonHandle> copiesOf(const std::vector<JsonHandle>& children) {
  std::vector<JsonHandle> copies;
  copies.reserve(children.size());
  for (const JsonHandle& child : children) {
    copies.push_back(clibJsonClone(child));
    copies.back()->key = child->key;
  }
  return copies;
}

// Puts a value that was asked for into its parent, and the parent into its own when that was missing too.
bool takePlace(JsonHandle value) {
  while (value->place) {
    const std::unique_ptr<clibJsonValue::Place> place = std::move(value->place);
    const JsonHandle parent = place->parent;
    if (parent->type == JT_OBJECT)
      setMember(*parent, value);
    else if (parent->type != JT_ARRAY || !setElement(*parent, place->index, value))
      return false;
    value = parent;
  }
  return true;
}

JsonHandle missing(const JsonHandle& parent, std::string_view key, int index) {
  const JsonHandle value = newValue(JT_NULL);
  value->key = TClibStr(key);
  value->place.reset(new clibJsonValue::Place{parent, index});
  return value;
}

TClibStr textForReading(const JsonHandle& value) { return clibJsonGetString(value, false); }

}  // namespace

JsonHandle clibJsonNewString(TClibStr text) { return newValue(JT_STRING, std::move(text)); }
JsonHandle clibJsonNewBool(bool value) { return newValue(JT_BOOL, value ? "true" : "false"); }
JsonHandle clibJsonNewInt(int value) { return newValue(JT_NUMBER, clibIntToString(value)); }
JsonHandle clibJsonNewUInt64(uint64_t value) { return newValue(JT_NUMBER, clibUInt64ToString(value)); }

JsonHandle clibJsonNewDouble(int decimals, double value) {
  if (!std::isfinite(value)) return newValue(JT_NULL);
  return newValue(JT_NUMBER, TClibStr(STRPLH(), "%.*f", decimals, value));
}

JsonHandle clibJsonNewChild(const JsonHandle& parent, std::string_view key, JsonType type) {
  const JsonHandle child = newValue(type);
  child->key = TClibStr(key);
  return !parent || clibJsonAddChild(parent, child) ? child : nullptr;
}

JsonType clibJsonGetType(const JsonHandle& value) { return value ? value->type : JT_NULL; }
int clibJsonGetCount(const JsonHandle& value) { return int(clibJsonChildren(value).size()); }

std::span<const JsonHandle> clibJsonChildren(const JsonHandle& value) {
  return value ? std::span<const JsonHandle>(value->children) : std::span<const JsonHandle>();
}

TClibStr clibJsonGetKey(const JsonHandle& value) { return value ? value->key : TClibStr(); }

TClibStr clibJsonGetString(const JsonHandle& value, bool emptyForNull) {
  if (!value) return {};
  if (isContainer(value->type)) return clibJsonToText(value);
  if (value->type == JT_NULL) return emptyForNull ? "" : "<null>";
  return value->text;
}

bool clibJsonGetBool(const JsonHandle& value) {
  const TClibStr text = textForReading(value);
  const bool isNumber = !text.IsEmpty() && ascii::isDigit(text[0]);
  return isNumber ? clibAtol(text) != 0 : equalsIgnoringCase(text, "true");
}

int clibJsonGetInt(const JsonHandle& value) { return int(clibAtol(textForReading(value))); }
double clibJsonGetDouble(const JsonHandle& value) { return clibAtof(textForReading(value)); }

JsonHandle clibJsonGetChild(const JsonHandle& value, std::string_view key, bool create) {
  if (!value) return nullptr;
  if (value->type == JT_NULL) value->type = JT_OBJECT;
  if (!isContainer(value->type)) return nullptr;
  const size_t position = positionOf(*value, key);
  if (position < value->children.size()) return value->children[position];
  return create ? missing(value, key, int(position)) : nullptr;
}

std::string clibJsonGetText(const JsonHandle& value, std::string_view key) {
  return std::string(clibJsonGetString(clibJsonGetChild(value, key)).view());
}

JsonHandle clibJsonGetItem(const JsonHandle& value, int index, bool create) {
  if (!value) return nullptr;
  if (value->type == JT_NULL) value->type = JT_ARRAY;
  if (index >= 0 && size_t(index) < value->children.size()) return value->children[size_t(index)];
  return create && value->type == JT_ARRAY ? missing(value, {}, index) : nullptr;
}

bool clibJsonAddChild(const JsonHandle& container, const JsonHandle& child) {
  if (!container || !child || !isContainer(container->type)) return false;
  if (container->type == JT_OBJECT)
    setMember(*container, child);
  else
    container->children.push_back(child);
  return true;
}

bool clibJsonSetChild(const JsonHandle& object, std::string_view key, const JsonHandle& source) {
  return clibJsonAssign(clibJsonGetChild(object, key, true), source);
}

bool clibJsonAssign(const JsonHandle& target, const JsonHandle& source) {
  if (!target || (target->place && !isContainer(target->place->parent->type))) return false;
  if (target == source) return true;
  const JsonHandle copy = source ? clibJsonClone(source) : newValue(JT_NULL);
  target->type = copy->type;
  target->text = std::move(copy->text);
  target->children.swap(copy->children);
  target->keys.swap(copy->keys);
  return takePlace(target);
}

JsonHandle clibJsonClone(const JsonHandle& value) {
  if (!value) return nullptr;
  const JsonHandle copy = newValue(value->type, value->text);
  copy->children = copiesOf(value->children);
  indexKeys(*copy);
  return copy;
}

JsonHandle clibJsonConvertType(const JsonHandle& value, JsonType wanted) {
  if (!value || wanted == JT_ANY || wanted == value->type) return value;
  if (value->type == JT_NULL) return newValue(JT_NULL);
  if (!isContainer(value->type) || !isContainer(wanted)) return nullptr;
  const JsonHandle converted = newValue(wanted);
  converted->children = value->children;
  indexKeys(*converted);
  return converted;
}
