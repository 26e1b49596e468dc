// The bars above and below a window's content, and the title bar itself. A window is moved by its bars.
#pragma once

#include <QPointF>
#include <QString>
#include <optional>
#include <utility>

#include "ui/widgets/clickable.h"

class NSLabelEx;

// A bar in the colour of a section, with a line towards the content. Dragging it moves the window.
class CalmothWindowBackgroundView : public View {
 public:
  enum class Edge { top, bottom };
  explicit CalmothWindowBackgroundView(Edge edge);

  bool showsSeparator = true;

 protected:
  void draw(Canvas& canvas) override;
  void changeEvent(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  const Edge m_edge;
  std::optional<QPointF> m_pressedAt;
};

// The title of a secondary window, in the middle.
class CalmothTitlebarViewEx : public CalmothWindowBackgroundView {
 public:
  CalmothTitlebarViewEx() : CalmothWindowBackgroundView(Edge::top) {}

  const QString& strtitle() const { return m_title; }
  void setStrtitle(const QString& title);
  void setDoubleClickAction(Action action) { m_doubleClick = std::move(action); }

 protected:
  void draw(Canvas& canvas) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;

  struct Place {
    double left, right;  // what the title may use
    double center;
  };
  virtual Place titlePlace(double titleWidth) const;
  virtual QFont titleFont() const;

 private:
  QString m_title;
  Action m_doubleClick;
};

// That of the main window, with the mark and the name of the program.
class CalmothTitlebarView : public CalmothTitlebarViewEx {
 public:
  CalmothTitlebarView();

  // Not 0: a page shows a security, and the title stands in the middle of the part that the page names.
  int m_ntitleflag = 0;

  // The menus stand after the program's name, and belong to the bar from now on.
  void setMenus(Element* menus);
  // A warning at the right end, whatever the title is; an empty text takes it away.
  const QString& notice() const;
  void setNotice(const QString& text);

  void setFrame(const QRectF& frame) override;

 protected:
  bool event(QEvent* event) override;
  void changeEvent(QEvent* event) override;
  Place titlePlace(double titleWidth) const override;
  QFont titleFont() const override;

 private:
  void changeScheme();
  void placeParts();

  VyrNSImageView* m_logo;
  NSLabelEx* m_pAppLable;
  NSLabelEx* m_notice;
  Element* m_menus = nullptr;
};
