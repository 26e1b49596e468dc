// Every widget of the kit in every state, in both schemes. The pictures lie in build/<kind>/specimens; look at them
// after a change of how something is painted, also with QT_SCALE_FACTOR=2. Images appear once `home_zip` is built.
#include <gtest/gtest.h>

#include <QAbstractItemView>
#include <QDir>
#include <QMenu>
#include <QPainter>
#include <QPainterPath>
#include <filesystem>

#include "bridge/answer.h"
#include "marketdata/base_quote.h"
#include "platform/alert.h"
#include "support/paths.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/field_label.h"
#include "ui/widgets/paint.h"
#include "ui/widgets/scheme_palette.h"
#include "ui/widgets/windows/status_bar.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

// Looks the colour up in the scheme that is current now, so a caller has to ask again after each
// change.
QColor color(QAnyStringView section, QAnyStringView name) {
  return VyrColorSet::sharedInstance().GetColor(section, name);
}

// Specimens in columns, each with its description above it.
class Sheet : public View {
 public:
  // Places the widget below the one before and returns it with its own type, so the caller can go
  // on setting it up. A specimen takes its height plus 24, which covers the caption and the space
  // below.
  template <class Widget>
  Widget* add(const QString& description, Widget* widget, double width, double height) {
    // Starts a new column before the specimen would pass 660. At a height of 22 each takes 46, so
    // the fourteenth, at 608, ends at 654 and still fits, while the next one goes to the top of
    // the next column.
    if (m_y + height + 24 > 660) m_y = 10, m_x += 230;
    auto* caption = new NSLabelEx({m_x, m_y, 220, 14});
    caption->setTfont(systemFont(10));
    caption->setText(description);
    m_captions.push_back(caption);
    addSubview(caption);
    widget->setFrame(QRectF(m_x, m_y + 15, width, height));
    addSubview(widget);
    m_y += height + 24;
    return widget;
  }
  // Besides placing the label it enters it in m_labels; a label added only through add() would
  // keep its colours when the scheme changes.
  NSLabelEx* label(const QString& description, const QString& text, double width = 120, double height = 22) {
    auto* label = add(description, new NSLabelEx, width, height);
    label->setText(text);
    m_labels.push_back(label);
    return label;
  }

  // What screens do when the scheme changes: widgets follow by themselves, but their owners choose their colours.
  void changeScheme() {
    setBackground(color("Default", "BackColor"));
    for (NSLabelEx* caption : m_captions) caption->setTextColor(color("Default", "NoteTxtColor"));
    for (NSLabelEx* label : m_labels) {
      label->setTextColor(color("Default", "TxtColor"));
      // Only labels that already have a border get one in the scheme's colour, at the width they
      // had. The gray given when they were set up just holds the place until then.
      if (label->m_bborderlflag) label->SetBorderColor1(color("TradeBar", "ComboLineColor"), label->m_fborderwidth);
      label->setBackgroundColor(color("Default", label->m_bborderlflag ? "BackColor" : "BtnbackColor"));
      // Repeats the mode with the 26 from addLabels() only to hand over the new colour, so both
      // places must keep the same number.
      if (label->m_baddsubmode) label->SetAddSubMode(true, 26, color("TradeBar", "BuyJgslAddSubBackColor"));
    }
  }

  // Public, because addFields() enters its own fields too. The pointers are for recolouring only;
  // the labels belong to the sheet as its subviews.
  std::vector<NSLabelEx*> m_captions, m_labels;

 private:
  double m_x = 10, m_y = 10;
};

