#include "bridge/quotes/alert_texts.h"

#include <cmath>

#include "settings/screen_texts.h"

namespace {

constexpr double kNoValue = 1e-9;
constexpr int kEveryVariant = -1;

struct AlertLook {
  int type, variant;
  const char* label;
  const char* colour;
  std::optional<int> kind;
};

// The first row that fits counts. The variant is the sub-kind, unless `variantOf` says otherwise.
constexpr AlertLook kAlertLooks[] = {
    {1, 0, "拖拉机买", "Up", 0},
    {1, 1, "拖拉机卖", "Down", 1},
    {1, kEveryVariant, "", "Level", -1},
    {2, 0, "挂大买量", "Up", 2},
    {2, 1, "撤大买量", "Down", 3},
    {2, 2, "挂大卖量", "Down", 4},
    {2, 3, "撤大卖量", "Up", 5},
    {3, 0, "主力买入", "Up", 6},
    {3, 1, "主力卖出", "Down", 7},
    {3, 2, "主力买卖", "TxtColor", -1},
    {4, kEveryVariant, "加速拉升", "Up", 8},
    {5, kEveryVariant, "加速下跌", "Down", 9},
    {6, kEveryVariant, "低位反弹", "Up", 10},
    {7, kEveryVariant, "高位回落", "Down", 11},
    {8, kEveryVariant, "撑杆跳高", "Up", 12},
    {9, kEveryVariant, "平台跳水", "Down", 13},
    {10, 0, "单笔冲涨", "Up", 14},
    {10, 1, "单笔冲跌", "Down", 15},
    {11, 0, "区间放量", "Up", 16},
    {11, 1, "区间放量", "Down", 17},
    {11, 2, "区间放量", "VolumeColor", 18},
    {12, kEveryVariant, "特大多开", "Up", 37},
    {13, kEveryVariant, "特大多平", "Down", 38},
    {14, kEveryVariant, "特大空开", "Down", 39},
    {15, kEveryVariant, "特大空平", "Up", 40},
    {16, kEveryVariant, "大单托盘", "Up", 19},
    {17, kEveryVariant, "大单压盘", "Down", 20},
    {18, kEveryVariant, "大单锁盘", "TxtColor", 21},
    {19, 0, "竞价试买", "Up", 22},
    {19, 1, "竞价试卖", "Down", 23},
    {20, 0, "", "Level", std::nullopt},
    {20, 1, "接近涨停", "Up", 27},
    {20, 2, "封涨停板", "Up", 28},
    {20, 4, "封涨大减", "Down", 29},
    {20, 5, "打开涨停", "Down", 30},
    {20, 11, "接近跌停", "Down", 31},
    {20, 12, "封跌停板", "Down", 32},
    {20, 14, "封跌大减", "Up", 33},
    {20, 15, "打开跌停", "Up", 34},
    {20, kEveryVariant, "", "Level", -1},
    {21, 1, "竞价/尾盘对倒", "Level", 24},
    {21, 2, "竞价/尾盘拉升", "Up", 25},
    {21, 3, "竞价/尾盘打压", "Down", 26},
    {21, kEveryVariant, "", "Level", -1},
    {22, 0, "", "Level", -1},
    {22, kEveryVariant, "盘中强势", "Up", 35},
};

int variantOf(const marketdata::Alert& alert) {
  const int limit = alert.limitKind;
  switch (alert.type) {
    case 10: return alert.value1 > 0 ? 0 : 1;
    case 11: return alert.value2 > kNoValue ? 0 : alert.value2 < -kNoValue ? 1 : 2;
    case 20: return limit == 1 || limit == 2 || limit == 4 || limit == 5 ? alert.subKind * 10 + limit : 0;
    default: return alert.subKind;
  }
}

QString alertValue(const marketdata::Alert& alert, int priceDecimals) {
  const int decimals = priceDecimals >= 0 && priceDecimals <= 4 ? priceDecimals : 2, twoOrThree = decimals == 3 ? 3 : 2;
  const double first = alert.value1, second = alert.value2, third = alert.value3;
  const double lots = alert.security.market == 0 || alert.security.market == 1 ? second / 100 : second;
  const auto fixed = [](double value, int places) { return QString::number(value, 'f', places); };
  const auto percent = [&](double share) { return fixed(share * 100, 2) + u'％'; };
  const auto priceAnd = [&](double price, double volume) { return fixed(price, decimals) + u'/' + fixed(volume, 0); };
  switch (alert.type) {
    case 1:
      return QString("%1/(%2-%3)×%4")
          .arg(fixed(first, twoOrThree))
          .arg(alert.firstVolume)
          .arg(alert.firstVolume + qint64(alert.count - 1) * alert.step)
          .arg(alert.count);
    case 2: return fixed(second != 0 ? first / second : 0, twoOrThree) + u'/' + fixed(lots, 0);
    case 3:
    case 17: return priceAnd(first, lots);
    case 4:
    case 5:
    case 6:
    case 7:
    case 8:
    case 9:
    case 10:
    case 22: return percent(first);
    case 11: return fixed(first, 1) + u'倍' + (std::abs(second) > kNoValue ? percent(second) : QString());
    case 12:
    case 13:
    case 14:
    case 15:
    case 19: return priceAnd(first, second);
    case 16: return priceAnd(third, lots);
    case 18: return fixed(first, decimals) + u'/' + fixed(third, decimals);
    case 20: return first > kNoValue ? priceAnd(first, second) : QString();
    case 21: return percent(first) + "/+" + fixed(second, 0);
    default: return {};
  }
}

}  // namespace

AlertTexts alertTexts(const marketdata::Alert& alert, int priceDecimals) {
  const auto look = std::ranges::find_if(kAlertLooks, [&, variant = variantOf(alert)](const AlertLook& each) {
    return each.type == alert.type && (each.variant == variant || each.variant == kEveryVariant);
  });
  if (look == std::end(kAlertLooks)) return {.value = alertValue(alert, priceDecimals)};
  const QString label = QString::fromUtf8(look->label);
  return {alert.type == 2 || alert.type >= 20 ? label : VyrUtil::F(label), look->colour, look->kind,
          alertValue(alert, priceDecimals)};
}
