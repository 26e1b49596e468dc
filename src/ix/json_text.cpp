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
#include "foundation/config/json/json_parser.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "ix/error_report.h"
#include "ix/record.h"

using namespace ix;

namespace {

constexpr char kLoadingJson[] = "CIXCommon::LoadFromJSONMIX";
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

// --- writing ---

std::string nameOf(const CIXCommon& record, std::size_t column) {
  const auto key = (record.GetOptions() & option::keys) ? record.GetFieldKeyAt(column) : std::nullopt;
  return key ? std::string(*key) : std::to_string(record.GetFieldIDAt(column));
}

// Without `infos` only the names.
void appendFields(const CIXCommon& record, const JsonHandle& names, const JsonHandle& infos) {
  for (std::size_t i = 0; i < record.GetFieldNum(); ++i) {
    const std::string name = nameOf(record, i);
    append(names, name.empty() ? std::to_string(record.GetFieldIDAt(i)) : name);
    const FieldInfo* info = record.GetFieldInfoAt(i);
    if (!info || !infos) continue;
    const JsonHandle entry = clibJsonNewChild(infos, "", JT_ARRAY);
    append(entry, info->fieldId);
    append(entry, name);
    append(entry, info->name);
    for (const int number : {int(info->dataType), int(info->displayFlag), int(info->extendedType), int(info->showFlag),
                             int(info->cacheFlag)})
      append(entry, number);
  }
}

void appendRowObjects(CIXCommon& record, std::string_view structId, const JsonHandle& root) {
  for (bool more = record.MoveToLine(1); more; more = record.MoveNext()) {
    const JsonHandle row = clibJsonNewChild(root, "", JT_OBJECT);
    if (!structId.empty()) clibJsonSetChild(row, kProgram, clibJsonNewString(TClibStr(structId)));
    for (std::size_t i = 0; i < record.GetFieldNum(); ++i) {
      const TClibStr value = record.GetItemValueByExtIndex(i).value_or(TClibStr());
      clibJsonSetChild(row, nameOf(record, i), clibJsonNewString(value));
    }
    const JsonHandle names = clibJsonNewChild(row, kFieldKeys, JT_ARRAY);
    const bool withInfos = record.GetOptions() & option::fieldInfos;
    appendFields(record, names, withInfos ? clibJsonNewChild(row, kFieldInfos, JT_ARRAY) : nullptr);
  }
}

void appendHead(const CIXCommon& record, const JsonHandle& root) {
  const std::int32_t code = record.GetReturnNo();
  const TClibStr errorText = record.GetErrmsg().value_or(TClibStr());
  const std::string nextPage = record.GetNextPageID().value_or("");
  const JsonHandle head = clibJsonNewChild(root, "", JT_ARRAY);
  append(head, code);
  append(head, code < 0 && errorText.IsEmpty() ? TClibStr::FromUTF8("未知错误") : errorText);
  append(head, std::int32_t(record.GetDataLineCount()));
  append(head, record.GetCookies().value_or(""));
  append(head, nextPage.starts_with('P') ? nextPage.substr(1) : nextPage);
}

void appendTable(CIXCommon& record, const JsonHandle& root) {
  appendHead(record, root);
  const JsonHandle names = clibJsonNewChild(root, "", JT_ARRAY);
  const JsonHandle infos = clibJsonNewChild(root, "", JT_ARRAY);
  appendFields(record, names, record.GetOptions() & option::fieldInfos ? infos : nullptr);
  for (bool more = record.MoveToLine(1); more; more = record.MoveNext()) {
    const JsonHandle row = clibJsonNewChild(root, "", JT_ARRAY);
    for (std::size_t i = 0; i < record.GetFieldNum(); ++i)
      append(row, record.GetItemValueByExtIndex(i).value_or(TClibStr()));
  }
}

// --- reading ---

bool addFieldInfos(const JsonHandle& infos, const JsonHandle& keys, CIXCommon& record) {
  record.ModifyPkgOpt(option::fieldInfos, 0);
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
    if (!record.AddFieldDynamic(info.fieldId, &info, clibJsonGetString(key).view())) return false;
  }
  return true;
}

bool addFieldKeys(const JsonHandle& keys, CIXCommon& record) {
  for (const JsonHandle& key : clibJsonChildren(keys))
    if (!record.AddField(clibJsonGetString(key, false))) return false;
  return true;
}