// Paints each helper once. The colours are looked up while drawing, so the shapes follow the
// scheme without being entered in the sheet's lists.
struct Shapes : View {
  void draw(Canvas& canvas) override {
    QPainter& painter = canvas.painter();
    const QColor fill = color("Default", "BtnbackColor_Sel"), line = color("Default", "UnderlineColor");
    FillRoundRect(painter, fill, 6, {0, 0, 40, 30});
    DrawRoundRect(painter, fill, line, 6, {50, 0, 40, 30});
    DrawLeftRoundRect(painter, fill, line, 6, 0, 2, {100, 0, 40, 30});
    DrawRightRoundRect(painter, fill, line, 6, 0, 2, {145, 0, 40, 30});
    DrawGradientRect(painter, line, fill, {0, 40, 40, 30});
    QPainterPath triangle;
    triangle.addPolygon(QPolygonF{{50, 70}, {70, 40}, {90, 70}});
    DrawGradientPath(painter, line, fill, triangle, {70, 40}, {70, 65});
    // One line lies flat and one stands upright, so a blurred or doubled pixel would show in
    // either direction.
    DrawLine1px(painter, line, 100, 45, 180, 45);
    DrawLine1px(painter, line, 100, 50, 100, 69);
  }
};

// The captions say what to look for in the picture. Texts and widths are chosen together: a longer
// text in a narrower label is what turns shrinking into an ellipsis, so changing one can lose the
// case.
void addLabels(Sheet& sheet) {
  sheet.label("左对齐", "贵州茅台");
  sheet.label("右对齐", "1688.00")->setTalignment(LabelAlign::right);
  sheet.label("居中", "限价委托")->setTalignment(LabelAlign::center);
  sheet.label("太宽：缩小字体", "上海证券交易所科创板指数", 120);
  sheet.label("仍然太宽：省略", "上海证券交易所科创板五十成份指数", 100);
  auto* same = sheet.label("字体不变：省略", "上海证券交易所科创板", 100);
  same->m_bsamefontflag = true;
  auto* wrapped = sheet.label("多行", "委托已提交，成交情况请在当日委托中查看。", 120, 54);
  wrapped->bbiglabel = true;
  auto* top = sheet.label("靠上", "证券代码", 120, 40);
  top->btopflag = true;
  sheet.label("提示文字", {})->textholder = "请输入价格";
  auto* name = sheet.label("名称与代码，两种颜色", "测试股份|600000", 160);
  name->m_bgpnamemode = 2;
  // A fixed colour that changeScheme() leaves alone, so it is the same in both pictures.
  name->textColor3 = QColor(196, 166, 92);
  auto* plate = sheet.label("文字底板", "融", 60);
  plate->setTalignment(LabelAlign::center);
  plate->SetRoundRectInfo(QColor(214, 48, 60), 20, 16, 3, true);
  sheet.label("圆角", "确定")->SetRoundInfo(6, true);
  sheet.label("方框", "600000")->SetBorderColor1(Qt::gray, 1);
  auto* left = sheet.label("左图", "展开");
  left->SetLeftImage("tripdown");
  auto* choice = sheet.label("下拉框", "A123456789", 158, 30);
  choice->SetRoundInfo2(4, true, 0, 2);
  choice->SetBorderColor1(Qt::gray, 1);
  choice->SetLeftSpan(7);
  choice->SetRightImage("tripdown");
  auto* stepper = sheet.label("增减框", "12.34", 158, 30);
  stepper->SetRoundInfo2(4, true, 0, 2);
  stepper->SetBorderColor1(Qt::gray, 1);
  stepper->SetLeftImage("jian_type2");
  stepper->SetRightImage("add_type2");
  stepper->SetAddSubMode(true, 26, Qt::gray);
  stepper->setTalignment(LabelAlign::center);
  auto* center = sheet.label("中图", {}, 30, 22);
  center->SetCenterImage("refbut");
}

