/*
 * Fetches the order book of one security and hands it to the view. Each request takes its server,
 * market and depth from the quote route, and its answer is matched with the key that was asked for
 * before the levels are cut to what may be shown. Trading phase and price limits don't come with
 * these answers: the base-quote panel pushes them in, and an order ticket pushes its own prices.
 * Such updates pass only if they name the security on show.
 */
#include "ui/quotes/panels/order_book_panel.h"

#include <algorithm>

#include "bridge/answer_record.h"
#include "marketdata/order_book.h"
#include "platform/base/notifications.h"
#include "securities/index_codes.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/shell/core/core_object.h"

std::unique_ptr<View> VyrMmpViewController::loadView() {
  const BookLayout layout{m_ntickflag};
  // `m_ntickflag` is a plain number and may lie outside the known layouts. The book is then drawn
  // plain, and only the four numbers below still let its rows take clicks.
  const bool isKnown = layout >= BookLayout::withFigures && layout <= BookLayout::withComputedCage;
  auto book = std::make_unique<OrderBookView>(isKnown ? layout : BookLayout::plain);
  constexpr int clickablePlainForms[] = {1, 4, 8, 9};
  book->m_rowsTakeClicks = isKnown || std::ranges::count(clickablePlainForms, m_ntickflag) > 0;
  book->vcdelegate = vcdelegate;
  book->ResetMenu(m_pageMode);
  book->InitWithGGInfos(shownSecurityOf(m_life.security()));
  return book;
}

OrderBookView& VyrMmpViewController::book() { return *static_cast<OrderBookView*>(view()); }

void VyrMmpViewController::SetTickFlag(BookLayout layout) {
  m_ntickflag = int(layout);
  if (isViewLoaded()) book().SetTickFlag(layout);
}

void VyrMmpViewController::ResetMenu(int pageMode) {
  m_pageMode = pageMode;
  if (isViewLoaded()) book().ResetMenu(pageMode);
}

void VyrMmpViewController::changeScheme() {
  if (isViewLoaded()) book().changeScheme();
}

void VyrMmpViewController::InitWithGGInfos(const SecurityInfo& security) {
  // The view changes its security before the request goes out, because `OnHQMmpRecive` reads the
  // kind and market from the view.
  if (m_life.take(security) && isViewLoaded()) book().InitWithGGInfos(shownSecurityOf(security));
  m_life.askNow();
}

void VyrMmpViewController::FetchMmpInfo() {
  const SecurityInfo& security = m_life.security();
  const securities::QuoteRoute route =
      VyrCore::sharedInstance().quoteRoute(securities::QuoteRequester::orderBook, security.setcode, security.code);
  // The view learns of level 2 before the answer arrives, so that it has the rows for the deeper
  // book.
  book().setBLevel2(route.level2);
  // The key has the route's market, which needn't be the security's `setcode`, and the answer is
  // matched with that same key.
  const marketdata::SecurityKey asked{route.market, security.code.toStdString()};
  m_life.send(marketdata::OrderBookRequest{.security = asked, .levels = route.levels}, route.target,
              {this, &VyrMmpViewController::OnHQMmpRecive, asked});
}

void VyrMmpViewController::OnHQMmpRecive(const Answer& answer, const marketdata::SecurityKey& asked) {
  auto record = recordAbout<marketdata::OrderBookAnswer>(asked, answer);
  if (!record) return;
  const ShownSecurity& shown = book().security();
  // An index has no orders of its own, so its levels go; the quote is still passed on.
  if (securities::isIndex(shown.kind)) record->levels.clear();
  // Without the entitlement for the whole book, only the best level is kept, however many the
  // server sent.
  if (record->levels.size() > 1 && !securities::showsWholeBook(securities::QuoteRequester::orderBook, shown.market,
                                                               asked.code, VyrCore::sharedInstance().entitlements()))
    record->levels.resize(1);
  // An answer without a quote still shows its levels, with the reference and last price of a
  // default quote.
  const marketdata::Quote quote = record->quote.value_or(marketdata::Quote{});
  book().vcdelegate = vcdelegate;
  book().showMmp(std::move(record->levels), record->decimals, quote.reference(), quote.last);
}

bool VyrMmpViewController::shows(const QString& code, int setcode) const {
  // A cleared book has an empty code and so takes no update at all.
  return isViewLoaded() && !code.isEmpty() && m_life.security().isSame({.code = code, .setcode = setcode});
}

void VyrMmpViewController::UpdateMmpInfo(int phase, double limitUp, double limitDown, const QString& code,
                                         int setcode) {
  UpdateZtj(limitUp, code, setcode);
  UpdateDtj(limitDown, code, setcode);
  UpdateKsszt(phase, code, setcode);
}

void VyrMmpViewController::UpdateKsszt(int phase, const QString& code, int setcode) {
  if (shows(code, setcode)) book().UpdateKsszt(phase);
}

void VyrMmpViewController::UpdateZtj(double limitUp, const QString& code, int setcode) {
  if (shows(code, setcode)) book().UpdateZtj(limitUp);
}

void VyrMmpViewController::UpdateDtj(double limitDown, const QString& code, int setcode) {
  if (shows(code, setcode)) book().UpdateDtj(limitDown);
}

void VyrMmpViewController::UpdateZdxPrice(const QVariantMap& prices) {
  const SecurityInfo security = SecurityInfo::fromMap(prices);
  if (shows(security.code, security.setcode)) book().UpdateZdxPrice(prices);
}

bool VyrMmpViewController::IsSameMmpview(const Notice& quickOrder) {
  // A drawn list posts its quick orders with itself as the sender, so the sender is compared with
  // the view and not with this page.
  return isViewLoaded() && quickOrder.isFrom(view());
}
