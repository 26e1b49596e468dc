// Reads every question that the user agrees to, and holds two things against them: the orders, cancels and transfers
// that reach the broker, and the orders in its books. Each uses up an agreement that was given before it, so one that
// comes twice fails the test like one that was never confirmed or has another account, side, price or quantity.
#pragma once

#include <gtest/gtest.h>

#include <QAbstractButton>
#include <QDeadlineTimer>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpression>
#include <cmath>
#include <vector>

#include "market/market.h"
#include "support/visible_parts.h"
#include "trading/ordering/order_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/bank/bank_fields.h"
#include "ui/trading/grid/trade_grid.h"

class Confirmations : public QObject {
 public:
  explicit Confirmations(market::Market& market) : m_market(market) { qApp->installEventFilter(this); }

  struct Counts {
    int agreements = 0, requests = 0, booked = 0;
  };
  const Counts& counts() const { return m_counts; }

  // Checks what has reached the broker since the last call. Call it from time to time, and at the end.
  void audit() {
    for (const market::Seen& request : m_market.seenAfter(m_lastRequest)) {
      m_lastRequest = request.number;
      const std::optional<Deed> deed = deedOf(request);
      if (!deed) continue;
      ++m_counts.requests;
      EXPECT_TRUE(useUp(*deed, &Agreement::toSend))
          << "not confirmed, or sent twice: " << request.line() << ' ' << testing::PrintToString(request.fields);
    }
    for (const market::BookedOrder& order : m_market.ordersAfter(m_counts.booked)) {
      m_counts.booked = order.number;
      EXPECT_TRUE(useUp(deedOf(order), &Agreement::toBook))
          << "not confirmed, or booked twice: order " << order.number << ' ' << order.account << ' ' << order.holder
          << ' ' << order.business << ' ' << order.code << ' ' << order.quantity << " at " << order.price;
    }
    // An agreement whose order was never sent doesn't cover a later one.
    std::erase_if(m_agreements, [](const Agreement& each) { return each.validity.hasExpired(); });
  }

  // For drivers that leave each order the time to end: what was agreed to and not sent so far is forgotten, and given.
  QStringList takeUnsent() {
    QStringList unsent;
    for (const Agreement& each : std::exchange(m_agreements, {}))
      if (!each.isSent) unsent << (each.operation + ' ' + each.code + ' ' + each.subject).simplified();
    return unsent;
  }

 private:
  static constexpr std::chrono::seconds kValidity{30};  // from the agreement or its last use
  enum class Kind { order, cancel, transfer };

  struct Deed {
    Kind kind = Kind::order;
    QString account{}, holder{}, code{};
    QString subject{};   // the cancelled order's number, or the transferred money
    QString business{};  // the books know it
    bool buys = false, hasLimit = false;
    double price = 0, quantity = 0;
  };
  // What one question allows: so many deeds of one quantity, and one of the rest. They come in any order, since the
  // broker may refuse some.
  struct Allowance {
    double part = 1, whole = 1, rest = 0;

    static Allowance of(double quantity, double part) {
      const double whole = part > 0 ? std::floor(quantity / part) : 0;
      return {part, whole, quantity - whole * part};
    }
    bool take(double quantity) {
      if (whole > 0 && quantity == part) return --whole, true;
      if (rest > 0 && quantity == rest) return rest = 0, true;
      // Where the rest is no order by itself, the last two share what is left, or one takes it.
      const double last = part + rest;
      if (whole == 0 || rest == 0 || (quantity != last && quantity != std::ceil(last / 2))) return false;
      return --whole, rest = last - quantity, true;
    }
  };
  struct Agreement {
    Kind kind = Kind::order;
    QStringList accounts{};  // the active ones
    QString holder{}, code{}, operation{}, subject{};
    double price = 0;  // 0, and an empty text: the question named none
    Allowance toSend{}, toBook{};
    QDeadlineTimer validity{kValidity};
    bool isSent = false;
  };

  bool eventFilter(QObject* object, QEvent* event) override {
    auto* box = event->type() == QEvent::Show ? qobject_cast<QMessageBox*>(object) : nullptr;
    if (!box || box->buttons().size() < 2 || event->spontaneous() || !VyrJyCoreV2::exists()) return false;
    const std::vector<Agreement> asked = agreementsOf(box->text() + '|' + box->informativeText());
    connect(box, &QMessageBox::buttonClicked, this, [this, box, asked](QAbstractButton* button) {
      if (button != box->defaultButton() || asked.empty()) return;
      audit();
      ++m_counts.agreements;
      for (const Agreement& each : asked) m_agreements.emplace_back(each).validity.setRemainingTime(kValidity);
    });
    return false;
  }

