// What happens in a ticket between a complete code and the order. The ticket tells it what the user does and shows what
// it holds; it knows no window.
//
//   base quote 4651 ──────────────┬─> market information 178 ─> security information 1124 ─> short quote 102,
//     unknown there: lookup 102 ──┘     and the quote again                                   if there is no price yet
//
// The maximum quantity is asked for as soon as it can be, and again when something that it depends on has changed.
// Nothing waits for an answer. Answers for an earlier code or login are dropped, and none changes a price, an account
// or a price type that the user has set. A question that gets no answer is asked once more; then the chain ends
// silently.
//
// A price that nobody has set is proposed anew in each phase of the day. An order for the closing price also drops one
// that comes from the order book.
#pragma once

#include "marketdata/base_quote.h"
#include "securities/quote_route.h"
#include "trading/ordering/board_rules.h"
#include "trading/ordering/lookup/account_choice.h"
#include "trading/ordering/lookup/maximum_query.h"
#include "trading/ordering/ticket_services.h"

// The ticket. It may call the lookup from any of these, but not destroy it.
struct LookupDelegate {
  // Anything that is shown may have changed.
  virtual void OnLookupChanged() = 0;
  // For the page: `shownSecurity()`, also when there is none any more, and `orderBookLimits`.
  virtual void OnSecurityAnnounced() {}
  virtual void OnLimitsChanged() {}

  // The code names several securities. The button goes to `choose`, unless another code was started meanwhile.
  virtual void OnChoiceNeeded(const TicketQuestion&) {}
  virtual void OnWrongBoard(const QString& /*tip*/) {}
  // For `SecurityRiskTalk`; the first comes once for a code.
  virtual void OnRiskAnnounced(const QString& /*text*/, int /*riskFlag*/, const QString& /*messageTitle*/) {}
  virtual void OnProductCheckWanted(const QString& /*remark*/) {}

  virtual securities::QuoteEntitlements quoteEntitlements() const { return {}; }
  virtual TransferAccount transferAccount() const { return {}; }

 protected:
  ~LookupDelegate() = default;
};

// A code, and what the list or the page that it comes from knows of it.
struct EnteredSecurity {
  QString code{}, name{};
  int market = kUndecidedMarket;
  QString price{};        // it stays, but for an order at the closing price
  bool isPicked = false;  // on another screen, not typed

  QString shareholder{};  // of a position, with its category and its seat
  int category = 0;
  QString seat{};

  // --- of an issue ---
  QString issuePrice{};  // when it is fixed
  std::optional<qint64> quota{};
  qint64 subscriptionUnit = 500;
  bool isBond = false;  // the market structure doesn't know new ones
  int inquiryFlag = -1;
};

class SecurityLookup : public Receiver {
 public:
  // It begins empty, with the active session of the kind's side. The delegate outlives it and isn't called yet.
  SecurityLookup(const TicketKind& kind, LookupDelegate& delegate);

  // --- what is known ---

  const TicketKind& kind() const { return m_kind; }
  const ClientInfoPtr& session() const { return m_session; }
  const KnownSecurity& security() const { return m_security; }
  // "ZQCODE", "ZQNAME", "SETCODE" and "ZQSETCODE", with the market of the quotes.
  QVariantMap shownSecurity() const;

  QList<GDInfo> accounts() const;
  const std::optional<GDInfo>& account() const { return m_account; }
  QString describe(const GDInfo& account) const { return GetGdDesc(m_kind, m_security, account); }

  QList<PriceType> priceTypes() const;
  const PriceType& priceType() const { return m_priceType; }
  const QString& price() const { return m_price; }
  const QString& funds() const { return m_funds; }  // empty until the broker has told
  const std::optional<qint64>& maximum() const { return m_maximum; }
  bool isMaximumDue() const { return m_answeredSerial != m_maximumSerial; }  // a newer one is still to come

  // An order with all of that; the ticket adds the typed code, the quantity and what its sub-form holds. While the
  // user is to choose among several securities it has no code, so that no check lets it pass.
  OrderDraft draft() const;

  // --- the security ---

  // Clears all data of the previous security. Only the price type is kept, and only for a typed code of the same
  // market. Returns false and changes nothing for an incomplete code, and on the ticket for extensions.
  bool start(const EnteredSecurity& entered);
  // The ticket comes on screen again: all is asked anew with the usual price type. A price of the user's stays.
  void restart();
  void clear();
  // Any other number, such as that of the closed question, clears the ticket.
  void choose(int button);

  // After a login, a logout or a switch of accounts. True when session and accounts are the same as before; else the
  // lookup has cleared itself.
  bool rebind(HostType side);
  void setMenuFeatureID(const QString& id) { m_kind.menuFeatureID = id; }

