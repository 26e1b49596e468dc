#include "platform/alert_body.h"

#include <QGridLayout>
#include <QLabel>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>

#include "platform/base/alert_text.h"

namespace {

constexpr int kWidestBody = 440;

int highestBody(const QMessageBox& box) { return box.screen()->availableSize().height() * 3 / 5; }

int bodyWidthOf(const QString& text, const QMessageBox& box) { return box.fontMetrics().size(0, text).width() + 8; }

QLabel* makeBodyLabel(const QString& text, const QMessageBox& box) {
  auto* label = new QLabel(text);
  label->setTextFormat(Qt::PlainText);
  label->setWordWrap(true);
  label->setTextInteractionFlags(Qt::TextSelectableByMouse);
  label->setFocusPolicy(Qt::NoFocus);
  label->setFont(box.font());
  return label;
}

QWidget* makePlainBody(const QString& text, const QMessageBox& box) {
  constexpr int kNarrowest = 280;
  QLabel* label = makeBodyLabel(text, box);
  const QFontMetrics metrics = box.fontMetrics();
  const int width = std::clamp(bodyWidthOf(text, box), kNarrowest, kWidestBody);
  const int height = label->heightForWidth(width), room = highestBody(box);
  // A label doesn't break a long path.
  const bool fitsAcross = metrics.boundingRect(0, 0, width, 0, Qt::TextWordWrap, text).width() <= width;
  if (height <= room && fitsAcross) {
    label->setFixedSize(width, height);
    return label;
  }
  delete label;
  auto* view = new QPlainTextEdit(text);
  view->setReadOnly(true);
  view->setFrameShape(QFrame::NoFrame);
  view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  view->setFocusPolicy(Qt::NoFocus);
  const int wrapped = metrics.boundingRect(0, 0, width - 30, 0, Qt::TextWrapAnywhere, text).height();
  view->setFixedSize(width, std::min(wrapped + 3 * metrics.height(), room));
  return view;
}

// Two columns: captions and whole lines stand back; values, reminders and warnings don't.
class AlertColumns {
 public:
  AlertColumns(const QMessageBox& box, const QColor& accent)
      : m_box(box), m_accent(accent.isValid() ? accent : box.palette().color(QPalette::Highlight)) {
    m_rows->setContentsMargins(0, 0, 0, 0);
    m_rows->setHorizontalSpacing(kGap);
    m_rows->setVerticalSpacing(8);
    m_rows->setColumnStretch(1, 1);
  }

  void add(const AlertText::Paragraph& paragraph) {
    if (m_rows->count() > 0) m_rows->setRowMinimumHeight(m_rows->rowCount(), 6);
    for (const Fact& fact : paragraph.facts) addFact(fact);
    if (!paragraph.facts.empty()) return;
    const QPalette palette = m_box.palette();
    const QColor color = paragraph.warns     ? palette.color(QPalette::BrightText)
                         : paragraph.reminds ? palette.color(QPalette::WindowText)
                                             : faint();
    m_rows->addWidget(makeLabel(paragraph.text, color), m_rows->rowCount(), 0, 1, 2);
    m_widest = std::max(m_widest, bodyWidthOf(paragraph.text, m_box));
  }

  QWidget* body() const {
    constexpr int kNarrowest = 320;
    const int width = std::clamp(std::max(m_widest, m_widestCaption + kGap + m_widestValue), kNarrowest, kWidestBody);
    m_body->setFixedSize(width, m_rows->totalHeightForWidth(width));
    const int room = highestBody(m_box);
    if (m_body->height() <= room) return m_body;
    auto* view = new QScrollArea;
    view->setFrameShape(QFrame::NoFrame);
    view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view->setFocusPolicy(Qt::NoFocus);
    view->setWidget(m_body);
    view->setFixedSize(width + view->verticalScrollBar()->sizeHint().width(), room);
    return view;
  }

 private:
  static constexpr int kGap = 16;

  QColor faint() const {
    QColor color = m_box.palette().color(QPalette::WindowText);
    color.setAlphaF(0.68F);
    return color;
  }

  QLabel* makeLabel(const QString& text, const QColor& color) const {
    QLabel* label = makeBodyLabel(text, m_box);
    QPalette palette = m_box.palette();
    palette.setColor(QPalette::WindowText, color);
    label->setPalette(palette);
    return label;
  }

  void addFact(const Fact& fact) {
    const int row = m_rows->rowCount();
    const Qt::Alignment beside = fact.isKey ? Qt::AlignVCenter : Qt::AlignTop;
    m_widestCaption = std::max(m_widestCaption, bodyWidthOf(fact.caption, m_box));
    m_widestValue = std::max(m_widestValue, bodyWidthOf(fact.value, m_box));
    m_rows->addWidget(makeLabel(fact.caption, faint()), row, 0, beside);
    QLabel* value = makeLabel(fact.value, m_box.palette().color(QPalette::WindowText));
    if (!fact.isKey) return m_rows->addWidget(value, row, 1);
    value->setStyleSheet(
        QString("color: white; background: %1; border-radius: 3px; padding: 2px 8px;").arg(m_accent.name()));
    m_rows->addWidget(value, row, 1, Qt::AlignLeft);
  }

  const QMessageBox& m_box;
  const QColor m_accent;
  QWidget* const m_body = new QWidget;
  QGridLayout* const m_rows = new QGridLayout(m_body);
  int m_widest = 0, m_widestCaption = 0, m_widestValue = 0;
};

}  // namespace

QWidget* makeAlertBody(const QString& text, const AlertText& detail, const QColor& accent, const QMessageBox& box) {
  const std::vector<AlertText::Paragraph>& paragraphs = detail.paragraphs();
  if (std::ranges::all_of(paragraphs, [](const auto& each) { return each.facts.empty() && !each.warns; })) {
    QStringList texts{text, detail.plain()};
    texts.removeAll(QString());
    return makePlainBody(texts.join(u'\n'), box);
  }
  AlertColumns columns(box, accent);
  if (!text.isEmpty()) columns.add({.text = text});
  for (const AlertText::Paragraph& each : paragraphs) columns.add(each);
  return columns.body();
}
