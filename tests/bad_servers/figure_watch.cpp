/*
 * Takes snapshots of the texts and table rows on the visible windows and tells which figures among
 * them no sound screen has shown. Each window is rendered into an image whose paint engine passes
 * on texts and draws nothing. begin() stores the picture from before the scene, look() adds
 * further ones until end(), and keepAsSound() puts those of a sound run aside, where the next
 * begin() leaves them. wrongFigures() compares with these and with a fresh snapshot, so it needs
 * the sound screen before it. begin() has to come first, as the first snapshot is read without a
 * check.
 */
#include "bad_servers/figure_watch.h"

#include <QImage>
#include <QMessageBox>
#include <QPaintEngine>
#include <QRegularExpression>
#include <QTransform>
#include <algorithm>
#include <functional>
#include <iterator>
#include <utility>

#include "support/visible_parts.h"

namespace {

// Paints nothing, but tells of every text and its place in the window.
class TextEngine : public QPaintEngine {
 public:
  using Receiver = std::function<void(const QPoint& place, const QString& text)>;
  explicit TextEngine(Receiver receiver) : QPaintEngine(AllFeatures), m_receiver(std::move(receiver)) {}

  bool begin(QPaintDevice*) override { return true; }
  bool end() override { return true; }
  Type type() const override { return User; }
  // Widgets paint in their own coordinates, so the latest transform is kept to give a text its
  // place in the window.
  void updateState(const QPaintEngineState& state) override { m_toWindow = state.transform(); }
  void drawTextItem(const QPointF& at, const QTextItem& item) override {
    m_receiver(m_toWindow.map(at).toPoint(), item.text().trimmed());
  }
  void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}
  void drawImage(const QRectF&, const QImage&, const QRectF&, Qt::ImageConversionFlags) override {}
  void drawTiledPixmap(const QRectF&, const QPixmap&, const QPointF&) override {}
  void drawPath(const QPainterPath&) override {}
  void drawPolygon(const QPointF*, int, PolygonDrawMode) override {}
  void drawPolygon(const QPoint*, int, PolygonDrawMode) override {}

 private:
  const Receiver m_receiver;
  QTransform m_toWindow;
};

// An image for its measures only.
class TextImage : public QImage {
 public:
  TextImage(const QSize& size, TextEngine::Receiver receiver)
      : QImage(size, Format_Mono), m_engine(std::move(receiver)) {}
  QPaintEngine* paintEngine() const override { return &m_engine; }

 private:
  // Mutable because paintEngine() is const in QPaintDevice but has to hand out an engine that can
  // be changed.
  mutable TextEngine m_engine;
};

QStringList rowsOf(const QAbstractItemModel& model) {
  QStringList rows;
  for (int row = 0; row < model.rowCount(); ++row) {
    QStringList cells;
    for (int column = 0; column < model.columnCount(); ++column)
      cells << model.index(row, column).data().toString().trimmed();
    rows << cells.join('|');
  }
  // The count is a figure of its own: if one of two rows is lost, the other is still known, but "1
  // rows" isn't. An empty table adds no count.
  if (!rows.isEmpty()) rows << QString("%1 rows").arg(rows.size());
  return rows;
}

bool fits(const QString& text, const QRegularExpression& pattern) { return text.contains(pattern); }

bool isFigure(const QString& text) {
  static const QRegularExpression pattern("\\d|没有");  // that there is nothing is a statement, too
  return fits(text, pattern);
}

bool isWarning(const QString& text) {
  static const QRegularExpression pattern("未更新|超时|失败|错误|断开|未能完整");
  return fits(text, pattern);
}

// A code stands wherever a name isn't known yet.
bool isCode(const QString& text) {
  // 600000 and 00001 match, while 10001, five digits without a leading zero, and 16.00 don't.
  static const QRegularExpression pattern("^(\\d{6}|0\\d{4})$");
  return fits(text, pattern);
}

