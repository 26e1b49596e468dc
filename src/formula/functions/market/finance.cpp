// Share capital, balance sheet, market values and dates of a security (`FINANCE`), and constants of the calculation.
// Bare offsets are those of the finance record.
#include <optional>

#include "formula/functions/families.h"
#include "formula/functions/frame/formula_texts.h"
#include "formula/functions/frame/host_data.h"
#include "formula/functions/frame/numbered_items.h"
#include "formula/functions/frame/security_class.h"
#include "foundation/text/numbers.h"

namespace formula {
namespace {

constexpr ItemCaption kFinanceCaptions[] = {{1, "总股本(股)"},
                                            {2, "市场类型"},
                                            {3, "沪深京品种类型"},
                                            {4, "沪深京行业代码"},
                                            {5, "B股"},
                                            {6, "H股"},
                                            {7, "流通股本(股)"},
                                            {8, "股东人数(户)"},
                                            {9, "资产负债率%"},
                                            {10, "总资产"},
                                            {11, "流动资产"},
                                            {12, "固定资产"},
                                            {13, "无形资产"},
                                            {15, "流动负债"},
                                            {16, "少数股东权益"},
                                            {17, "资本公积金"},
                                            {18, "每股公积金"},
                                            {19, "股东权益(净资产)"},
                                            {20, "营业收入"},
                                            {21, "营业成本"},
                                            {22, "应收账款"},
                                            {23, "营业利润"},
                                            {24, "投资收益"},
                                            {25, "经营现金流量"},
                                            {26, "总现金流量"},
                                            {27, "存货"},
                                            {28, "利润总额"},
                                            {29, "税后利润"},
                                            {30, "净利润"},
                                            {31, "未分配利润"},
                                            {32, "每股未分配利润"},
                                            {33, "每股收益(全年折算)"},
                                            {34, "每股净资产"},
                                            {35, "季报调整净资产"},
                                            {36, "股东权益比"},
                                            {37, "第几季报"},
                                            {38, "每股收益(最近一期)"},
                                            {39, "总市值"},
                                            {40, "流通市值"},
                                            {41, "AB股总市值"},
                                            {42, "上市的天数"},
                                            {43, "利润同比%"},
                                            {44, "收入同比%"},
                                            {45, "股息率%"},
                                            {46, "自由流通股本(股)"},
                                            {48, "是否为陆通股标的"},
                                            {49, "今日权息标识"},
                                            {50, "是否属于沪深300"},
                                            {51, "是否含可转债"},
                                            {52, "是否为融资融券标的"},
                                            {53, "每股股息(港股,美股)"},
                                            {54, "扣非净利润"},
                                            {55, "研发费用"},
                                            {56, "员工人数"},
                                            {57, "货币资金"},
                                            {58, "合同负债"},
                                            {59, "其它权益工具"},
                                            {60, "行权比例(权证,期权)"},
                                            {61, "行权价(权证,期权)"},
                                            {62, "杠杆比率(权证,期权)"},
                                            {63, "内在价值(权证,期权)"},
                                            {64, "溢价率(权证,期权)"},
                                            {65, "时间价值(权证,期权)"},
                                            {66, "剩余天数(期货,期权)"},
                                            {67, "合约乘数(期权)"},
                                            {68, "Delta对冲值(权证,期权)"},
                                            {69, "认购认沽类型(股票期权)"},
                                            {80, "最近财报公告离现在的天数"},
                                            {81, "最后涨停板离现在的天数"},
                                            {82, "最后跌停板离现在的天数"},
                                            {83, "最后上榜离现在的天数"},
                                            {84, "最近停牌离现在的天数"},
                                            {85, "最近业绩预告离现在的天数"},
                                            {86, "最近股份解禁离现在的天数"},
                                            {87, "最近定增股上市离现在的天数"},
                                            {88, "[新]最近北上大额增仓日离现在的天数"},
                                            {89, "[新]最近北上大额减仓日离现在的天数"},
                                            {90, "[新]最近回购预案日离现在的天数"},
                                            {91, "[新]最近股权激励预案日离现在的天数"}};

constexpr ItemField kFinanceFields[] = {
    {5, 77},   {6, 81},   {8, 105},  {10, 89},  {11, 93},  {12, 97},  {13, 101}, {15, 109}, {16, 113}, {17, 117},
    {18, 189}, {19, 121}, {20, 125}, {21, 129}, {22, 133}, {23, 137}, {24, 141}, {25, 145}, {26, 149}, {27, 153},
    {28, 157}, {29, 161}, {30, 165}, {32, 181}, {33, 185}, {34, 193}, {35, 173}, {36, 197}, {43, 69},  {44, 73}};
constexpr ItemField kFinanceFlags[] = {{48, 67, FieldType::i8},
                                       {49, 65, FieldType::i8},
                                       {50, 37, FieldType::i8},
                                       {51, 38, FieldType::i8},
                                       {52, 39, FieldType::i8}};
constexpr ItemField kExtendedFinanceFields[] = {{45, 103}, {46, 107}, {54, 368}, {55, 372},
                                                {56, 376}, {57, 340}, {58, 344}, {59, 285}};
// Dates of the extended record. That of 88 and 89 is one field, negative for a decrease.
constexpr ItemField kEventDates[] = {{80, 312}, {81, 316}, {82, 320}, {83, 324}, {84, 328}, {85, 300},
                                     {86, 304}, {87, 308}, {88, 244}, {89, 244}, {90, 248}, {91, 252}};

constexpr std::size_t kFlowCapital = 49, kTotalCapital = 61, kHShares = 81, kNetProfit = 165, kEarnings = 185;

int categoryIn(const CCalcContext& context) { return CalcStockCategory(context.nSetCode, context.szCode); }
bool isBondCategory(int category) { return (category >= 2 && category <= 5) || (category >= 13 && category <= 16); }
bool isBShareCategory(int category) { return category == 7 || category == 18; }
bool isWarrantCategory(int category) { return category == 1 || category == 12; }
bool isDerivativeMarket(int setcode) { return (setcode >= 4 && setcode <= 9) || setcode == 32 || setcode == 67; }
bool isOverseasMarket(int setcode) { return countsHShares(setcode) || setcode == 74; }

int kindOfSecurity(const CCalcContext& context) {
  constexpr int byCategory[] = {1, 8, 6, 6, 6, 6, 7, 5, 1, 3, 9, 1, 8, 6, 6, 6, 6, 7, 5, 4, 9, 2};
  if (context.finance.i8(68)) return 0;
  if (context.nSetCode > 2) return 10;
  const auto category = std::size_t(categoryIn(context));
  return category < std::size(byCategory) ? byCategory[category] : 9;
}

double industryNumber(const CCalcContext& context) {
  const auto profile = fetchRecord<ProfileRecord>(context);
  const std::string_view number = profile.text(profile.i8(173) ? 103 : 49, 9);
  return number.empty() ? kInvalid : double(clibAtol(number));
}

double debtRatio(const FinanceRecord& finance) {
  const double assets = finance.f32(89);
  return assets > 1 ? (assets - finance.f32(121) - finance.f32(113)) * 100 / assets : kInvalid;
}

double quarterOfReport(const FinanceRecord& finance) {
  if (!(finance.f32(kTotalCapital) > 1 && std::abs(finance.f32(kEarnings)) > 0.00001f)) return kInvalid;
  return finance.f32(kNetProfit) / finance.f32(kTotalCapital) / finance.f32(kEarnings) * 4;
}

double latestEarnings(const CCalcContext& context) {
  const FinanceRecord& finance = context.finance;
  if (isOverseasMarket(context.nSetCode)) return finance.f32(kEarnings);
  for (const std::size_t shares : {kTotalCapital, kHShares})
    if (finance.f32(shares) > 1) return finance.f32(kNetProfit) / finance.f32(shares);
  return kInvalid;
}

// 39 of all shares, 40 of the circulating ones, 41 of the A and B shares.
double marketValue(const CCalcContext& context, int item) {
  const FinanceRecord& finance = context.finance;
  if (finance.i8(68)) return fetchRecord<ProfileRecord>(context).f32(item == 40 ? 147 : 143);
  const double price = referencePrice(fetchRecord<QuoteRecord>(context));
  if (item == 40) return price * finance.f32(countsHShares(context.nSetCode) ? kHShares : kFlowCapital);
  if (isBShareCategory(categoryIn(context))) return 0;
  return price * (double(finance.f32(kTotalCapital)) - (item == 41 ? finance.f32(kHShares) : 0));
}

int daysSince(int date) {
  const CalcTime now;
  return DaysBetweenDates(now.GetYear() * 10000 + now.GetMonth() * 100 + now.GetDay(), date);
}

double daysSinceEvent(const CCalcContext& context, const ItemField& field) {
  const std::int64_t stored = fetchRecord<ExtendedQuoteRecord>(context).i32(field.offset);
  const std::int64_t date = field.number == 89 ? -stored : stored;
  return date > 0 ? float(daysSince(truncated(double(date)))) : kInvalid;
}

// Warrants, options and futures have the factors of their contracts in fields of the balance sheet.
std::optional<double> contractFactor(const CCalcContext& context, int item) {
  const FinanceRecord& finance = context.finance;
  const bool isDerivative = isDerivativeMarket(context.nSetCode), isWarrant = isWarrantCategory(categoryIn(context));
  const bool isEither = isDerivative || isWarrant;
  switch (item) {
    case 60: return isWarrant ? finance.f32(101) / 10000 : isDerivative ? finance.f32(101) : 1;
    case 61: return isEither ? finance.f32(173) : 0;
    case 62: return isEither ? finance.f32(181) : 1;
    case 63: return isEither ? finance.f32(185) : 0;
    case 64: return isEither ? finance.f32(189) : 0;
    case 65: return isDerivative ? finance.f32(197) : 0;
    case 66: return isDerivative || finance.i8(40) ? finance.f32(177) : 0;
    case 67: return isDerivative ? finance.f32(169) : 0;
    case 68: return isDerivative ? finance.f32(153) : 0;
    case 69: return (context.nSetCode == 8 || context.nSetCode == 9) && finance.u8(6) == 'P';
    default: return std::nullopt;
  }
}

// Nothing for a number that is no item.
std::optional<double> financeValue(const CCalcContext& context, int item) {
  const FinanceRecord& finance = context.finance;
  if (const ItemField* field = findItem(kFinanceFields, item)) return field->in(finance);
  if (const ItemField* field = findItem(kFinanceFlags, item)) return field->in(finance);
  if (const ItemField* field = findItem(kExtendedFinanceFields, item))
    return field->in(fetchRecord<ExtendedQuoteRecord>(context));
  if (const ItemField* field = findItem(kEventDates, item)) return daysSinceEvent(context, *field);
  switch (item) {
    case 2: return context.nSetCode;
    case 3: return kindOfSecurity(context);
    case 4: return industryNumber(context);
    case 9: return debtRatio(finance);
    case 31: return context.nSetCode >= 0 && context.nSetCode <= 2 ? finance.f32(169) : 0;
    case 37: return quarterOfReport(finance);
    case 38: return latestEarnings(context);
    case 39:
    case 40:
    case 41: return marketValue(context, item);
    case 42: return finance.i32(53) > 0 ? daysSince(finance.i32(53)) + 1 : kInvalid;
    case 53: return isOverseasMarket(context.nSetCode) ? finance.f32(169) : 0;
    default: return contractFactor(context, item);
  }
}

void financeItem(CCalcContext& context, Block& out, Arguments in) {
  if (out.bars() == 0) return;
  const int item = lastWhole(in[0]);
  if (item == 1 || item == 7)
    std::ranges::transform(FetchBarCapital(context), out.line().begin(), [=](const BarCapital& capital) {
      const float shares = item == 1 ? capital.total : capital.flow;
      return shares > 0 ? validOrNothing(shares) : kInvalid;
    });
  else if (const std::optional<double> value = financeValue(context, item))
    writeEverywhere(out, *value);
  else
    context.bAbort = true;
}

// --- constants ---

double inLots(const CCalcContext& context, std::size_t offset) {
  return context.finance.f32(offset) / (isBondCategory(categoryIn(context)) ? 10 : 100);
}

double ownSetcode(const CCalcContext& context) { return context.nSetCode; }
double flowLots(const CCalcContext& context) {
  return countsHShares(context.nSetCode) ? context.finance.f32(kHShares) / 100 : inLots(context, kFlowCapital);
}
double totalLots(const CCalcContext& context) { return inLots(context, kTotalCapital); }
double priceStep(const CCalcContext& context) {
  const float step = context.finance.f32(44);
  return step < kLeastPrice ? kLeastPrice : step;
}
double multiplier(const CCalcContext& context) { return context.finance.number<std::int16_t>(42); }
double adjustmentMode(const CCalcContext& context) { return context.nAdjust; }
double barsInUse(const CCalcContext& context) { return context.nBars; }
double localDays(const CCalcContext& context) {
  return fetchRecord<HostRecord<data::localDays, 4>>(context).number<std::int32_t>(0);
}
double safetyScore(const CCalcContext& context) {
  const float score = fetchRecord<ExtrasRecord>(context).f32(51);
  return score > -0.00001f ? score : kInvalid;
}

constexpr Function financeFunctions[] = {
    {"FINANCE", "", 0, Shape::one, "财务数据", financeItem},
    {"SETCODE", "", 0, Shape::none, "市场类型", everywhere<ownSetcode>},
    {"CAPITAL", "", 0, Shape::none, "当前流通股本(手)", everywhere<flowLots>},
    {"TOTALCAPITAL", "", 0, Shape::none, "当前总股本(手)", everywhere<totalLots>},
    {"MINDIFF", "", 0, Shape::none, "最小变动价位", everywhere<priceStep>},
    {"MULTIPLIER", "", 0, Shape::none, "期货每手乘数", everywhere<multiplier>},
    {"TQFLAG", "", 0, Shape::none, "当前的复权状态", everywhere<adjustmentMode>},
    {"USEDDATANUM", "", 0, Shape::none, "当前使用的数据个数", everywhere<barsInUse>},
    {"LOCALDAYNUM", "", 0, Shape::none, "[新]本地日线数据个数", everywhere<localDays>},
    {"SAFESCORE", "", 0, Shape::none, "安全分", everywhere<safetyScore>},
};

}  // namespace

std::span<const ItemCaption> financeCaptions() { return kFinanceCaptions; }

FunctionFamily finance() { return financeFunctions; }

}  // namespace formula
