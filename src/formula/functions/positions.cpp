// The position and the account of a trading strategy, the same at every bar; 0 when the chart keeps none.
//
// The chart first names the security that is traded (f32 fee rate, f32 margin rate, i16 setcode, the code from 10 on;
// no code: the calculation's own), and then its position, whose fields stand in the table below.
#include <algorithm>

#include "formula/functions/families.h"
#include "formula/functions/frame/formula_texts.h"
#include "formula/functions/frame/host_data.h"

namespace formula {
namespace {

using TradedSecurityRecord = HostRecord<data::tradedSecurity, 64>;
using PositionRecord = HostRecord<data::position, 100>;

template <typename Record>
Record fetchForStrategy(const CCalcContext& context, Security security = {}) {
  DataQuestion question = questionOf(context, Record::type);
  if (!security.code.empty()) {
    question.code = security.code;
    question.setcode = security.setcode;
  }
  question.last = context.nRunTag;
  Record record;
  std::ranges::fill(record.bytes(), std::byte(0));  // where no strategy trades, nothing is held
  askHost(context, question, record.bytes(), sizeof record);
  return record;
}

template <std::size_t offset>
double contractRate(const CCalcContext& context) {
  return fetchForStrategy<TradedSecurityRecord>(context).f32(offset);
}

template <auto read, std::size_t offset>
void positionField(CCalcContext& context, Block& out, Arguments) {
  const auto traded = fetchForStrategy<TradedSecurityRecord>(context);
  const auto position = fetchForStrategy<PositionRecord>(context, {traded.text(10, 54), traded.i16(8)});
  writeEverywhere(out, double((position.*read)(offset)));
}

constexpr auto kShares = &PositionRecord::i32;
constexpr auto kUnitPrice = &PositionRecord::f32;
constexpr auto kMoney = &PositionRecord::f64;

constexpr Function positionFunctions[] = {
    {"BUYPOSITION", "", 0, Shape::none, "买持仓", positionField<kShares, 0>},
    {"BUYAVGPRICE", "", 0, Shape::none, "买均价", positionField<kUnitPrice, 4>},
    {"BUYPROFITLOSS", "", 0, Shape::none, "买持仓盈利", positionField<kMoney, 8>},
    {"SELLPOSITION", "", 0, Shape::none, "卖持仓", positionField<kShares, 16>},
    {"SELLAVGPRICE", "", 0, Shape::none, "卖均价", positionField<kUnitPrice, 20>},
    {"SELLPROFITLOSS", "", 0, Shape::none, "卖持仓盈利", positionField<kMoney, 24>},
    {"TODAYBUY", "", 0, Shape::none, "今买持仓", positionField<kShares, 32>},
    {"TODAYSELL", "", 0, Shape::none, "今卖持仓", positionField<kShares, 36>},
    {"TOTALAVGPRICE", "", 0, Shape::none, "总持仓均价", positionField<kUnitPrice, 40>},
    {"TOTALPOSITION", "", 0, Shape::none, "总持仓", positionField<kShares, 44>},
    {"CANUSEPOSITION", "", 0, Shape::none, "总可用持仓", positionField<kShares, 48>},
    {"FREEMONEY", "", 0, Shape::none, "总可用资金量", positionField<kMoney, 52>},
    {"CURRENTEQUITY", "", 0, Shape::none, "动态权益", positionField<kMoney, 60>},
    {"PREVIOUSEQUITY", "", 0, Shape::none, "昨日结存权益", positionField<kMoney, 68>},
    {"PROFITLOSS", "", 0, Shape::none, "持仓盈亏", positionField<kMoney, 76>},
    {"TOTALMARGIN", "", 0, Shape::none, "持仓保证金", positionField<kMoney, 84>},
    {"CLOSEPROFIT", "", 0, Shape::none, "平仓盈亏", positionField<kMoney, 92>},
    {"FEERATE", "", 0, Shape::none, "合约手续费", everywhere<contractRate<0>>},
    {"MARGINRATE", "", 0, Shape::none, "合约保证金", everywhere<contractRate<4>>},
};

}  // namespace

FunctionFamily positions() { return positionFunctions; }

}  // namespace formula
