#include "trading/account_records.h"

#include "securities/server_clock.h"
#include "trading/broker_list.h"

namespace {

// Where a board has no word of its own, `plain` is used.
struct CategoryWords {
  int category;
  const char* plain;
  const char* inNeeqTicket = nullptr;
  const char* inBeijingTicket = nullptr;
  const char* inTransferList = nullptr;
};

constexpr CategoryWords kCategoryWords[] = {{0, "深A"},
                                            {1, "沪A"},
                                            {2, "深B"},
                                            {3, "沪B"},
                                            {12, "股转A", nullptr, "京A", "股转人民币"},
                                            {13, "股转B", nullptr, nullptr, "股转美元"},
                                            {14, "股转港", nullptr, nullptr, "股转港币"},
                                            {21, "郑交所"},
                                            {22, "上交所"},
                                            {23, "大交所"},
                                            {26, "中金所"},
                                            {38, "股转A", "股转A股", "京A"},
                                            {39, "股转B", "股转B股", "股转B股"},
                                            {40, "沪HK"},
                                            {41, "深HK"},
                                            {60, "京A"}};

QString categoryWord(int category, const char* CategoryWords::*form) {
  const auto words = std::ranges::find(kCategoryWords, category, &CategoryWords::category);
  return words == std::end(kCategoryWords) ? QString() : QString::fromUtf8(words->*form ? words->*form : words->plain);
}

}  // namespace

QString GDInfo::GetGdDescribe2(bool forNeeq) const {
  return categoryWord(zhlb, forNeeq ? &CategoryWords::inNeeqTicket : &CategoryWords::plain) + u' ' + gddm;
}

QString GDInfo::GetGdDescribe3(bool forBeijing) const {
  return categoryWord(zhlb, forBeijing ? &CategoryWords::inBeijingTicket : &CategoryWords::plain) + u' ' + gddm;
}

QString GDInfo::GetWtTypeStr2(int category) { return categoryWord(category, &CategoryWords::inTransferList); }

void Tradeccf::loadTradeccf(unsigned brokerId) {
  *this = {.lcgsdm = {"88", "98"},
           .exceptlcgsdm = {"88"},
           .m_bjjzndtex = true,
           .pledgePrefixes = brokerTradeSetting(brokerId, "ZYDM").remove(u' ').split(u',', Qt::SkipEmptyParts)};
}

bool Tradeccf::IsZyckgpdm(const QString& code) const {
  return std::ranges::any_of(
      QStringList{"09", "104", "105", "106", "107"} + pledgePrefixes,
      [&](const QString& prefix) { return code.size() > prefix.size() && code.startsWith(prefix); });
}

QDate exchangeDate(const QDateTime& moment) {
  const int date = securities::exchangeTime(moment.toSecsSinceEpoch()).date;
  return {date / 10000, date / 100 % 100, date % 100};
}
