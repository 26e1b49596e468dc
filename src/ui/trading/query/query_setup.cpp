/*
 * Reads the comma-separated numbers of a run tag into a QuerySetup and answers from fixed tables
 * of kinds which request index the list stands for, whether its request takes dates, and which
 * boxes and bars it shows. The broker is passed to the answers that depend on it, so no answer
 * rests on an earlier call. The check of a date range stands apart from the setup and needs only
 * the kind, the broker and the two dates.
 */
#include "ui/trading/query/query_setup.h"

#include <QDate>
#include <QHash>

#include "platform/base/values.h"
#include "settings/broker_codes.h"

namespace {

// A kind with a case of its own is decided by the broker alone; the list of kinds is looked at
// only for the rest.
bool isQueryHistory(int kind, const QString& broker) {
  using namespace edition;
  static const QList<int> always = {35,  57,  58,  60,  61,  108, 120, 122, 124, 136, 137, 142,
                                    144, 159, 165, 172, 173, 176, 192, 194, 206, 207, 216, 222,
                                    225, 236, 243, 244, 245, 246, 252, 253, 255, 257};
  switch (kind) {
    case QueryKind::bankTransfers: return !isOneOf(broker, {VOLK, VUGE, VUKA});
    case 103:
    case 104:
    case 223: return broker != VUKA;
    case 164: return broker == VAKE;
    case QueryKind::extensions:
    case QueryKind::extensionsWithDays: return broker == VOBE;
    default: return always.contains(kind);
  }
}

}  // namespace

QuerySetup QuerySetup::ofRunTag(const QString& runTag) {
  const QStringList fields = runTag.split(u',');
  // value() gives an empty string past the end, so a short tag needs no check of its length.
  const auto number = [&](int at) { return intOf(fields.value(at)); };
  const bool knowsBoard = number(6) > 0 && number(6) <= int(QueryBoard::neeqOfferingInquiry);
  return {.WTtag = number(0),
          .WTtag2 = number(1),
          .m_nhostype = HostType(number(2)),
          .m_bxgcbjflag = number(3) > 0 && number(1) == QueryKind::fundsAndPositions,
          .m_nzdhy_tradetype = number(5),
          .board = knowsBoard ? QueryBoard(number(6)) : QueryBoard::none,
          .m_bhascheckbox = number(7) != 0,
          .m_bbsflag = number(8) != 0};
}

int QuerySetup::GetQueryindexFromTag(const QString& broker) const {
  static const QHash<int, int> ofCredit = {{2, 157},  {3, 109},  {8, 111},  {9, 102},  {10, 105},
                                           {11, 121}, {12, 103}, {13, 104}, {14, 107}, {15, 108},
                                           {20, 110}, {21, 112}, {23, 114}, {29, 164}, {30, 165}};
  if (!isCredit()) return WTtag2;
  // On a credit list kind 2 gives 157, and a kind without an entry, such as 146, stays as it is.
  return WTtag2 == 29 && broker == edition::VUGE ? 167 : ofCredit.value(WTtag2, WTtag2);
}

bool QuerySetup::IsLscx(const QString& broker) const {
  // The family comes first: kind 35 takes dates in families 2 and 4, kind 74 in family 7 alone.
  switch (WTtag) {
    case 2: return isQueryHistory(WTtag2, broker);
    case 3: return WTtag2 == 18 || WTtag2 == 90 || WTtag2 == 92;
    case 4: return WTtag2 >= 34 && WTtag2 <= 38;
    case 7: return WTtag2 == 74 || WTtag2 == 75;
    default: return false;
  }
}

bool QuerySetup::IsHasCheckBox() const {
  using namespace QueryKind;
  return m_bhascheckbox || QList{166, extensions, extensionsWithDays, subscriptions}.contains(WTtag2);
}

bool QuerySetup::IsViewHasBarView() const {
  using namespace QueryKind;
  return !QList{borrowing, financingDebt, lendingDebt, debtManagement}.contains(WTtag2);
}

bool QuerySetup::isNeeq() const {
  // Relies on the order of the enumeration: 3 to 6 are one run, and 13 lies apart from it, behind
  // the Beijing boards.
  return (board >= QueryBoard::neeq && board <= QueryBoard::neeqAuction) || board == QueryBoard::neeqOfferingInquiry;
}

QString faultOfDateRange(int kind, const QString& broker, int start, int end) {
  static const QList<int> limited = {57, 58, 60, 136, 137, 159, 164, 172, 173, 192, 246, 252, 253, 255, 257};
  const auto dateOf = [](int number) { return QDate::fromString(QString::number(number), "yyyyMMdd"); };
  const int limit = broker == edition::VUGE ? 60 : 365;
  // Exactly the limit is still allowed: 20240101 to 20241231 is 365 days and passes, 20250101 as
  // the end is refused. A reversed range has negative days and falls through to the last check,
  // which can compare the plain numbers because yyyyMMdd sorts by date.
  if (broker != edition::VUJI && limited.contains(kind) && dateOf(start).daysTo(dateOf(end)) > limit)
    return QString("查询间隔不能大于%1天").arg(limit);
  return end < start ? "时间设置错误" : QString();
}
