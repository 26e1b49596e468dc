/*
 * Puts the state of a listing into words and marks. Packed numbers in the quote are split into
 * digits and looked up in tables, where an unknown number gives an empty text that joinedWords
 * drops. listingTip chooses by kind between the transfer texts of GetSpecStr and the regime texts
 * of GetSpecCDRStr, and adds the trading phase where it belongs. The order of the table entries is
 * part of the data format: an entry may be appended but not moved.
 */
#include "ui/quotes/quotepanel/listing_texts.h"

#include <QStringList>
#include <span>

#include "securities/market_numbers.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/quotes/quotepanel/quote_figures.h"

namespace {

using securities::Kind;

// Tables that count from 1.
// clang-format off
constexpr const char* kListingRegimes[] = {
    "注册制 普CDR", "注册制 沪伦CDR", "", "含GDR", "注册制", "20%涨跌停价基金", "注册制 科CDR", "注册制 创CDR"};
constexpr const char* kProfits[] = {"已盈利", "尚未盈利"};
constexpr const char* kVotingRights[] = {"表决权无差异", "表决权有差异", "表决权有差异 VIE架构", "表决权无差异 VIE架构"};
constexpr const char* kTransferTypes[] = {
    "创新-协议转让", "创新-做市转让", "基础-协议转让", "基础-做市转让", "创新-竞价转让", "基础-竞价转让", "优先股转让",
    "两网及退市(A)", "两网及退市(B)", "新增挂牌和首日转让", "其他转让"};
constexpr const char* kTransferStatuses[] = {
    "正常交易", "首日交易", "新增交易", "除权", "除息", "除权除息", "停牌不可申报", "停牌可申报", "可大宗交易", "不可大宗交易"};
constexpr const char* kMainlandPhases[] = {
    "开盘前", "开盘集合竞价", "连续竞价", "收盘集合竞价", "闭市阶段", "连续竞价闭市", "盘后连续撮合", "停牌/临时停牌",
    "可恢复熔断", "不可恢复熔断", "盘后停牌", "波动中断", "盘中休市"};
constexpr const char* kForeignPhases[] = {
    "未开盘", "已收盘", "盘前竞价/美股盘前交易", "收盘竞价/美股盘后交易", "盘中休市", "休市", "停牌"};
// clang-format on

// The ten-thousands digit of a special type.
constexpr std::uint32_t kRegistered = 5, kRegisteredChiNextReceipt = 8;

// Takes a wide signed number, so that 0, negative numbers and those past the end are all caught
// here and give an empty text.
QString entryOf(std::span<const char* const> table, std::int64_t number) {
  return number >= 1 && number <= std::ssize(table) ? QString::fromUtf8(table[std::size_t(number - 1)]) : QString();
}

QString joinedWords(QStringList words) {
  // A null QString equals an empty one, so this also removes the empty third regime.
  words.removeAll(QString());
  return words.join(u' ');
}

bool isMarketMade(std::uint32_t transferType) { return transferType == 2 || transferType == 4; }
bool isAuctioned(std::uint32_t transferType) { return transferType == 5 || transferType == 6; }

// Whether shares may also be transferred by agreement: they need a price to start from.
QString agreementText(const EVyrSinHqInfo& quote) {
  constexpr std::uint32_t suspendedWithoutOrders = 7, suspendedWithOrders = 8;
  if (quote.dspecstatus == suspendedWithoutOrders || quote.dspecstatus == suspendedWithOrders) return {};
  const bool hasTraded = isPrice(quote.minP) && isPrice(quote.maxP);
  // With market makers a missing price leaves the text out, while an auctioned share below is said
  // not to be transferable.
  if (isMarketMade(quote.dspectype)) return hasTraded || isPrice(quote.closeP) ? QString("可协议转让") : QString();
  if (!isAuctioned(quote.dspectype)) return {};
  return hasTraded || (isPrice(quote.fdtj) && isPrice(quote.closeP)) ? QString("可协议转让") : QString("不可协议转让");
}

}  // namespace

Suspension suspensionOf(const EVyrSinHqInfo& quote, Kind kind) {
  // For other kinds the flags are ignored, even when set.
  if (!isMainlandShare(kind) && kind != Kind::HKGG) return Suspension::none;
  // The whole day wins if both flags are set.
  if (quote.has(QuoteFlag::suspended)) return Suspension::allDay;
  return quote.has(QuoteFlag::halted) ? Suspension::temporary : Suspension::none;
}

