// `CMaintainData`: the latest answers about one security, kept current so that requests needn't go to the server.
//
// The order book is the source: pushes or polls renew it, and base quote, minutes, trades and day bars follow it
// (live_series.h). A request is answered from here only while that source is alive and the kept answer holds all that
// it asks for. What quotes don't carry can't grow old either: kept answers expire, so that the next request goes to
// the server and replaces them.
//
// It has no lock, no clock and no session. The service calls it under its own lock, ticks it once a second, and
// afterwards does what `Effects` asks for.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "marketdata/base_quote.h"
#include "marketdata/order_book.h"
#include "securities/server_clock.h"
#include "sessions/quotes/live_series.h"

class CMaintainData {
 public:
  // "HQ"/"HQMaintainMode". Pushes give way to the stream when they are refused, stop, or contradict the book.
  enum class Mode { idle = -1, stream = 0, books = 1, pushes = 2 };

  struct Notice {
    const char* kind;
    const char* text;
  };
  struct Effects {
    std::vector<std::string> requests;
    std::optional<bool> subscribes;  // at the server; false ends the subscription
    std::vector<Notice> notices;
  };

  CMaintainData(marketdata::SecurityKey security, int serverType, Mode mode, securities::TradingHours hours);

  int serverType() const { return serverType_; }

  // Nothing when the request has to go to the server. Day bars and queues only `onDemand`.
  std::optional<std::string> localAnswer(std::string_view request, bool onDemand) const;

  // The server's answer to a request. False when it is no answer of that kind.
  bool takeAnswer(std::string_view request, std::string_view answer, securities::ExchangeTime serverTime,
                  Effects& effects);
  void OnQuotePush(std::string_view record, Effects& effects);
  void OnQueuePush(std::string_view record, Effects& effects);
  void OnSubscribeAnswer(bool isAccepted, Effects& effects);
  void OnTimer(Effects& effects);

  void renewSubscription(Effects& effects);
  // The connection is another one: nothing that was kept counts.
  void invalidate() { state_ = {.mode = configuredMode_}; }

 private:
  template <class Answer>
  struct Kept {
    std::string request;
    Answer answer;
    int age = 0;  // seconds, as all times here
  };
  struct Book {
    marketdata::OrderBookRequest request;
    std::string bytes;
    marketdata::Quote quote;
    bool isIndex = false;
    std::size_t levels = 0;
  };
  enum class Subscription { none, asked, accepted };

  struct State {
    Mode mode;
    int streamInterval = 1;
    Subscription subscription = Subscription::none;
    std::optional<Book> book{};
    std::optional<Kept<std::string>> baseQuote{};
    std::optional<Kept<marketdata::TrendDayAnswer>> minutes{};
    std::optional<Kept<marketdata::TradesAnswer>> trades{};
    std::optional<Kept<marketdata::BarsAnswer>> bars{};
    std::string queues{};
    bool hasSeenTrades = false, hasAllTrades = false, hasMoved = false, hasTraded = false;
    std::optional<int> sinceQuote{};  // unset: none has come since the pushes began
    int sincePush = 0, sinceBookAsked = 0, completions = 0, seconds = 0;
    securities::ExchangeTime clock{};
  };

  bool isAlive() const;
  int levels() const { return serverType_ == 1 ? 10 : 5; }
  std::optional<std::string> localTrades(std::string_view request) const;
  void takeBook(std::string_view request, std::string_view bytes, const marketdata::OrderBookAnswer& answer,
                securities::ExchangeTime serverTime, Effects& effects);
  void takeTrades(std::string_view request, marketdata::TradesAnswer answer);
  void takePush(std::string_view record, Effects& effects);
  void UpdateFromCombQuote(Book book, Effects& effects);
  void RequestCombQuote(Effects& effects);
  void completePush(Effects& effects);
  void ResyncData(Effects& effects);
  void fallBack();
  void subscribeWhenReady(Effects& effects);

  const marketdata::SecurityKey security_;
  const int serverType_;
  const Mode configuredMode_;
  const securities::TradingHours hours_;
  State state_;
};
