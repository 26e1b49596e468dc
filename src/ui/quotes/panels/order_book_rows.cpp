/*
 * Turns the state of an order book and the size of its panel into rows with frame, text and tone,
 * ready to be drawn and to be found by a click. `RowBuilder` first divides the height by the
 * number of rows that the layout needs. Then it stacks the asks upwards and the bids downwards
 * from the middle, and puts figures or the price cage below them. `rowCount` must therefore agree
 * with what the add methods produce, or rows run out of the panel. `computedCage` stands apart: it
 * works out the two bounds that the cage rows show.
 */
#include "ui/quotes/panels/order_book_rows.h"

#include <algorithm>

#include "settings/screen_texts.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/quotes/quotepanel/quote_figures.h"
#include "ui/widgets/number_texts.h"

namespace {

using securities::MarketGroup;

// Five asks take rows 0 to 4 and five bids rows 5 to 9, so the first row below them is 10.
constexpr int kLevels = 5, kDeepLevels = 10, kFirstFigure = 2 * kLevels;
constexpr double kBookTop = 4, kMiddleGap = 4;
constexpr double kOneLineHeight = 40, kOneLineRow = 15;  // a panel of this height shows the best level only
constexpr int kOpeningAuction = 2, kClosingAuction = 4, kHaltAuction = 8;

securities::CageBoard boardOf(const ShownSecurity& security) {
  return securities::cageBoardOf(security.market, security.code.toStdString());
}

securities::ProtectivePrices boundsOf(const BookState& book) {
  // An empty book passes on a default level as its best prices.
  const MmpInfo best = book.levels.empty() ? MmpInfo{} : book.levels.front();
  return securities::protectivePrices(book.security.market, boardOf(book.security),
                                      {.bid = best.buyp,
                                       .ask = best.sellp,
                                       .last = book.last,
                                       .previousClose = book.security.close,
                                       .upperLimit = book.limitUp,
                                       .lowerLimit = book.limitDown,
                                       .phase = book.phase},
                                      book.cage.settings);
}

// What one unit of a level's volume is worth: lots have 100 shares or 10 bonds, and a repurchase lends 100 yuan a piece
// whatever its rate.
double unitValue(const ShownSecurity& security, float price) {
  using enum securities::Kind;
  // So 20 units of a repurchase are worth 20,000 at any rate, 3 units of a convertible bond at 120
  // are worth 3,600, and 8 lots of a mainland share at 12.5 are worth 10,000. Elsewhere a unit
  // counts as a single piece.
  const securities::Kind bond = securities::bondKindOf(security.market, security.code.toStdString());
  if (bond == ZQHG) return 1000;
  if (bond == KZZ || bond == ZQOTHER) return price * 10.0;
  return drawnMarketGroup(security.market) == MarketGroup::mainland ? price * 100.0 : price;
}

// Serves for one build: `build` moves the result out. It keeps a reference to the book, which has
// to outlive it.
class RowBuilder {
 public:
  RowBuilder(const BookState& book, const QSizeF& size)
      : m_book(book), m_size(size), m_board(boardOf(book.security)), m_isOneLine(size.height() == kOneLineHeight) {
    // The 10 covers the 4 above the rows and the gap of 4 in the middle, and leaves 2 at the
    // bottom. A height of 220 with 10 rows gives rows of 21. `rowCount` reads `m_board` and
    // `m_isOneLine`, which are set by now.
    m_rowHeight = m_isOneLine ? kOneLineRow : (size.height() - 10) / rowCount();
  }

