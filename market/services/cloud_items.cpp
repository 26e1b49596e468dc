// Items of the cloud: stored whole, or changed by a document {"sort", "add", "del"} of list lines or of index entries
// ["title", "name", "id"]. An item's content is {"Data", "FileName", ...}; with storage type 4 its data is packed.
#include <algorithm>
#include <set>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/bytes/packed_payload.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/system/clock.h"
#include "foundation/text/base64.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "market/services/handlers.h"
#include "market/test_controls.h"

namespace market {
namespace {

using Lines = std::vector<std::string>;  // GBK; of an index: its records of 120 bytes
constexpr std::string_view packedStorage = "4";
constexpr std::size_t indexRecord = 120;

JsonHandle parsedJson(std::string_view utf8) { return clibJsonParseText(clibUtf8ToMultiByte(utf8)); }

std::string memberOf(const JsonHandle& object, std::string_view key) {
  if (clibJsonGetType(object) != JT_OBJECT) return {};
  return std::string(clibJsonGetString(clibJsonGetChild(object, key)).view());
}

std::string dataOf(std::string_view content, std::string_view storageType) {
  const std::string data = memberOf(parsedJson(content), "Data");
  return storageType == packedStorage ? ZipBase64ToText(data) : data;
}

// A user has one item of each type and title, whatever id a device knows it by.
std::pair<const std::string, CloudItem>& itemFor(CallContext& context, int type, const std::string& title) {
  auto& items = context.cloud.users[context.session.user].items;
  for (auto& item : items)
    if (item.second.type == type && item.second.title == title) return item;
  return *items.try_emplace(std::to_string(++context.cloud.lastItem), CloudItem{.type = type, .title = title}).first;
}

Lines listLines(std::string_view text) {
  Lines lines;
  for (const std::string_view part : foundation::splitGbk(text, '\n'))
    if (const auto line = foundation::trimRightGbk(part, "\r"); !line.empty()) lines.emplace_back(line);
  return lines;
}

Lines indexRecords(std::string_view bytes) {
  Lines records;
  for (foundation::ByteReader in(bytes); in.left() >= indexRecord;) records.emplace_back(in.bytes(indexRecord));
  return records;
}

Lines entryRecords(std::string_view json) {
  Lines records;
  const JsonHandle entries = clibJsonParseText(json);
  for (const JsonHandle& entry : clibJsonChildren(entries)) {
    const auto field = [&](int index) { return clibJsonGetString(clibJsonGetItem(entry, index)); };
    foundation::ByteWriter out;
    if (out.text(field(1), 50) && out.text(field(0), 50) && out.text(field(2), 20)) records.push_back(out.take());
  }
  return records;
}

// Stored lines stay unless they are removed by name, so that nothing is lost that the device hasn't seen yet.
std::string applyChanges(std::string_view stored, const JsonHandle& changes, bool isIndex, bool takesOrder) {
  const auto part = [&](std::string_view key) { return (isIndex ? entryRecords : listLines)(memberOf(changes, key)); };
  Lines kept = (isIndex ? indexRecords : listLines)(stored);
  for (const std::string& line : part("del")) std::erase(kept, line);
  const Lines sorted = part("sort");

  std::string result;
  std::set<std::string> known;
  for (const Lines& lines : {takesOrder ? sorted : Lines(), kept, sorted, part("add")})
    for (const std::string& line : lines)
      if (known.insert(isIndex ? line.substr(50, 50) : line).second) result += isIndex ? line : line + "\r\n";
  return result;
}

CallRecord::Answer mergedAnswer(const std::string& id, int version, std::string storageType, std::string content) {
  return {.keys = {"DataID", "Version", "StorageType", "Content"},
          .rows = {{id, std::to_string(version), std::move(storageType), std::move(content)}}};
}

// The default list is the one that whole uploads keep, too.
CallRecord::Answer changeDefaultList(CallContext& context, const JsonHandle& changes, bool takesOrder) {
  StoredList& list = context.cloud.users[context.session.user].shelf(Shelf::lists)["zxg"];
  const std::string before =
      list.isPacked == "1" ? ZipBase64ToText(list.payload) : std::string(clibUtf8ToMultiByte(list.payload).view());
  const std::string after = applyChanges(before, changes, false, takesOrder);
  if (after != before) {
    list = {.version = list.version + 1,
            .payload = clibMultiByteToUtf8(after),
            .isPacked = "0",
            .updated = clibFormatDateTime(context.now)};
    tellChange(context, CloudItem::defaultList, "zxg", {});
  }
  return mergedAnswer("zxg", list.version, "1", clibMultiByteToUtf8(after));
}

}  // namespace

void tellChange(CallContext& context, int type, const std::string& title, const std::string& id, bool isDeleted) {
  const JsonHandle change = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  clibJsonSetChild(change, "type", clibJsonNewInt(4));
  const JsonHandle content = clibJsonNewChild(change, "content", JT_OBJECT);
  clibJsonSetChild(content, "DataType", clibJsonNewInt(type));
  clibJsonSetChild(content, "Title", clibJsonNewString(clibUtf8ToMultiByte(title)));
  clibJsonSetChild(content, "GroupName", clibJsonNewString(clibUtf8ToMultiByte(title)));
  clibJsonSetChild(content, "DataID", clibJsonNewString(clibUtf8ToMultiByte(id)));
  clibJsonSetChild(content, "DeleteFlag", clibJsonNewInt(isDeleted));
  context.changes.emplace_back(clibJsonToText(change).view());
}

CallRecord::Answer storeItem(CallContext& context, const CallRecord& request) {
  auto& [id, item] = itemFor(context, wholeNumber(request.value("DataType")).value_or(0), request.value("Title"));
  ++item.version;
  item.explain = request.value("Explain");
  item.content = request.value("Content");
  item.storageType = request.value("StorageType");
  item.updated = clibFormatDateTime(context.now);
  tellChange(context, item.type, item.title, id);
  return {.keys = {"DataID", "Verson"}, .rows = {{id, std::to_string(item.version)}}};
}

CallRecord::Answer queryItems(CallContext& context, const CallRecord& request) {
  const bool isList = request.value("QueryType") == "1";
  const std::string types = "," + request.value("DataType") + ",", known = "," + request.value("Condition");
  CallRecord::Answer answer{
      .keys = {"DataType", "Content", "DataID", "Version", "Title", "Explain", "StorageType", "CloudDate"}};
  for (const auto& [id, item] : context.cloud.users[context.session.user].items) {
    const std::string type = std::to_string(item.type), version = std::to_string(item.version);
    const bool isNews =
        types.find("," + type + ",") != types.npos && known.find("," + id + ":" + version + ",") == known.npos;
    if (item.version > 0 && (isList ? isNews : id == request.value("DataID")))
      answer.rows.push_back(
          {type, item.content, id, version, item.title, item.explain, item.storageType, item.updated});
  }
  return answer;
}

CallRecord::Answer deleteItem(CallContext& context, const CallRecord& request) {
  if (const auto item = context.cloud.users[context.session.user].items.extract(request.value("DataID")))
    tellChange(context, item.mapped().type, item.mapped().title, item.key(), true);
  return {};
}

CallRecord::Answer exchangeChanges(CallContext& context, const CallRecord& request) {
  const int type = wholeNumber(request.value("DataType")).value_or(0);
  const JsonHandle changes = clibJsonParseText(dataOf(request.value("Content"), request.value("StorageType")));
  if (type < CloudItem::defaultList || type > CloudItem::group || clibJsonGetType(changes) != JT_OBJECT)
    return {.code = -1, .text = "无法识别的同步数据"};
  const bool takesOrder = !request.value("Version").empty(), isIndex = type == CloudItem::groupIndex;
  if (type == CloudItem::defaultList) return changeDefaultList(context, changes, takesOrder);

  auto& [id, item] = itemFor(context, type, request.value("Title"));
  const std::string stored = dataOf(item.content, item.storageType);
  const std::string before = isIndex ? clibBase64Decode(stored) : stored;
  const std::string after = applyChanges(before, changes, isIndex, takesOrder);
  if (after != before) {
    const JsonHandle content = parsedJson(request.value("Content"));
    const std::string data = TextToZipBase64(isIndex ? clibBase64Encode(after) : after);
    clibJsonSetChild(content, "Data", clibJsonNewString(TClibStr(std::string_view(data))));
    ++item.version;
    item.explain = request.value("Explain");
    item.content = clibMultiByteToUtf8(clibJsonToText(content));
    item.storageType = packedStorage;
    item.updated = clibFormatDateTime(context.now);
    tellChange(context, type, item.title, id);
  }
  return mergedAnswer(id, item.version, item.storageType, item.content);
}

}  // namespace market