void addFields(Sheet& sheet) {
  // Sets up the frame that the editable labels share and enters them in m_labels, so they are
  // recoloured together with the plain ones.
  const auto entry = [&](const QString& description, const QString& title) {
    auto* field = sheet.add(description, new NSLabel, 158, 30);
    field->SetRoundInfo2(4, true, 0, 2);
    field->SetBorderColor1(Qt::gray, 1);
    field->SetLeftSpan(6);
    field->setEditable(true);
    field->setTitle(title);
    sheet.m_labels.push_back(field);
    return field;
  };
  entry("可输入的标签", "600000");
  entry("可输入：提示文字", {})->textholder = "价格";
  entry("可输入：居中", "1000")->setTalignment(LabelAlign::center);
  entry("不可用", "不可输入")->setEnabled(false);
  sheet.add("输入框", new CustonTextField, 158, 26)->setText("测试 600000");
  sheet.add("输入框：提示文字", new CustonTextField, 158, 26)->setPlaceholderText("最多六位");
  auto* off = sheet.add("输入框：不可用", new CustonTextField, 158, 26);
  off->setText("测试");
  off->setEnabled(false);
  sheet.add("密码", new CustomSecureTextField, 158, 26)->setText("123456");
  sheet.add("选择框", new CustonComboBox, 158, 26)->addItems({"限价委托", "市价委托"});
  auto* text = sheet.add("多行文字：选过与选中", new CustonTextView, 200, 70);
  text->setPlainText("公司主营业务为测试，\n最近一期净利润增长。");
  // The second selection replaces the first, so the picture shows a passage that was selected
  // before next to the one selected now. The first line has ten characters and a line break, so 11
  // is the start of the second line.
  for (const auto& [from, to] : {std::pair(0, 4), {11, 15}}) {
    QTextCursor cursor = text->textCursor();
    cursor.setPosition(from);
    // Keeping the anchor at the first position is what turns the move into a selection.
    cursor.setPosition(to, QTextCursor::KeepAnchor);
    text->setTextCursor(cursor);
  }
  sheet.add("图形", new Shapes, 200, 72);
}

// The shipped files together with the images that the build has painted.
void makeHome(const TestFolders& folders) {
  namespace fs = std::filesystem;
  const fs::path home = folders.root() + "/data/home", painted = buildFolder() + "/resources/home/skin";
  // Whatever the test folders held there goes first, since the copies below don't overwrite and
  // would throw on a file that exists.
  fs::remove_all(home);
  for (const char* part : {"skin", "syscfg"})
    fs::create_directories(home / part),
        fs::copy(sourceFolder() + "/resources/home/" + part, home / part, fs::copy_options::recursive);
  // Comes after the shipped skin and lays the painted images into the same folders. A painted file
  // with the name of a shipped one would make the copy throw. Before the images are built this
  // step is skipped.
  if (fs::exists(painted)) fs::copy(painted, home / "skin", fs::copy_options::recursive);
}

void save(const QPixmap& picture, const QString& name, const QString& scheme) {
  const QString folder = QString::fromStdString(buildFolder()) + "/specimens";
  QDir().mkpath(folder);
  EXPECT_TRUE(picture.save(QString("%1/%2_%3@%4x.png").arg(folder, name, scheme).arg(picture.devicePixelRatio())));
}

// An answer as the status bar receives it, with one row for each case: 3250.12 over 3200 is a
// rise, 10234.56 under 11368.2 a fall, 2034.5 is unchanged, and the last row has a close but no
// price yet.
QByteArray quotes() {
  using marketdata::QuoteField;
  marketdata::BaseQuoteAnswer answer{.fields = {QuoteField::previousClose, QuoteField::last, QuoteField::amount}};
  const struct {
    int market;
    const char *code, *name;
    double last, close, amount;
  } rows[] = {{1, "999999", "上证指数", 3250.12, 3200, 4.567e11},
              {0, "399001", "深证成指", 10234.56, 11368.2, 1.5678e12},
              {0, "399006", "创业板指", 2034.5, 2034.5, 1.9e11},
              {1, "000688", "科创50", 0, 1003.4, 0}};
  for (const auto& [market, code, name, last, close, amount] : rows) {
    marketdata::QuoteRow row;
    row.security = {market, code};
    row.name = name;
    row.set(QuoteField::last, last);
    row.set(QuoteField::previousClose, close);
    row.set(QuoteField::amount, amount);
    answer.rows.push_back(row);
  }
  return QByteArray::fromStdString(marketdata::write(answer).value());
}

}  // namespace