bool hasMark(StatusMark mark, const EVyrSinHqInfo& quote, Kind kind) {
  // This is also the entry number in kListingRegimes, so the two constants compared below must
  // stay in step with that table.
  const std::uint32_t regime = quote.dspectype / 10'000;
  switch (mark) {
    case StatusMark::margin: return quote.has(QuoteFlag::margin);
    case StatusMark::connect: return quote.has(QuoteFlag::connect) || quote.setcode == securities::kHongKongConnect;
    case StatusMark::star: return kind == Kind::KCB;
    case StatusMark::chiNext: return kind == Kind::CYB;
    case StatusMark::registered:
      return kind == Kind::CYB && (regime == kRegistered || regime == kRegisteredChiNextReceipt);
  }
  return false;
}

std::vector<StatusMark> statusMarks(const EVyrSinHqInfo& quote, Kind kind) {
  using enum StatusMark;
  // The order here is the order of the result, since erasing keeps it.
  std::vector<StatusMark> marks{margin, connect, star, chiNext, registered};
  std::erase_if(marks, [&](StatusMark mark) { return !hasMark(mark, quote, kind); });
  return marks;
}

QString GetSpecCDRStr(std::uint32_t specialType, Kind kind) {
  // 50,203 splits into 5, 2 and 3: "注册制 尚未盈利 表决权有差异 VIE架构". A KCB share takes regime 5 whatever
  // its first digit says.
  return joinedWords({entryOf(kListingRegimes, kind == Kind::KCB ? kRegistered : specialType / 10'000),
                      entryOf(kProfits, specialType % 10'000 / 100), entryOf(kVotingRights, specialType % 100)});
}

QString GetSpecStr2(std::uint32_t transferType) { return entryOf(kTransferTypes, transferType); }

QString GetSpecStr(const EVyrSinHqInfo& quote) {
  constexpr std::uint32_t normal = 1;
  const QString type = GetSpecStr2(quote.dspectype);
  if (type.isEmpty()) return {};
  const bool isListed = isMarketMade(quote.dspectype) || isAuctioned(quote.dspectype);
  const QString agreement = agreementText(quote);
  // Normal trading is left out when the agreement text already implies it. Type 5 with status 1
  // and trades today reads "创新-竞价转让 挂牌 可协议转让"; type 1 has no agreement text and so keeps "正常交易".
  const bool goesWithoutSaying = quote.dspecstatus == normal && !agreement.isEmpty();
  return joinedWords({type, isListed ? QString("挂牌") : QString(),
                      goesWithoutSaying ? QString() : entryOf(kTransferStatuses, quote.dspecstatus), agreement});
}

QString getOpenStatus(int market, int phase) {
  // The same number means different things: phase 2 is the opening auction on the mainland, but
  // closed elsewhere.
  return securities::isMainland(market) ? entryOf(kMainlandPhases, phase) : entryOf(kForeignPhases, phase);
}

ListingTip listingTip(const EVyrSinHqInfo& quote, Kind kind, const TipOptions& options) {
  // A delay replaces everything else, whatever the kind.
  if (options.delayMinutes > 0) return {.tip = QString("行情延时最少%1分钟").arg(options.delayMinutes)};
  if (kind == Kind::SBGG) return {.tip = GetSpecStr(quote)};
  if (!isMainlandShare(kind) && kind != Kind::JYSJJ) return {};

  const bool hasReceipts = (options.showsReceipts && quote.dspectype != 0) || kind == Kind::JYSJJ;
  QString listing = hasReceipts ? GetSpecCDRStr(quote.dspectype, kind) : QString();
  const bool hasGdr = quote.has(QuoteFlag::hasGdr) && securities::isMainland(quote.setcode);
  // Regime 4 already says "含GDR", so the flag adds it only when it is absent.
  if (hasGdr && !listing.contains("含GDR")) listing = joinedWords({"含GDR", listing});
  const QString phase = getOpenStatus(quote.setcode, quote.ksszt);
  if (options.phaseHasOwnLine) return {.tip = listing, .phase = phase};
  // Without a line of its own the phase is shown just for KCB and CYB shares, ahead of the
  // listing; for other kinds it is dropped.
  return {.tip = kind == Kind::KCB || kind == Kind::CYB ? joinedWords({phase, listing}) : listing};
}