// The text before it in its line, by which a figure is known wherever the layout has moved it.
template <class Texts>
QString labelOf(const Texts& texts, typename Texts::const_iterator figure) {
  const auto lineOf = [](const auto& place) { return std::pair(std::get<0>(place), std::get<1>(place)); };
  // The map is sorted by window, y and x, so the neighbour before is the text to the left if
  // window and y agree. A table row is alone in its line and has an empty label, so it is known in
  // whatever row it stands.
  if (figure == texts.begin() || lineOf(std::prev(figure)->first) != lineOf(figure->first)) return {};
  return std::prev(figure)->second;
}

}  // namespace

// What may stand on the screen.
struct FigureWatch::Known {
  std::set<Texts::value_type> places{};
  std::set<std::pair<QString, QString>> labelled{};
  std::set<QString> codes{};

  void add(const Texts& texts) {
    for (auto each = texts.begin(); each != texts.end(); ++each) {
      places.insert(*each);
      labelled.emplace(labelOf(texts, each), each->second);
      const QString lastWord = each->second.section(' ', -1);  // the name may stand before it
      if (isCode(lastWord)) codes.insert(lastWord);
    }
  }
  bool has(const Texts& texts, Texts::const_iterator figure) const {
    return places.contains(*figure) || labelled.contains({labelOf(texts, figure), figure->second}) ||
           codes.contains(figure->second);
  }
};

void FigureWatch::begin() {
  m_shown.clear();
  m_sinceLook.start();
  look();
}

void FigureWatch::look() {
  if (!m_sinceLook.isValid()) return;
  m_sinceLook.invalidate();  // painting may lead back here
  m_shown.push_back(shownTexts());
  m_sinceLook.start();
}

void FigureWatch::lookSometimes() {
  constexpr int milliseconds = 150;
  if (m_sinceLook.hasExpired(milliseconds)) look();
}

FigureWatch::Texts FigureWatch::shownTexts() {
  Texts texts;
  for (QWidget* window : QApplication::topLevelWidgets()) {
    // A warning in a message box doesn't excuse the figures in the window behind it.
    if (!window->isVisible() || qobject_cast<QMessageBox*>(window)) continue;
    const QString name = QString::fromLatin1(typeid(*window).name());
    TextImage image(window->size(), [&](const QPoint& place, const QString& text) {
      texts[{name, place.y(), place.x()}] = text;
    });
    window->render(&image);
    int tables = 0;
    for (const QTableView* table : visibleParts<QTableView>(window)) {
      const QString tableName = QString("%1 table %2").arg(name).arg(++tables);
      int number = 0;
      for (const QString& row : table->model() ? rowsOf(*table->model()) : QStringList())
        texts[{tableName, ++number, 0}] = row;
    }
  }
  return texts;
}

std::vector<FigureWatch::Texts> FigureWatch::changedTexts() const {
  std::vector<Texts> changed = m_shown;
  // Drops every snapshot equal to the first, not only the first itself, since nothing in them
  // differs from before the scene.
  std::erase(changed, m_shown.front());
  return changed;
}

void FigureWatch::keepAsSound() { m_sound = changedTexts(); }

std::set<QString> FigureWatch::wrongFigures(bool mayBeEarlier) const {
  Known known;
  known.add(shownTexts());
  for (const Texts& texts : m_sound) known.add(texts);
  if (mayBeEarlier) known.add(m_shown.front());
  std::set<QString> wrong;
  for (const Texts& texts : changedTexts()) {
    // One warning anywhere excuses the whole snapshot, with all its windows.
    if (std::ranges::any_of(texts, isWarning, &Texts::value_type::second)) continue;
    for (auto each = texts.begin(); each != texts.end(); ++each)
      if (isFigure(each->second) && !known.has(texts, each)) wrong.insert(labelOf(texts, each) + ' ' + each->second);
  }
  return wrong;
}
