// The bar below the main window: live indexes, the version of system and program, and two icons at the right.
#pragma once

#include "ui/widgets/windows/index_strip.h"
#include "ui/widgets/windows/title_bar.h"

class CalmothBottomBarView : public CalmothWindowBackgroundView {
 public:
  CalmothBottomBarView();

  IndexStrip* indexes() const { return m_indexes; }
  const QString& m_strosinfo() const { return m_systemText; }
  void ProcessDarkMode();  // the text tells whether the desktop is dark

  void setFrame(const QRectF& frame) override;

 protected:
  void draw(Canvas& canvas) override;
  void changeEvent(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  VyrNSImageView* addIcon(const QString& tip, const QString& name);
  void changeScheme();

  IndexStrip* m_indexes;
  VyrNSImageView *m_status, *m_search;
  QString m_systemText;
};
