// The quote panel of one security: price, change and the figures of its kind, in one of the forms of panel_layout.h.
// It asks no server; its page (panels/base_quote_panel.h) feeds it.
#pragma once

#include "platform/view.h"
#include "ui/quotes/quotepanel/panel_layout.h"
#include "ui/quotes/quotepanel/panel_picture.h"
#include "ui/shell/page/page_message.h"

class EVyrBaseInfoView : public View {
 public:
  EVyrBaseInfoView(PanelForm form, bool onStockPage);

  Weak<VyrVCProtocol> vcdelegate;  // hears of each new `contentHeight`
  double contentHeight() const;
  const PanelPicture& picture() const { return m_picture; }
  const EVyrSinHqInfo& quote() const { return m_panel.quote; }

  // Another security: its captions and its name show at once, its figures with the first quote.
  void ReInit(const SecurityInfo& security);
  void showBase(const EVyrSinHqInfo& quote, int delayMinutes);
  bool needsUnderlying() const { return m_panel.items.needsUnderlying; }
  void SetBdPrice(float underlyingPrice);

  void SetBaseLine(int rows);  // below 0: as many as the figures fill
  void ResetExtra();           // folds or unfolds, as the user has done in another panel
  void ResetSuperPKImage();    // releases the button of the compact layout
  void changeScheme();

  void OnclickBase();  // folds or unfolds the grid, and saves the choice
  void OnclickHy();    // opens the index of the security's industry
  void OnAddZxg();
  void OnDelZxg();  // from all groups

  void setFrame(const QRectF& frame) override;

 protected:
  void draw(Canvas& canvas) override { m_picture.paint(canvas); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent*) override {}  // or its second click would take back what the first has done
  void mouseMoveEvent(QMouseEvent* event) override;

 private:
  void LoadPzxx();
  void OnSubViewZxg();
  void OnXcPk();
  void perform(PanelClick click);
  void reloadData();
  void compose();

  PanelState m_panel;
  PanelPicture m_picture;
  PanelClick m_pressed = PanelClick::none;
  double m_toldHeight = 0;
};
