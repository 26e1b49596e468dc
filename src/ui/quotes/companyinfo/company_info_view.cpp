/*
 * Loads the section titles of a company, then the text of the chosen section piece by piece, and
 * shows it in a text area whose characters sit on a fixed grid. A round starts in
 * askWhatIsMissing, which m_life calls; the titles arrive in OnGetF10CFG, the text in OnGetF10Txt,
 * which asks for the next piece until the section is complete. m_reading holds the text so far and
 * the bytes it took, so it must be emptied whenever the security or the section changes. Texts and
 * messages alike go through showText, and the number of tab rows decides where the text area
 * begins.
 */
#include "ui/quotes/companyinfo/company_info_view.h"

#include <QFontMetricsF>
#include <QMouseEvent>
#include <QTextCursor>

#include "bridge/answer_record.h"
#include "securities/market_numbers.h"
#include "settings/screen_texts.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/overlay_scroll.h"
#include "ui/widgets/paint.h"
#include "ui/widgets/text_fields.h"

using marketdata::CompanySectionsRequest;
using marketdata::CompanyTextRequest;

namespace {

constexpr int kTabsInRow = 8;
constexpr double kTabStep = 70, kTabRowStep = 30;
constexpr qsizetype kLongestText = 1 << 20;  // whatever a server claims
constexpr int kMostBytesAtOnce = 30'000;     // an answer counts its bytes in 16 bits, which some servers take as signed
constexpr int kTextAnswerHead = 12;
constexpr double kRetrySeconds = 3;

QColor f10Colour(QAnyStringView name) { return VyrColorSet::sharedInstance().GetColor("SCGrid", name); }

// The server lines its tables up by bytes, so every character of two bytes must be twice as wide as one of ASCII. The
// rules stand back behind the figures.
class ColumnFormats {
 public:
  // A cell is 8 pixels, so ASCII takes 8 and a wide character 16. The rule is first stretched to
  // at least 16 pixels, then spacing takes off the excess: a natural width of 10 gives a stretch
  // of 160 percent. Spacing alone would leave gaps in the line.
  ColumnFormats() {
    constexpr double cell = 8;
    QFont narrow("WenQuanYi Micro Hei Mono");
    narrow.setStyleHint(QFont::Monospace);
    narrow.setPixelSize(14);
    m_narrow = spaced(narrow, u'0', cell);
    m_wide = spaced(systemFont(15), u'中', 2 * cell);
    QFont rule = systemFont(15);
    rule.setStretch(int(std::ceil(100 * 2 * cell / QFontMetricsF(rule).horizontalAdvance(u'─'))));
    m_rule = spaced(rule, u'─', 2 * cell);
    m_rule.setForeground(VyrColorSet::sharedInstance().GetColor("TOPBAR", "BorderColor"));
  }

  // The reference is to a member, and showText compares addresses to see where the format changes.
  const QTextCharFormat& of(QChar character) const {
    return character.unicode() < 0x80 ? m_narrow : character == u'─' ? m_rule : m_wide;
  }

 private:
  // Spacing makes up the difference between the sample's advance and the cell: 7 pixels in a cell
  // of 8 give 1. This fits the other characters of a class as far as they are as wide as the
  // sample. Kerning would shift single pairs off the grid.
  static QTextCharFormat spaced(QFont font, QChar sample, double width) {
    font.setKerning(false);
    font.setLetterSpacing(QFont::AbsoluteSpacing, width - QFontMetricsF(font).horizontalAdvance(sample));
    QTextCharFormat format;
    format.setFont(font);
    return format;
  }

  QTextCharFormat m_narrow, m_wide, m_rule;
};

marketdata::SecurityKey companyKey(const SecurityInfo& security) {
  constexpr int longestCode = 7;
  return {marketdata::companyTextMarket(security.setcode), security.code.left(longestCode).toStdString()};
}

// The target follows from the same mapped market as the key, not from the security's own setcode,
// so that the two agree.
int companyTarget(const SecurityInfo& security) {
  return securities::quoteTarget(marketdata::companyTextMarket(security.setcode));
}

}  // namespace

// A junction becomes one horizontal rule, also two cells wide, so a border keeps its length and is
// drawn in the format for rules.
QString withPlainTables(QString text) {
  for (const QChar junction : QStringView(u"┼┬├┤┐┌└┴┘")) text.replace(junction, u'─');
  for (const QChar rule : QStringView(u"｜│")) text.replace(rule, "   ");
  return text;
}

EUF10::EUF10() : textView(new CustonTextView), scrollView(new SorvelScrollView("SCGrid")) {
  // Without tracking, mouseMoveEvent would come only while a button is down, and the pointer
  // wouldn't change over the tabs.
  setMouseTracking(true);
  textView->setReadOnly(true);
  textView->setUndoRedoEnabled(false);
  textView->setFrameShape(QFrame::NoFrame);
  // A wrapped line would tear the rows of a table apart.
  textView->setLineWrapMode(QPlainTextEdit::NoWrap);
  textView->setContextMenuPolicy(Qt::NoContextMenu);
  textView->setFocusPolicy(Qt::ClickFocus);
  textView->document()->setDocumentMargin(12);
  scrollView->setDocumentView(textView);
  addSubview(scrollView);
  changeScheme();
}