TEST(Specimens, AreWorthALookInBothSchemes) {
  const TestFolders folders;
  // The files have to be in place before the skins and colours are set up from them.
  makeHome(folders);
  // The position in this list is the number that SetSkinScheme() takes below: 0 is black, 1 is
  // white.
  VyrUtil::SetSkinCfg({{"black", "深色", "black", 0}, {"white", "浅色", "white", 1}});
  VyrColorSet::sharedInstance().initialize();
  QGuiApplication::setApplicationDisplayName("vyr");
  QCoreApplication::setApplicationVersion("1.0");

  Sheet sheet;
  addLabels(sheet);
  addFields(sheet);
  Calmoth window;
  window.setTitleBarHeight(36);
  window.setBottomBarHeight(19);
  window.SetWindowTitle("测试股份 600000");
  window.setContent(&sheet);
  window.resize(1400, 730);
  // Hands the quotes straight to the index bar, so it shows figures without a connection.
  window.statusBar()->indexes()->OnReceiveHq2({.keyData = quotes()});
  // Kept for the comparison after the loop. At scale 1, y = 10 lies in the title bar, which is 36
  // high, and y = 722 in the bottom bar, which begins at 730 - 19 = 711.
  QList<QImage> pictures;
  for (const QString& scheme : QStringList{"black", "white"}) {
    // The order matters: the palette and the sheet's colours are taken from the current scheme,
    // and the picture may be taken only after the window has settled with them.
    VyrUtil::SetSkinScheme(scheme == "black" ? 0 : 1);
    applySchemePalette();
    sheet.changeScheme();
    showAndSettle(window);
    const QPixmap picture = window.grab();
    save(picture, "widgets", scheme);
    pictures.append(picture.toImage());
  }
  // Whatever Qt or the kit paints by itself has followed: bars, fields, boxes.
  for (const QPoint at : {QPoint(300, 10), {300, 722}})
    EXPECT_NE(pictures[0].pixelColor(at), pictures[1].pixelColor(at)) << at.x();
  // The sheet is a local object, so it is taken out before the window goes; a Qt parent deletes
  // the children it still has.
  window.setContent(nullptr);

  // A secondary window, its menu and the list of a box.
  CalmothEx second;
  // Far longer than a window of 360 can show, so the end has to be cut off before the buttons.
  second.SetWindowTitle("公式管理：一个相当长的标题会在末尾省略而不盖住按钮");
  second.resize(360, 200);
  Sheet content;
  second.setContent(&content);
  auto* box = content.add("选择框", new CustonComboBox, 158, 26);
  box->addItems({"限价委托", "市价委托", "最优五档即时成交"});
  QMenu menu;
  menu.addAction("加入自选股");
  menu.addAction("删除自选股")->setEnabled(false);
  menu.addSeparator();
  menu.addAction("设置价格预警…");
  for (const QString& scheme : QStringList{"black", "white"}) {
    VyrUtil::SetSkinScheme(scheme == "black" ? 0 : 1);
    applySchemePalette();
    content.changeScheme();
    showAndSettle(second);
    save(second.grab(), "window", scheme);
    // popup() returns at once, where exec() would wait for a choice and the picture would never be
    // taken.
    menu.popup({0, 0});
    // Highlights a row, so the picture shows that state next to the plain and the disabled one.
    menu.setActiveAction(menu.actions().first());
    save(menu.grab(), "menu", scheme);
    menu.close();
    box->showPopup();
    // The open list is a window of its own and wouldn't appear in a picture of the box or of the
    // window around it.
    save(box->view()->window()->grab(), "list", scheme);
    box->hidePopup();
    showAlert({.text = "确定要删除吗？", .detail = "删除后不能恢复。", .buttons = {"删除", "取消"}});
    // The alert doesn't block this code; it becomes the active modal widget while events run, and
    // only then can it be found.
    settle();
    QWidget* alert = QApplication::activeModalWidget();
    save(alert->grab(), "alert", scheme);
    // Closed before the next round, since a modal window left open would keep input from the
    // others.
    alert->close();
  }
  second.setContent(nullptr);
  // Empties the settings shared by the whole process, so later tests don't start with these two
  // schemes.
  VyrUtil::SetSkinCfg({});
}
