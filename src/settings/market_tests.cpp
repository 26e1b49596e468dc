#include "settings/market_tests.h"

#include <QStringList>

#include "platform/base/values.h"
#include "securities/code_tests.h"
#include "securities/index_codes.h"
#include "securities/market_numbers.h"
#include "settings/broker_config.h"

using namespace securities;

bool hasThirdBoardIndexes() { return intOf(VyrQsCfg::sharedInstance().GetValue("HQ", "HQGGSUPGZZS")) > 0; }

Kind kindOfSecurity(int setcode, const QString& code) {
  constexpr int thirdBoard = 37;
  const bool dependsOnSwitch = setcode == thirdBoard || setcode == kEquitiesExchange;
  return kindOf(setcode, code.toStdString(), dependsOnSwitch && hasThirdBoardIndexes());
}

namespace VyrUtil {

QString GetMarketDes(const QString& code, int setcode) {
  if (code.isEmpty()) return {};
  const std::string text = code.toStdString();
  const std::string_view name = marketName(setcode, text);
  return QString::fromUtf8(name.data(), qsizetype(name.size()));
}

bool IsZs(const QString& code, int setcode) { return isIndex(setcode, code.toStdString()); }
bool IsABzs(const QString& code, int setcode) {
  return (setcode == kShenzhen || setcode == kShanghai) && IsZs(code, setcode);
}
bool IsGzZs(const QString& code, int setcode) { return setcode == kEquitiesExchange && IsZs(code, setcode); }

bool IsSHZSAg(const QString& code, int setcode) {
  static const QStringList names{"深圳A股", "上海A股", "创业板", "中小板"};
  return names.contains(GetMarketDes(code, setcode));
}

bool IsSHZSBg(const QString& code, int setcode) {
  const QString name = GetMarketDes(code, setcode);
  return name == "深圳B股" || name == "上海B股";
}

bool IsABGG(const QString& code, int setcode) {
  const std::string text = code.toStdString();
  if (text.size() != 6) return false;
  if (setcode == kShenzhen) return !startsWithAny(text, {"15", "16", "17", "18", "39", "131"});
  if (setcode != kShanghai || startsWithAny(text, {"880", "20"}) || isShanghaiIndexNumber(text)) return false;
  return !text.starts_with('5') || text.starts_with("58");
}

bool IsABGG2(const QString& breedType) {
  static const QStringList words{"ABGG", "KCB", "AGG", "BGG", "CYB", "BZAG"};
  return words.contains(breedType);
}

bool IsGgSetCode(int setcode) {
  switch (setcode) {
    case 26:
    case 27:
    case kHongKong:
    case 32:
    case 48:
    case 49:
    case kHongKongConnect: return true;
    default: return false;
  }
}

int GetSetcode(const QString& code, int setcode) {
  const std::string text = code.toStdString();
  if (startsWithAny(text, {"4", "8", "92"})) return kEquitiesExchange;
  if (text.starts_with("900")) return kShanghai;
  if (text.starts_with("200")) return kShenzhen;
  if (text.starts_with("299")) return 43;
  return text.size() == 5 ? kHongKongConnect : setcode;
}

}  // namespace VyrUtil
