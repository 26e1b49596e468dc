/*
 * Translates a raw trade into the texts and tones of a row. tradeTexts fills in time, price and
 * volume, then lets markTrade add the mark, whose meaning depends on the market: a side on the
 * mainland and in Hong Kong, a change of positions for futures and options. The functions keep no
 * state, so equal trades of the same security give equal rows.
 */
#include "ui/quotes/panels/trade_texts.h"

#include "securities/index_codes.h"
#include "settings/screen_texts.h"
#include "ui/widgets/number_texts.h"

namespace {

using securities::MarketGroup;

constexpr int kBought = 0, kSold = 1;
constexpr std::uint32_t kLargeTrade = 500;

// The ten-thousands digit of a futures trade's direction holds its side.
bool isFuturesBuy(int direction) { return direction > -10'000 && direction < 10'000; }
// 12,345 is a sale and 2,345 a buy; from 20,000 up it is neither.
bool isFuturesSale(int direction) { return direction >= 10'000 && direction < 20'000; }

// The caller chooses the decimals for 万: 23,456 shares become 2.3万, but 123,456 become 12万.
QString tradeVolumeText(double volume, int wanDecimals) {
  if (volume >= 1e8) return priceText(volume / 1e8, 1) + VyrUtil::F("亿");
  if (volume >= 1e4) return priceText(volume / 1e4, wanDecimals) + VyrUtil::F("万");
  return priceText(volume, 0);
}

void markSide(TradeTexts& texts, int side) {
  // Any other side leaves the mark alone, so a "P" set before stays; "B" or "S" replaces it.
  if (side != kBought && side != kSold) return;
  texts.mark = side == kBought ? QStringLiteral("B") : QStringLiteral("S");
  texts.markTone = side == kBought ? Direction::rise : Direction::fall;
}

void markTrade(TradeTexts& texts, const TickInfo& trade, const ShownSecurity& security) {
  if (securities::isMainland(security.market)) {
    if (trade.nphflag == 1) texts.mark = QStringLiteral("P");
    markSide(texts, trade.inOutFlag);
  } else if (tradesPositions(security)) {
    texts.mark = GetQHTickDescription(trade);
    // The second test is reached by directions from 10,000 up and from -10,000 down, so only the
    // latter are level.
    texts.markTone = isFuturesBuy(trade.inOutFlag) ? Direction::rise
                     : trade.inOutFlag > 0         ? Direction::fall
                                                   : Direction::level;
  } else if (securities::isHongKong(security.market)) {
    markSide(texts, trade.hkinoutflag);
  }
}

}  // namespace

TradeTexts tradeTexts(const TickInfo& trade, const ShownSecurity& security) {
  const bool isIndex = securities::isIndex(security.kind), positions = tradesPositions(security);
  const bool countsLots = !positions && drawnMarketGroup(security.market) == MarketGroup::mainland;
  // Multiplied as a double, so that a large volume can't overflow an integer. The test for a large
  // trade below uses the raw count, before the unit is applied.
  const double volume = double(trade.nowVol) * securities::tradeVolumeUnit(security.kind);
  TradeTexts texts{.time = getTimeFromSecond(trade.second),
                   .price = priceText(trade.nowPrice, security.decimals),
                   .volume = tradeVolumeText(volume, (isIndex ? positions : volume < 1e5) ? 1 : 0),
                   .priceTone = toneAgainst(trade.nowPrice, security.close),
                   .isLarge = countsLots && !isIndex && trade.nowVol >= kLargeTrade};
  if (!isIndex) markTrade(texts, trade, security);
  return texts;
}

bool tradesPositions(const ShownSecurity& security) {
  constexpr int firstOptionMarket = 7, lastOptionMarket = 9, optionCodeLength = 8;
  if (drawnMarketGroup(security.market) == MarketGroup::futures) return true;
  // In these markets the length of the code tells options apart: eight characters in market 8
  // count, six don't.
  return security.market >= firstOptionMarket && security.market <= lastOptionMarket &&
         security.code.size() == optionCodeLength;
}

QString getTimeFromSecond(std::int64_t second) {
  // Seconds are cut off, not rounded: 34,259 is still "09:30".
  return QString::asprintf("%02i:%02i", int(second / 3600), int(second % 3600 / 60));
}

QString GetQHTickDescription(const TickInfo& trade) {
  // Signed 64-bit numbers, so that -volume is a true negative.
  const std::int64_t volume = trade.nowVol, opened = trade.volinstock_dif;
  const auto bySide = [&](const char* buy, const char* sale, const char* neither) {
    const int direction = trade.inOutFlag;
    return VyrUtil::F(QString::fromUtf8(isFuturesBuy(direction) ? buy : isFuturesSale(direction) ? sale : neither));
  };
  // The change in open positions is compared with the volume. For a buy of 10, a change of 10
  // gives 双开, -10 双平, 0 多换, 4 多开 and -4 空平, since a buyer who closes had been short. Equality is
  // tested first, so the last lines see only partial changes.
  if (opened == volume) return VyrUtil::F("双开");
  if (opened == -volume) return VyrUtil::F("双平");
  if (opened == 0) return bySide("多换", "空换", "换手");
  return opened > 0 ? bySide("多开", "空开", "开仓") : bySide("空平", "多平", "平仓");
}
