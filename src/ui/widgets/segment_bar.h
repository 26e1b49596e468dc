// A row of text segments of which one is chosen: the tabs of pages and dialogs, and tool bars.
//
//   auto* bar = new TabrelControl({"分时", "K线"});
//   bar->setStyle(SegmentStyle::scrolling);
//   bar->textColor = colors.GetColor("GGBAR", "BtnTxtColor");   // and the other three; then redraw()
//   bar->setAction(this, &TabPage::OnSegment);                  // reads bar->selectedIndex()
//   bar->AutoFitMaxWidth();
//
// The owner sets the colours, opens the menu of a marked segment and has the arrows that scroll the bar.
#pragma once

#include <QStringList>
#include <vector>

#include "platform/view.h"
#include "ui/widgets/segment_layout.h"

struct VyrSegmentDelegate {
  virtual void OnSegmentChange(int /*index*/) {}

 protected:
  ~VyrSegmentDelegate() = default;
};

struct TabrelDelegate {
  // A click that chooses nothing: on the chosen segment, or after the last one of equal widths.
  virtual void OnTouchit(int /*index*/) {}

 protected:
  ~TabrelDelegate() = default;
};

class TabrelControl : public View {
 public:
  explicit TabrelControl(const QStringList& titles = {});

  // A change shows with the next `redraw`.
  QColor backgroundColor = Qt::white;
  QColor textColor = Qt::black;
  QColor selectLableTextColor = Qt::white;
  QColor selectLableBackgroundColor = Qt::black;
  double m_fmaxwidth = -1;  // limits equal widths when it is above 0

  // --- segments ---

  void setStyle(SegmentStyle style) { m_layout.style = style; }
  const QStringList& sectionTitles() const { return m_titles; }
  // Marks, icons, widths and the choice stay.
  void SetSectionTitles1(const QStringList& titles);
  // What the chosen segment shows in place of its title.
  void SetSegShowStr(const QString& text);
  QString shownTitle(int index) const;
  // `dropDown` only: "1" gives a segment a drop-down mark.
  void SetSectionTitles_Subflag1(const QStringList& flags);
  // `toolBar` only: images of "VyrController_Resource", and the colour of a single title.
  void SetSectionImage_Toolbar(const QStringList& imageNames);
  void SpecToolBar_Color(int index, const QColor& color);
  void SpecToolBar_ColorAndImage(int index, const QString& imageName, const QColor& color);
  // Measures the segments: after their titles, marks or icons have changed.
  void AutoFitMaxWidth();

  // --- the choice ---

  int selectedIndex() const { return m_selected; }
  // Tells the delegate at once. Without one, a bar that lies in a parent performs its action from the event loop.
  void setSelectedIndex(int index);
  void setSelectedTitle(const QString& title);
  // Shows another choice and tells nobody.
  void showSelectedIndex(int index);
  // The marks look as they do while no menu is open.
  void ResetSegImage(int index);
  void OnCancelDropMenu() { ResetSegImage(m_selected); }
  // Whether the choice that is being told is a click on the mark of the chosen segment, which asks for its menu.
  bool isMenuOpen() const { return m_isMenuOpen; }

  Weak<VyrSegmentDelegate> m_delegate;
  Weak<TabrelDelegate> m_hdelegate;
  template <class T, class Operation>
  void setAction(T* receiver, Operation operation) {
    m_action = Action(receiver, std::move(operation));
  }

  // --- places, and scrolling sideways ---

  double segmentWidth() const;  // of the styles with equal widths, while every title fits into it
  double GetStartX(int index) const { return m_layout.startOf(index); }
  double GetWidthX(int index) const { return m_layout.widthOf(index); }
  QPointF GetIndexStartPt(int index) const;  // where its menu opens
  int GetIndexFromPt(double x) const { return m_layout.indexAt(x); }
  QRectF segmentRect(int index) const;  // in any style
  double GetTotalSegWidth() const { return m_layout.widthFrom(0); }
  double GetTotalVisibleSegWidth() const { return m_layout.widthFrom(m_layout.first); }
  int firstVisibleSegment() const { return m_layout.first; }
  void ResetStartseg(bool forward);
  bool IsFirstSeg() const { return m_layout.first == 0; }
  bool IsEndSeg() const { return GetTotalVisibleSegWidth() <= frame().width() - m_layout.startOf(m_layout.first); }
  // Brings back the segments at the left that fit again.
  void TryToMoveFirst();

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent* event) override;
  void changeEvent(QEvent* event) override;

 private:
  struct Extra {
    bool hasMark = false;
    QString icon{};
    QColor color{};
  };
  // What `prepare` found out for `draw`.
  struct Shown {
    QRectF fill{};
    bool isChosen = false;
    QString text{};
    QFont font{};
    QRectF textFrame{};
    QColor color{};
    QPixmap image{};
    QPointF imageAt{};
  };

  int indexAt(double x) const;  // the number of titles for a place behind the last one
  const Extra& extraOf(int index) const;
  Extra& changeExtra(int index);
  QPixmap imageOf(int index) const;
  // Segments that share the bar: equally wide, or as wide as their titles need where one is too long for that.
  std::vector<QRectF> sharedPlaces() const;
  QFont fittedFont(const std::vector<QRectF>& places) const;  // one size for the whole bar
  Shown layOut(int index, const QRectF& place, const QFont& font) const;

  QStringList m_titles;
  QStringList m_shownTitles;
  std::vector<Extra> m_extras;
  SegmentLayout m_layout;
  int m_selected = 0;
  int m_near = -1;  // the segment under the pointer
  bool m_isMenuOpen = false;
  Action m_action;
  std::vector<Shown> m_shown;
};
