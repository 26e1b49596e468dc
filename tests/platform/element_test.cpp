// Frames, pins, parents and children, and who deletes whom.
#include "platform/element.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QMouseEvent>
#include <QSplitter>

#include "platform/owned.h"
#include "platform/view.h"
#include "support/screens.h"

namespace {

// Places one child along its whole width.
struct Panel : View {
  Panel() { addSubview(child = new View); }
  void setFrame(const QRectF& frame) override {
    View::setFrame(frame);
    child->setFrame({0, 0, bounds().width(), 10});
  }
  View* child;
};

}  // namespace

TEST(Element, NeighboursLeaveNoGap) {
  View row({0, 0, 100, 20});
  std::vector<View*> cells;
  for (int i = 0; i < 7; ++i) row.addSubview(cells.emplace_back(new View({i * 100 / 7.0, 0, 100 / 7.0, 20})));
  // Edges are rounded, not widths: seven widths of 14.29 rounded to 14 would end at 98 instead of
  // 100. frame() keeps the unrounded numbers.
  for (int i = 1; i < 7; ++i) EXPECT_EQ(cells[i]->x(), cells[i - 1]->x() + cells[i - 1]->width());
  EXPECT_EQ(cells[6]->x() + cells[6]->width(), 100);
  EXPECT_DOUBLE_EQ(cells[3]->frame().x(), 300 / 7.0);
}

TEST(Element, FramesHoldAtOnceInAHiddenParent) {
  // Nothing is shown here, and Qt holds back the resize events of hidden widgets, so children have
  // to be placed by setFrame itself.
  Panel panel;
  panel.setFrame({0, 0, 200, 50});
  EXPECT_EQ(panel.child->width(), 200);
  View outer({0, 0, 300, 100}, Origin::bottomLeft);
  auto* inner = new Panel;
  outer.addSubview(inner);
  inner->setPins({.left = 10, .right = -10, .bottom = 0, .height = 30});
  EXPECT_EQ(inner->child->width(), 280);
  EXPECT_EQ(inner->frame(), QRectF(10, 0, 280, 30));
  // geometry() counts from above: 100 - 0 - 30 = 70, and 170 once the parent is 200 high.
  EXPECT_EQ(inner->geometry(), QRect(10, 70, 280, 30));
  outer.setFrame({0, 0, 400, 200});
  EXPECT_EQ(inner->child->width(), 380);
  EXPECT_EQ(inner->geometry(), QRect(10, 170, 380, 30));
}

