// The text that the user confirms: the facts of the order, then warnings and the broker's tips.
#include <cmath>

#include "platform/base/values.h"
#include "trading/ordering/batch_order.h"
#include "trading/ordering/order_check.h"
#include "trading/ordering/price_steps.h"
#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"

namespace {

void append(Facts& facts, const Facts& more) { facts.insert(facts.end(), more.begin(), more.end()); }

QString sideWord(const TicketKind& kind) { return kind.IsBuyGn() ? "买入" : "卖出"; }

QString repurchaseWord(const OrderDraft& draft) {
  if (draft.security.isPledge) return draft.kind.IsBuyGn() ? "出库" : "入库";
  return draft.kind.IsBuyGn() ? "融资" : "融券";
}

bool movesWithoutPrice(const TicketKind& kind) {
  return kind.is(TradeType::collateralTransfer, TradeType::returnSecurities);
}

bool isOfShanghaiOrShenzhen(const TicketSecurity& security) {
  return security.market == securities::kShanghai || security.market == securities::kShenzhen;
}

bool isRegisteredShare(const TicketSecurity& security) {
  return security.isRegistered && isOfShanghaiOrShenzhen(security);
}

// --- warnings ---

// Limits come in single precision: a price is beyond one only by a whole unit of its last decimal.
double toleranceOf(const TicketSecurity& security) { return std::pow(10.0, -security.decimals) / 2; }

bool isBeyondCage(const OrderDraft& draft) {
  const double bound = draft.security.cageBound, above = doubleOf(draft.price) - bound;
  return bound > 1e-5 && (draft.kind.IsBuyGn() ? above : -above) > toleranceOf(draft.security);
}

QString limitBroken(const OrderDraft& draft, bool withCage) {
  const TicketSecurity& security = draft.security;
  const double price = doubleOf(draft.price), tolerance = toleranceOf(security);
  const auto counts = [](double limit) { return limit > 1e-5; };
  const auto isAbove = [&](double limit) { return counts(limit) && price > limit + tolerance; };
  const auto isBelow = [&](double limit) { return counts(limit) && price < limit - tolerance; };
  const bool buys = draft.kind.IsBuyGn();
  if (isAbove(security.upperLimit)) return "高于涨停价,";
  if (withCage && buys && isBeyondCage(draft)) return "高于委托上限价,";
  if (isBelow(security.lowerLimit)) return "低于跌停价,";
  if (withCage && !buys && isBeyondCage(draft)) return "低于委托下限价,";
  return {};
}

QString priceWarning(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  const TicketSecurity& security = draft.security;
  const auto about = [&](const QString& price, bool withCage) {
    const QString broken = limitBroken(draft, withCage);
    return broken.isEmpty() ? broken : price + broken;
  };
  const bool atMarket = isMarketOrder(kind, draft.priceType.code);
  if (security.isRepurchase)
    return security.isPledge || atMarket ? QString() : about(repurchaseWord(draft) + "价格", false);
  if (!kind.hasPrice() || kind.is(TradeType::putBack) || kind.isConnect()) return {};
  if (atMarket) return IsBhxjflag2(security) ? about("保护限价", true) : QString();

  const bool followsRegistration =
      (security.isRegistered || !security.tips.general.isEmpty()) && isOfShanghaiOrShenzhen(security);
  const bool hasCage = security.isStar || security.isBeijing || security.isChiNext || followsRegistration;
  const bool isAfterHours = kind.isAfterHours() || draft.priceType.code == PriceType::kAfterHours;
  return about(sideWord(kind) + "价格", hasCage && !isAfterHours && !kind.isBlockTrade());
}

QString quantityWarning(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  if (!draft.maximum) return "最大可委托数量未知,";
  if (longOf(draft.quantity) <= *draft.maximum) return {};
  const auto overMost = [](const QString& verb) { return verb + "数量大于最大可" + verb.front(); };
  if (draft.security.isRepurchase) return overMost(repurchaseWord(draft)) + ",";
  if (kind.isCredit() && kind.is(TradeType::collateralTransfer))
    return overMost(draft.transfer.isOutward ? "划出" : "划入");
  if (kind.isCredit() && kind.is(TradeType::returnSecurities)) return overMost("还券");
  if (kind.isConversionOrPutBack()) return overMost(kind.is(TradeType::conversion) ? "转股" : "回售") + ",";
  return overMost(sideWord(kind)) + ",";
}

// False when nothing speaks against the order.
bool addWarnings(const OrderDraft& draft, AlertText& text) {
  const QString doubt = "交易可能不会成功!";
  const CageTips& tips = draft.security.tips;
  const QString warnings = priceWarning(draft) + quantityWarning(draft);
  const std::size_t before = text.paragraphs().size();
  if (draft.kind.isDeclaration() && !tips.buy.isEmpty())
    text.warn(warnings + "\r" + tips.buy + doubt);
  else
    text.warn(warnings.isEmpty() ? warnings : warnings + doubt).add(tips.remark);
  return text.paragraphs().size() > before;
}

// --- tips ---

// On STAR and ChiNext, when the broker has no text of its own.
QString usualCageTip(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  const QString side = sideWord(kind), percent = kind.IsBuyGn() ? QString("102%") : QString("98%");
  const QString beyond = kind.IsBuyGn() ? "高于" : "低于";
  if (kind.atBroker(edition::VOLK)) return {};
  if (kind.isOlder() && kind.atBroker(edition::VUKA))
    return "若连续竞价输入" + side + "价格" + beyond + side + "基准价格的" + percent +
           "将被视为无效委托。\r请充分了解并知悉注册制实施后主板股票在发行、上市、交易、退市和持续监管等方面的制度规则"
           "变化及风险事项，审慎参与主板股票交易。";
  const QString bound = "股票的委托价格" + beyond + "基准价格的" + percent;
  if (draft.security.isStar)
    return "连续竞价阶段，若您" + side + "科创板" + bound + ",可能成为无效申报，请注意查看委托记录。";
  if (draft.session && draft.session->zczbjfsfromtc) return {};
  return "连续竞价阶段，若您" + side + "创业板" + bound +
         ",将会被暂存,当股价进入有效竞价范围方可参与竞价,请注意查看委托状态。";
}

QString tipLine(const OrderDraft& draft, bool followsWarning) {
  const TicketKind& kind = draft.kind;
  const TicketSecurity& security = draft.security;
  const bool isLimit = draft.priceType.code == PriceType::kLimit;
  const QString& ofSide = kind.IsBuyGn() ? security.tips.buy : security.tips.sell;
  if (movesWithoutPrice(kind)) return {};
  if (security.isStar || security.isChiNext)
    return !isLimit ? QString() : ofSide.isEmpty() ? usualCageTip(draft) : ofSide;
  if (isRegisteredShare(security) ? isLimit : !isMarketOrder(kind, draft.priceType.code)) return ofSide;

  if (security.market != securities::kShanghai && !kind.atBroker(edition::VUKA)) return {};
  const QString& ofMarketOrder = kind.IsBuyGn() ? security.tips.marketBuy : security.tips.marketSell;
  const bool takesGeneral =
      kind.isOlder() && !isRegisteredShare(security) && followsWarning && !ofMarketOrder.isEmpty();
  return takesGeneral ? security.tips.general : ofMarketOrder;
}

// A market order has none of its own, so the highest that it can come to counts.
double priceOfDebt(const OrderDraft& draft) {
  if (!isMarketOrder(draft.kind, draft.priceType.code) || IsBhxjflag2(draft.security)) return doubleOf(draft.price);
  return draft.security.upperLimit > 0 ? draft.security.upperLimit : draft.lastPrice;
}

// One broker spells out the debt that a credit order makes.
QString debtNotice(const OrderDraft& draft) {
  if (!draft.kind.atBroker(edition::VOLK) || !draft.kind.is(TradeType::marginBuy, TradeType::shortSale)) return {};
  const QString liability =
      "\r确认后的所产生的债务及交易风险由股东代码(" + draft.shareholder.value_or(GDInfo{}).gddm + ")所有人自行承担\r";
  if (draft.kind.is(TradeType::shortSale))
    return "确认提示:1 该指令受Pemvar证券的可用证券数量和贵账户保证金可用余额控制。 \r"
           "2 该指令生效后，您该笔交易从我公司借入" +
           draft.security.name + draft.quantity +
           "股，实际借券数量以我方日终结算后实际成交确定的数量为准。 \r"
           "3 本笔融券卖出交易费率与期限以您选择的融券期限与对应费率档次为准。" +
           liability;

  const qint64 quantity = longOf(draft.quantity);
  const int market = draft.security.market;
  const double withFees = priceOfDebt(draft) * double(quantity) * 1.004;
  const double debt = market == securities::kShanghai   ? withFees + double(quantity / 1000)
                      : market == securities::kShenzhen ? withFees
                                                        : 0;
  return "确认提示:1 该指令受Pemvar证券的资金额度和贵账户保证金可用余额控制。 \r"
         "2 该指令生效后，您该笔交易从我公司的借款金额约为" +
         (debt > 0 ? QString::number(debt, 'f', 2) : QString("--")) +
         "元，准确金额以我方日终结算后实际成交确定的金额为准。 \r"
         "3 本笔交易的融资利率以Pemvar证券最近公告利率为准，期限为6个月。" +
         liability;
}

// --- the facts ---

QString priceWithUnit(const OrderDraft& draft) { return draft.price + u' ' + priceUnit(draft.kind, draft.security); }

QString quantityText(const OrderDraft& draft, const QString& quantity) {
  return quantity + u' ' + GetStrGpdw(draft.security);
}

Facts securityFacts(const OrderDraft& draft) {
  // A quote server gives the name: line feeds in it would push price and quantity out of sight.
  return {{"操作类别", operationName(draft), true},
          {"股票代码", (draft.security.code + " " + draft.security.name).simplified()}};
}

Facts transferFacts(const OrderDraft& draft) {
  const Fact quantity{"委托数量", quantityText(draft, draft.quantity)};
  if (!draft.kind.is(TradeType::collateralTransfer) || !draft.kind.atBroker(edition::VOBE))
    return {quantity, {"股东代码", draft.shareholderText}};
  return {quantity,
          {"普通账号", draft.transfer.fundsAccount},
          {"普通股东代码", draft.transfer.shareholder},
          {"信用股东代码", draft.shareholderText}};
}

Facts tradeFacts(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  const TicketSecurity& security = draft.security;
  const bool atMarket = isMarketOrder(kind, draft.priceType.code);

  Facts facts;
  if (kind.hasPrice() && !kind.isCallAuction() && !(kind.isBlockTrade() && kind.atBroker(edition::VUKA)))
    facts.push_back({"报价方式", draft.priceType.name});
  if (kind.hasPrice() && (!atMarket || IsBhxjflag2(security)))
    facts.push_back({atMarket ? "保护限价" : "委托价格", priceWithUnit(draft)});
  facts.push_back({"委托数量", quantityText(draft, draft.quantity)});
  if (kind.isBatch())
    facts.push_back({"单笔数量", quantityText(draft, QString::number(longOf(draft.partQuantity))) +
                                     QString(" (共%1笔)").arg(BatchOrder(draft).partCount())});
  facts.push_back({"股东代码", draft.shareholderText});
  if (kind.isBlockTrade())
    append(facts, {{"对方股东", draft.counterparty.shareholder},
                   {"对方席位", draft.counterparty.seat},
                   {"约定序号", draft.counterparty.agreement}});
  return facts;
}

Facts contractFacts(const OrderDraft& draft) {
  if (!draft.contract) return {};
  return {{"指定合约", "流水号 " + draft.contract->number + "，开仓日期 " + draft.contract->openedOn}};
}

void addOrder(const OrderDraft& draft, AlertText& text) {
  const TicketKind& kind = draft.kind;
  Facts facts = securityFacts(draft);
  append(facts, movesWithoutPrice(kind) ? transferFacts(draft) : tradeFacts(draft));
  append(facts, contractFacts(draft));
  text.list(facts).add(debtNotice(draft) + "(如果股东代码有误，请选择正确的股东代码.)");
  const bool hasWarnings = addWarnings(draft, text);
  const QString tip = tipLine(draft, hasWarnings);
  !priceWarning(draft).isEmpty() && isBeyondCage(draft) ? text.warn(tip) : text.remind(tip);
  if (kind.isConversionOrPutBack() && draft.session) text.warn(draft.session->m_strzghstip);
  if (kind.isBlockTrade() && kind.atBroker(edition::VUKA) &&
      kind.is(TradeType::beijingBlockBuy, TradeType::neeqBlockBuy))
    text.add("摘牌专区交易，券商不代扣代缴印花税。\r印花税标准请咨询当地税务机关，印花税需自行缴纳。");
}

void addSubscription(const OrderDraft& draft, AlertText& text) {
  Facts facts = securityFacts(draft);
  append(facts, {{"申购价格", draft.price + " 元"}, {"申购数量", quantityText(draft, draft.quantity)}});
  if (!draft.kind.isOlder()) facts.push_back({"股东代码", draft.shareholderText});
  text.list(facts);
  if (!draft.kind.isOlder() && draft.kind.isBoardSubscription() && draft.kind.atBroker(edition::VUKA))
    text.add(
        "新股/新债上市后可能跌破发行价。您应充分了解发行人的各项风险因素,密切关注市场波动下的投资风险，"
        "审慎参与新股/新债申购，并依据中签结果履行资金交收义务。");
}

QString creditOperation(const OrderDraft& draft) {
  switch (draft.kind.tradeType) {
    case TradeType::buy: return "担保品买入";
    case TradeType::sell: return "担保品卖出";
    case TradeType::marginBuy: return "融资买入";
    case TradeType::shortSale: return "融券卖出";
    case TradeType::collateralTransfer: return draft.transfer.isOutward ? "担保品划出" : "担保品划入";
    case TradeType::sellToRepay: return "卖券还款";
    case TradeType::buyToReturn: return "买券还券";
    case TradeType::returnSecurities: return "现券还券";
    case TradeType::starBuy: return "科创板买入";
    case TradeType::starSell: return "科创板卖出";
    case TradeType::bondBuy: return "债券买入";
    case TradeType::bondSell: return "债券卖出";
    default: return {};
  }
}

}  // namespace

