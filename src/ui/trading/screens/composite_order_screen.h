// The screen of one kind of order: the ticket, the quotes of its security, and the query pages that belong to it. It
// has no trading rules: it places its parts (composite_layout.h) and carries messages between them.
#pragma once

#include "ui/trading/screens/composite_layout.h"
#include "ui/trading/screens/ticket_screen.h"

class VyrGgInfoComboController;
class VyrMmpViewController;
class VyrZstViewController;

class CompositeOrderScreen : public TradeScreen, public TradeQueryDelegate {
 public:
  CompositeOrderScreen(ScreenGeneration generation, const VyrItemInfo& item, const QVariantMap& param)
      : TradeScreen(item, param), m_generation(generation) {}

  void OnPushVC(const PageMessage& message) override;
  bool IsSameTradeQueryView(const Page* queryPage) const override;

  // Null until the view is made, and for what the arrangement lacks.
  VyrGgInfoComboController* sidePanel() const { return m_gginfovc; }

 protected:
  void viewDidLoad() override;
  void viewDidAppear() override;
  void layOut(const QSizeF& size) override;
  void OnQuitJy(const Notice& notice) override;

 private:
  void addTicket();
  void addQuotes();
  void showSecurity(const SecurityInfo& security);
  void clearQuotes();

  const ScreenGeneration m_generation;
  CompositePlan m_plan;
  TicketScreen* m_buyvc = nullptr;
  VyrGgInfoComboController* m_gginfovc = nullptr;
  VyrMmpViewController* m_mmpvc = nullptr;
  VyrZstViewController* m_zstvc = nullptr;
  VyrTabViewController *m_uptab = nullptr, *m_downtab = nullptr;
  View *m_besideTicket = nullptr, *m_belowTicket = nullptr;
};

template <ScreenGeneration generation>
class OrderScreenOfGeneration : public CompositeOrderScreen {
 public:
  explicit OrderScreenOfGeneration(const VyrItemInfo& item = {}, const QVariantMap& param = {})
      : CompositeOrderScreen(generation, item, param) {}
};

using VyrComboBuyController2 = OrderScreenOfGeneration<ScreenGeneration::second>;
using VyrComboBuyController3 = OrderScreenOfGeneration<ScreenGeneration::third>;
using VyrComboBuyController2022 = OrderScreenOfGeneration<ScreenGeneration::newest>;