  // --- what the user does ---

  // At each key and each step; and when the field is left.
  void setPrice(const QString& price);
  void finishPrice();
  // From the order book: a price, refused when the order can have none; and the cage as the book has computed it anew.
  bool ChangeWtPrice(const QString& price);
  void UpdateBhxj(const QVariantMap& message);
  // By their places in the lists.
  void selectAccount(int index);
  void selectPriceType(int index);

  // --- asking again ---

  void refreshMaximum();
  // And the maximum, when an order may have changed them. The funds from before the order are forgotten at once.
  void refreshFunds();
  // Likewise, when fills, cancels or transfers may have. What was known stays, even if no answer comes.
  void followFunds();
  // After a reconnection. Once only, since the question itself may have broken the line.
  void askForMissingFunds();
  void refreshHqData();  // in another phase of the day, too
  void OnQueryZqxx();

 private:
  enum class Source { program, page, user };  // a page is also a list or the order book
  // An answer's handler; it is called only while the code and the session are those that it was asked for.
  using Handler = void (SecurityLookup::*)(const TradeResult&);

  BoardRules rules() const;
  AccountChoice accountChoice() const;
  MaximumWish maximumWish() const;
  QString orderPrice() const;
  bool isCurrent() const { return IsCurClient(m_kind, m_session); }

  // security_lookup.cpp: the state
  void takeSession();
  void forgetAnswers();
  void forgetMaximum();
  void forgetSecurity();
  void begin();
  void beginWith(SecurityCandidate chosen);
  void takeMarket(int market, bool isSure);
  void adoptAccount(const std::optional<GDInfo>& account);
  void changeAccount(const std::optional<GDInfo>& account);
  void fitToMarket();
  void fitAccount();
  void fitPriceType();
  void adoptPriceType(const PriceType& type);
  void dropPrice();
  bool wantsPrice() const;
  void proposePrice(double price);
  void followQuote();
  void askFunds();

  // lookup_chain.cpp: the questions and their answers
  void ask(std::optional<TradeRequest> request, int function, const RequestFields& fields, Handler handler);
  std::optional<TradeRequest> sessionRequest(std::optional<int> category = {}) const;
  RequestFields shortQuoteQuestion(bool namesMarket) const;
  bool isAboutOtherCode(const TradeResult& result) const;
  bool isAboutOtherChoice(const TradeResult& result) const;
  void announce();
  void finishStep();
  void askQuote(bool isRefresh);
  void OnHQBaseRecive(const Answer& answer, int round, bool isRefresh);
  void takeFullQuote(const marketdata::QuoteRow& row);
  void goOnWithoutQuote(bool isUnknownThere);
  void OnCxSc();
  void OnCxScRecv(const TradeResult& result);
  void OnQueryScInfo();
  void OnRecvScInfo(const TradeResult& result);
  void takeMarketRow(const LookupRow& row);
  void OnRecvZqxx(const TradeResult& result);
  void goOnToPrice();
  void OnQueryHq();
  void OnRecvHqInfo(const TradeResult& result);
  void OnGpMaxBuySell();
  void OnRecvMaxBuySell(const TradeResult& result, int serial);
  void takePositions(const ParseRecv& positions);

  TicketKind m_kind;
  LookupDelegate& m_delegate;
  ClientInfoPtr m_session;
  QString m_fundsAccount;
  Tradeccf m_codeLists;

  EnteredSecurity m_entered;
  KnownSecurity m_security;
  int m_round = 0;  // of the chain
  int m_sureMarket = kUndecidedMarket, m_quoteMarket = kUndecidedMarket;
  bool m_isFirstQuoteDue = false, m_hasAnnouncedRisk = false;
  QList<SecurityCandidate> m_candidates;  // while the user is asked
  std::optional<SecurityCandidate> m_choice;
  bool m_isChosen = false;  // among several; else the broker has named it

  std::optional<GDInfo> m_account;
  Source m_accountSource = Source::program;
  bool m_isForFormerAccount = false;  // the answer that is being read was asked for under another account
  QString m_seat;

  PriceType m_priceType;
  bool m_isPriceTypeOfUser = false;            // chosen for this security
  int m_marketOfPriceType = kUndecidedMarket;  // where it was chosen
  QString m_price;
  Source m_priceSource = Source::program;  // the user's may be an emptied field, a page's is for its security only

  QString m_funds;
  bool m_hasAskedForMissingFunds = false;
  std::optional<qint64> m_maximum;
  std::optional<MaximumQuery> m_maximumQuery;  // under way, or answered with `m_maximum`
  int m_maximumSerial = 0;                     // only the last answer counts
  int m_answeredSerial = 0;
};
