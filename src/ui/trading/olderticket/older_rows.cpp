#include "ui/trading/olderticket/older_rows.h"

#include <cmath>

#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"
#include "ui/trading/forms/order_wording.h"

// --- the rows ---

namespace {

TicketRow orderAndReset(const QString& title) {
  return {.item = TicketItem::order, .caption = title, .beside = TicketItem::reset};
}

TicketRows olderOrderRows(const TicketKind& kind, const TicketSecurity& security, int type) {
  using enum TicketItem;
  const OrderWording words = orderWording(kind, security, type);
  const QString unit = GetStrGpdw(security);
  TicketRows rows{{shareholder, "股东"}, {code, "证券"}};
  if (kind.IsHasBjfsCombo()) rows.push_back({priceType, "报价"});
  if (showsDebtWhileSelling(kind)) append(rows, {{due, "需还款额", "元"}, {overdue, "逾期息费", "元"}});
  const QString caption = IsBhxjflag(kind, security, type) ? "保价" : "价格";
  if (kind.hasPrice()) rows.push_back(priceRow(kind, security, type, caption));
  if (kind.isBatch()) rows.push_back({partQuantity, "单笔", unit, toneOf(kind)});
  rows.push_back({quantity, "数量", unit, toneOf(kind), kind.isConnect() ? std::optional(lot) : std::nullopt});
  if (showsFunds(kind)) rows.push_back(fundsRow(kind, security));
  append(rows, {{maximum, words.maximum, unit}, {half}, orderAndReset(words.button)});
  return rows;
}

TicketRows olderFormRows(const TicketKind& kind, const TicketSecurity& security, int type) {
  using enum TicketItem;
  const QString unit = GetStrGpdw(security);
  if (kind.isRepayment()) return repaymentRows(kind);
  if (kind.isExtension()) return extensionRows(kind);
  if (kind.is(TradeType::returnSecurities))
    return {{shareholder, "股东代码"},
            {code, "证券代码"},
            {maximum, "最大可还", unit, TicketTone::plain, all},
            {quantity, "还券数量", unit},
            {order, "还券下单"}};
  if (kind.is(TradeType::subscription)) {
    TicketRows rows = subscriptionRows(kind, unit);
    std::erase_if(rows, std::mem_fn(&TicketRow::inSecondColumn));
    return rows;
  }
  if (!kind.is(TradeType::collateralTransfer)) return olderOrderRows(kind, security, type);
  TicketRows rows = transferAccountRows(kind);
  append(rows, {{quantity, "划转数量", unit}, {maximum, "最大可划", unit}, {half}, orderAndReset("划转下单")});
  return rows;
}

}  // namespace

TicketRows olderTicketRows(const TicketKind& kind, const TicketSecurity& security, int type, bool offersContract) {
  TicketRows rows = olderFormRows(kind, security, type);
  append(rows, closingRows(kind, offersContract));
  return rows;
}

// --- their places ---

namespace {

class OlderColumn {
 public:
  OlderColumn(double width, bool hasWideUnits) : m_right(width - kRightMargin), m_unitWidth(hasWideUnits ? 36 : 22) {}

  // A caption of two letters leaves the field more room.
  void addEntry(const TicketRow& row) {
    const double left = row.caption.size() > 2 ? kAfterLongCaption : kAfterCaption;
    const double end = m_right - (row.unit.isEmpty() ? 0 : m_unitWidth);
    place(row.item, left, end - (row.beside ? kBesideWidth + kGap : 0), kEntryHeight);
    if (row.beside) place(*row.beside, end - kBesideWidth, end, kEntryHeight);
    write(row.caption, kLeftMargin, left - 2, row.tone);
    write(row.unit, end + kGap, m_right + kGap, TicketTone::plain);
    m_top += kEntryHeight + kGap;
  }

  void addQuickQuantities() {
    const auto edge = [&](int i) { return kLeftMargin + std::round(i * (m_right + kGap - kLeftMargin) / 4); };
    for (int i = 0; i < 4; ++i) place(TicketItem(int(TicketItem::all) + i), edge(i), edge(i + 1) - kGap, kQuickHeight);
    m_top += kQuickHeight + kGap;
  }

  // With "重置" it lines up with the quick quantities.
  void addOrderButton(const TicketRow& row) {
    const double left = row.beside ? kLeftMargin + std::round((m_right + kGap - kLeftMargin) / 4) : kAfterLongCaption;
    m_top += kGap;
    place(row.item, left, m_right, kOrderHeight);
    if (row.beside) place(*row.beside, kLeftMargin, left - kGap, kOrderHeight);
    m_top += kOrderHeight + kGap;
  }

  void addLine(TicketItem item, const NoteHeight& noteHeight) {
    const double height = TicketForm::isNote(item) ? noteHeight(item, m_right - kLeftMargin) : kQuickHeight;
    if (height <= 0) return;
    place(item, kLeftMargin, m_right, height);
    m_top += height + 2;
  }

  TicketArrangement arrangement;

 private:
  static constexpr double kLeftMargin = 12, kRightMargin = 12, kAfterCaption = 56, kAfterLongCaption = 78, kGap = 6;
  static constexpr double kEntryHeight = 30, kQuickHeight = 26, kOrderHeight = 32, kBesideWidth = 40;

  void place(TicketItem item, double left, double right, double height) {
    arrangement.controls.push_back({item, {left, m_top, right - left, height}});
  }
  void write(const QString& text, double left, double right, TicketTone tone) {
    if (!text.isEmpty()) arrangement.texts.push_back({text, {left, m_top, right - left, kEntryHeight}, tone});
  }

  const double m_right, m_unitWidth;
  double m_top = 11;
};

}  // namespace

TicketArrangement layOutOlderTicket(const TicketRows& rows, double width, const NoteHeight& noteHeight) {
  constexpr double kNarrowest = 200;
  OlderColumn column(std::max(width, kNarrowest),
                     std::ranges::any_of(rows, [](const TicketRow& row) { return row.unit.size() > 1; }));
  for (const TicketRow& row : rows) {
    if (row.item == TicketItem::half)
      column.addQuickQuantities();
    else if (row.item == TicketItem::order)
      column.addOrderButton(row);
    else if (TicketForm::isNote(row.item) || TicketForm::isCheckBox(row.item))
      column.addLine(row.item, noteHeight);
    else
      column.addEntry(row);
  }
  return column.arrangement;
}
