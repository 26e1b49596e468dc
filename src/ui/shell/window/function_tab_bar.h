// A bar of buttons with icons of which one is chosen: the function tabs at the left of the main window, and the palette
// of drawing tools (drawing_tool_palette.h).
#pragma once

#include <vector>

#include "ui/shell/frame/frame_item.h"
#include "ui/widgets/clickable.h"

class VyrMacTabBar;

struct VyrMacTabBarDelegate {
  virtual void OnTabClicked(int /*index*/) {}                // by the user; one of the next two calls follows
  virtual void OnTabChanged(int /*index*/) {}                // by a click or by a command
  virtual void OnTabTouchSelectTabAtIndex(int /*index*/) {}  // the chosen one again

 protected:
  ~VyrMacTabBarDelegate() = default;
};

struct TabButton {
  int index = 0;  // of a function tab among the frame items; of a drawing tool its number
  QString image{};
  QString title{};
  QRectF frame{};
};

// Which trading pages the broker has (`njyflag` of his record); any other number means none.
enum class TradingOffer { unknown = 0, ordinary = 1, credit = 2, both = 3 };

// The buttons of those function tabs that the program and the broker offer, from the top down.
std::vector<TabButton> functionTabs(const std::vector<VyrItemInfo>& items, TradingOffer offer);

class VyrMacTabBarItem : public ClickableView {
 public:
  enum class Form { titled, iconOnly };  // without room for it, the title is a tool tip
  VyrMacTabBarItem(const TabButton& button, Form form);

  int index() const { return m_button.index; }
  const QString& itemTitle() const { return m_button.title; }
  bool selected() const { return m_isSelected; }
  void setSelected(bool isSelected);

 protected:
  void draw(Canvas& canvas) override;

 private:
  const TabButton m_button;
  const Form m_form;
  bool m_isSelected = false;
};

class VyrMacTabBar : public View {
 public:
  static constexpr double kWidth = 56;  // of the function tabs

  // The first button is chosen.
  explicit VyrMacTabBar(const std::vector<TabButton>& buttons,
                        VyrMacTabBarItem::Form form = VyrMacTabBarItem::Form::titled);

  const std::vector<VyrMacTabBarItem*>& items() const { return m_itemArr; }
  int selecteIndex() const { return m_selected; }  // -1 without buttons
  // Tells the delegate. An index without a button leaves all of them unchosen.
  void setSelecteIndex(int index);
  void OnChangeScheme();
  // Titled buttons move closer together where the bar is too low for them.
  void setFrame(const QRectF& frame) override;

  Weak<VyrMacTabBarDelegate> delegate;

 protected:
  void showSelection(int index);
  void mouseMoveEvent(QMouseEvent* event) override;

 private:
  void tabbarItemClick(int index);

  const VyrMacTabBarItem::Form m_form;
  std::vector<VyrMacTabBarItem*> m_itemArr;
  int m_selected = -1;
};