QString operationName(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  if (kind.is(TradeType::conversion)) return "可转债转股";
  if (kind.is(TradeType::putBack)) return "债券回售";
  if (kind.is(TradeType::cashRepayment)) return kind.atBroker(edition::VUGE) ? "直接还款" : "现金还款";
  if (kind.is(TradeType::feeRepayment)) return "归还融券费用";
  if (kind.is(TradeType::subscription) && kind.isInquiry()) return "新股询价";
  // Either form can take what the list of the other one has.
  if (kind.is(TradeType::subscription)) return GetStrGpdw(draft.security) == "股" ? "新股申购" : "新债申购";
  if (const QString name = creditOperation(draft); kind.isCredit() && !name.isEmpty()) return name;
  if (draft.security.isRepurchase) return repurchaseWord(draft);

  const QString side = sideWord(kind);
  if (kind.isConnect()) return (kind.isOddLots() ? QString("港股通碎股") : QString("港股通")) + side;
  if (kind.isBlockTrade()) return (kind.isLateBlockTrade() ? QString("盘后大宗交易") : QString("大宗交易")) + side;
  if (kind.isCallAuction()) return "集合竞价" + side;
  return kind.isDeclaration() ? "限价申报" + side : side;
}

TicketQuestion confirmationOf(const OrderDraft& draft) {
  TicketQuestion question{.title = "交易确认",
                          .text = "请确认以下信息:",
                          .buttons = {"确定", "取消"},
                          .buys = draft.kind.looksLikeBuying(),
                          .isTrade = draft.kind.hasPrice() && !draft.kind.isRepayment()};
  if (draft.kind.isRepayment()) {
    Facts facts{{"操作类别", operationName(draft), true},
                {"还款金额", draft.repayment.amount + " " + draft.repayment.unit()}};
    append(facts, contractFacts(draft));
    question.text.list(facts);
  } else if (draft.kind.is(TradeType::subscription)) {
    addSubscription(draft, question.text);
  } else {
    addOrder(draft, question.text);
    if (!draft.kind.isOlder()) question.title = "提示";
  }
  return question;
}
