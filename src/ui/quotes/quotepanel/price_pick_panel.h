// Eighteen fixed figures of a quote in two columns, for the strip above an order ticket. A click on a price sends it to
// the page (panels/panel_messages.h). The base-quote panel makes and feeds it.
#pragma once

#include "platform/view.h"
#include "ui/charts/records/quote_snapshot.h"
#include "ui/quotes/quotepanel/panel_picture.h"
#include "ui/shell/page/page_message.h"

class EVyrBaseInfoView_mini : public View {
 public:
  EVyrBaseInfoView_mini() { changeScheme(); }

  Weak<VyrVCProtocol> vcdelegate;
  const PanelPicture& picture() const { return m_picture; }

  void SetTop(double margin);  // above and below the rows
  void showBase(const EVyrSinHqInfo& quote);
  void changeScheme();

  void setFrame(const QRectF& frame) override;

 protected:
  void draw(Canvas& canvas) override { m_picture.paint(canvas); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void showlabel();

  EVyrSinHqInfo m_info;
  double m_ftop = 2;
  PanelPicture m_picture;
};
