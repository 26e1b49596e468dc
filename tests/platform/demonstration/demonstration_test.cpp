// One screen with everything that the layer offers, to be looked at until real screens stand:
//
//   VYR_PICTURES=/tmp QT_SCALE_FACTOR=2 build/checked/tests/test_platform --gtest_filter=Demonstration.*
#include <gtest/gtest.h>

#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>
#include <QPushButton>
#include <QStandardItemModel>
#include <QTableView>
#include <QWebEngineView>

#include "platform/view_controller.h"
#include "platform/web/web_page.h"
#include "platform/window.h"
#include "support/screens.h"

namespace {

const QColor kBack(24, 26, 32), kGrid(60, 64, 74), kText(200, 204, 212), kUp(230, 70, 70), kDown(50, 170, 110);

// Follows the mouse above the chart and never repaints it.
struct CrossHair : View {
  // Lies over the whole chart, so without this the chart would get no mouse moves.
  CrossHair() { setAttribute(Qt::WA_TransparentForMouseEvents); }
  void moveTo(const QPointF& place) {
    m_place = place;
    redraw();
  }
  void draw(Canvas& canvas) override {
    canvas.setStroke(Qt::yellow, 1, {4, 3});
    canvas.line(0, m_place.y(), bounds().width(), m_place.y());
    canvas.line(m_place.x(), 0, m_place.x(), bounds().height());
  }
  QPointF m_place{120, 60};
};

struct BarChart : View {
  BarChart() {
    setBackground(kBack);
    setBorder(kGrid, 1);
    // A view that changes above makes Qt ask for what lies below it; with the kept picture the
    // chart answers without another call of draw.
    keepPicture(true);
    // Without it Qt reports moves only while a button is held.
    setMouseTracking(true);
    addSubview(m_crossHair = new CrossHair);
    m_crossHair->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
  }
  // draw places its bars by this width: a chart of 680 points gives 17 to each.
  void prepare() override { m_barWidth = bounds().width() / 40; }
  void draw(Canvas& canvas) override {
    ++m_drawn;
    canvas.setStroke(kGrid);
    for (int i = 1; i < 4; ++i) canvas.line(0, bounds().height() * i / 4, bounds().width(), bounds().height() * i / 4);
    QPainterPath average;
    for (int i = 0; i < 40; ++i) {
      // The middles sway between 0.2 and 0.8 of the height. The remainder is taken before 8 is
      // added, so heights run from 8 to 27: bar 3 gets 8 + 21 % 20 = 9.
      const double middle = bounds().height() * (0.5 + 0.3 * std::sin(i / 5.0)), height = 8 + i * 7 % 20;
      const double x = (i + 0.5) * m_barWidth;
      canvas.setStroke(i % 3 ? kUp : kDown);
      canvas.setFill(i % 3 ? kUp : kDown);
      canvas.line(x, middle - height, x, middle + height);
      canvas.fillRect({x - m_barWidth * 0.3, middle - height / 2, m_barWidth * 0.6, height});
      // A path that started with lineTo would draw from the corner at 0, 0.
      i ? average.lineTo(x, middle + 20) : average.moveTo(x, middle + 20);
    }
    canvas.painter().strokePath(average, QPen(Qt::white, 1));
    canvas.text("上证指数 日线", {8, 6, 200, 16}, systemFont(13, true), kText);
    canvas.text("成交量 12.34万手", {0, 6, bounds().width() - 8, 16}, systemFont(12), kText, Qt::AlignRight);
  }
  void mouseMoveEvent(QMouseEvent* event) override { m_crossHair->moveTo(locationOf(event)); }

