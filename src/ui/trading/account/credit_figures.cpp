/*
 * Lays out captioned figures in titled groups of tiles and fills them from the answers of a
 * query's steps. A constructor lists the figures by caption, step and field number; showStep
 * writes the values of the matching ones, and draw paints what m_groups and m_failure then hold.
 * layoutFor computes the rectangles for a width, and both fit and draw take theirs from it, so the
 * height that is reserved agrees with what is painted. InterestSummary adds sums of its own to
 * what the answers hold.
 */
#include "ui/trading/account/credit_figures.h"

#include <QPainter>

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "trading/answer_parser.h"
#include "ui/theme/colour_set.h"
#include "ui/trading/forms/ticket_controls.h"

namespace {

constexpr double kPanelMargin = 12, kTileGap = 8, kTileWidth = 168, kTileHeight = 56, kProminentTileHeight = 68;
constexpr double kGroupTitleHeight = 26, kFailureHeight = 24;
// Seven tiles take 24 + 7 * 168 + 6 * 8 = 1248 with the margins; a wider view stays empty at the
// right.
constexpr int kMostTilesInRow = 7;

}  // namespace

void CreditPanel::showStep(int step, const ParseRecv& answer) {
  // Figures with field number 0 are looked up here as well, so an override that computes them must
  // write its values after this call.
  for (Group& group : m_groups)
    for (Figure& figure : group.figures)
      if (figure.step == step) figure.value = answer.getFieldData(0, figure.fieldId);
  redraw();
}

void CreditPanel::setFailure(const QString& text) {
  m_failure = text;
  redraw();
}

void CreditPanel::clear() {
  for (Group& group : m_groups)
    for (Figure& figure : group.figures) figure.value.clear();
  // Also redraws, which makes the emptied values show.
  setFailure({});
}

QList<std::pair<QString, QString>> CreditPanel::figures() const {
  QList<std::pair<QString, QString>> all;
  for (const Group& group : m_groups)
    for (const Figure& figure : group.figures) all.append({figure.caption, figure.value});
  return all;
}

CreditPanel::Layout CreditPanel::layoutFor(double width) const {
  // n tiles need n * 168 + (n - 1) * 8 between the margins; one more gap in the dividend makes
  // this a plain division. A width of 896 gives (896 - 24 + 8) / 176 = 5, and 895 gives 4. The
  // lower limit of 1 keeps the divisions by inRow below from dividing by zero in a narrow view.
  const int inRow =
      std::clamp(int((width - 2 * kPanelMargin + kTileGap) / (kTileWidth + kTileGap)), 1, kMostTilesInRow);
  Layout layout{.bottom = kPanelMargin};
  for (const Group& group : m_groups) {
    // A group without a title still gets a rectangle, of height 0, because draw takes one for each
    // group.
    layout.titles.emplace_back(kPanelMargin, layout.bottom, width - 2 * kPanelMargin,
                               group.title.isEmpty() ? 0 : kGroupTitleHeight);
    const double top = layout.titles.back().bottom(), height = group.isProminent ? kProminentTileHeight : kTileHeight;
    // With five in a row, place 6 lands in column 1 of row 1, both counted from 0.
    for (int place = 0; place < std::ssize(group.figures); ++place)
      layout.tiles.emplace_back(kPanelMargin + place % inRow * (kTileWidth + kTileGap),
                                top + place / inRow * (height + kTileGap), kTileWidth, height);
    // The bottom is read from the tile laid last, so a group needs at least one figure.
    layout.bottom = layout.tiles.back().bottom() + kTileGap;
  }
  return layout;
}

void CreditPanel::fit(const QSizeF& room) {
  // Room for the failure text is kept even while there is none, so the frame needn't change when
  // one arrives.
  const double needed = layoutFor(room.width()).bottom + kFailureHeight;
  setFrame({frame().topLeft(), QSizeF(room.width(), std::max(room.height(), needed))});
}

void CreditPanel::draw(Canvas& canvas) {
  constexpr int leftCentred = Qt::AlignLeft | Qt::AlignVCenter;
  const TicketColours colours = TicketColours::now();
  const VyrColorSet& set = VyrColorSet::sharedInstance();
  const QColor text = set.GetColor("TradeList", "NoteTxtColor");
  canvas.setFill(set.GetColor("SCGrid", "BackColor"));
  canvas.fillRect(bounds());

  const Layout layout = layoutFor(bounds().width());
  // Both iterators advance in step with the loops below, which must visit groups and figures in
  // the order of layoutFor.
  auto tile = layout.tiles.begin();
  auto title = layout.titles.begin();
  for (const Group& group : m_groups) {
    canvas.text(VyrUtil::F(group.title), *title++, systemFont(13, true), text, leftCentred);
    for (const Figure& figure : group.figures) {
      drawTicketBox(canvas.painter(), *tile, colours.background, colours.line);
      const QRectF inside = (tile++)->adjusted(10, 6, -10, -4);
      canvas.text(VyrUtil::F(figure.caption), {inside.topLeft(), QSizeF(inside.width(), 20)}, systemFont(13),
                  colours.caption, leftCentred);
      drawFittedText(canvas.painter(), figure.value, inside.adjusted(0, 20, 0, 0),
                     systemFont(group.isProminent ? 20 : 15), text);
    }
  }
  canvas.text(VyrUtil::F(m_failure), {kPanelMargin, layout.bottom, bounds().width() - 2 * kPanelMargin, kFailureHeight},
              systemFont(13), colours.warning, leftCentred, Qt::ElideRight);
}