// --- asking ---

void EUF10::getF10Data(const SecurityInfo& security) {
  // What belongs to the previous security goes before the next question. Otherwise
  // askWhatIsMissing would find titles and go on reading the old section. m_areTitlesCut may stay,
  // because an empty list is asked for anyway.
  if (m_life.take(security)) {
    titleValue.clear();
    m_selected = 0;
    m_reading = {};
    showText({});
    layoutTitle();
  }
  m_life.askNow();
}

void EUF10::dealSelectedTitleChange(int index) {
  // The range is checked first, so the -1 of a click beside the tabs is never stored. The exchange
  // then stores the index and compares it with the old one: a click on the chosen tab ends here.
  if (index < 0 || index >= tabCount() || std::exchange(m_selected, index) == index) return;
  // OnGetF10Txt checks a piece against the security but not the section, so a late answer for the
  // previous section would end up in the new text.
  m_life.forget(CompanyTextRequest::function);
  m_reading = {};
  showText({});
  redraw();
  m_life.askNow();
}

// With no titles yet, askForText returns at once, and OnGetF10CFG calls it again when they have
// come.
void EUF10::askWhatIsMissing() {
  const SecurityInfo& security = m_life.security();
  if (titleValue.empty() || m_areTitlesCut)
    m_life.send(CompanySectionsRequest{companyKey(security)}, companyTarget(security), {this, &EUF10::OnGetF10CFG});
  askForText();
}

void EUF10::askForText() {
  const SecurityInfo& security = m_life.security();
  // Leaving the screen ends the chain of pieces here; m_reading keeps its place for the next
  // round. The test for empty titles also protects the index below.
  if (m_reading.isComplete || titleValue.empty() || !m_life.isOnScreen()) return;
  const F10Title_Unit& section = titleValue[size_t(m_selected)];
  const CompanyTextRequest request{.security = companyKey(security),
                                   .path = section.path,
                                   .offset = int(qint64(section.offset) + m_reading.bytes),
                                   .length = std::min(section.length - m_reading.bytes, kMostBytesAtOnce)};
  m_life.send(request, companyTarget(security), {this, &EUF10::OnGetF10Txt});
}

void EUF10::OnGetF10CFG(const Answer& answer) {
  const auto list = recordOf<marketdata::CompanySectionsAnswer>(answer);
  if (!list || list->sections.empty()) {
    // When there are titles already, a failed repeat leaves them and the text as they are.
    if (titleValue.empty()) showFailure(answer);
    return;
  }
  // A shorter list than the present one is dropped, so no tab disappears and m_selected stays a
  // valid index.
  if (list->sections.size() < titleValue.size()) return;
  titleValue = list->sections;
  m_areTitlesCut = list->cut;
  layoutTitle();
  askForText();
}

void EUF10::OnGetF10Txt(const Answer& answer) {
  const auto piece = recordAbout<marketdata::CompanyTextAnswer>(companyKey(m_life.security()), answer);
  if (!piece) return showFailure(answer);
  QString text = QString::fromStdString(piece->text);
  // This ends the chain with a note under the text. The piece isn't added to m_reading, so a later
  // round asks for it again.
  if (piece->cut || m_reading.text.size() > kLongestText)
    return showText(withPlainTables(m_reading.text + text) + "\n\n(资料未能完整接收)");
  // Offsets count the server's bytes, while a QString counts a character of two bytes as one. The
  // place to go on from must therefore be found in the raw answer.
  const QByteArray bytes = answer.keyData.toByteArray().mid(kTextAnswerHead);
  // An empty piece ends the reading, whatever length the title claims; otherwise the same request
  // would repeat forever.
  const bool goesOn = !text.isEmpty() && titleValue[size_t(m_selected)].length - m_reading.bytes > kMostBytesAtOnce;
  // A piece may end inside a character; the next one therefore begins after its last whole line.
  const bool isCutAtLine = goesOn && text.contains(u'\n');
  if (isCutAtLine) text.truncate(text.lastIndexOf(u'\n') + 1);
  m_reading.text += text;
  if (goesOn) {
    // This is the cut made in the text above, counted in bytes: a last line end at index 29,949
    // advances by 29,950. Without a line end the whole piece counts.
    m_reading.bytes += isCutAtLine ? int(bytes.left(kMostBytesAtOnce).lastIndexOf('\n')) + 1 : kMostBytesAtOnce;
    return askForText();
  }
  // An empty section is complete too, so it shows a message and isn't asked for again in later
  // rounds.
  m_reading.isComplete = true;
  m_reading.text.isEmpty() ? showFailure(answer) : showText(withPlainTables(m_reading.text));
}

