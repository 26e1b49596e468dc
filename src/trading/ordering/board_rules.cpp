/*
 * Fills a KnownSecurity with the trading rules of its board, first from local tables and then from
 * the broker's row. blank() starts the record, takeMarket() adds what code and market tell, and
 * question() builds the request. The answer is read with candidates(), rowOf(), wrongBoard() and
 * marketOf(), before takeRow() puts the row into the record; takeFallback() takes its place when
 * there is no usable answer. The steps share the flags in the record: board and bond kind must be
 * settled before the unit and the price types, which depend on them.
 */
#include "trading/ordering/board_rules.h"

#include "platform/base/values.h"
#include "securities/account_kinds.h"
#include "securities/security_kinds.h"
#include "trading/ordering/order_flags.h"
#include "trading/ordering/price_types.h"
#include "trading/trade_fields.h"

namespace {

constexpr int kRepurchaseBondKind = 3, kUnitCodeOfSheets = 0, kNoSideFlag = -1;

bool isShanghaiOrShenzhen(int market) { return market == securities::kShenzhen || market == securities::kShanghai; }

bool isReverseRepurchaseCode(const QString& code) {
  return QString(
             "204001 204002 204003 204004 204007 204014 204028 204091 204182 "
             "131810 131811 131800 131809 131801 131802 131803 131805 131806")
      .split(u' ')
      .contains(code);
}

// A negative kind is no bond, and 3 is a repurchase, which counts as a bond as well. Both flags
// are set anew, so nothing is left of an earlier kind.
void takeBondKind(KnownSecurity& security, int bondKind) {
  security.isBond = bondKind >= 0;
  security.isRepurchase = bondKind == kRepurchaseBondKind;
}

// Tickets for the NEEQ and for Beijing keep their own board until the broker has answered.
void takeBoardOfCode(KnownSecurity& security, const BoardRules& rules, bool hasAsked) {
  const std::string code = security.code.toStdString();
  const securities::CageBoard board = securities::cageBoardOf(security.market, code);
  security.isStar = board.star;
  security.isChiNext = board.chiNext;
  security.isMainBoard = board.mainBoard;
  security.isConvertible = board.thousandths;
  // Before the answer, a ticket for the NEEQ or Beijing keeps the flags that blank() gave it;
  // wrongBoard() compares them with the row.
  if (hasAsked || !(rules.kind.IsXsbGn() || rules.kind.IsBjsGn())) {
    security.isBeijing = board.beijing;
    security.isNeeq = securities::kindOf(security.market, code) == securities::Kind::SBGG;
  }
  // The board outweighs the bond kind taken before, so this function has to run after
  // takeBondKind(). The pledge codes below come later still, because they set the repurchase flag
  // again.
  if (board.star || board.chiNext) security.isBond = security.isRepurchase = false;
  security.isPledge = security.market == securities::kShanghai && rules.codeLists.IsZyckgpdm(security.code);
  if (security.isPledge) security.isRepurchase = true;
}

// Reads the bond and pledge flags, which must be settled by now. On Shanghai and Shenzhen, code 0
// means 张 and any other number 手; everything else is counted in shares, whatever the code. An
// earlier unit word is dropped, so that it can't contradict the new unit.
void takeUnitCode(KnownSecurity& security, int unitCode) {
  security.unitWord.clear();
  if ((security.isBond || security.isPledge) && isShanghaiOrShenzhen(security.market))
    security.unit = unitCode == kUnitCodeOfSheets ? QuantityUnit::sheets : QuantityUnit::hands;
  else
    security.unit = QuantityUnit::shares;
}

// Markets other than Shanghai get the number for Shenzhen here, which does no harm outside these
// two: takeUnitCode() ignores it there.
void takeUnitOfBranch(KnownSecurity& security, const BranchProfile& profile) {
  takeUnitCode(security, security.market == securities::kShanghai ? profile.nshgzdw : profile.nszgzdw);
}

// What the market structure says of bonds, their unit and the decimals; and the board.
std::optional<ScStrucInfo> takeLocalRules(KnownSecurity& security, const BoardRules& rules, bool hasAsked) {
  const auto structure = rules.structures.GetScStructInfo(security.code, security.market);
  // Without a structure the security counts as no bond.
  takeBondKind(security, structure ? structure->ngzbz : -1);
  takeBoardOfCode(security, rules, hasAsked);
  if (!structure) {
    // A pledge code can still reach this without a structure, and it needs a unit.
    takeUnitCode(security, kUnitCodeOfSheets);
    return structure;
  }
  if (!security.areDecimalsSure) setPriceDecimals(security, structure->nxsflag);
  // A row for the whole code, not just its beginning, describes this very security; its decimals
  // then hold against a later tick or row, save for the exception in takeRow().
  if (structure->zqdm == security.code) security.areDecimalsSure = true;
  // Until the broker has answered, count in 张: a wrong guess of 手 would send ten times the quantity.
  hasAsked ? takeUnitOfBranch(security, rules.profile) : takeUnitCode(security, kUnitCodeOfSheets);
  return structure;
}

// The side as question() sends it. Functions that are neither a purchase, a sale nor a
// subscription listed here get -1.
int GetXsbScMMbz(const TicketKind& kind) {
  using enum TradeType;
  if (kind.is(neeqBuy, beijingBuy)) return OrderFlag::marketBuy;
  if (kind.is(neeqSell, beijingSell)) return OrderFlag::marketSell;
  if (kind.isBoardSubscription()) return OrderFlag::subscription;
  if (kind.is(buy, batchBuy)) return OrderFlag::buy;
  return kind.is(sell, batchSell) ? OrderFlag::sell : kNoSideFlag;
}

int namedMarketOf(const TicketKind& kind, const LookupRow& row) {
  const int field = kind.atBroker(edition::VOBE) ? TradeField::category : LookupField::market;
  // An empty field must not be read as a number, which might pass for a market.
  if (row.text(field).isEmpty()) return kUndecidedMarket;
  return kind.atBroker(edition::VOBE) ? securities::marketOfAccount(row.number(field)) : row.number(field);
}

// Brokers list the shares of the Beijing exchange under the market of the NEEQ, from which it came.
bool isRowOfBeijing(const LookupRow& row, int sureMarket) {
  const QString market = row.text(LookupField::marketName), board = row.text(LookupField::board);
  // A market that is certain outweighs the texts of the row. After that the layers of the NEEQ are
  // tested before the market name, so a row with 基础层 and 京A isn't one of Beijing.
  if (sureMarket == securities::kBeijing) return true;
  if (board == u"创新层" || board == u"基础层") return false;
  return market == u"京A" || market == u"京市" || board == u"北交所" || board == u"北证股票";
}

// "range=10,ratio=2": ticks and percent.
securities::CageSettings cageSettingsOf(const LookupRow& row) {
  constexpr int usualTicks = 10, usualPercent = 2;
  securities::CageSettings settings;
  for (const QString& item : row.items(LookupField::cage)) {
    const QStringList pair = item.split(u'=');
    if (pair.size() < 2) continue;
    const int number = intOf(pair[1]);
    // A number below 1 gives the usual value. "ratio=2" becomes a rate of 0.02; a key that the row
    // lacks keeps the default of CageSettings.
    if (pair[0] == u"range") settings.ticks = number < 1 ? usualTicks : number;
    if (pair[0] == u"ratio") settings.rate = float((number < 1 ? usualPercent : number) * 0.01);
  }
  return settings;
}

void takeCageTips(CageTips& tips, const BoardRules& rules, const LookupRow& row) {
  using namespace LookupField;
  const bool isVobe = rules.kind.atBroker(edition::VOBE);
  // Without the branch's switch just the remark is replaced, and the other tips stay as they are.
  if (!rules.profile.zczbjfsfromtc) {
    tips.remark = isVobe && rules.kind.is(TradeType::collateralTransfer)
                      ? "温馨提示:如果您输入的普通股东和普通席位错误，将会造成您划转的证券不能及时到账，"
                        "因此在使用该功能时请您务必和您账户所在营业部服务人员确认划转的普通股东和普通席位是否正确。"
                      : row.lines(text1);
  } else if (isVobe) {
    // This broker has one text for each side and none for the remark, so the old remark is carried
    // over.
    tips = {.buy = row.lines(text1), .sell = row.lines(text2), .general = row.lines(text4), .remark = tips.remark};
  } else {
    // Each text holds the tip for buying and the one for selling, with "{T}" between them. Without
    // the mark the whole text goes to the buying side, and value(1) gives an empty tip for the
    // other.
    const QStringList limit = row.lines(text2).split("{T}"), market = row.lines(text3).split("{T}");
    tips = {limit.value(0), limit.value(1), market.value(0), market.value(1), row.lines(text4), row.lines(text1)};
  }
}

// Only when the lists of names and codes are equally long; else a limit order could get the code of a market order.
QList<PriceType> brokerPriceTypesOf(const TicketKind& kind, const KnownSecurity& security, const LookupRow& row) {
  // These flags must come from the same row: takeRow() sets isRegistered and the board before it
  // calls this.
  const bool hasOwn = security.isStar || security.isChiNext || security.IsBjsOrXsbFlag() || security.isRegistered;
  const bool keepsUsual = kind.isAfterHours() || kind.atBroker(edition::VUJI) || kind.isConversionOrPutBack() ||
                          kind.is(TradeType::shortSale) || (kind.isOlder() && kind.is(TradeType::marginBuy));
  const QStringList codes = row.items(LookupField::priceType), names = row.items(LookupField::priceTypeNames);
  if (!hasOwn || keepsUsual || codes.isEmpty() || codes.size() != names.size()) return {};

  QList<PriceType> types;
  for (int at = 0; at < codes.size(); ++at) types.append({intOf(codes[at]), names[at]});
  // Older flash tickets get the after-hours type just for STAR codes, and under a further
  // condition; the newer ones for all of Shanghai.
  const bool addsAfterHours =
      kind.isFlash && !security.IsBjsOrXsbFlag() &&
      (kind.isOlder() ? security.isStar && IsPhBjShowFlag(kind, security) : security.market == securities::kShanghai);
  // The broker may have listed the type itself, and it must not appear twice.
  if (addsAfterHours && !std::ranges::count(types, PriceType::kAfterHours, &PriceType::code))
    types << afterHoursPriceType();
  return types;
}

// Quantities are taken as they come, zero included. A price step has to be above zero, so that a
// row without one leaves the earlier step in place.
void takeLotsAndSteps(KnownSecurity& security, const LookupRow& row) {
  security.leastQuantity = row.longNumber(LookupField::least);
  security.mostQuantity = row.longNumber(LookupField::most);
  security.buyQuantityStep = row.longNumber(LookupField::buyStep);
  security.sellQuantityStep = row.longNumber(LookupField::sellStep);
  if (const double step = row.real(LookupField::buyTick); step > 0) security.buyPriceStep = step;
  if (const double step = row.real(LookupField::sellTick); step > 0) security.sellPriceStep = step;
}

// A word, or the digit of a unit code; without either the branch's unit for bonds.
void takeUnitOfRow(KnownSecurity& security, const BoardRules& rules, const LookupRow& row) {
  const QString unit = row.text(LookupField::unit);
  // A word settles the bond flag together with the unit, even against the bond kind of the row.
  if (takeUnitWord(security, unit)) return;
  if (unit == u"0" || unit == u"1" || unit == u"2") return takeUnitCode(security, unit.toInt());
  // With no unit given, the local structure decides again whether this is a bond. The board has to
  // be taken once more after that, since takeBondKind() has just overwritten what it says of STAR,
  // ChiNext and pledge codes. A text that is neither word nor digit skips this and keeps the bond
  // kind of the row.
  if (unit.isEmpty()) {
    const auto structure = rules.structures.GetScStructInfo(security.code, security.market);
    if (!structure) return takeUnitCode(security, kUnitCodeOfSheets);
    takeBondKind(security, structure->ngzbz);
    takeBoardOfCode(security, rules, true);
  }
  takeUnitOfBranch(security, rules.profile);
}

}  // namespace

