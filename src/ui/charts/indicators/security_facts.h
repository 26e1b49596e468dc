// What a formula may ask of its chart beyond the bars: quote, order book, share capital, trading hours.
//
// Each chart has facts of its own, and answers for its own security only. The layouts of the records are in the .cpp
// file.
#pragma once

#include <QString>
#include <map>
#include <string>
#include <vector>

#include "formula/engine/chart_facts.h"
#include "securities/security_kinds.h"
#include "securities/trading_hours.h"
#include "ui/charts/records/quote_snapshot.h"

// What is known of a security without a quote.
struct ChartSecurity {
  int market = -1;
  QString code{};
  securities::Kind kind = securities::Kind::NONE;
  int category = 0;      // as the formula engine counts them
  float volumeUnit = 1;  // the shares of a lot; below 1 in Hong Kong
  securities::TradingHours hours{};

  bool isMainlandIndex() const;
};

class SecurityFacts {
 public:
  // The tradable shares at one bar, in 10,000; 0 where the bar doesn't say.
  struct BarShares {
    int date = 0;
    float tradable = 0;
  };

  explicit SecurityFacts(ChartSecurity security = {});

  // The day's prices, as they come with bars and minutes. What only a base quote carries stays.
  void setQuote(const EVyrSinHqInfo& quote);
  // That of another security is ignored.
  void setBaseQuote(const EVyrSinHqInfo& quote);
  void setBarShares(std::vector<BarShares> shares) { m_shares = std::move(shares); }

  const ChartSecurity& security() const { return m_security; }
  const EVyrSinHqInfo& quote() const { return m_quote; }

  // The engine's data callback.
  int answer(const formula::DataQuestion& question, std::span<std::byte> records) const;
  // The answer to a kind of question that has a single record; empty for all others.
  const std::string& record(int dataType) const;

 private:
  void writeRecords();
  int answerCapital(const formula::DataQuestion& question, std::span<std::byte> records) const;

  ChartSecurity m_security;
  EVyrSinHqInfo m_quote;
  bool m_hasBaseQuote = false;
  std::vector<BarShares> m_shares;
  std::map<int, std::string> m_records;
};
