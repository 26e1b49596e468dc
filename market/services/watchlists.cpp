// Watch lists and personal files: each is stored whole, under a version that counts its uploads.
#include "foundation/system/clock.h"
#include "foundation/text/gbk.h"
#include "market/services/handlers.h"
#include "market/test_controls.h"

namespace market {
namespace {

constexpr const char* payloadKey(Shelf shelf) { return shelf == Shelf::lists ? "SelfStock" : "Personalized"; }

std::map<std::string, StoredList>& shelfOf(CallContext& context, Shelf shelf) {
  return context.cloud.users[context.session.user].shelf(shelf);
}

}  // namespace

template <Shelf shelf>
CallRecord::Answer listVersions(CallContext& context, const CallRecord&) {
  CallRecord::Answer answer{.keys = {"GroupName", "Version", "UpdateTime", "Remark"}};
  for (const auto& [name, list] : shelfOf(context, shelf))
    answer.rows.push_back({name, std::to_string(list.version), list.updated, list.remark});
  return answer;
}

template <Shelf shelf>
CallRecord::Answer downloadList(CallContext& context, const CallRecord& request) {
  CallRecord::Answer answer{.keys = {"Version", payloadKey(shelf), "DeviceName", "GroupName", "Remark", "IFZip"}};
  const auto& lists = shelfOf(context, shelf);
  if (const auto found = lists.find(request.value("GroupName")); found != lists.end()) {
    const auto& [name, list] = *found;
    answer.rows = {{std::to_string(list.version), list.payload, list.device, name, list.remark, list.isPacked}};
  }
  return answer;
}

template <Shelf shelf>
CallRecord::Answer uploadList(CallContext& context, const CallRecord& request) {
  const std::string name = request.value("GroupName"), fileName = request.value("FID");
  const std::string* file = context.files.find(std::string(clibUtf8ToMultiByte(fileName).view()));
  if (name.empty() || (!fileName.empty() && !file)) return {.code = -1, .text = "缺少分组名称或文件"};
  StoredList& list = shelfOf(context, shelf)[name];
  const bool isStale =
      request.value("Change") == "1" && wholeNumber(request.value("Version")).value_or(0) < list.version;
  if (isStale && context.cloud.refusesConflicts) return {.code = -55, .text = "版本冲突"};

  list = {.version = list.version + 1,
          .payload = file ? clibMultiByteToUtf8(*file) : request.value(payloadKey(shelf)),
          .isPacked = request.value("IFZip"),
          .remark = request.value("Remark"),
          .device = request.value("DeviceName"),
          .updated = clibFormatDateTime(context.now)};
  if (shelf == Shelf::lists) tellChange(context, CloudItem::defaultList, name, {});
  return {.keys = {"Version", "GroupName"}, .rows = {{std::to_string(list.version), name}}};
}

CallRecord::Answer deleteList(CallContext& context, const CallRecord& request) {
  const std::string name = request.value("GroupName");
  if (shelfOf(context, Shelf::lists).erase(name) > 0) tellChange(context, CloudItem::defaultList, name, {}, true);
  return {};
}

template CallRecord::Answer listVersions<Shelf::lists>(CallContext&, const CallRecord&);
template CallRecord::Answer listVersions<Shelf::personal>(CallContext&, const CallRecord&);
template CallRecord::Answer downloadList<Shelf::lists>(CallContext&, const CallRecord&);
template CallRecord::Answer downloadList<Shelf::personal>(CallContext&, const CallRecord&);
template CallRecord::Answer uploadList<Shelf::lists>(CallContext&, const CallRecord&);
template CallRecord::Answer uploadList<Shelf::personal>(CallContext&, const CallRecord&);

}  // namespace market
