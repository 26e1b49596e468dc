/*
 * Asks the server for the quote of the shown security, turns the answer into an `EVyrSinHqInfo`
 * and posts it as a notice. Each feed observes that notice, and `OnQuote` passes the quote to its
 * receiver if its own panel is on screen and shows the same security. So a good answer reaches the
 * asking panel by the same path as the others.
 */
#include "ui/charts/records/base_quote_feed.h"

#include "bridge/answer_record.h"
#include "platform/base/notifications.h"
#include "securities/index_codes.h"
#include "ui/shell/core/core_object.h"

BaseQuoteFeed::BaseQuoteFeed(PanelLife& life, Callback<const EVyrSinHqInfo&> receiver)
    : m_life(life), m_receiver(std::move(receiver)) {
  NotificationCenter::shared().observe(this, kBaseQuoteNotice, &BaseQuoteFeed::OnQuote);
}

void BaseQuoteFeed::ask() {
  const SecurityInfo& shown = m_life.security();
  const securities::QuoteRoute route =
      VyrCore::sharedInstance().quoteRoute(securities::QuoteRequester::baseQuote, shown.setcode, shown.code);
  const marketdata::SecurityKey asked{route.market, shown.code.toStdString()};
  m_life.send(marketdata::BaseQuoteRequest{.securities = {asked}}, route.target,
              {this, &BaseQuoteFeed::OnAnswer, asked});
}

void BaseQuoteFeed::OnAnswer(const Answer& answer, const marketdata::SecurityKey& asked) {
  const auto record = recordOf<marketdata::BaseQuoteAnswer>(answer);
  // No rows counts as an answer only if the record wasn't cut; otherwise the first row must be the
  // security that was asked for.
  if (!record || (record->rows.empty() ? record->cut : record->rows.front().security != asked)) return;

  const VyrCore& core = VyrCore::sharedInstance();
  const SecurityInfo& shown = m_life.security();
  const securities::Kind kind = core.kindOf(shown.setcode, shown.code);
  EVyrSinHqInfo quote{
      .setcode = shown.setcode, .gpcode = shown.code, .gpname = shown.name, .zsflag = securities::isIndex(kind)};
  // This goes to the own receiver alone and isn't posted.
  if (record->rows.empty()) return m_receiver(quote);

  takeBaseQuote(quote, record->rows.front(), record->fields, kind);
  // The row carries the market of the route, which may differ from the shown one. It is put back
  // before the industry lookup and the posting, because `OnQuote` compares market and code.
  quote.setcode = shown.setcode;
  if (quote.gpname.isEmpty()) quote.gpname = shown.name;
  if (const Industry* industry = core.industryOf(quote.setcode, quote.gpcode, quote.belonghy)) {
    quote.hyname = industry->name;
    quote.hycode = industry->code;
  }
  postBaseQuote(quote);
}

void BaseQuoteFeed::OnQuote(const Notice& notice) {
  const auto quote = baseQuoteOf(notice);
  SecurityInfo shown = m_life.security();
  if (!quote || !m_life.isOnScreen() || !shown.isSame({quote->gpcode, quote->setcode})) return;
  shown.name = quote->gpname;
  // The panel learns the name before its receiver runs.
  m_life.take(shown);
  m_receiver(*quote);
}
