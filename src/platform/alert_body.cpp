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

QWidget* scrolledFrom(int highest, QWidget* body) {
  if (body->height() <= highest) return body;
  auto* view = new QScrollArea;
  view->setFrameShape(QFrame::NoFrame);
  view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
  view->setFocusPolicy(Qt::NoFocus);
  view->setWidget(body);
  view->setFixedSize(body->width() + view->verticalScrollBar()->sizeHint().width(), highest);
  return view;
}

// Captions and whole lines stand back; values, reminders and warnings don't.
QWidget* makeColumns(const std::vector<AlertText::Paragraph>& paragraphs, const QColor& accent,
                     const QMessageBox& box) {
  constexpr int kGap = 16, kNarrowest = 320;
  const QColor strong = box.palette().color(QPalette::WindowText), warning = box.palette().color(QPalette::BrightText);
  QColor faint = strong;
  faint.setAlphaF(0.68F);
  auto* body = new QWidget;
  auto* rows = new QGridLayout(body);
  rows->setContentsMargins(0, 0, 0, 0);
  rows->setHorizontalSpacing(kGap);
  rows->setVerticalSpacing(8);
  rows->setColumnStretch(1, 1);

  int caption = 0, value = 0, line = 0;  // the widest ones
  const auto makeLabel = [&](const QString& text, const QColor& color, int& widest) {
    QLabel* label = makeBodyLabel(text, box);
    QPalette palette = box.palette();
    palette.setColor(QPalette::WindowText, color);
    label->setPalette(palette);
    widest = std::max(widest, bodyWidthOf(text, box));
    return label;
  };
  for (const AlertText::Paragraph& each : paragraphs) {
    if (rows->count() > 0) rows->setRowMinimumHeight(rows->rowCount(), 6);
    for (const Fact& fact : each.facts) {
      const int row = rows->rowCount();
      rows->addWidget(makeLabel(fact.caption, faint, caption), row, 0, fact.isKey ? Qt::AlignVCenter : Qt::AlignTop);
      QLabel* text = makeLabel(fact.value, strong, value);
      rows->addWidget(text, row, 1, fact.isKey ? Qt::AlignLeft : Qt::Alignment());
      if (fact.isKey)
        text->setStyleSheet("color: white; border-radius: 3px; padding: 2px 8px; background: " + accent.name());
    }
    const QColor color = each.warns ? warning : each.reminds ? strong : faint;
    if (each.facts.empty()) rows->addWidget(makeLabel(each.text, color, line), rows->rowCount(), 0, 1, 2);
  }
  const int width = std::clamp(std::max(line, caption + kGap + value), kNarrowest, kWidestBody);
  body->setFixedSize(width, rows->totalHeightForWidth(width));
  return scrolledFrom(highestBody(box), body);
}

}  // namespace

QWidget* makeAlertBody(const QString& text, const AlertText& detail, const QColor& accent, const QMessageBox& box) {
  std::vector<AlertText::Paragraph> paragraphs = detail.paragraphs();
  if (std::ranges::all_of(paragraphs, [](const auto& each) { return each.facts.empty() && !each.warns; })) {
    QStringList texts{text, detail.plain()};
    texts.removeAll(QString());
    return makePlainBody(texts.join(u'\n'), box);
  }
  if (!text.isEmpty()) paragraphs.insert(paragraphs.begin(), {.text = text});
  return makeColumns(paragraphs, accent.isValid() ? accent : box.palette().color(QPalette::Highlight), box);
}
