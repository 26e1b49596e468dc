// The JSON form of a record, in GBK. Row objects, for requests and pages:
//
//   [{"@PRONAME": "name", "khh": "1", "lx": "2", "@FIELDSEQ": ["khh", "lx"], "@FIELDINFO": [[..], ..]}, ..]
//
// A table, for answers:
//
//   [[code, "error text", rows, "cookies", "next page"], ["khh", "lx"], [[..], ..], ["1", "2"], ..]
//
// A field's definition is [id, key, name, type, display, extended type, show, cache]; there are none unless the
// record carries them.
#include <array>

#include "foundation/config/json_parser.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "ix/error_report.h"
#include "ix/record.h"

using namespace ix;

namespace {

constexpr char kLoading[] = "CIXCommon::LoadFromJSONMIX";
constexpr char kProgram[] = "@PRONAME";
constexpr char kFieldKeys[] = "@FIELDSEQ";
constexpr char kFieldInfos[] = "@FIELDINFO";

void append(const JsonHandle& container, std::string_view text) {
  clibJsonAddChild(container, clibJsonNewString(TClibStr(text)));
}

void append(const JsonHandle& container, std::int32_t number) { clibJsonAddChild(container, clibJsonNewInt(number)); }

std::int64_t numberOf(const JsonHandle& array, int index, std::int64_t otherwise = 0) {
  const JsonHandle value = clibJsonGetItem(array, index);
  return clibJsonGetType(value) == JT_NULL ? otherwise : clibAtol(clibJsonGetString(value));
}

bool describesRow(std::string_view name) {
  return equalsIgnoringCase(name, kProgram) || equalsIgnoringCase(name, kFieldKeys) ||
         equalsIgnoringCase(name, kFieldInfos);
}

bool isGiven(const JsonHandle& value) { return clibJsonGetType(value) != JT_NULL; }

}  // namespace

// --- writing ---

std::string CIXCommon::jsonNameOf(const Column& column) const {
  return (options_ & option::keys) && column.key ? *column.key : std::to_string(column.fieldId);
}

void CIXCommon::appendJsonFields(const JsonHandle& keys, const JsonHandle& infos) const {
  for (const Column& column : columns_) {
    const std::string name = jsonNameOf(column);
    append(keys, name.empty() ? std::to_string(column.fieldId) : name);
    if (!column.info || !infos) continue;
    const FieldInfo& info = *column.info;
    const JsonHandle entry = clibJsonNewChild(infos, "", JT_ARRAY);
    append(entry, column.fieldId);
    append(entry, name);
    append(entry, info.name);
    for (const int number : {int(info.dataType), int(info.displayFlag), int(info.extendedType), int(info.showFlag),
                             int(info.cacheFlag)})
      append(entry, number);
  }
}

bool CIXCommon::SaveToJSONMIX(bool rowObjects, std::string_view structId, std::string& text) const {
  if (!isReading()) return refuse("CIXCommon::SaveToJSONMIX", "当前数据集禁止读取");
  const bool withInfos = options_ & option::fieldInfos;
  const CJson json(JT_ARRAY);
  if (!rowObjects) {
    const JsonHandle head = clibJsonNewChild(json.root, "", JT_ARRAY);
    const std::int32_t code = GetReturnNo();
    const TClibStr errorText = GetErrmsg().value_or(TClibStr());
    std::string nextPage = GetNextPageID().value_or("");
    append(head, code);
    append(head, code < 0 && errorText.IsEmpty() ? TClibStr::FromUTF8("未知错误") : errorText);
    append(head, std::int32_t(GetDataLineCount()));
    append(head, GetCookies().value_or(""));
    append(head, nextPage.starts_with('P') ? nextPage.substr(1) : nextPage);
    const JsonHandle keys = clibJsonNewChild(json.root, "", JT_ARRAY);
    const JsonHandle infos = clibJsonNewChild(json.root, "", JT_ARRAY);
    appendJsonFields(keys, withInfos ? infos : nullptr);
  }

  CIXCommon rows = *this;
  for (bool more = rows.MoveToLine(1); more; more = rows.MoveNext()) {
    const JsonHandle row = clibJsonNewChild(json.root, "", rowObjects ? JT_OBJECT : JT_ARRAY);
    if (rowObjects && !structId.empty()) clibJsonSetChild(row, kProgram, clibJsonNewString(TClibStr(structId)));
    for (std::size_t i = 0; i < columns_.size(); ++i) {
      const JsonHandle value = clibJsonNewString(rows.GetItemValueByExtIndex(i).value_or(TClibStr()));
      if (rowObjects) {
        clibJsonSetChild(row, jsonNameOf(columns_[i]), value);
      } else {
        clibJsonAddChild(row, value);
      }
    }
    if (!rowObjects) continue;
    const JsonHandle keys = clibJsonNewChild(row, kFieldKeys, JT_ARRAY);
    appendJsonFields(keys, withInfos ? clibJsonNewChild(row, kFieldInfos, JT_ARRAY) : nullptr);
  }
  text = *json.Write(JsonLayout::compact);
  return true;
}

// --- reading ---

