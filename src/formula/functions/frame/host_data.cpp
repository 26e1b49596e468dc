#include "formula/functions/frame/host_data.h"

#include <algorithm>

#include "formula/engine/storage/formula_store.h"

namespace formula {

bool hasHostData(const CCalcContext& context) { return bool(context.engine.facts().data); }

DataQuestion questionOf(const CCalcContext& context, int dataType) {
  return {.code = context.szCode,
          .setcode = context.nSetCode,
          .dataType = dataType,
          .count = 1,
          .from = context.range1,
          .to = context.range2,
          .adjustment = context.nAdjust,
          .last = 1};
}

int askHost(const CCalcContext& context, const DataQuestion& question, std::span<std::byte> records,
            std::size_t recordSize) {
  if (!hasHostData(context)) return 0;
  const int room = int(records.size() / recordSize);
  return std::clamp(context.engine.facts().data(question, records), 0, room);
}

int countHostRecords(const CCalcContext& context, int dataType) {
  DataQuestion question = questionOf(context, dataType);
  question.last = -1;
  return countHostRecords(context, question);
}

int countHostRecords(const CCalcContext& context, DataQuestion question) {
  if (!hasHostData(context)) return 0;
  question.count = -1;
  return std::max(context.engine.facts().data(question, {}), 0);
}

int fetchBars(const CCalcContext& context, std::span<tag_BarInfo> bars, Security security) {
  return context.FetchData(context.nPeriod, std::as_writable_bytes(bars), int(bars.size()), security.code,
                           security.setcode);
}

int requestFromHost(const CCalcContext& context, int type, std::span<const std::byte> request,
                    std::span<std::byte> answer) {
  const RequestCallback& callback = context.engine.facts().request;
  return callback ? callback(type, request, answer) : 0;
}

}  // namespace formula
