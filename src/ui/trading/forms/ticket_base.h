// `OrderTicketBase`: an order ticket without its layout. It shows what its `SecurityLookup` holds, tells it what the
// user does, and gives an `OrderFlow` the order when the button is pressed. Both tickets derive from it and only say
// which rows there are and where they stand.
//
//   ticket_base.cpp    making it, showing the state, ordering
//   entry_fields.cpp   typing, steppers, clearing
//   ticket_life.cpp    logins, coming and going, securities and prices from other screens
//
// Which field a key goes to is told in ticket_keys.h.
#pragma once

#include "platform/base/notifications.h"
#include "platform/base/timers.h"
#include "trading/ordering/lookup/security_lookup.h"
#include "trading/ordering/order_in_flight.h"
#include "trading/ordering/price_steps.h"
#include "trading/ordering/suitability.h"
#include "ui/shell/page/page_message.h"
#include "ui/trading/forms/sub_form.h"
#include "ui/trading/forms/ticket_keys.h"

class CollateralTransfer;
class ContractChoice;

class OrderTicketBase : public TicketForm, public OrderForm, public LookupDelegate, public DigitForm {
 public:
  ~OrderTicketBase() override;

  // --- for its screen ---

  Weak<VyrVCProtocol> vcdelegate;  // is told the ticket's security and its price limits
  Weak<DbpTradeDelegate> m_dbpDelegate;
  void setM_queryDelegate(Weak<WtTradeDelegate> list);

  const TicketKind& kind() const { return m_lookup.kind(); }
  virtual QSizeF neededSize() = 0;

  // Binds it to the session that is active now; what was entered stays only for the same accounts.
  void OnUserLogin() { UpdateHostType(kind().host); }
  void UpdateHostType(HostType side);
  void viewDidAppear();
  void viewDidDisappear();

  // Its extras may hold a list's row (ticket_delegates.h), and "SDPRICE" with "SDPRICEFLAG".
  void SetZqInfo(const SecurityInfo& security);
  // Of the order book beside it. An emptied ticket takes the book's security, too.
  void ChangeWtPrice(const SecurityInfo& quoted, const QString& price);
  void UpdateBhxj(const PageMessage& message) { m_lookup.UpdateBhxj(message); }
  void getDBPHZGDDMData(const UnlockedAccount& ordinary);
  void cleanscreen() override;
  QWidget* fieldForDigit() override { return m_keys.fieldForDigit(); }

  void doneButtonClick();
  void setFrame(const QRectF& frame) override;

  // --- for its sub-forms ---

  SecurityLookup& lookup() { return m_lookup; }
  TicketServices& services() { return *m_services; }
  const Weak<WtTradeDelegate>& queryList() const { return m_queryDelegate; }
  bool hasNewInput() const override { return m_hasNewInput; }
  // Of the chosen contract, or of all over the security.
  std::optional<qint64> maximum() const override;
  QString owedByContract() const;  // see ContractChoice::owed
  void showState();
  // The user has entered or chosen something: an order that was asked for before isn't the one any more that he sees.
  void noteNewInput();
  // The quantity no longer follows the maximum.
  void forgetShare();

 protected:
  OrderTicketBase(const TicketKind& kind, const QSizeF& size);
  // The last step of a ticket's constructor.
  void build();

  // For the present security and price type. The caption of `TicketItem::order` is the button's title.
  virtual TicketRows rows() = 0;
  virtual TicketArrangement layOut(const TicketRows& rows) = 0;
  // The quantity is now 1/`divisor` of the maximum; 0: it is no longer such a fraction.
  virtual void UpdateNumButColor(int /*divisor*/) {}
  bool offersContract() const { return m_contracts != nullptr; }

  // One step of the price or of a quantity.
  void step(TicketItem item, Step direction);

  bool focusNextPrevChild(bool next) override;
  void keyPressEvent(QKeyEvent* event) override;
  void OnChoosing() override { noteNewInput(); }

 private:
  struct TypedQuantity {
    QString text;
    QuantityUnit unit{};  // the unit shown when the first digit was typed
  };

  // ticket_base.cpp
  void addSubForms();
  void addFixedTexts();
  void showChoices();
  void showFigures();
  void showNotes();
  void showRows();
  OrderDraft draft();
  bool confirmsUnasked() { return !m_hasNewInput && m_orders.insist(); }
  void OnGetWcdbbl();

  QString shownCode() const override;
  void focusField(TicketField field) override;
  void OnBusyChanged() override;
  void OnOrderSent(const OrderDraft& order) override;
  void OnOrderReported(const OrderDraft& order, TradeOutcome outcome) override;
  void OnAgreementSigned() override { m_lookup.OnQueryZqxx(); }

  void OnLookupChanged() override { showState(); }
  void OnSecurityAnnounced() override;
  void OnLimitsChanged() override;
  void OnChoiceNeeded(const TicketQuestion& question) override;
  void OnWrongBoard(const QString& tip) override { m_services->tell(tip); }
  void OnRiskAnnounced(const QString& text, int riskFlag, const QString& messageTitle) override;
  void OnProductCheckWanted(const QString& remark) override;
  securities::QuoteEntitlements quoteEntitlements() const override;
  TransferAccount transferAccount() const override;

  // entry_fields.cpp
  void addEntries();
  void addQuickQuantities();
  void OnEdited(TicketItem item);
  void leaveMarketOrder();
  bool takesPriceFrom(TicketItem item);
  bool takesCode();
  void OnEscape();
  void OnCodeEdited();
  void OnCodeLeft();
  void OnPriceEdited();
  void finishPrice();
  void takeShare(int divisor);
  void followMaximum();
  void noteQuantity(TicketItem quantity);
  std::optional<QuantityUnit> typedUnit(TicketItem quantity) const;
  void enter(EnteredSecurity security, const QVariantMap& row);
  void forgetQuantities();
  void forgetSecurity();

  // ticket_life.cpp
  void OnQuitJy(const Notice& notice);
  bool keepsEntryOnAppearing();

  const std::shared_ptr<TicketServices> m_services;
  SecurityLookup m_lookup;
  OrderFlow m_orders;
  SecurityRiskTalk m_riskTalk;
  Weak<WtTradeDelegate> m_queryDelegate;

  std::vector<std::unique_ptr<SubForm>> m_subForms;
  CollateralTransfer* m_transfer = nullptr;  // one of `m_subForms`, as is the next
  ContractChoice* m_contracts = nullptr;
  bool m_isBuilt = false;
  bool m_hasNewInput = false;
  bool m_isHiddenByLock = false;

  TicketKeys m_keys{*this, {this, &OrderTicketBase::doneButtonClick}, {this, &OrderTicketBase::OnEscape}, [this] {
                      return confirmsUnasked();
                    }};
  TicketEntry& m_codeEntry;
  QString m_ratio;     // of a credit account's collateral, as the broker words it
  Timer m_pricePause;  // delays the request for the maximum until typing or stepping the price pauses
  int m_share = 0;     // the divisor of the quick quantity in the field; 0 when the user has typed one
  std::map<TicketItem, TypedQuantity> m_typedQuantities;
};
