// A transfer, or a question for a bank's balance, as the user entered it. It is made at the click; checks, question,
// request and the outcome's text read it and nothing else.
#pragma once

#include <optional>

#include "platform/alert.h"
#include "trading/trade_request.h"

enum class TransferKind { none = 0, in = 10, out = 11, balance = 13, betweenAccounts = 14 };

// The controls of the form.
enum class TransferTag {
  direction = 1,
  bank,
  currency,
  fundsPassword,
  bankPassword,
  amount,
  balance,
  maximum,
  source,
  target,
  done,
  sweep,
  cancel,
  creditRefresh,
};

// What differs between brokers.
struct BankProfile {
  bool IsSelBzFlag = false;  // the user chooses the currency; else it is the link's
  bool IsZdkzFlag = false;   // the form shows how much can go out
  bool ranksLinks = false;   // as main and secondary
  bool sweeps = true;
  bool showsBalance = true;
  bool pollsBalance = false;     // the bank may answer later
  bool confirmsBalance = false;  // the balance is fetched after the user has read the message
  bool showsCreditFigures = false;

  static BankProfile of(const QString& broker, TransferKind kind, HostType side);
};

// The place of the link that serves a choice, or -1: the chosen one, unless the user wants another currency. Then it is
// the first of the same bank in that currency; with ranked links the chosen one will do, too.
int GetYhxxFromYhmc(const QList<Yhxxmx>& links, int chosen, std::optional<int> currency, bool isRanked);

struct PasswordNeeds {
  bool funds = false, bank = false;
  static PasswordNeeds of(const std::optional<Yhxxmx>& link, TransferKind kind);
};

struct TransferFault {
  QString text;
  TransferTag control;
};

struct TransferOrder {
  TransferKind kind = TransferKind::none;
  bool isSweep = false;  // between accounts: move all their money
  QString broker{}, featureId{};
  ClientInfoPtr session{};
  HostType side = HostType::ordinary;
  QString fundsAccount{};

  std::optional<Yhxxmx> link{}, target{};  // the second only between accounts
  QString linkTitle{}, targetTitle{};      // as the form shows them, or why there is none
  bool lacksCurrency = false;              // why there is no link
  int currency = 0;
  QString amount{};
  Password fundsPassword{}, bankPassword{};

  // The first input error that the user has to correct.
  std::optional<TransferFault> fault() const;
  QString echo() const;  // "元 (壹佰元)"
  Alert question() const;

  // Each receiver hears exactly once.
  void send(const TradeReply& receiver) const;
  void pollBalance(const QString& serialNumber, const TradeReply& receiver) const;
  void fetchBalance(const TradeReply& receiver) const;

  // May be empty for a balance.
  QString outcomeText(const TradeResult& result) const;
  QString inOneLine() const;

 private:
  RequestFields bankFields(bool withAccount) const;
  void askAgain(int function, const QString& serialNumber, const TradeReply& receiver) const;
  void submit(int function, RequestFields fields, const TradeReply& receiver) const;
};