// --- showing ---

void EUF10::showFailure(const Answer& answer) {
  if (answer.failed()) {
    // The message replaces the text on screen but not m_reading, so the retry goes on from the
    // last piece.
    after(kRetrySeconds, &m_life, &PanelLife::askNow);
    return showText("资料未能接收,稍后自动重试");
  }
  showText(answer.usable() || answer.errInfo.isEmpty() ? QString("暂无数据") : answer.errInfo);
}

void EUF10::showText(const QString& text) {
  const QString shown = VyrUtil::F(text).remove(u'\r');
  // The formats are made anew for each text, so the rules take the present colour of the theme.
  const ColumnFormats formats;
  textView->clear();
  QTextCursor cursor(textView->document());
  cursor.beginEditBlock();
  // Neighbours of the same format are inserted together: "ab中文─" takes three insertions. The first
  // character of a run always matches its own format, so the loop moves on.
  for (qsizetype start = 0, end = 0; start < shown.size(); start = end) {
    const QTextCharFormat& format = formats.of(shown[start]);
    while (end < shown.size() && &formats.of(shown[end]) == &format) ++end;
    cursor.insertText(shown.mid(start, end - start), format);
  }
  cursor.endEditBlock();
  textView->moveCursor(QTextCursor::Start);
}

QString EUF10::textValue() const { return textView->toPlainText(); }

void EUF10::changeScheme() {
  QPalette palette = textView->palette();
  palette.setColor(QPalette::Base, f10Colour("BackColor"));
  palette.setColor(QPalette::Text, f10Colour("NameColor"));
  scrollView->changescheme();
  textView->setPalette(palette);
  setBackground(f10Colour("BackColor"));
  // The colour of the rules is part of the inserted formats, which a new palette doesn't reach, so
  // the text is put in again.
  showText(textValue());
  redraw();
}

// --- tabs ---

QRectF EUF10::tabFrame(int index) const {
  constexpr double left = 10;  // above the text
  // Tab 9 is the second in the second row: left 10 + 70 = 80, top 3 + 30 = 33, 68 wide and 28
  // high.
  return {left + kTabStep * (index % kTabsInRow), 3 + kTabRowStep * (index / kTabsInRow), kTabStep - 2,
          kTabRowStep - 2};
}

void EUF10::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  layoutTitle();
}

void EUF10::layoutTitle() {
  // Without tabs one row is still reserved, and the text begins at 3 + 28 + 9 = 40; with nine tabs
  // it begins at 70.
  const double top = tabFrame(std::max(0, tabCount() - 1)).bottom() + 9;
  scrollView->setFrame({0, top, bounds().width(), std::max(0.0, bounds().height() - top)});
  redraw();
}

void EUF10::draw(Canvas& canvas) {
  const auto barColour = [](QAnyStringView name) { return VyrColorSet::sharedInstance().GetColor("GGBAR", name); };
  for (int index = 0; index < tabCount(); ++index) {
    const QRectF frame = tabFrame(index);
    const QString title = VyrUtil::F(QString::fromStdString(titleValue[size_t(index)].title));
    // A long title shrinks from 14 to no less than 10 pixels until it fits into 58, the tab less
    // 10.
    int size = 14;
    while (size > 10 && textSize(title, systemFont(size)).width() > frame.width() - 10) --size;
    const bool isChosen = index == m_selected;
    if (isChosen) FillRoundRect(canvas.painter(), barColour("BtnbackColor_Sel"), 4, frame.adjusted(0, 3, 0, -3));
    canvas.text(title, frame, systemFont(size), barColour(isChosen ? "BtnTxtColor_Sel" : "BtnTxtColor"),
                Qt::AlignCenter);
  }
}

int EUF10::tabAt(const QPointF& point) const {
  // One more pixel on each side closes the gap of two between tabs. On the shared edge the later
  // tab wins, as the search runs backwards.
  int index = tabCount() - 1;
  while (index >= 0 && !tabFrame(index).adjusted(-1, -1, 1, 1).contains(point)) --index;
  return index;
}

void EUF10::mousePressEvent(QMouseEvent* event) { dealSelectedTitleChange(tabAt(locationOf(event))); }

void EUF10::mouseMoveEvent(QMouseEvent* event) {
  setCursor(tabAt(locationOf(event)) >= 0 ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

// --- the page ---

void VyrF10ViewController::InitWithGGInfos(const SecurityInfo& security) {
  if (security.isEmpty()) return;
  setCurrentSecurity(security);
  f10().getF10Data(security);
}

void VyrF10ViewController::changeScheme() {
  // A view loaded later needs no call, since the constructor of EUF10 takes the present colours.
  if (isViewLoaded()) f10().changeScheme();
}