bool IsRightZqdm(const TicketKind& kind, const QString& code) {
  return kind.isConnect() ? securities::isHongKongCode(code.toStdString()) : code.size() == 6;
}

// Both classifications must put the code among the other bonds; one alone isn't enough.
bool isOtherShenzhenBond(const TicketSecurity& security) {
  const std::string code = security.code.toStdString();
  return security.market == securities::kShenzhen &&
         securities::kindOf(security.market, code) == securities::Kind::ABOTHER &&
         securities::bondKindOf(security.market, code) == securities::Kind::ZQOTHER;
}

// Code and market must be set before, as they decide whether 4 is cut to 3.
void setPriceDecimals(KnownSecurity& security, int decimals) {
  if (decimals < 0 || decimals > 6) return;
  security.decimals = decimals == 4 && isOtherShenzhenBond(security) ? 3 : decimals;
}

// Counts the characters after the point, closing zeros included: "0.001" and "0.010" both give 3.
// A tick without a point, or with nothing after it, says nothing and is ignored.
void takeDecimalsOfTick(KnownSecurity& security, const QString& tick) {
  const qsizetype point = tick.indexOf(u'.'), decimals = tick.size() - point - 1;
  if (security.areDecimalsSure || point < 0 || decimals == 0) return;
  setPriceDecimals(security, int(decimals));
  security.areDecimalsSure = true;
}