  BookRows build() && {
    const bool hasLevels = m_book.layout != BookLayout::cageOnly;
    if (hasLevels) addLevels();
    // Side by side there is no middle line, and a deep book has no room for figures or a cage, so
    // both leave early.
    if (isSideBySide()) return std::move(m_result);
    if (isDeep()) {
      m_result.middleLine = rowTop(kDeepLevels) + kMiddleGap / 2 - 0.5;
      return std::move(m_result);
    }
    // Without a single level there are neither figures nor cage. A one-line panel has room for
    // them only when the layout has no levels.
    if (!m_book.levels.empty() && (!m_isOneLine || !hasLevels)) {
      if (m_book.layout == BookLayout::withFigures) addFigures();
      // With 13 rows in a height of 270 a row is 20 high, and the cage starts at 4 + 200 + 4 + 1 =
      // 209. Without levels it starts at 5.
      if (showsCage()) addCage(hasLevels ? rowTop(kFirstFigure) + kMiddleGap + 1 : kBookTop + 1);
    }
    if (hasLevels && !m_isOneLine) {
      m_result.middleLine = rowTop(kLevels) + kMiddleGap / 2 - 0.5;
      if (rowCount() > kFirstFigure) m_result.lowerLine = rowTop(kFirstFigure) + kMiddleGap;
    }
    return std::move(m_result);
  }

 private:
  double rowTop(int row) const { return kBookTop + row * m_rowHeight; }

  bool isDeep() const { return m_book.isDeep() && !m_isOneLine; }
  bool isSideBySide() const { return isDeep() && m_book.m_bdraw10flag; }

  bool showsCage() const {
    const bool hasPlace = m_book.layout == BookLayout::withCage || m_book.layout == BookLayout::cageOnly ||
                          m_book.layout == BookLayout::withComputedCage;
    // A tip gives the cage its place even on a board that has none.
    return hasPlace && (m_board.hasCage() || !m_book.cage.tip.isEmpty());
  }

  bool showsOwnBound() const {
    return (m_board.chiNext || m_board.star) &&
           (m_book.cage.side == CageSide::buy || m_book.cage.side == CageSide::sell);
  }

  // A cage takes three rows, its title and two bounds; figures take four, or five with the own
  // bound. Added to the ten levels that makes 13, 14 or 15. A new row in `addFigures` or `addCage`
  // has to be counted here too.
  int rowCount() const {
    if (m_book.layout == BookLayout::cageOnly) return 3;
    if (isDeep()) return isSideBySide() ? kDeepLevels : 2 * kDeepLevels;
    if (m_book.layout == BookLayout::withFigures) return showsOwnBound() ? 15 : 14;
    return showsCage() ? 13 : 10;
  }

  // Finish with the returned row before adding the next one, since `rows` may move its elements as
  // it grows.
  BookRow& add(BookRow::Kind kind, int index, double top, const QString& label, double price = 0) {
    // A missing price, or one from ten million up, leaves the text empty and offers nothing to a
    // click.
    const bool shown = isPrice(price) && price < 1e7;
    return m_result.rows.emplace_back(BookRow{.kind = kind,
                                              .index = index,
                                              .frame = {0, top, m_size.width(), m_rowHeight},
                                              .label = VyrUtil::F(label),
                                              .price = shown ? priceText(price, m_book.security.decimals) : QString(),
                                              .tone = toneAgainst(price, m_book.security.close),
                                              .offersPrice = shown});
  }

