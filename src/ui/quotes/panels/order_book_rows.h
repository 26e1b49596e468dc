// The rows of an order book: where each stands, what it shows and which price a click on it takes. Painter, clicks,
// menu and tool tips all read this one list, so that a row always gives the price that it shows.
#pragma once

#include <QRectF>
#include <QString>
#include <optional>
#include <vector>

#include "marketdata/quote_blocks.h"
#include "securities/price_cage.h"
#include "ui/quotes/panels/shown_security.h"

// What stands below the five levels. Pages keep these numbers in `m_ntickflag`.
enum class BookLayout {
  plain = 1,
  withFigures = 99,        // previous close, last price, limits
  withCage = 100,          // the price cage, once an order ticket gives or asks for it
  cageOnly = 101,          // the same without levels
  withComputedCage = 102,  // the price cage, computed from the book
};

// Which of the protective prices an order ticket calls its own. The numbers are those of "BHXJFLAG".
enum class CageSide { given = 0, buy = 1, sell = 2, both = 3 };

struct PriceCage {
  CageSide side = CageSide::given;
  double own = 0, other = 0;  // 0: not known; -1: there is none in this auction
  securities::CageSettings settings{};
  QString tip{};
};

struct BookState {
  BookLayout layout = BookLayout::plain;
  ShownSecurity security{};
  std::vector<MmpInfo> levels{};  // the best one first
  float last = 0;
  double limitUp = 0, limitDown = 0;  // 0: none
  int phase = 0;
  bool isBond = false;  // or a repurchase
  float interest = 0;   // of a bond: accrued; of a repurchase: days
  PriceCage cage{};
  bool showsVolumes = true;  // else what they are worth
  bool bLevel2 = false;
  bool m_bdraw10flag = false;  // ten levels stand side by side, the asks at the left

  // Ten levels and nothing below them, as a level-2 book has but in Hong Kong.
  bool isDeep() const;
};

struct BookRow {
  enum class Kind { ask, bid, figure, cageTitle, cageBound };
  static constexpr int kCageIndex = 14;

  Kind kind = Kind::figure;
  int index = 0;  // "PKINDEX": asks from 0, bids from 5 (of a deep book from 10), figures from 10
  QRectF frame{};
  QString label{}, price{}, volume{};
  Direction tone = Direction::level;
  bool offersPrice = false;  // `price` may go into an order

  friend bool operator==(const BookRow&, const BookRow&) = default;
};

struct BookRows {
  std::vector<BookRow> rows{};
  std::optional<double> middleLine{}, lowerLine{};  // between asks and bids; above figures or cage
  std::uint64_t bidTotal = 0, askTotal = 0;

  const BookRow* rowAt(const QPointF& point) const;
  friend bool operator==(const BookRows&, const BookRows&) = default;
};

BookRows bookRows(const BookState& book, const QSizeF& size);

// The cage of a book, with `own` and `other` computed anew unless they are given.
PriceCage computedCage(const BookState& book);