bool takeUnitWord(KnownSecurity& security, const QString& word) {
  const bool isBond = word == u"手" || word == u"张";
  const bool isUnit = isBond || word == u"股" || word == u"份";
  // An unknown word still clears the earlier one, although the unit itself stays.
  security.unitWord = isUnit ? word : QString();
  if (!isUnit) return false;
  security.isBond = isBond;
  security.unit = !isBond ? QuantityUnit::shares : word == u"手" ? QuantityUnit::hands : QuantityUnit::sheets;
  return true;
}

void takeBlockLimits(KnownSecurity& security, const TicketKind& kind, const LookupRow& row, BlockLimitSource source) {
  // May be called for more than one answer; the broker's setting decides which source counts, and
  // the others leave the tip alone.
  if (!kind.isBlockTrade() || !kind.IsDzJySxJgflag(source)) return;
  const auto tip = [](double highest, double lowest) {
    return QString::asprintf("大宗参考价格上限:%.2f\n大宗参考价格下限:%.2f", highest, lowest);
  };
  // Both limits must be there, or the row isn't used. Beijing functions and one broker then fall
  // back on the high and low of the quote, so these must be in the record by now; for others the
  // earlier tip stays.
  if (!row.text(LookupField::blockHighest).isEmpty() && !row.text(LookupField::blockLowest).isEmpty())
    security.limitsTip = tip(row.real(LookupField::blockHighest), row.real(LookupField::blockLowest));
  else if (kind.IsBjsGn() || kind.atBroker(edition::VUKA))
    security.limitsTip = tip(security.quote.high, security.quote.low);
}

