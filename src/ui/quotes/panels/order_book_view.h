// The drawn order book: five asks above five bids, and below them what its layout asks for; with level-2 quotes ten of
// each (order_book_rows.h).
//
// A click on a price sends it to the page's order ticket, a click on a volume changes between volumes and amounts.
#pragma once

#include "ui/quotes/panels/drawn_list.h"
#include "ui/quotes/panels/order_book_rows.h"
#include "ui/shell/page/page_message.h"

class OrderBookView : public DataFulltickComponent {
 public:
  explicit OrderBookView(BookLayout layout);

  Weak<VyrVCProtocol> vcdelegate;  // gets chosen and protective prices (panel_messages.h)
  bool m_bheriflag = false;        // beside a landscape chart; passed on with a chosen price
  bool m_rowsTakeClicks = true;    // else the book is only to be read

  const ShownSecurity& security() const override { return m_book.security; }
  const BookRows& rows() const { return m_rows; }

  // Forgets everything of the security before.
  void InitWithGGInfos(const ShownSecurity& security);
  void SetTickFlag(BookLayout layout);
  void setBLevel2(bool isLevel2);
  void setM_bdraw10flag(bool isSideBySide);
  // No levels: an index.
  void showMmp(std::vector<MmpInfo> levels, int decimals, float close, float last);

  // From the base quote.
  void UpdateZtj(double limitUp);
  void UpdateDtj(double limitDown);
  void UpdateKsszt(int phase);
  // From an order ticket: "ZTJ" and "DTJ" the limits; "ZQFLAG" for a bond, with its "ZKTS"; "BHXJFLAG" (`CageSide`),
  // "BHXJ", "BHXJ_NEXT" and "BHXJTIP" for the cage; "JGLZ_UDUNIT" and "JGLZ_RATE", which count with "KV_RANGERATE1" and
  // "KV_RANGERATE2".
  void UpdateZdxPrice(const QVariantMap& prices);

  void OnPkVol();  // switches between volumes and amounts, for all books; the choice is saved

  void setFrame(const QRectF& frame) override;

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void fillMenu(QMenu& menu, const QPointF& point) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  bool event(QEvent* event) override;

 private:
  void UpdateBhxj();
  void OnClickPk(const BookRow& row);
  void followBook();
  const BookRow* clickableRowAt(const QPointF& point) const { return m_rowsTakeClicks ? m_rows.rowAt(point) : nullptr; }
  void drawRow(Canvas& canvas, const BookRow& row) const;
  void drawLines(Canvas& canvas) const;

  BookState m_book;
  BookRows m_rows;
  QFont m_font;
  Columns m_columns;
};
