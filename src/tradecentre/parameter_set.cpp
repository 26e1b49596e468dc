#include "tradecentre/parameter_set.h"

#include <algorithm>

#include "foundation/text/numbers.h"
#include "ix/record.h"

namespace {

constexpr std::size_t kParameterRoom = 4096, kItemHeader = 6;

}  // namespace

std::size_t CTcParameterSet::Item::size() const {
  switch (type) {
    case Type::byte: return kItemHeader + 1;
    case Type::dword:
    case Type::integer: return kItemHeader + 4;
    case Type::text: return kItemHeader + data.view().size() + 1;
    default: return kItemHeader + data.view().size();
  }
}

bool CTcParameterSet::SetItem(Type type, bool secure, bool base64, std::uint16_t id, std::string_view data) {
  Item item{type, secure, base64, id, crypto::WipedText(data)};
  std::size_t used = kItemHeader + item.size();
  for (const Item& each : items_) used += each.id == id ? 0 : each.size();
  overflow_ = overflow_ || used >= kParameterRoom;
  if (overflow_) return false;
  if (const auto old = std::ranges::find(items_, id, &Item::id); old != items_.end())
    *old = std::move(item);
  else
    items_.push_back(std::move(item));
  return true;
}

bool CTcParameterSet::SetByte(std::uint16_t id, std::uint8_t value) {
  return SetItem(Type::byte, false, false, id, std::to_string(value));
}

// Records have only signed numbers.
bool CTcParameterSet::SetDword(std::uint16_t id, std::uint32_t value) {
  return SetItem(Type::dword, false, false, id, std::to_string(std::int32_t(value)));
}

bool CTcParameterSet::SetInt(std::uint16_t id, std::int32_t value) {
  return SetItem(Type::integer, false, false, id, std::to_string(value));
}

bool CTcParameterSet::SetString(std::uint16_t id, std::string_view text, bool secure) {
  return SetItem(Type::text, secure, false, id, text.substr(0, text.find('\0')));
}

bool CTcParameterSet::SetFloat(std::uint16_t id, int decimals, double value) {
  constexpr int kLongest = 31;
  return SetString(id, TClibStr(STRPLH(), "%.*f", std::clamp(decimals, 0, kLongest), value).Left(kLongest));
}

bool CTcParameterSet::SetBytes(std::uint16_t id, std::string_view bytes, bool secure, bool base64) {
  return SetItem(Type::bytes, secure, base64, id, bytes);
}

const CTcParameterSet::Item* CTcParameterSet::find(std::uint16_t id) const {
  const auto found = std::ranges::find(items_, id, &Item::id);
  return found == items_.end() ? nullptr : &*found;
}

std::string_view CTcParameterSet::firstOf(Type type) const {
  const auto found = std::ranges::find(items_, type, &Item::type);
  return found == items_.end() ? std::string_view() : found->data.view();
}

std::optional<std::string_view> CTcParameterSet::GetString(std::uint16_t id) const {
  const Item* item = find(id);
  if (!item) return std::nullopt;
  return item->type <= Type::text ? item->data.view() : std::string_view();
}

std::int32_t CTcParameterSet::GetInt(std::uint16_t id, std::int32_t otherwise) const {
  const std::optional<std::string_view> text = GetString(id);
  return text ? std::int32_t(clibAtol(*text)) : otherwise;
}

void CTcParameterSet::ApplyTo(CIXCommon& record) const {
  for (const Item& item : items_) {
    if (item.type <= Type::text) record.SetItemValue(item.id, item.data, item.secure);
    if (item.type == Type::bytes) record.SetItemBinaryValue(item.id, item.data, item.secure, item.base64);
  }
}

void CTcParameterSet::CopyFrom(const CTcParameterSet* other) {
  if (other == this) return;
  items_.clear();
  overflow_ = other && other->overflow_;
  if (!other) return;
  for (const Item& item : other->items_)
    items_.push_back({item.type, item.secure, item.base64, item.id, crypto::WipedText(item.data.view())});
}
