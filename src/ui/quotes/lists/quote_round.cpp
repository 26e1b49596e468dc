#include "ui/quotes/lists/quote_round.h"

#include <map>

#include "bridge/answer_record.h"
#include "bridge/session_bridge.h"
#include "marketdata/wire_text.h"
#include "securities/market_numbers.h"
#include "ui/services/app_services.h"

namespace {

template <class Record>
QuoteRound::Request roundRequestOf(const Record& record, int target) {
  return {Record::function, target, QByteArray::fromStdString(marketdata::write(record).value_or(""))};
}

}  // namespace

std::vector<QuoteRound::Request> QuoteRound::requestsFor(const QList<StockKey>& stocks, marketdata::QuoteFields fields,
                                                         int atOnce) {
  std::map<int, std::vector<marketdata::BaseQuoteRequest>> byTarget;
  for (const StockKey& stock : stocks) {
    marketdata::SecurityKey security{stock.setcode, stock.code.toStdString()};
    if (!marketdata::toGbk(security.code)) continue;  // it would make the whole request fail
    auto& records = byTarget[securities::quoteTarget(stock.setcode)];
    if (records.empty() || std::ssize(records.back().securities) >= atOnce) records.push_back({.fields = fields});
    records.back().securities.push_back(std::move(security));
  }
  std::vector<Request> requests;
  for (const auto& [target, records] : byTarget)
    for (const auto& record : records) requests.push_back(roundRequestOf(record, target));
  return requests;
}

QuoteRound::Request QuoteRound::requestFor(const marketdata::QuoteListRequest& page, int target) {
  return roundRequestOf(page, target);
}

void QuoteRound::start(const std::vector<Request>& requests, Quotes quotes, Callback<bool> ended) {
  cancel();
  m_ended = std::move(ended);
  m_isWhole = true;
  SessionMgrBridge* bridge = appServices().GetSessionMgr();
  for (const Request& request : requests) {
    const SessionCallParam reply(this, &QuoteRound::OnAnswer, m_round, m_waiting, quotes);
    ++m_waiting;
    if (!bridge || request.record.isEmpty() ||
        !bridge->CallRedirectJob(quint64(request.function), quint64(request.target), 0, request.record,
                                 SessionType::quotes, reply))
      return end();
  }
  if (m_waiting == 0) return end();
  m_deadline = every(m_patience, this, &QuoteRound::end);
}

void QuoteRound::cancel() {
  ++m_round;
  m_waiting = 0;
  m_ended = {};
  m_deadline.reset();
}

void QuoteRound::OnAnswer(const Answer& answer, int round, int place, const Quotes& quotes) {
  const auto read = recordOf<marketdata::BaseQuoteAnswer>(answer);
  if (read) quotes(*read, round == m_round ? place : kLate);
  if (round != m_round) return;
  if (!read || read->cut) m_isWhole = false;
  if (--m_waiting == 0) end();
}

void QuoteRound::end() {
  const Callback<bool> ended = m_ended;
  const bool isWhole = m_isWhole && m_waiting == 0;
  cancel();
  ended(isWhole);
}
