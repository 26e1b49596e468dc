/*
 * Turns one row of a list of issues into the terms that the ticket shows and the facts with which
 * the lookup starts. The ticket hands over the row before it starts the lookup, so what is written
 * into the security here is in time for it. The terms are kept until the next row replaces them;
 * an empty row clears them when the security is forgotten. In between they fill the labels at each
 * change of state and tell the order draft whether the issue came from a list.
 */
#include "ui/trading/forms/subscription.h"

#include "platform/base/values.h"
#include "securities/account_kinds.h"
#include "securities/security_kinds.h"
#include "settings/screen_texts.h"
#include "ui/trading/forms/ticket_base.h"

namespace {

// Reads the cells of a row by the column indexes that come with the row itself. It holds
// references only and must not outlive the arguments of `readIssue`.
class IssueRow {
 public:
  IssueRow(const TicketKind& kind, const DateSave& row, const BranchProfile& profile)
      : m_kind(kind), m_row(row), m_profile(profile) {}

  // An index may be negative or beyond the row. `cell` then gives an empty text, so only those
  // callers ask `has` first for whom a missing column differs from an empty one.
  bool has(int column) const { return column >= 0 && column < m_row.arrayData.size(); }
  QString cell(int column) const { return m_row.arrayData.value(column); }

  // Of the shareholder account that subscribes.
  int category() const {
    // The row's own category wins. Without that column the name of the market decides, and a name
    // that is neither of the two, or an empty one, counts as Shanghai.
    if (has(m_row.m_nxgsg_zhlbindex)) return intOf(cell(m_row.m_nxgsg_zhlbindex));
    const QString market = cell(m_row.m_nxgsg_sclbindex);
    return market.startsWith(u"深圳") || market.endsWith(u"创业板") ? AccountCategory::shenzhenA
                                                                    : AccountCategory::shanghaiA;
  }

  // Nothing means that the row doesn't settle the market, and `readIssue` keeps the one that the
  // security had. Beijing is tested before the other equities exchange because both accept the
  // same accounts.
  std::optional<int> market() const {
    constexpr int kBeijingIssues = 42;
    const bool isOfEquities = securities::isEquitiesExchangeAccount(category());
    if (m_kind.IsBjsGn() && (isOfEquities || category() == AccountCategory::beijing || category() == kBeijingIssues))
      return securities::kBeijing;
    if (m_kind.IsXsbGn() && isOfEquities) return securities::kEquitiesExchange;
    // What passes this line is at most `shanghaiA`: that value itself means Shanghai, a smaller
    // one Shenzhen.
    if (m_kind.isBoardSubscription() || category() > AccountCategory::shanghaiA) return std::nullopt;
    return category() == AccountCategory::shanghaiA ? securities::kShanghai : securities::kShenzhen;
  }

  // The lists of shares hold bonds, too.
  bool isBond() const {
    // The same column may hold a word or a number. A word is evidence of a bond here; a number is
    // the unit itself in `unit`.
    const QString word = cell(m_row.m_nxgsg_msgsindex);
    return m_kind.subscribesBonds() || word == u"张" || word == u"手";
  }

  // A positive number in the row goes before all defaults. Without one, shares count in 100 or
  // 500, and bonds in 1 or 10 by the branch's setting for the market of the account.
  qint64 unit() const {
    // Some brokers put the word of the unit there.
    if (const qint64 named = longOf(cell(m_row.m_nxgsg_msgsindex)); named > 0) return named;
    if (!isBond()) return m_kind.isBoardSubscription() ? 100 : 500;
    const int unitCode = category() == AccountCategory::shanghaiA ? m_profile.nshgzdw : m_profile.nszgzdw;
    return unitCode != 0 ? 1 : 10;  // 1 手 is 10 张
  }

