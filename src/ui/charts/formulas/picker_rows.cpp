/*
 * Lays formulas out as titled sections in three columns, paints them and turns clicks into
 * commands. pickerRowsOf() selects and groups the formulas for one tab and pane; setRows() takes
 * the result and computes m_tops, on which painting and hit testing both rest. A press stores what
 * hitAt() finds, and onCommand is called only if the release finds the same row, slot and command.
 * The icons are merely painted, so the areas in hitAt() have to be kept in step with
 * drawFormula().
 */
#include "ui/charts/formulas/picker_rows.h"

#include <QMouseEvent>
#include <QPainter>

#include "bridge/core_text.h"
#include "formula/engine/storage/formula_store.h"
#include "settings/screen_texts.h"
#include "ui/charts/indicators/indicator_runner.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/form_parts.h"

namespace {

constexpr std::size_t kFormulasInRow = 3;
constexpr double kPickerIcon = 16, kPickerIconGap = 8;
constexpr double kPickerScroller = 8;  // lies over the right edge

// A formula's nType is its position in this table, and kUserGroup is used as a position too, so
// the order must stay. A formula with an nType beyond the end isn't listed.
constexpr const char* kFormulaGroups[] = {"大势型", "超买超卖型", "趋势型", "能量型",  "成交量型", "均线型",
                                          "图表型", "路径型",     "停损型", "交易型",  "神系",     "龙系",
                                          "鬼系",   "其它系",     "特色型", "用户指标"};

PickerFormula listed(const tag_INDEXINFO& formula) {
  const QString name = screenText(formula.acCode);
  const QString caption = screenText(formula.acName);
  return {formula.nIndexNo, name, (name + ' ' + VyrUtil::F(caption)).simplified()};
}

void addPickerSection(std::vector<PickerRow>& rows, const PickerRow& title,
                      const std::vector<PickerFormula>& formulas) {
  rows.push_back(title);
  for (std::size_t i = 0; i < formulas.size(); ++i) {
    // Every third formula opens a new row: seven give rows of 3, 3 and 1. Each row inherits
    // isUsual from the title, because hitAt() later looks at the row alone to tell adding from
    // taking off.
    if (i % kFormulasInRow == 0) rows.push_back({.isUsual = title.isUsual});
    rows.back().formulas.push_back(formulas[i]);
  }
}

void drawPickerIcon(Canvas& canvas, const char* name, double x, const QRectF& slot) {
  canvas.painter().drawPixmap(QPointF(canvas.snapped(x), canvas.snapped(slot.center().y() - kPickerIcon / 2)),
                              VyrUtil::GetVyrSkinImg2("VyrCore", name));
}

}  // namespace

std::vector<PickerRow> pickerRowsOf(CMainCalcInterface& engine, PickerTab tab, PaneKind pane,
                                    const QStringList& usual) {
  const bool forPricePane = pane.pane == kPricePane;
  const auto suits = [&](const tag_INDEXINFO* formula) {
    // Comparing the two booleans covers both cases: the price pane takes formulas that don't need
    // a pane of their own, the other panes take those that do. The null check comes first, so a
    // failed lookup by name can be passed in directly.
    return formula && (placeOf(*formula) != FormulaPlace::ownPane) == forPricePane &&
           (pane.chart == ChartKind::trend || screenText(formula->acCode) != kMinutePrices);
  };
  std::array<std::vector<PickerFormula>, std::size(kFormulaGroups)> groups;
  for (int number = 0; number < engine.GetFormulaCount(0); ++number) {
    const tag_INDEXINFO* formula = engine.GetFormula(0, number);
    if (!suits(formula) || formula->nType >= groups.size()) continue;
    PickerFormula entry = listed(*formula);
    // Two formulas can share a name. Only the one that the lookup finds counts as usual; its
    // namesake stays in its group, or it would appear nowhere in the list.
    const bool isUsual = usual.contains(entry.name) && engine.FindFormulaByName(0, formula->acCode) == formula;
    // The edit tab has no section of usual formulas, so there they stay in their group.
    if (tab == PickerTab::edit || !isUsual) groups[formula->nType].push_back(std::move(entry));
  }

  std::vector<PickerRow> rows;
  const auto addGroup = [&](std::size_t group) {
    // The edit tab keeps its title even when the user has no formulas.
    if (!groups[group].empty() || tab == PickerTab::edit)
      addPickerSection(rows, {.title = VyrUtil::F(QString::fromUtf8(kFormulaGroups[group]))}, groups[group]);
  };
  if (tab == PickerTab::edit) return addGroup(tag_INDEXINFO::kUserGroup), rows;

  std::vector<PickerFormula> usualOnes;
  // Keeps the order of `usual`, not that of the engine.
  for (const QString& name : usual)
    if (const auto* formula = engine.FindFormulaByName(0, TClibStr::FromUTF8(name.toStdString())); suits(formula))
      usualOnes.push_back(listed(*formula));
  const QString note = forPricePane ? QString() : VyrUtil::F("点击副图循环切换");
  if (!usualOnes.empty())
    addPickerSection(rows, {.title = VyrUtil::F("常用指标"), .note = note, .isUsual = true}, usualOnes);
  addGroup(tag_INDEXINFO::kUserGroup);
  for (std::size_t group = 0; group < tag_INDEXINFO::kUserGroup; ++group) addGroup(group);
  return rows;
}