QString wrongBoardTip(WrongBoard board, const LookupRow& row) {
  if (const QString tip = row.text(LookupField::wrongBoardTip); !tip.isEmpty()) return tip;
  if (board == WrongBoard::notOnNeeq) return R"(本菜单不支持北交所代码委托,请到"普通买/卖交易"或"北交所"菜单委托!)";
  return R"(本菜单不支持股转代码委托,请到"新三板交易"菜单委托!)";
}

// Two names are enough, because candidates() lets in no market but Shenzhen and Shanghai.
QString SecurityCandidate::caption() const { return (market == securities::kShenzhen ? "深市  " : "沪市  ") + name; }

KnownSecurity BoardRules::blank(const QString& code) const {
  KnownSecurity security;
  security.code = code;
  security.isNeeq = kind.IsXsbGn();
  security.isBeijing = kind.IsBjsGn();
  // The form of bonds counts in 张 before a code is typed.
  security.isBond = code.isEmpty() && (kind.isBond() || kind.isConversionOrPutBack() || kind.subscribesBonds());
  // Whole codes are compared, not beginnings, and just for the ordinary sale.
  security.isReverseRepurchase = kind.is(TradeType::sell) && isReverseRepurchaseCode(code);
  return security;
}

// The market goes in first, because the structure, the board and the unit are all looked up by it.
// No answer is assumed yet, so bonds count in 张.
void BoardRules::takeMarket(KnownSecurity& security, int market) const {
  security.market = market;
  takeLocalRules(security, *this, false);
}

RequestFields BoardRules::question(const KnownSecurity& security) const {
  using enum TradeType;
  RequestFields fields{{TradeField::code, security.code}};
  if (kind.isConversionOrPutBack()) fields.append({TradeField::orderMethod, "E"});
  fields.append({LookupField::feature, featureField(kind, security, FeatureForm::plain)});

  QString flag = QString::number(GetXsbScMMbz(kind));
  // The later line wins: a margin purchase sends an empty flag, but at the broker of the next line
  // it sends -1, unless the security is of Beijing or the NEEQ.
  if (kind.is(marginBuy, shortSale, collateralTransfer, sellToRepay, buyToReturn, returnSecurities)) flag = "";
  if (kind.atBroker(edition::VUJI) && !security.IsBjsOrXsbFlag()) flag = QString::number(kNoSideFlag);
  fields.append({LookupField::flag, flag});
  return fields;
}

// The limit counts rows, not hits: a row of another market uses up one of the three places.
QList<SecurityCandidate> BoardRules::candidates(const ParseRecv& answer) const {
  constexpr int mostRows = 3;
  QList<SecurityCandidate> found;
  for (LookupRow row{answer}; row.row < std::min(answer.nrownum(), mostRows); ++row.row)
    if (const int market = namedMarketOf(kind, row); isShanghaiOrShenzhen(market))
      found.append({market, row.text(TradeField::securityName)});
  return found;
}