  // A missing column gives an empty text, not a zero. Otherwise the limit is raised to one unit: 1
  // with a unit of 500 becomes 500. VOBE and VUKA show a positive limit as it is, so there the 1
  // stays; a 0 becomes 500 there, too.
  QString leastQuantity() const {
    if (!has(m_row.m_nxgsg_sgxxindex)) return {};
    const qint64 least = longOf(cell(m_row.m_nxgsg_sgxxindex));
    return QString::number(least > 0 && m_kind.atBroker(edition::VOBE, edition::VUKA) ? least
                                                                                      : std::max(least, unit()));
  }

  // The subscription quota that the investor's holdings give; nothing while the broker hasn't told it.
  std::optional<qint64> quota(const QString& code) const {
    // At VOGI the column must be in the row; otherwise the figures of the account are used as at
    // other brokers.
    const bool brokerNamesIt = (m_kind.atBroker(edition::VOBE) && m_kind.isCredit()) ||
                               (m_kind.atBroker(edition::VOGI) && has(m_row.m_nxgsg_zdksindex));
    if (brokerNamesIt) return longOf(cell(m_row.m_nxgsg_zdksindex));
    const securities::Kind board = securities::kindOf(category(), code.toStdString());
    // An account that is neither Shenzhen A nor Shanghai A keeps this zero, which is a known quota
    // of nothing. An empty text from the broker is different: it means that the quota is unknown.
    QString told = "0";
    // CYB has a figure of its own only while the row's flag says so; KCB always has one.
    if (category() == AccountCategory::shenzhenA)
      told = board == securities::Kind::CYB && m_row.m_bcybedflag ? m_row.xgsg_ed_szcyb : m_row.xgsg_ed_sz;
    if (category() == AccountCategory::shanghaiA)
      told = board == securities::Kind::KCB ? m_row.xgsg_ed_shkcb : m_row.xgsg_ed_sh;
    return told.isEmpty() ? std::nullopt : std::optional(longOf(told));
  }

  // -1 tells a row without a phase from one whose phase is 0.
  int inquiryFlag() const {
    const QString phase = cell(m_row.m_nxgsg_xtparamindex);
    return phase.isEmpty() ? -1 : intOf(phase);
  }

 private:
  const TicketKind& m_kind;
  const DateSave& m_row;
  const BranchProfile& m_profile;
};

QString subscriptionWarning(const TicketKind& kind) {
  if (!kind.atBroker(edition::VUKA)) return {};
  // Ends in the middle of a sentence. Each text below completes it with its own next words, so a
  // change here has to fit all of them.
  const QString risks =
      "新股/新债上市后可能会跌破发行价。您应当充分了解发行人的各项风险因素，密切关注新股/"
      "新债中止发行、不被交易所批准上市，"
      "以及市场波动下的投资风险，审慎参与新股/新债";
  const QString inBeijing = "温馨提示：\r" + risks + "交易，并依据中签结果履行资金交收义务。";
  if (kind.subscription == SubscriptionKind::beijing)
    return "可以参与本次申购，同一投资者多次申购时，以首笔有效申报为准\r\r" + inBeijing;
  if (kind.subscription == SubscriptionKind::beijingInquiry) return inBeijing;
  return "温馨提示：\r1、" + risks +
         "申购；\r"
         "2、您应依据中签结果履行资金交收义务，确保在中签缴款日收市前资金账户内有足额资金用于中签缴款，资金不足部分视为"
         "放弃认购；\r"
         "3、如您连续12个月内累计出现3次中签后未足额缴款的情形时，6个月内不得参与新股、可转换公司债券、可交换公司债券申"
         "购。\r"
         "4、为了便于您及时履行资金交收义务，我们为您提供“新股中签资金预冻结”服务，您可至网厅“业务办理-"
         "中签资金预冻结设置”"
         "菜单查询该功能目前开通/关闭状态，并根据自身实际需要进行调整。";
}

}  // namespace

