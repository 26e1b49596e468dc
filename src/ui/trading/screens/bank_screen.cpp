#include "ui/trading/screens/bank_screen.h"

#include "ui/shell/containers/tab_page.h"
#include "ui/trading/bank/transfer_view.h"

void VyrBankController::viewDidLoad() {
  using enum TransferKind;
  const TransferKind kind = QList{in, out, balance, betweenAccounts}.value(runTagNumber(0), none);
  m_bankview = new ETradeBankView(kind, hostTypeAt(1));
  // A transfer has two feature ids, "own direction,other direction".
  const QString whole = featureId(), prefix = whole.chopped(whole.isEmpty() ? 0 : m_item.menuFeatureID.size());
  m_bankview->menuFeatureID = whole;
  if (kind == in || kind == out) {
    const QString own = whole.section(u',', 0, 0), other = whole.section(u',', 1, 1);
    (kind == in ? m_bankview->menuFeatureID : m_bankview->menuFeatureID2) = own;
    (kind == in ? m_bankview->menuFeatureID2 : m_bankview->menuFeatureID) = other.isEmpty() ? other : prefix + other;
  }
  view()->addSubview(m_bankview);

  const QString queries = m_item.runTagField(2);
  if (kind != balance && kind != none && !queries.isEmpty() && !frameItemOrEmpty(queries).childItems.empty()) {
    m_uptab = addQueryTabs(queries);
    m_line = addLine();
  }
  layOutAgain();
}

void VyrBankController::layOut(const QSizeF& size) {
  if (!m_bankview) return;
  const double split = m_line ? std::max(std::floor(size.height() / 2), m_bankview->tallest()) : size.height();
  m_bankview->setFrame({0, 0, size.width(), split});
  if (!m_line) return;
  m_line->setFrame({0, split, size.width(), 1});
  place(m_uptab, {0, split + 1, size.width(), std::max(0.0, size.height() - split - 1)});
}

void VyrBankController::changeScheme() {
  TradeScreen::changeScheme();
  if (m_bankview) m_bankview->changeScheme();
}

void VyrBankController::viewDidAppear() { m_bankview->viewDidAppear(); }

void VyrBankController::viewDidDisappear() { m_bankview->viewDidDisappear(); }

void VyrBankController::OnLoginSuc(const Notice&) {
  if (m_bankview) m_bankview->OnUserLogin();
}
