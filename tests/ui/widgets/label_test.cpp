// Clicks of labels and views, and the widths that images take. How they look is in the pictures of the specimens.
#include "ui/widgets/label.h"

#include <gtest/gtest.h>

#include "platform/base/timers.h"
#include "platform/window.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/field_label.h"

namespace {

// Keeps the senders, so a test sees which element ran the action as well as how often. Clicks on
// an image go into a list apart from those on the whole label.
struct Owner : Receiver {
  void OnClick(Element* sender) { clicked.push_back(sender); }
  void OnImage(Element* sender) { images.push_back(sender); }
  std::vector<Element*> clicked, images;
};

}  // namespace

TEST(Clicks, RunTheirActionAfterTheEvent) {
  Owner owner;
  View page({0, 0, 200, 100});
  auto* view = new VyrNSView({0, 0, 100, 50});
  auto* inner = new NSLabelEx({0, 0, 50, 50});
  page.addSubview(view);
  view->addSubview(inner);
  view->setAction(&owner, &Owner::OnClick);
  showAndSettle(page);
  QTest::mouseClick(view, Qt::LeftButton);
  settle();
  EXPECT_TRUE(owner.clicked.empty());  // no interaction yet

  view->setUserInteractionEnabled(true);
  // The label lies on top, but the sender is the view below. The list is still empty right after
  // the click, because the action waits for the event loop.
  QTest::mouseClick(inner, Qt::LeftButton);  // a label without interaction lets its clicks through
  EXPECT_TRUE(owner.clicked.empty());
  settle();
  EXPECT_EQ(owner.clicked, std::vector<Element*>{view});

  // Neither the right button nor a release at x = 150, outside the view's 100, adds to the one
  // click counted so far.
  QTest::mouseClick(view, Qt::RightButton);
  QTest::mousePress(view, Qt::LeftButton);
  QTest::mouseRelease(view, Qt::LeftButton, {}, QPoint(150, 20));  // moved off: changed one's mind
  settle();
  EXPECT_EQ(owner.clicked.size(), 1u);
}

TEST(Clicks, EndTheModalWindowBeforeTheirAction) {
  QStringList order;
  Window window;
  NSLabelEx label({0, 0, 100, 20});
  window.setContent(&label);
  label.setUserInteractionEnabled(true);
  // Makes the click end the modal loop. It works once: the flag is off again afterwards.
  label.m_bmodalflag = true;
  label.setAction(Action(&label, [&] { order << "action"; }));
  // Keeps the event loop from ever running dry, so the order below can't depend on an idle moment.
  const Timer busy = every(0.001, &window, [] {});  // something is always due
  // Has to be set up first, since runModal() doesn't return until the click has ended it.
  after(0.01, &label, [&] { QTest::mouseClick(&label, Qt::LeftButton); });
  window.runModal();
  order << "returned";
  settle();
  EXPECT_EQ(order, (QStringList{"returned", "action"}));
  EXPECT_FALSE(label.m_bmodalflag);
  // The label is a local object, so the window gives it back before both are destroyed.
  window.setContent(nullptr);
}

// The columns that hold something else than the background.
static std::pair<int, int> inked(NSLabelEx& label) {
  // Columns are counted in pixels of the picture, which equal points only at a device pixel ratio
  // of 1.
  const QImage picture = label.grab().toImage();
  // If no pixel differs from white, these values remain and the result is {width, -1}.
  int first = picture.width(), last = -1;
  for (int x = 0; x < picture.width(); ++x)
    for (int y = 0; y < picture.height(); ++y)
      if (picture.pixelColor(x, y) != Qt::white) first = std::min(first, x), last = x;
  return {first, last};
}