TEST(Element, CountsFromBelowWhereItsParentDoes) {
  View form({0, 0, 200, 100}, Origin::bottomLeft);
  auto* field = new Placed<QLineEdit>;
  form.addSubview(field);
  field->setFrame({10, 20, 50, 25});
  EXPECT_EQ(field->geometry(), QRect(10, 55, 50, 25));
  form.setFrame({0, 0, 200, 150});
  EXPECT_EQ(field->geometry(), QRect(10, 105, 50, 25));
  showAndSettle(form);
  // 140 from above is 10 from below in a form 150 high. The field counts from its own top, at 105,
  // and gets 140 - 105 = 35.
  const QPointF there = form.mapToGlobal(QPointF(30, 140));
  const QMouseEvent click(QEvent::MouseButtonPress, QPointF(), there, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
  EXPECT_EQ(form.locationOf(&click), QPointF(30, 10));
  EXPECT_EQ(field->locationOf(&click), QPointF(20, 35));
}

TEST(Element, PinsFollowSiblingsInAnyOrder) {
  View page({0, 0, 500, 300});
  auto *chart = new View, *list = new View, *bar = new View;
  for (View* child : {chart, list, bar}) page.addSubview(child);
  // Chart and bar hang on each other, but by different edges, so this is no circle: the chart
  // takes the bar's top, 280 - 2 = 278, and the bar the chart's left, 218 + 1 = 219.
  chart->setPins({.left = rightOf(list, 1), .top = 0, .right = -1, .bottom = topOf(bar, -2)});
  list->setPins({.left = 0, .top = 0, .bottom = 0, .width = 218});
  bar->setPins({.left = leftOf(chart), .right = 0, .bottom = 0, .height = 20});
  EXPECT_EQ(chart->frame(), QRectF(219, 0, 280, 278));
  EXPECT_EQ(bar->frame(), QRectF(219, 280, 281, 20));
  page.setFrame({0, 0, 600, 200});
  EXPECT_EQ(chart->frame(), QRectF(219, 0, 380, 178));
  list->setPins({.left = 0, .top = 0, .bottom = 0, .width = 100});
  EXPECT_EQ(chart->frame(), QRectF(101, 0, 498, 178));
  // A pin to a deleted sibling counts from 0, so the chart then starts at its offset, 1.
  delete list;
  page.setFrame({0, 0, 500, 200});
  EXPECT_EQ(chart->frame(), QRectF(1, 0, 498, 178));
}

TEST(Element, FollowsASplitter) {
  Placed<QSplitter> splitter(Qt::Horizontal);
  auto* panel = new Panel;
  splitter.addWidget(panel);
  splitter.addWidget(new View);
  splitter.resize(400, 100);
  showAndSettle(splitter);
  // The splitter places its widgets through Qt and not by setFrame; frame and child must follow
  // all the same.
  splitter.setSizes({100, 300});
  EXPECT_EQ(panel->frame().size(), QSizeF(panel->size()));
  EXPECT_EQ(panel->child->width(), panel->width());
  EXPECT_EQ(panel->superview(), &splitter);
}

TEST(Element, IsFoundByItsTagAndKeepsItsPlaceWhileItIsOut) {
  View page({0, 0, 100, 100});
  auto* box = new View({10, 10, 50, 50});
  // Owned keeps the tip alive while it has no parent; taking it out of the tree does not delete
  // it.
  Owned<View> tip = new View({5, 5, 10, 10});
  tip->setTag(564);
  page.addSubview(box);
  box->addSubview(tip.get());
  EXPECT_EQ(page.viewWithTag(564), tip.get());
  EXPECT_EQ(tip->superview(), box);
  tip->removeFromSuperview();
  EXPECT_EQ(page.viewWithTag(564), nullptr);
  EXPECT_EQ(tip->superview(), nullptr);
  showAndSettle(page);
  EXPECT_FALSE(tip->isVisible());
  box->addSubview(tip.get());
  EXPECT_TRUE(tip->isVisible());
  EXPECT_EQ(tip->geometry(), QRect(5, 5, 10, 10));
}

TEST(Element, IsSeenOnlyWhenShownAndOpaque) {
  View page({0, 0, 100, 100});
  auto* box = new View({0, 0, 50, 50});
  page.addSubview(box);
  // Alpha 0 hides the box from sight and from childAt, yet isOnScreen still holds. hide() and
  // alpha are kept apart: alpha 1 does not show a hidden box, and show() does not lift alpha 0.
  box->setAlpha(0);
  showAndSettle(page);
  EXPECT_FALSE(box->isVisible());
  EXPECT_TRUE(box->isOnScreen());
  EXPECT_EQ(page.childAt(5, 5), nullptr);
  box->hide();
  box->setAlpha(1);
  EXPECT_FALSE(box->isVisible() || box->isOnScreen());
  box->setAlpha(0);
  box->show();
  EXPECT_FALSE(box->isVisible());
  box->setAlpha(0.5);
  EXPECT_TRUE(box->isVisible() && box->isOnScreen());
  page.hide();
  EXPECT_FALSE(box->isOnScreen());
}

TEST(Owned, IsDeletedOnceInEveryOrder) {
  static int alive;
  struct Counted : View {
    Counted() { ++alive; }
    ~Counted() override { --alive; }
  };
  // The member goes before the base class that deletes the children, so the child must have left
  // its parent by then.
  struct Holder : View {
    Owned<Counted> child = new Counted;
    Holder() { addSubview(child.get()); }
  };
  { Holder memberFirst; }
  EXPECT_EQ(alive, 0);
  auto parent = std::make_unique<View>();
  Owned<Counted> child = new Counted;
  parent->addSubview(child.get());
  // Here the parent deletes the child, and `child` has to notice, or it would delete it again.
  parent.reset();
  EXPECT_EQ(alive, 0);
  EXPECT_FALSE(child);
  child = new Counted;
  child = new Counted;
  EXPECT_EQ(alive, 1);
  child.reset();
  EXPECT_EQ(alive, 0);
}