bool CIXCommon::LoadFromJSONMIX(bool rowObjects, std::string_view structId, std::string_view text) {
  const JsonHandle root = clibJsonParseText(text);
  if (!root) return refuse(kLoading, "读取源缓冲区失败");
  const JsonHandle program = rowObjects ? clibJsonGetChild(clibJsonGetItem(root, 0), kProgram) : nullptr;
  const TClibStr name = clibJsonGetType(program) == JT_STRING ? clibJsonGetString(program) : TClibStr(structId);

  const std::uint32_t package = option::tagged | option::keys | option::freeFields;
  if (!CreateStructAs(name, {}, 0, access::write | access::growing,
                      option::version2 | (rowObjects ? option::request : option::answer) | package))
    return refuse(kLoading, "创建结构失败");
  if (!(rowObjects ? readJsonObjects(root) : readJsonTable(root))) return false;
  startReading();
  return true;
}

bool CIXCommon::readJsonObjects(const JsonHandle& root) {
  const JsonHandle first = clibJsonGetItem(root, 0);
  const JsonHandle infos = clibJsonGetChild(first, kFieldInfos), keys = clibJsonGetChild(first, kFieldKeys);
  bool declared = true;
  if (isGiven(infos)) {
    declared = AddFieldInfosFromJson(infos, keys);
  } else if (isGiven(keys)) {
    declared = AddFieldKeysFromJson(keys);
  } else {
    for (const JsonHandle& member : clibJsonChildren(first))
      declared = declared && (describesRow(clibJsonGetKey(member)) || AddField(clibJsonGetKey(member)));
  }
  if (!declared) return refuse(kLoading, "添加字段定义失败");

  for (const JsonHandle& row : clibJsonChildren(root)) {
    for (const JsonHandle& member : clibJsonChildren(row)) {
      const TClibStr key = clibJsonGetKey(member);
      if (!describesRow(key) && !SetItemValue(key.view(), clibJsonGetString(member, false)))
        return refuse(kLoading, "设置字段失败");
    }
    if (!AddEOL()) return refuse(kLoading, "添加行结束符失败");
  }
  return SetEOR() || refuse(kLoading, "添加请求结束符失败");
}

bool CIXCommon::readJsonTable(const JsonHandle& root) {
  const JsonHandle keys = clibJsonGetItem(root, 1), infos = clibJsonGetItem(root, 2);
  if (!(clibJsonGetCount(infos) > 0 ? AddFieldInfosFromJson(infos, keys) : AddFieldKeysFromJson(keys)))
    return refuse(kLoading, "添加字段定义失败");

  const std::span<const JsonHandle> elements = clibJsonChildren(root);
  for (std::size_t i = 3; i < elements.size(); ++i) {
    for (const JsonHandle& value : clibJsonChildren(elements[i]))
      if (!AddItemValue(clibJsonGetString(value, false))) return refuse(kLoading, "添加字段失败");
    if (!AddEOL()) return refuse(kLoading, "添加行结束符失败");
  }

  const JsonHandle head = clibJsonGetItem(root, 0), nextPage = clibJsonGetItem(head, 4);
  const TClibStr nextPageId = clibJsonGetString(nextPage);
  const bool finished =
      SetReturn3(std::int32_t(numberOf(head, 0)), clibJsonGetString(clibJsonGetItem(head, 1)),
                 std::int32_t(numberOf(head, 2)), clibJsonGetString(clibJsonGetItem(head, 3)),
                 isGiven(nextPage) ? std::optional<std::string_view>(nextPageId) : std::nullopt);
  return finished || refuse(kLoading, "设置范围信息失败");
}

bool CIXCommon::AddFieldInfosFromJson(const JsonHandle& infos, const JsonHandle& keys) {
  ModifyPkgOpt(option::fieldInfos, 0);
  for (int i = 0; i < clibJsonGetCount(infos); ++i) {
    const JsonHandle entry = clibJsonGetItem(infos, i);
    JsonHandle key = clibJsonGetItem(entry, 1);
    if (!isGiven(key)) key = clibJsonGetItem(keys, i);
    const FieldInfo info{.fieldId = std::uint16_t(numberOf(entry, 0, i + 1)),
                         .dataType = std::uint8_t(numberOf(entry, 3)),
                         .displayFlag = std::uint8_t(numberOf(entry, 4)),
                         .extendedType = std::uint8_t(numberOf(entry, 5)),  // its low byte, as peers have it
                         .name = clibJsonGetString(clibJsonGetItem(entry, 2)),
                         .showFlag = std::uint8_t(numberOf(entry, 6)),
                         .cacheFlag = std::uint8_t(numberOf(entry, 7))};
    if (!AddFieldDynamic(info.fieldId, &info, clibJsonGetString(key).view()))
      return refuse("CIXCommon::AddFieldInfosFromJson", "添加字段失败");
  }
  return true;
}

bool CIXCommon::AddFieldKeysFromJson(const JsonHandle& keys) {
  for (const JsonHandle& key : clibJsonChildren(keys))
    if (!AddField(clibJsonGetString(key, false))) return refuse("CIXCommon::AddFieldKeysFromJson", "添加字段失败");
  return true;
}