TEST(Label, PlacesItsTextAndMakesItFit) {
  NSLabelEx label({0, 0, 100, 20});
  label.setBackgroundColor(Qt::white);
  label.setText("HHHH");
  const auto [begin, end] = inked(label);
  const int width = end - begin;
  // The text keeps about 2 away from the edge: it begins near 2 on the left and ends near 97 on
  // the right.
  EXPECT_NEAR(begin, 2, 1);
  label.setTalignment(LabelAlign::right);
  EXPECT_NEAR(inked(label).second, 97, 1);
  label.SetRightSpan(10);
  EXPECT_NEAR(inked(label).second, 88, 1);
  label.setTalignment(LabelAlign::center);
  // The right span of 10 is still set but doesn't move centred text: sharing out only the
  // remaining 90 would put it 5 further left, outside the tolerance.
  EXPECT_NEAR(inked(label).first, (100 - width) / 2 + 1, 2);

  label.setTalignment(LabelAlign::left);
  label.setText("HHHHHHHHHHHH");  // fits in a smaller font
  // Shrunk just enough: the text still fills most of the label but stays inside its right edge.
  EXPECT_GT(inked(label).second, 80);
  EXPECT_LT(inked(label).second, 99);
  label.m_bsamefontflag = true;  // ends in an ellipsis instead
  label.myDisplay();
  EXPECT_LT(inked(label).second, 99);
}

// A skin with one image, 16 points wide.
class Images : public testing::Test {
 protected:
  Images() {
    // Clears the home folder first, so the image saved below is the only one a label can find.
    std::filesystem::remove_all(folders.root() + "/data/home");
    const std::string folder = folders.root() + "/data/home/skin/own/VyrController_Resource";
    std::filesystem::create_directories(folder);
    // 32 pixels in a file named @2x make the 16 points that the widths below start from.
    QImage image(32, 24, QImage::Format_ARGB32);
    image.fill(Qt::red);
    image.save(QString::fromStdString(folder + "/box@2x.png"));
    VyrUtil::SetSkinCfg({{"own", "Own", "black", 0}});
    VyrUtil::SetSkinScheme(0);
  }
  // The skin settings are shared by the whole process, so they are emptied for the next test. This
  // body runs while the folders still exist, because members are destroyed after it.
  ~Images() override { VyrUtil::SetSkinCfg({}); }
  TestFolders folders;
};

TEST_F(Images, TakeTheirWidthFromTheText) {
  NSLabelEx label({0, 0, 100, 20});
  label.SetRightImage("box");
  // The image takes 16 and 3 more beside it. The same image in an NSLabel takes 30, as the end of
  // this test shows.
  EXPECT_EQ(label.GetRightLimit(), 19);
  label.SetLeftImage2("box", 4);
  EXPECT_EQ(label.GetExtraWidth(), 22 + 19);
  // An image that can't be found takes no room, so only the right 19 remain, but its name is kept.
  label.SetLeftImage("nobody drew this");
  EXPECT_EQ(label.GetExtraWidth(), 19);
  EXPECT_EQ(label.m_leftimagename(), "nobody drew this");
  NSLabel field({0, 0, 100, 20});
  field.SetRightImage("box");
  EXPECT_EQ(field.GetRightLimit(), 30);
}

TEST_F(Images, HaveClicksOfTheirOwn) {
  Owner owner;
  NSLabelEx stepper({0, 0, 120, 30});
  stepper.setUserInteractionEnabled(true);
  stepper.setAction(&owner, &Owner::OnClick);
  stepper.SetLeftImage("box");
  stepper.SetRightImage("box");
  stepper.SetAddSubMode(true, 26, Qt::gray);
  // From here a click counts on the right image only: x = 60 does nothing, and x = 118 runs the
  // label's own action.
  stepper.m_bright_userInteractionEnabled = true;
  showAndSettle(stepper);
  const auto click = [&](int x) {
    QTest::mouseClick(&stepper, Qt::LeftButton, {}, {x, 15});
    settle();
  };
  click(60);
  EXPECT_TRUE(owner.clicked.empty());  // between the images
  click(118);
  EXPECT_EQ(owner.clicked.size(), 1u);
  stepper.m_benableflag = false;
  click(118);
  EXPECT_EQ(owner.clicked.size(), 1u);

  stepper.setAction_Left(Action(&owner, &Owner::OnImage));
  // With an action of its own the left image can be hit as a child element; 13 is the middle of
  // its 26. It gets its click although m_benableflag is still false, and it is the sender itself,
  // so the label's own count stays at 1.
  auto* minus = dynamic_cast<Element*>(stepper.childAt(13, 15));
  QTest::mouseClick(minus->widget(), Qt::LeftButton);
  settle();
  EXPECT_EQ(owner.images, std::vector<Element*>{minus});
  EXPECT_EQ(owner.clicked.size(), 1u);
}