// clang-format off
CWenkXyZhxxCxView::CWenkXyZhxxCxView()
    : CreditPanel({{"资产", {{"总资产", 0, 310}, {"净资产", 0, 296}, {"证券市值", 0, 205}, {"可用资金", 0, 301},
                             {"融券卖出资金", 0, 1160}, {"融券卖出可用资金", 0, 1213}, {"融券卖出在用资金", 0, 628}}},
                   {"负债", {{"总负债", 0, 1193}, {"融资负债", 0, 1163}, {"融资利息", 0, 1150}, {"融券负债", 0, 1164},
                             {"融券费用", 0, 1170}, {"其他费用", 0, 225}, {"逾期利息", 0, 318}}},
                   {"担保与额度", {{"维持担保比例", 0, 1172}, {"保证金可用余额", 0, 1173}, {"授信总额度", 0, 1153},
                                   {"剩余额度", 0, 1196}}}}) {}

CKestFzglView::CKestFzglView()
    : CreditPanel({{"", {{"维持担保比例", 1, 1172}, {"总负债", 1, 1193}, {"保证金可用余额", 0, 1173}}, true},
                   {"", {{"风险状态", 1, 1189}, {"信用上限", 1, 1153}, {"融资负债", 1, 1163}, {"融券负债", 1, 1066},
                         {"可用资金", 2, 301}, {"融资本金", 0, 5513}}}}) {}

CKestRzfzView::CKestRzfzView()
    : CreditPanel({{"", {{"融资本金", 0, 5513}, {"剩余融资额度", 0, 1196}, {"融资未付息费", 1, 1150},
                         {"展期结转利息", 0, 1310}, {"融资信用上限", 0, 1154}}}}) {}

// A field number means something only together with its step: 1197 stands here twice, under two
// captions, once from step 0 and once from step 1.
CKestRqfzView::CKestRqfzView()
    : CreditPanel({{"", {{"融券参考市值", 0, 1164}, {"融券未付息费", 0, 1170}, {"融券卖出剩余资金", 0, 1197},
                         {"融券信用上限", 1, 1155}, {"剩余融券额度", 1, 1197}, {"展期结转费用", 1, 1311}}}}) {}

// showStep finds these by position: financing before lending, settled before unsettled, and in a
// group interest, penalty, total, then bad debt. The figure with a field number must stay the last
// of the second group.
InterestSummary::InterestSummary()
    : CreditPanel({{"融资息费  已结未付息费 (每月20号为结息日)", {{"利息", 1}, {"逾期罚息", 1}, {"总计", 1}, {"坏账罚息", 1}}},
                   {"融资息费  未结未付息费", {{"利息", 1}, {"逾期罚息", 1}, {"总计", 1}, {"坏账罚息", 1},
                                               {"清算后计增利息费用", 0, 1192}}},
                   {"融券息费  已结未付息费", {{"利息", 1}, {"逾期罚息", 1}, {"总计", 1}}},
                   {"融券息费  未结未付息费", {{"利息", 1}, {"逾期罚息", 1}, {"总计", 1}}}}) {}
// clang-format on

void InterestSummary::showStep(int step, const ParseRecv& answer) {
  CreditPanel::showStep(step, answer);
  // After a failed answer nothing is computed, and the figures keep what the base has just
  // written.
  if (!answer.bsucflag) return;
  const auto amount = [&](int row, int fieldId) { return doubleOf(answer.getFieldData(row, fieldId)); };
  const auto show = [](Figure& figure, double value) { figure.value = QString::number(value, 'f', 2); };
  if (step == 0) {
    // Only reformats the text that the base has stored, to two decimals: 12.5 becomes 12.50.
    Figure& accrued = m_groups[1].figures.back();
    return show(accrued, amount(0, accrued.fieldId));
  }

  constexpr int productField = 5522;
  // Products 0, 1, 1 in three rows give financing 0, firstLending 1 and lastLending 2. A product
  // without a row leaves its index at -1.
  int financing = -1, firstLending = -1, lastLending = -1;
  for (int row = 0; row < answer.nrownum(); ++row) {
    const double product = amount(row, productField);
    if (product == 0) financing = row;
    if (product == 1) lastLending = row;
    if (firstLending < 0) firstLending = lastLending;
  }
  struct Fields {
    int interest, penalty, badDebt;
  };
  constexpr Fields settled{5526, 5546, 5547}, unsettled{5524, 5529, 5530};
  for (size_t at = 0; at < m_groups.size(); ++at) {
    const bool isFinancing = at < 2;
    // Odd groups are the unsettled ones, so group 3 reads fields 5524 and 5529 of the lending row.
    const Fields& fields = at % 2 ? unsettled : settled;
    const int row = isFinancing ? financing : firstLending;
    std::vector<Figure>& figures = m_groups[at].figures;
    show(figures[0], amount(row, fields.interest));
    show(figures[1], amount(row, fields.penalty));
    // The total leaves the bad debt out, which has a figure of its own under financing. That one
    // adds the financing row and the last lending row.
    show(figures[2], amount(row, fields.interest) + amount(row, fields.penalty));
    if (isFinancing) show(figures[3], amount(financing, fields.badDebt) + amount(lastLending, fields.badDebt));
  }
}