// --- places ---

PickerList::PickerList() { setMouseTracking(true); }

void PickerList::setRows(std::vector<PickerRow> rows, PickerTab tab, const QString& current, bool canModify) {
  m_rows = std::move(rows);
  m_tab = tab;
  m_current = current;
  m_canModify = canModify;
  // Both hold indices into the old rows. Kept, they could run a command on a different formula or
  // reach past the end.
  m_hovered = m_pressed = std::nullopt;
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  // Gets one entry more than there are rows, so that rowRect() can read the next top even for the
  // last row. Heights of 30, 40 and 40 give 0, 30, 70 and 110, and the last is the height of the
  // list.
  m_tops = {0};
  for (const PickerRow& row : m_rows)
    m_tops.push_back(m_tops.back() + (row.formulas.empty() ? sizes.GGBAR_Height + 2 : sizes.GGBAR_Height2));
  setFrame({frame().topLeft(), QSizeF(frame().width(), m_tops.back())});
  redraw();
}

QRectF PickerList::slotRect(std::size_t row, std::size_t slot) const {
  // The strip under the scroller is left out, so it can't cover the icons of the last column. A
  // width of 480 gives 472 / 3, rounded down to 157 per slot.
  const double width = std::floor((bounds().width() - kPickerScroller) / kFormulasInRow);
  return {double(slot) * width, m_tops[row], width, rowRect(row).height()};
}

QRectF PickerList::placeOf(const QString& name) const {
  for (std::size_t row = 0; row < m_rows.size(); ++row)
    for (std::size_t slot = 0; slot < m_rows[row].formulas.size(); ++slot)
      if (m_rows[row].formulas[slot].name == name) return slotRect(row, slot);
  return {};
}

// The row at `y`; below the last row it returns the number of rows.
std::size_t PickerList::rowAt(double y) const {
  // Finds the first top greater than `y` and steps back by one. With tops 0, 30 and 70, a `y` of
  // 30 gives row 1, and 70 gives 2, the number of rows. Without the clamp, a negative `y` would
  // step back from the beginning and wrap around.
  return std::size_t(std::ranges::upper_bound(m_tops, std::max(y, 0.0)) - m_tops.begin()) - 1;
}

// --- the pointer ---

std::optional<PickerList::Hit> PickerList::hitAt(const QPointF& point) const {
  const std::size_t row = rowAt(point.y());
  // Title rows have no formulas, so the loop ends at once and they are never hit.
  for (std::size_t slot = 0; row < m_rows.size() && slot < m_rows[row].formulas.size(); ++slot) {
    const QRectF rect = slotRect(row, slot);
    if (!rect.contains(point)) continue;
    const auto hit = [&](PickerCommand command) { return Hit{row, slot, command}; };
    switch (m_tab) {
      case PickerTab::choose:
        // The icon's area is wider than the icon. In a slot that ends at 160 it begins at 160 - 16
        // - 12 = 132, while the icon is painted from 136 to 152.
        return hit(point.x() < rect.right() - kPickerIcon - 1.5 * kPickerIconGap ? PickerCommand::choose
                                                                                 : PickerCommand::parameters);
      case PickerTab::usual: return hit(m_rows[row].isUsual ? PickerCommand::takeOffUsual : PickerCommand::addToUsual);
      case PickerTab::edit:
        // Mirrors this on the left: the first 28 units delete, and the icon takes 8 to 24 of them.
        if (point.x() < rect.left() + kPickerIcon + 1.5 * kPickerIconGap) return hit(PickerCommand::remove);
        if (m_canModify) return hit(PickerCommand::modify);
    }
  }
  return std::nullopt;
}

void PickerList::hover(const std::optional<Hit>& hit) {
  // Moves within the same area cost no redraw.
  if (std::exchange(m_hovered, hit) != hit) redraw();
}