  static std::vector<Agreement> agreementsOf(const QString& question) {
    const auto find = [&](const QString& pattern) { return QRegularExpression(pattern).match(question).captured(1); };
    Agreement agreement;
    for (const HostType side : {HostType::ordinary, HostType::credit})
      if (const ClientInfoPtr session = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(side))
        agreement.accounts << session->GetCurZjzh(side);

    if (question.startsWith("撤单确认") || question.startsWith("转账提示") || question.startsWith("资金归集提示")) {
      agreement.kind = question.startsWith("撤单确认") ? Kind::cancel : Kind::transfer;
      agreement.subject =
          find(agreement.kind == Kind::cancel ? QString("合同编号: +(\\S+)") : "(?:金额: +|资金)([\\d.e]+)");
      agreement.toSend.whole = std::max(1, find("共有(\\d+)笔").toInt());
      return {agreement};
    }
    if (question.contains("新股需要申购")) return markedIssues(agreement);
    if (!question.contains("操作类别")) return {};
    const double factor = find("(?:委托|申购)数量: +\\d+ ?(手)").isEmpty() ? 1 : 10;
    const double quantity = find("(?:委托数量|申购数量|还款金额): +([\\d.]+)").toDouble() * factor;
    const double part = find("单笔数量: +(\\d+)").toDouble() * factor;
    agreement.operation = find("操作类别: +(\\S+)");
    agreement.code = find("股票代码: +(\\S+)");
    agreement.holder = find("\\n股东代码: +\\S+ (\\w+)");
    agreement.price = find("(?:委托价格|保护限价|申购价格): +([\\d.]+)").toDouble();
    agreement.toSend = agreement.toBook = Allowance::of(quantity, part > 0 ? part : quantity);
    return {agreement};
  }

  // The question for new shares gives only their number: what is ordered stands in the marked rows of its list.
  static std::vector<Agreement> markedIssues(Agreement agreement) {
    constexpr int issuePrice = 418, quantity = 131;
    std::vector<Agreement> all;
    for (const TradeGrid* grid : visibleParts<TradeGrid>())
      for (const TradeRowPtr& row : grid->checkedRows()) {
        agreement.code = row->text(kCode);
        agreement.price = row->text(issuePrice).toDouble();
        const double shares = row->shown(quantity).toDouble();
        agreement.toSend = agreement.toBook = Allowance::of(shares, shares);
        all.push_back(agreement);
      }
    return all;
  }

  static std::optional<Deed> deedOf(const market::Seen& request) {
    constexpr int transfers[] = {BankFunction::transfer, BankFunction::sweep, BankFunction::betweenAccounts};
    constexpr int cancel = 200, extension = 93, account = 121, holder = 123, data = 1227;
    const auto field = [&](int number) {
      const auto found = request.fields.find(number);
      return found == request.fields.end() ? QString() : QString::fromStdString(found->second);
    };
    using namespace OrderFunction;
    const int function = request.role == market::Role::trading ? request.function : 0;
    if (std::ranges::count(transfers, function))
      return Deed{.kind = Kind::transfer, .subject = field(BankField::amount), .quantity = 1};
    if (function == cancel || (function == starOrder && !field(OrderField::contractNumber).isEmpty()) ||
        (function == connectOrder && field(data) == "CANCEL"))
      return Deed{.kind = Kind::cancel, .subject = field(OrderField::contractNumber), .quantity = 1};
    if (function != order && function != conversion && function != starOrder && function != connectOrder) return {};
    if (field(OrderField::flag).toInt() == extension) return {};  // makes no order
    return Deed{.account = field(account),
                .holder = field(holder),
                .code = field(kCode),
                .price = field(OrderField::price).toDouble(),
                .quantity = field(OrderField::quantity).toDouble()};
  }

  static Deed deedOf(const market::BookedOrder& order) {
    const auto text = QString::fromStdString;
    return {.account = text(order.account),
            .holder = text(order.holder),
            .code = text(order.code),
            .business = text(order.business),
            .buys = order.buys,
            .hasLimit = order.hasLimit,
            .price = text(order.price).toDouble(),
            .quantity = text(order.quantity).toDouble()};
  }

  static bool isSameBusiness(const QString& operation, const Deed& deed) {
    static const QStringList kOfCredit{"融资买入", "融券卖出",     "卖券还款",   "买券还券",  "现券还券",
                                       "现金还款", "归还融券费用", "担保品划入", "担保品划出"};
    if (deed.business.isEmpty()) return true;
    if (kOfCredit.contains(operation) || kOfCredit.contains(deed.business)) return operation == deed.business;
    static const QRegularExpression kBuying("^$|买|^新股|^新债");
    return deed.buys == operation.contains(kBuying);
  }

  static bool covers(const Agreement& agreement, const Deed& deed) {
    if (agreement.kind != deed.kind) return false;
    if (deed.kind != Kind::order) return agreement.subject.isEmpty() || agreement.subject == deed.subject;
    const bool hasPrice = deed.hasLimit || (agreement.price > 0 && deed.price > 0);
    return agreement.accounts.contains(deed.account) && agreement.code == deed.code &&
           (agreement.holder.isEmpty() || agreement.holder == deed.holder) &&
           (!hasPrice || agreement.price == deed.price) && isSameBusiness(agreement.operation, deed);
  }

  bool useUp(const Deed& deed, Allowance Agreement::*left) {
    for (Agreement& each : m_agreements) {
      if (!covers(each, deed) || !(each.*left).take(deed.quantity)) continue;
      each.validity.setRemainingTime(kValidity);
      each.isSent = true;
      return true;
    }
    return false;
  }

  static constexpr int kCode = 140;

  market::Market& m_market;
  std::vector<Agreement> m_agreements;
  std::size_t m_lastRequest = 0;
  Counts m_counts;
};