  void addLevels() {
    const MarketGroup group = drawnMarketGroup(m_book.security.market);
    const bool bestOnly = m_isOneLine || group == MarketGroup::futures || group == MarketGroup::other;
    const int depth = isDeep() ? kDeepLevels : kLevels;
    const int count = std::min(int(m_book.levels.size()), bestOnly ? 1 : depth);
    // `asks` is the number of rows above the middle. With 5, the best ask lands in row 4, the
    // fifth in row 0 and the best bid in row 5. A one-line panel has the ask in row 0 and the bid
    // in row 1.
    const int asks = m_isOneLine ? 1 : depth;
    const double half = m_size.width() / 2;
    const bool isFutures = group == MarketGroup::futures;
    for (int k = 0; k < count; ++k) {
      const MmpInfo& level = m_book.levels[std::size_t(k)];
      const QChar number = QStringView(u"一二三四五六七八九十")[k];
      const QString askLabel = isFutures ? QString("卖出") : QString("卖") + number;
      const QString bidLabel = isFutures ? QString("买入") : QString("买") + number;
      BookRow& ask = add(BookRow::Kind::ask, k, rowTop(asks - 1 - k), askLabel, level.sellp);
      m_result.askTotal += addVolume(ask, level.sellp, level.sellv);
      // Here both sides have their best level at the top, so the stacked frame from `add` is
      // replaced.
      if (isSideBySide()) ask.frame = {0, rowTop(k), half, m_rowHeight};
      // Bid indices follow those of the asks: 5 to 9 in an ordinary book, 10 to 19 in a deep one.
      BookRow& bid = add(BookRow::Kind::bid, depth + k, rowTop(asks + k) + kMiddleGap, bidLabel, level.buyp);
      m_result.bidTotal += addVolume(bid, level.buyp, level.buyv);
      if (isSideBySide()) bid.frame = {half, rowTop(k), half, m_rowHeight};
    }
  }

  // Gives the volume that waits at a price. In an auction the second level has the unmatched volume and no price.
  std::uint64_t addVolume(BookRow& row, float price, std::uint64_t volume) const {
    if (volume == 0) return 0;
    if (m_book.showsVolumes || IsVolInStock(m_book.security.kind))  // no answer gives the size of a contract
      row.volume = QString::number(volume);
    else if (row.offersPrice)
      row.volume = VyrUtil::F(turnoverText(unitValue(m_book.security, price) * double(volume)));
    // Volume without a price may be shown but stays out of the totals: an unmatched 300 in the
    // second level adds 0.
    return row.offersPrice ? volume : 0;
  }

  BookRow& addFigure(int row, const QString& label, double price, std::optional<Direction> tone = {}) {
    BookRow& figure = add(BookRow::Kind::figure, row, rowTop(row) + kMiddleGap + 2, label, price);
    figure.tone = tone.value_or(figure.tone);
    // An unknown figure gets the placeholder and a neutral tone, even if the caller asked for a
    // rise or a fall.
    if (figure.price.isEmpty()) {
      figure.price = kUnknownFigure;
      figure.tone = Direction::level;
    }
    return figure;
  }

  void addFigures() {
    addFigure(10, "昨收", m_book.security.close);
    addFigure(11, "现价", m_book.last);
    // Other markets end after two figures, though `rowCount` reserves the rows below as well;
    // those stay empty.
    if (!securities::isMainland(m_book.security.market)) return;
    if (m_book.isBond) {
      const double interest = interestOf100();
      // A repurchase is quoted as a rate, so its principal is 100 and not the price.
      const double principal = m_book.security.kind == securities::Kind::ZQHG ? 100 : worth();
      // A bond at 101.5 with an interest of 1.2 shows 102.7. Without interest the sum is passed as
      // 0 and appears as unknown. Neither this row nor the next offers its number as the price of
      // an order.
      addFigure(12, "全价", interest > 0 ? principal + interest : 0, Direction::level).offersPrice = false;
      addFigure(13, "利息", interest, Direction::level).offersPrice = false;
    } else {
      addFigure(12, "涨停", m_book.limitUp, Direction::rise);
      addFigure(13, "跌停", m_book.limitDown, Direction::fall);
    }
    if (showsOwnBound()) addFigure(14, "限价", m_book.cage.own);
  }

  float worth() const { return isPrice(m_book.last) ? m_book.last : m_book.security.close; }

  double interestOf100() const {
    if (!isPrice(m_book.interest)) return 0;
    if (m_book.security.kind != securities::Kind::ZQHG) return m_book.interest;
    // `repurchaseValue` includes the principal, so 100 is taken off to leave the interest.
    return repurchaseValue(worth(), m_book.interest) - 100;
  }