void PickerList::mousePressEvent(QMouseEvent* event) {
  m_pressed = event->button() == Qt::LeftButton ? hitAt(locationOf(event)) : std::nullopt;
}

void PickerList::mouseReleaseEvent(QMouseEvent* event) {
  // Cleared before the command runs, so one press gives at most one command. A double click resets
  // it as well, and its second release does nothing.
  const std::optional<Hit> pressed = std::exchange(m_pressed, {});
  if (!pressed || pressed != hitAt(locationOf(event))) return;
  onCommand(pressed->command, m_rows[pressed->row].formulas[pressed->slot].number);
}

// --- painting ---

void PickerList::draw(Canvas& canvas) {
  const QRect seen = visibleRegion().boundingRect();
  // Begins at the first visible row and stops below the last, so the cost doesn't grow with the
  // length of the list.
  for (std::size_t row = rowAt(seen.top()); row < m_rows.size() && m_tops[row] <= seen.bottom(); ++row) {
    if (m_rows[row].formulas.empty()) {
      drawTitle(canvas, row);
      continue;
    }
    for (std::size_t slot = 0; slot < m_rows[row].formulas.size(); ++slot) drawFormula(canvas, row, slot);
    canvas.setStroke(SchemeColour{"SCGrid", "DivideColor"}.now());
    // Drawn after the formulas, whose hover background would cover the lines. slotRect() doesn't
    // need a formula in the slot, so short rows get both lines too.
    for (std::size_t slot = 1; slot < kFormulasInRow; ++slot)
      canvas.line(slotRect(row, slot).topLeft(), slotRect(row, slot).bottomLeft());
  }
}

void PickerList::drawTitle(Canvas& canvas, std::size_t row) const {
  VyrCore& core = VyrCore::sharedInstance();
  const QRectF rect = rowRect(row);
  canvas.setFill(core.GetColorInfo().GGBAR_BtnbackColor);
  canvas.fillRect(rect);
  canvas.setStroke(SchemeColour{"TOPBAR", "SpanColor"}.now());
  for (const double y : {rect.top(), rect.bottom() - 1}) canvas.line(0, y, rect.right(), y);
  constexpr int flags = Qt::AlignLeft | Qt::AlignVCenter;
  canvas.text(m_rows[row].title, rect.adjusted(core.GetPosInfo().SCLABEL_Edge, 0, 0, 0), formFont(),
              SchemeColour{"GGBAR", "BtnTxtColor5"}.now(), flags);
  canvas.text(m_rows[row].note, rect.adjusted(100, 0, 0, 0), formFont(), SchemeColour{"GGBAR", "BtnTxtColor4"}.now(),
              flags);
}

void PickerList::drawFormula(Canvas& canvas, std::size_t row, std::size_t slot) const {
  const ColourInfo& colours = VyrCore::sharedInstance().GetColorInfo();
  const PickerFormula& formula = m_rows[row].formulas[slot];
  const QRectF rect = slotRect(row, slot);
  if (m_hovered && m_hovered->row == row && m_hovered->slot == slot) {
    canvas.setFill(colours.GGBAR_BtnbackColor3);
    canvas.fillRect(rect);
  }

  // The text keeps 32 units free on the right in every tab, even if no icon is painted there, and
  // in the edit tab also on the left for the delete icon.
  const double iconRoom = kPickerIcon + 2 * kPickerIconGap, right = rect.right() - kPickerIcon - kPickerIconGap;
  if (m_tab == PickerTab::choose) drawPickerIcon(canvas, "zbparaset", right, rect);
  if (m_tab == PickerTab::usual) drawPickerIcon(canvas, m_rows[row].isUsual ? "zbsub" : "zbadd", right, rect);
  if (m_tab == PickerTab::edit) drawPickerIcon(canvas, "zbdel", rect.left() + kPickerIconGap, rect);
  if (m_tab == PickerTab::edit && m_canModify) drawPickerIcon(canvas, "zbedit", right, rect);
  const double left = m_tab == PickerTab::edit ? iconRoom : VyrCore::sharedInstance().GetPosInfo().SCLABEL_Edge;
  canvas.text(
      formula.text, rect.adjusted(left, 0, -iconRoom, 0), formFont(),
      formula.name == m_current ? SchemeColour{"TOPBAR", "BtnTxtColor_Sel"}.now() : colours.GGHQ4_IndexTextColor,
      Qt::AlignLeft | Qt::AlignVCenter, Qt::ElideRight);
}
