/*
 * Connects the drawn list of trades with the requests that fill it. The panel life holds the
 * security and calls FetchMmpInfo, which sends a request; the answer passes its quote and then its
 * trades to the view. Decimals and close may also come from an order book's answer or from the
 * base-quote panel.
 */
#include "ui/quotes/panels/trade_list_panel.h"

#include "bridge/answer_record.h"
#include "marketdata/order_book.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/shell/core/core_object.h"

std::unique_ptr<View> VyrTickViewController::loadView() {
  auto list = std::make_unique<TradeListView>();
  list->InitWithGGInfos(shownSecurityOf(m_life.security()));
  return list;
}

TradeListView& VyrTickViewController::list() { return *static_cast<TradeListView*>(view()); }

void VyrTickViewController::ShowDividflag(bool shown) { list().showDivider(shown); }

void VyrTickViewController::changeScheme() {
  if (isViewLoaded()) list().changeScheme();
}

// Taking the security comes first in the condition, so it happens without a view too; a view
// loaded later reads it in loadView.
void VyrTickViewController::InitWithGGInfos(const SecurityInfo& security) {
  if (m_life.take(security) && isViewLoaded()) list().InitWithGGInfos(shownSecurityOf(security));
  m_life.askNow();
}

void VyrTickViewController::FetchMmpInfo() {
  constexpr int latest = 50;
  const SecurityInfo& security = m_life.security();
  const securities::QuoteRoute route =
      VyrCore::sharedInstance().quoteRoute(securities::QuoteRequester::trades, security.setcode, security.code);
  list().setM_bablevel2flag(route.level2 && securities::isMainland(security.setcode));
  // The key goes into the request and along to the callback, so an answer is matched with what was
  // asked, not with the security shown by then.
  const marketdata::SecurityKey asked{route.market, security.code.toStdString()};
  m_life.send(marketdata::TradesRequest{.security = asked, .wanted = latest, .trailer = true}, route.target,
              {this, &VyrTickViewController::OnHQTickRecive, asked});
}

// The answer ends with a quote, so the trades can be shown correctly before the base quote has come.
void VyrTickViewController::OnHQTickRecive(const Answer& answer, const marketdata::SecurityKey& asked) {
  auto record = recordAbout<marketdata::TradesAnswer>(asked, answer);
  if (!record || record->cut) return;  // an answer that ends early lacks the latest trades; the next one comes soon
  // Decimals and close go in before the trades, so that the new trades are written with them at
  // once.
  if (const auto& quote = record->trailer)
    list().UpdateXsflag(quote->decimals,
                        marketdata::Quote{.previousClose = quote->previousClose, .last = quote->last}.reference());
  list().showTick(std::move(record->trades));
}

bool VyrTickViewController::OnHQMmpRecive(const Answer& answer) {
  // A book without levels leaves the list's decimals as they are. Without a quote the close
  // becomes 0, and prices are drawn level.
  if (const auto record = recordOf<marketdata::OrderBookAnswer>(answer))
    list().UpdateXsflag(record->levels.empty() ? list().security().decimals : record->decimals,
                        record->quote ? record->quote->previousClose : 0);
  return answer.errCode == 0;
}

void VyrTickViewController::UpdateXsflag(int decimals, const QString& code, int setcode, double close) {
  // Code and market must both match, because a late update may still be about the security shown
  // before.
  if (isViewLoaded() && m_life.security().isSame({.code = code, .setcode = setcode}))
    list().UpdateXsflag(decimals, float(close));
}