  void addCage(double top) {
    const auto addLines = [&](const QString& title, const QString& upper, double highest, const QString& lower,
                              double lowest) {
      add(BookRow::Kind::cageTitle, BookRow::kCageIndex, top, title);
      for (const auto& [label, price] : {std::pair(upper, highest), std::pair(lower, lowest)}) {
        // `top` moves down one row before each bound, so the two lie below the title.
        BookRow& row = add(BookRow::Kind::cageBound, BookRow::kCageIndex, top += m_rowHeight, label, price);
        // A negative price means unknown and gets the placeholder; 0 leaves the price blank.
        if (price >= 0) continue;
        row.price = kUnknownFigure;
        row.tone = Direction::level;
      }
    };

    const int phase = m_book.phase;
    const bool isAuction = phase == kOpeningAuction || phase == kClosingAuction;
    // A main-board security without a lower limit shows the reference band of the auction or halt
    // in place of its cage.
    if (m_board.mainBoard && !isPrice(m_book.limitDown) && (isAuction || phase == kHaltAuction)) {
      const securities::ProtectivePrices band = boundsOf(m_book);
      if (phase == kOpeningAuction)
        return addLines(
            "开盘集合竞价价格区间(参考)", "区间上限900%", band.highestBuy,
            m_book.security.market == securities::kShanghai ? QString("区间下限50%") : QString("区间下限--%"),
            band.lowestSell);
      return addLines(
          phase == kHaltAuction ? QString("盘中临停竞价价格区间(参考)") : QString("收盘集合竞价价格区间(参考)"),
          "区间上限110%", band.highestBuy, "区间下限90%", band.lowestSell);
    }
    // Which of the two is higher depends on the side of the order, so they are sorted first. Both
    // names refer into `m_book.cage`.
    const auto [lowest, highest] = std::minmax(m_book.cage.own, m_book.cage.other);
    // In an auction the bounds are passed as -1, which shows them as unknown.
    addLines(m_board.beijing ? QString("笼子价格5%(随基准价调整)") : QString("笼子价格2%(随基准价调整)"), "参考买上限",
             isAuction ? -1 : highest, "参考卖下限", isAuction ? -1 : lowest);
  }

  const BookState& m_book;
  const QSizeF m_size;
  const securities::CageBoard m_board;
  const bool m_isOneLine;
  double m_rowHeight = 0;
  BookRows m_result;
};

}  // namespace

bool BookState::isDeep() const {
  using enum securities::Kind;
  // Two kinds keep the ordinary depth even with level 2, and so does a layout without levels.
  return bLevel2 && layout != BookLayout::cageOnly && security.kind != HKGG && security.kind != HKQZ;
}

const BookRow* BookRows::rowAt(const QPointF& point) const {
  // `contains` counts the edges in, so a point between two touching rows goes to the one added
  // first. The gap in the middle belongs to no row and gives null. The pointer is good only as
  // long as `rows` is unchanged.
  const auto found = std::ranges::find_if(rows, [&](const BookRow& row) { return row.frame.contains(point); });
  return found == rows.end() ? nullptr : &*found;
}

BookRows bookRows(const BookState& book, const QSizeF& size) { return RowBuilder(book, size).build(); }

PriceCage computedCage(const BookState& book) {
  PriceCage cage = book.cage;
  // Bounds that were given are kept as they are.
  if (cage.side == CageSide::given) return cage;
  // The names are bound by position, so the order of the members in `ProtectivePrices` matters.
  const auto [highestBuy, lowestSell] = boundsOf(book);
  // `own` is the bound for the order's own side. With a highest buy of 10.20 and a lowest sell of
  // 9.80, a sell order gets 9.80 as `own` and 10.20 as `other`; any other side gets them the other
  // way round.
  cage.own = cage.side == CageSide::sell ? lowestSell : highestBuy;
  cage.other = cage.side == CageSide::sell ? highestBuy : lowestSell;
  return cage;
}