// Without a list of fields they are the members of the first object.
bool addFieldsOfObject(const JsonHandle& first, CIXCommon& record) {
  const JsonHandle infos = clibJsonGetChild(first, kFieldInfos), keys = clibJsonGetChild(first, kFieldKeys);
  if (isGiven(infos)) return addFieldInfos(infos, keys, record);
  if (isGiven(keys)) return addFieldKeys(keys, record);
  for (const JsonHandle& member : clibJsonChildren(first))
    if (!describesRow(clibJsonGetKey(member)) && !record.AddField(clibJsonGetKey(member))) return false;
  return true;
}

bool readRowObjects(const JsonHandle& root, CIXCommon& record) {
  if (!addFieldsOfObject(clibJsonGetItem(root, 0), record)) return refuse(kLoadingJson, "添加字段定义失败");
  for (const JsonHandle& row : clibJsonChildren(root)) {
    for (const JsonHandle& member : clibJsonChildren(row)) {
      const TClibStr key = clibJsonGetKey(member);
      if (!describesRow(key) && !record.SetItemValue(key.view(), clibJsonGetString(member, false)))
        return refuse(kLoadingJson, "设置字段失败");
    }
    if (!record.AddEOL()) return refuse(kLoadingJson, "添加行结束符失败");
  }
  return record.SetEOR() || refuse(kLoadingJson, "添加请求结束符失败");
}

bool readTable(const JsonHandle& root, CIXCommon& record) {
  const JsonHandle keys = clibJsonGetItem(root, 1), infos = clibJsonGetItem(root, 2);
  if (!(clibJsonGetCount(infos) > 0 ? addFieldInfos(infos, keys, record) : addFieldKeys(keys, record)))
    return refuse(kLoadingJson, "添加字段定义失败");

  const std::span<const JsonHandle> elements = clibJsonChildren(root);
  for (std::size_t i = 3; i < elements.size(); ++i) {
    for (const JsonHandle& value : clibJsonChildren(elements[i]))
      if (!record.AddItemValue(clibJsonGetString(value, false))) return refuse(kLoadingJson, "添加字段失败");
    if (!record.AddEOL()) return refuse(kLoadingJson, "添加行结束符失败");
  }

  const JsonHandle head = clibJsonGetItem(root, 0), nextPage = clibJsonGetItem(head, 4);
  const TClibStr nextPageId = clibJsonGetString(nextPage);
  const bool finished =
      record.SetReturn3(std::int32_t(numberOf(head, 0)), clibJsonGetString(clibJsonGetItem(head, 1)),
                        std::int32_t(numberOf(head, 2)), clibJsonGetString(clibJsonGetItem(head, 3)),
                        isGiven(nextPage) ? std::optional<std::string_view>(nextPageId) : std::nullopt);
  return finished || refuse(kLoadingJson, "设置范围信息失败");
}

}  // namespace

bool CIXCommon::SaveToJSONMIX(bool rowObjects, std::string_view structId, std::string& text) const {
  if (!isReading()) return refuse("CIXCommon::SaveToJSONMIX", "当前数据集禁止读取");
  const CJson json(JT_ARRAY);
  CIXCommon record = *this;  // this one stays on its row
  if (rowObjects) {
    appendRowObjects(record, structId, json.root);
  } else {
    appendTable(record, json.root);
  }
  text = *json.Write(JsonLayout::compact);
  return true;
}

bool CIXCommon::LoadFromJSONMIX(bool rowObjects, std::string_view structId, std::string_view text) {
  const JsonHandle root = clibJsonParseText(text);
  if (!root) {
    Reset();
    return refuse(kLoadingJson, "读取源缓冲区失败");
  }
  const JsonHandle program = rowObjects ? clibJsonGetChild(clibJsonGetItem(root, 0), kProgram) : nullptr;
  const TClibStr name = clibJsonGetType(program) == JT_STRING ? clibJsonGetString(program) : TClibStr(structId);

  const std::uint32_t package = option::tagged | option::keys | option::freeFields;
  if (!CreateStructAs(name, {}, 0, access::write | access::growing,
                      option::version2 | (rowObjects ? option::request : option::answer) | package))
    return refuse(kLoadingJson, "创建结构失败");
  if (!(rowObjects ? readRowObjects(root, *this) : readTable(root, *this))) return false;
  startReading();
  return true;
}
