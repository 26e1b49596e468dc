/*
 * Turns the money of an account into text, either as one line for a currency or as rows of cells
 * for a sheet. `fundsFormOf` picks a string of words by broker, kind of account and currency, and
 * these words serve both as titles and as the keys by which `figureOf` finds the amounts. Both
 * formats get their figures from `figureText`, so they show dashes in the same cases. A word added
 * to a form needs a matching entry in `figureOf`, or it shows the balance.
 */
#include "ui/trading/bar/funds_summary.h"

#include <QRegularExpression>

#include "settings/broker_codes.h"

namespace {

// The words of a line and the blanks between them. Each word is followed by its figure.
struct FundsForm {
  QString words;
  bool hasBrokerText = false;
};

// The first match decides. The forms for the connect and for credit accounts hold for yuan alone,
// so the dollar line of a credit account falls through to the general forms of its broker.
FundsForm fundsFormOf(const BarKind& kind, int currency, bool hasCreditExtras) {
  using namespace edition;
  const QString& broker = kind.broker;
  if (currency == CurrencyCode::yuan && kind.IsGGTFlag)
    return {broker == VUKA ? QString("  余额  可用  港股通参考市值  资产  港股通浮动盈亏")
                           : "  可用资金  资产总值  港股通可用资金  港股通市值   港股通盈亏"};
  if (currency == CurrencyCode::yuan && kind.m_nhostype == HostType::credit) {
    if (broker == VUKA) return {" 余额  可用 可取  证券市值  总资产  盈亏"};
    if (broker == VUJI) return {" 余额  可用 可取  参考市值  资产  盈亏"};
    return {QString(" 余额  可用  证券市值  总资产  盈亏  融券卖出剩余金额") +
            (hasCreditExtras ? QString("  净资产  总负债  可用保证金") : QString())};
  }
  if (broker == VUGE) return {" 余额  可用  股票市值  资产  盈亏"};
  if (broker == VERU) return {" 余额  可用  参考市值  资产  参考盈亏"};
  if (broker == VUTE || (broker == VOMI && currency == CurrencyCode::hongKongDollar))
    return {" 余额 可用 可取 在途 参考市值  资产  参考盈亏"};
  if (broker == VUJI) return {" 余额  可用 可取 参考市值  资产  盈亏"};
  if (broker == VOLK) return {" 余额  可用  参考市值  资产  盈亏  当日盈亏"};
  if (broker == VUKA) return {" 余额  可用  可取  参考市值  资产  盈亏", true};
  return {" 余额  可用  可取  股票市值  资产  盈亏"};
}

// Matches by part of a word, so the order of the entries counts: 可用保证金 must meet 保证金 before 可用,
// 净资产 must come before 资产, and 当日盈亏 before 盈亏. What matches nothing, such as 余额, gets `ye`.
double figureOf(const QString& word, const CurrencyFunds& funds, const st_zjgfinfoex& credit) {
  // The first that the word holds.
  const std::pair<QStringView, double> figures[] = {
      {u"净资产", credit.xy_jzc},   {u"总负债", credit.xy_zfz}, {u"保证金", credit.xy_kybzj},
      {u"融券", funds.xy_rqmcsyzj}, {u"当日", funds.drfdyk},    {u"盈亏", funds.fdyk},
      {u"市值", funds.zsz},         {u"资产", funds.zzc},       {u"可用", funds.keyong},
      {u"可取", funds.kqzj},        {u"在途", funds.ztzj}};
  for (const auto& [part, figure] : figures)
    if (word.contains(part)) return figure;
  return funds.ye;
}

// Sums of profits and losses leave rounding errors, which must not show as "-0.00".
QString amountText(double amount, int decimals) {
  // With two decimals, -0.004 gives 0.4, which is below 0.5 and becomes "0.00". With three it
  // gives 4 and stays "-0.004".
  return QString::number(std::abs(amount) * std::pow(10, decimals) < 0.5 ? 0 : amount, 'f', decimals);
}

}  // namespace

bool FundsSummary::IsBzHasValue(int currency) const {
  constexpr double kNothing = 0.00001f;
  if (!CurrencyCode::isSingle(currency)) return false;
  const CurrencyFunds& funds = stzjgf[currency];
  // Without the flag it takes a positive amount: a currency whose four sums are zero or negative
  // has no value here.
  return funds.bzflag || std::max({funds.zzc, funds.keyong, funds.ye, funds.zsz}) > kNothing;
}

QList<int> FundsSummary::shownCurrencies(const BarKind& kind) const {
  if (kind.IsGGTFlag) return {CurrencyCode::yuan};
  QList<int> currencies;
  for (const int currency : {CurrencyCode::yuan, CurrencyCode::dollar, CurrencyCode::hongKongDollar})
    if (IsBzHasValue(currency) || (currency == CurrencyCode::yuan && kind.m_nhostype == HostType::credit))
      currencies << currency;
  return currencies.isEmpty() ? QList{CurrencyCode::yuan} : currencies;
}

QString FundsSummary::figureText(const QString& word, int currency, int decimals) const {
  // 净资产 and 总负债 keep their figures when positions are lacking, while 总资产 gets dashes.
  const bool countsHoldings =
      word.contains(u"市值") || word.contains(u"盈亏") || (word.contains(u"资产") && word != u"净资产");
  if (!hasFigures() || (lacksPositions && countsHoldings)) return "--";
  return amountText(figureOf(word, stzjgf[currency], stzjgfex), decimals);
}

QString FundsSummary::FormatZjgf(const BarKind& kind, int currency) const {
  static const QRegularExpression kWord(" +([^ ]+)");
  if (!CurrencyCode::isSingle(currency)) return {};
  const FundsForm form = fundsFormOf(kind, currency, stzjgfex.bgnflag);
  QString line = QStringList{"人民币:", "美   元:", "港   币:"}[currency];
  // `captured()` includes the blanks before the word, so the spacing of the form carries over into
  // the line. The first word needs a leading blank too, or it is skipped.
  for (const QRegularExpressionMatch& match : kWord.globalMatch(form.words)) {
    const QString word = match.captured(1);
    // Dollars have three decimals, except at VUTE and for 可取 at VUJI. `FormatZjgfArr` gives three
    // to every dollar figure.
    const bool isShort = currency != CurrencyCode::dollar || kind.broker == edition::VUTE ||
                         (kind.broker == edition::VUJI && word == "可取");
    line += match.captured() + ":" + figureText(word, currency, isShort ? 2 : 3);
  }
  if (!form.hasBrokerText) return line;
  return line + " " + m_strzjye_info[currency] + (currency == CurrencyCode::hongKongDollar ? QString() : " ");
}

QList<QStringList> FundsSummary::FormatZjgfArr(const BarKind& kind) const {
  QList<QStringList> rows;
  QStringList lastTitles;
  for (const int currency : shownCurrencies(kind)) {
    const FundsForm form = fundsFormOf(kind, currency, stzjgfex.bgnflag);
    QStringList titles{"币种"}, values{GetBzStr(QString::number(currency))};
    for (const QString& word : form.words.split(u' ', Qt::SkipEmptyParts)) {
      titles << word;
      values << figureText(word, currency, currency == CurrencyCode::dollar ? 3 : 2);
    }
    if (form.hasBrokerText) {
      titles << QString();
      values << m_strzjye_info[currency];
    }
    // `lastTitles` starts empty, so the first currency always brings its titles. At VOMI the Hong
    // Kong dollar has other words than the yuan, among them 在途, and so gets a second row of
    // titles.
    if (std::exchange(lastTitles, titles) != titles) rows << titles;
    rows << values;
  }
  return rows;
}
