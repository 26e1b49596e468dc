/*
 * Flattens a base quote into a map of texts for the title bar and the charts. Marks and suspension
 * are decided by hasMark and suspensionOf, and the lambdas turn each yes-or-no answer into "1" or
 * "0". Nothing is kept between calls, so the map follows from the arguments alone.
 */
#include "ui/quotes/panels/title_message.h"

#include <algorithm>

#include "securities/market_numbers.h"
#include "ui/quotes/quotepanel/listing_texts.h"
#include "ui/widgets/number_texts.h"

namespace {

// Without its market, and never empty.
QString titleName(const QString& name) {
  // Both prefixes are three characters long, so one mid(3) serves either: "港股-ABC" becomes "ABC".
  // A bare prefix comes out empty and is replaced by a space.
  const QString shortName = name.contains("港股-") || name.contains("美股-") ? name.mid(3) : name;
  return shortName.isEmpty() ? QString(" ") : shortName;
}

}  // namespace

QVariantMap titleMessage(const EVyrSinHqInfo& quote, securities::Kind kind, const QString& broker, bool onStockPage) {
  using enum securities::Kind;
  const auto number = [](auto value) { return QString::number(value); };
  const auto mark = [&](StatusMark which) { return number(hasMark(which, quote, kind)); };
  // Off the mainland these read "0" even if the quote has the flag.
  const auto mainlandFlag = [&](QuoteFlag flag) {
    return number(securities::isMainland(quote.setcode) && quote.has(flag));
  };
  // The count is itself the flag, so a kind may stand only once in a list; twice would give "2".
  const auto isOneOf = [&](std::initializer_list<securities::Kind> kinds) {
    return number(std::ranges::count(kinds, kind));
  };
  // TPFLAG is a Suspension value as a number, so changing that enum's values changes the message.
  return {{"MSGTYPE", "GGHQ_TITLE"},
          {"ZQSETCODE", number(quote.setcode)},
          {"ZQCODE", quote.gpcode},
          {"ZQNAME", titleName(quote.gpname)},
          {"CLOSE", priceText(quote.closeP, quote.xsflag)},
          {"NOW", priceText(quote.nowP, quote.xsflag)},
          {"XSFLAG", number(quote.xsflag)},
          {"HYNAME", quote.hyname},
          {"HYCODE", quote.hycode},
          {"BELONGHY", number(quote.belonghy)},
          {"SPECTYPE", number(quote.dspectype)},
          {"TPFLAG", number(int(suspensionOf(quote, kind)))},
          {"KSSZT", number(quote.ksszt)},
          {"ksszt", number(quote.ksszt)},
          {"HGT", mark(StatusMark::connect)},
          {"RZRQ", mark(StatusMark::margin)},
          {"KCB", mark(StatusMark::star)},
          {"CYB", mark(StatusMark::chiNext)},
          {"CYBZCZ", mark(StatusMark::registered)},
          {"QSJC", broker},
          {"HGTZZZQ", mainlandFlag(QuoteFlag::connectSecurity)},
          {"HGJGTZZZQ", mainlandFlag(QuoteFlag::connectInstitutionalSecurity)},
          {"CXG", mainlandFlag(QuoteFlag::recentlyListed)},
          {"FKBCXG", mainlandFlag(QuoteFlag::newlyListed)},
          {"GG", isOneOf({HKGG, HKZS, HKQZ})},
          {"MG", isOneOf({MGGG, SIMPLEMG})},
          {"QH", isOneOf({QHZS, MAINQH, SIMPLEQH, OTHERQH})},
          {"ZQVIEWFLAG", "1"},
          {"SHOWFLAG", number(onStockPage)}};
}