// Goes by market and name rather than position, because the rows of a later answer may be ordered
// differently. It searches all rows, not just the first three.
int BoardRules::rowOf(const ParseRecv& answer, const SecurityCandidate& chosen) const {
  for (LookupRow row{answer}; row.row < answer.nrownum(); ++row.row)
    if (chosen == SecurityCandidate{namedMarketOf(kind, row), row.text(TradeField::securityName)}) return row.row;
  return -1;
}

// Call it before takeRow(), which replaces the flags of the function's own board with those of the
// code; a mismatch could then go unnoticed. Older tickets and rows of other markets pass without a
// check.
std::optional<WrongBoard> BoardRules::wrongBoard(const KnownSecurity& security, const LookupRow& row,
                                                 int sureMarket) const {
  if (kind.isOlder() || namedMarketOf(kind, row) != securities::kEquitiesExchange) return std::nullopt;
  const bool isOfBeijing = isRowOfBeijing(row, sureMarket);
  if (security.isNeeq && kind.IsXsbGn() && isOfBeijing) return WrongBoard::notOnNeeq;
  // Subscriptions are exempt, so a row that doesn't name Beijing isn't held against them.
  if (security.isBeijing && kind.IsBjsGn() && !isOfBeijing && !kind.is(TradeType::subscription))
    return WrongBoard::notInBeijing;
  return std::nullopt;
}

int BoardRules::marketOf(const KnownSecurity& security, const LookupRow& row, int sureMarket) const {
  const int market = namedMarketOf(kind, row);
  if (kind.isConnect()) return security.market;
  // An undecided or foreign market doesn't replace the one that the record already has.
  if (market != securities::kEquitiesExchange) return securities::isMainland(market) ? market : security.market;
  const bool hasOwnBoard = !kind.isOlder() && (kind.IsXsbGn() || kind.IsBjsGn());
  // A ticket for the NEEQ or Beijing decides by its own function, which wrongBoard() has compared
  // with the row; an ordinary ticket has to go by the row's texts.
  return (hasOwnBoard ? kind.IsBjsGn() : isRowOfBeijing(row, sureMarket)) ? securities::kBeijing : market;
}

void BoardRules::takeRow(KnownSecurity& security, const LookupRow& row) const {
  using namespace LookupField;
  if (kind.is(TradeType::subscription) && security.isBeijing && !row.text(TradeField::message).isEmpty())
    security.limitsTip = row.text(TradeField::message);
  security.isRegistered =
      profile.zczbjfsfromtc && row.number(kind.atBroker(edition::VOBE) ? registeredAtVobe : registered) == 1;
  security.cageSettings = cageSettingsOf(row);
  // Decimals that are already certain outweigh the row, except at one broker, whose row wins.
  const bool takesDecimals =
      !row.text(decimals).isEmpty() && (!security.areDecimalsSure || kind.atBroker(edition::VUNE));
  if (takesDecimals && row.number(decimals) != security.decimals) {
    setPriceDecimals(security, row.number(decimals));
    security.areDecimalsSure = true;
  }
  // An empty field must not turn a share into a bond, whose quantity may be multiplied by ten when sent.
  if (!row.text(bondKind).isEmpty()) takeBondKind(security, row.number(bondKind));
  takeCageTips(security.tips, *this, row);
  takeLotsAndSteps(security, row);
  // Comes after the bond kind, which it may correct, and before the price types, layers and unit,
  // which read its flags.
  takeBoardOfCode(security, *this, true);
  security.brokerPriceTypes = brokerPriceTypesOf(kind, security, row);
  // Uses the NEEQ flag just renewed from the code: for any other security the lists are emptied,
  // so nothing remains of an earlier one.
  if (kind.IsXsbGn() && !kind.isBlockTrade()) {
    security.layers = security.isNeeq ? row.items(board) : QStringList();
    security.tradeKinds = security.isNeeq ? row.items(tradeKinds) : QStringList();
  }
  takeBlockLimits(security, kind, row, BlockLimitSource::marketInformation);
  // Stands last because it needs the final bond and pledge flags, and may itself set them anew.
  takeUnitOfRow(security, *this, row);
}

void BoardRules::takeFallback(KnownSecurity& security) const {
  constexpr qint64 usualLot = 100;
  // Types from an earlier answer must not outlive it.
  security.brokerPriceTypes.clear();
  const auto structure = takeLocalRules(security, *this, true);
  // Without a structure, lots and steps stay as they were. With the row SC0001 shown in the
  // header, the least is 100, the most 1000000 and both steps 100.
  if (!structure) return;
  security.leastQuantity = structure->nsbxx;
  security.mostQuantity = structure->nsbsx;
  security.buyQuantityStep = security.sellQuantityStep = usualLot;
}