// Fills `security` besides returning the terms. Its code must be set before the call, since the
// quota depends on the board that the code belongs to.
IssueTerms readIssue(const TicketKind& kind, const DateSave& saved, EnteredSecurity& security,
                     const BranchProfile& profile) {
  // `isListed` stays false here, and `addTo` turns that into an order for an unlisted issue.
  // `security` is left as it was.
  if (saved.arrayData.isEmpty()) return {};
  const IssueRow row(kind, saved, profile);
  IssueTerms terms{
      .leastQuantity = row.leastQuantity(), .mostQuantity = row.cell(saved.m_nxgsg_sgsxindex), .isListed = true};
  if (row.has(saved.m_nxgsg_nameindex)) security.name = row.cell(saved.m_nxgsg_nameindex);
  security.market = row.market().value_or(security.market);
  security.subscriptionUnit = row.unit();
  security.isBond = row.isBond();
  // An issue at a fixed price ends within this branch; the range of prices, the dates and the
  // inquiry phase are read only for the kinds where the user names the price.
  if (!kind.isBoardSubscription()) {
    security.issuePrice = terms.price = row.cell(saved.m_nxgsg_sgjgindex);
    const qint64 most = longOf(terms.mostQuantity);
    const std::optional<qint64> quota = row.isBond() ? most : row.quota(security.code);  // bonds need no holdings
    // The smaller of both limits counts: with 9000 for the issue, a quota of 5000 gives 5000 and
    // one of 12000 gives 9000. An unknown quota is not written at all, so it isn't mistaken for
    // zero.
    if (kind.subscription == SubscriptionKind::shares && quota) security.quota = std::min(most, *quota);
    return terms;
  }
  terms.price = row.cell(saved.m_nxgsg_jgxxindex);
  terms.highestPrice = row.cell(saved.m_nxgsg_jgsxindex);
  terms.state = row.cell(saved.m_nxgsg_fxztindex);
  terms.date = row.cell(saved.m_nxgsg_fxrqindex);
  terms.firstDay = row.cell(saved.m_nxgsg_ksrqindex);
  terms.lastDay = row.cell(saved.m_nxgsg_zzrqindex);
  // Limits that meet leave no choice, so the price is filled in. They are compared as numbers
  // because "10" and "10.00" are the same price.
  if (std::abs(doubleOf(terms.price) - doubleOf(terms.highestPrice)) < 0.00001) security.price = terms.price;
  security.inquiryFlag = row.inquiryFlag();
  return terms;
}

// Without a session a default profile takes the place of the branch's, so bonds are then counted
// by its default settings.
void Subscription::takeRow(const DateSave& row, EnteredSecurity& security) {
  const ClientInfoPtr& session = m_ticket.lookup().session();
  m_terms = readIssue(m_ticket.kind(), row, security, session ? *session : BranchProfile());
}

void Subscription::addTo(OrderDraft& order) { order.isUnlistedIssue = !m_terms.isListed; }

// Sets all labels, whether the ticket has a row for them or not; `subscriptionRows` decides which
// are seen. Terms that this kind of issue lacks are empty and clear what an earlier row left.
void Subscription::showState() {
  using enum TicketItem;
  for (const auto& [item, text] : {std::pair{issuePrice, m_terms.price},
                                   {highestPrice, m_terms.highestPrice},
                                   {leastQuantity, m_terms.leastQuantity},
                                   {mostQuantity, m_terms.mostQuantity},
                                   {issueState, m_terms.state},
                                   {issueDate, m_terms.date},
                                   {firstDay, m_terms.firstDay},
                                   {lastDay, m_terms.lastDay}})
    m_ticket.value(item).setText(text);
  // A tip that came with the security goes before the built-in warning.
  const QString& ofBroker = m_ticket.lookup().security().limitsTip;
  m_ticket.note(subscriptionTip)
      .setText(ofBroker.isEmpty() ? VyrUtil::F(subscriptionWarning(m_ticket.kind())) : ofBroker);
}