  CrossHair* m_crossHair;
  double m_barWidth = 0;
  int m_drawn = 0;
};

// Counts its rows from below, as order tickets do.
struct OrderForm : View {
  OrderForm() : View({}, Origin::bottomLeft) {
    setBackground({244, 245, 248});
    setCornerRadius(6);
    setBorder({190, 194, 204}, 1);
    const QStringList titles{"数量", "价格", "代码"}, values{"100", "10.25", "600000"};
    // Row 0 stands lowest, at 52, and each next one 32 higher, so the lists are written from the
    // bottom up.
    for (int row = 0; row < titles.size(); ++row) {
      auto* label = new Placed<QLabel>(titles[row]);
      auto* field = new Placed<QLineEdit>(values[row]);
      addSubview(label);
      addSubview(field);
      label->setFrame({12, 52 + row * 32.0, 40, 24});
      field->setFrame({56, 52 + row * 32.0, 130, 24});
    }
    auto* order = new Placed<QPushButton>("买入");
    addSubview(order);
    order->setFrame({56, 12, 130, 28});
  }
  void draw(Canvas& canvas) override {
    // Counted from below: in a form 190 high the text stands at 162 to 180, 10 under the upper
    // edge.
    canvas.text("普通买入 (从下往上)", {12, bounds().height() - 28, 180, 18}, systemFont(13, true), kUp);
  }
};

struct LocalPage : WebPage {
  using WebPage::WebPage;
  // setHtml hands its text to the page as a data address, so this lets in the page's own content
  // and refuses other schemes.
  bool allows(const QUrl& url) override { return url.scheme() == "data"; }
};

struct DemonstrationPage : ViewController {
  void viewDidLoad() override {
    view()->setBackground(Qt::white);
    view()->addSubview(list = new Placed<QTableView>);
    view()->addSubview(chart = new BarChart);
    view()->addSubview(form = new OrderForm);
    view()->addSubview(web = new Placed<QWebEngineView>);
    list->setPins({.left = 0, .top = 0, .bottom = 0, .width = 218});
    chart->setPins({.left = rightOf(list, 1), .top = 0, .right = -1, .bottom = topOf(form, -6)});
    form->setPins({.left = rightOf(list, 6), .bottom = -6, .width = 200, .height = 190});
    web->setPins({.left = rightOf(form, 6), .top = topOf(form), .right = -6, .bottom = -6});
    fillList();
    // The page belongs to the web view. It has to be set first, since setHtml loads into the page
    // of the moment.
    web->setPage(new LocalPage(web));
    web->setHtml(
        "<body style='font:14px "
        "sans-serif;background:#eef'><h3>公司资料</h3><p>测试股份有限公司，主营业务：行情软件。</p></body>");
  }
  void fillList() {
    // setModel takes no ownership, so the list is made the parent and deletes the model.
    auto* model = new QStandardItemModel(0, 3, list);
    model->setHorizontalHeaderLabels({"名称", "现价", "涨幅"});
    for (int row = 0; row < 20; ++row) {
      QList<QStandardItem*> items;
      for (const QString& text :
           {QString("测试股份%1").arg(row), QString::number(10 + row * 0.37, 'f', 2), QString("%1%").arg(row - 8)})
        items.append(new QStandardItem(text));
      // Rows 0 to 7 show -8% to -1%; row 8 is 0% and already takes the colour for up.
      items[2]->setForeground(row < 8 ? kDown : kUp);
      model->appendRow(items);
    }
    list->setModel(model);
    list->verticalHeader()->hide();
    list->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
  }

  // Null until viewDidLoad has run, so ask for view() before using these.
  Placed<QTableView>* list = nullptr;
  BarChart* chart = nullptr;
  OrderForm* form = nullptr;
  Placed<QWebEngineView>* web = nullptr;
};

}  // namespace

TEST(Demonstration, ShowsEverythingAndMovesItsCrossHairFreely) {
  DemonstrationPage page;
  Window window("vyr 演示");
  window.resize(900, 600);
  window.setContent(page.view());
  showAndSettle(window);
  bool loaded = false;
  QObject::connect(page.web, &QWebEngineView::loadFinished, [&](bool ok) { loaded = ok; });
  // Waits up to a minute, as the web engine has to start processes of its own.
  EXPECT_TRUE(QTest::qWaitFor([&] { return loaded; }, 60000));
  // The list ends at 218 and the chart starts a point later and stops 1 before 900. The form
  // starts at 600 - 6 - 190 = 404, and the chart ends 6 above it, at 398.
  EXPECT_EQ(page.chart->frame(), QRectF(219, 0, 680, 398));
  const int drawn = page.chart->m_drawn;
  EXPECT_GT(drawn, 0);
  for (int i = 0; i < 200; ++i) {
    const QPointF place(50 + 2 * i, 40 + i);
    QMouseEvent move(QEvent::MouseMove, place, page.chart->mapToGlobal(place), Qt::NoButton, Qt::NoButton,
                     Qt::NoModifier);
    QCoreApplication::sendEvent(page.chart, &move);
    // Lets each move paint by itself; otherwise Qt would merge the requests and the unchanged
    // count would prove little.
    QCoreApplication::processEvents();
  }
  settle();
  EXPECT_EQ(page.chart->m_drawn, drawn);
  EXPECT_EQ(page.chart->m_crossHair->m_place, QPointF(448, 239));
  if (!qEnvironmentVariableIsSet("VYR_PICTURES")) return;
  QTest::qWait(1000);  // the web engine paints in its own time
  const QString file =
      qEnvironmentVariable("VYR_PICTURES") + QString("/demonstration@%1x.png").arg(window.devicePixelRatio());
  EXPECT_TRUE(window.grab().save(file));
}
