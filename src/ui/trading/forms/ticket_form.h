// The sheet of an order ticket: every control that any kind of order has, named by what it holds. A control is made
// when it is first asked for and is on screen while the ticket's arrangement has a place for it, so a hidden row keeps
// its text and a resize keeps the focus.
//
//   form.value(TicketItem::funds).setText("1000.00");
//   form.arrange({.controls = {{TicketItem::funds, {70, 9, 190, 26}}}, .texts = {{"可用资金", {8, 9, 62, 26}}}});
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "ui/trading/forms/ticket_controls.h"
#include "ui/trading/forms/ticket_menus.h"

// Also the tag of the control. The hundreds say what kind of control it is.
enum class TicketItem {
  // TicketEntry
  code = 100,
  price,
  quantity,
  partQuantity,
  amount,
  counterShareholder,
  counterSeat,
  agreement,
  // TicketChoice
  shareholder = 200,
  priceType,
  tier,
  tradeKind,
  direction,
  ordinaryShareholder,
  currency,
  // TicketValue
  funds = 300,
  maximum,
  marketOrder,
  tick,
  lot,
  exchangeRate,
  ownSeat,
  available,
  due,
  overdue,  // of a repayment; of fees: the fees, the interest and their sum
  issuePrice,
  highestPrice,
  leastQuantity,
  mostQuantity,
  issueState,
  issueDate,
  firstDay,
  lastDay,
  // TicketButton
  all = 400,
  half,
  third,
  quarter,
  fifth,
  allAmount,
  order,
  reset,
  // TicketCheckBox
  useContract = 500,
  commitment,
  // TicketNote
  information = 600,  // the collateral ratio, or what the broker says about this kind of order
  repoDays,
  blockTip,
  agreementTip,
  limitsTip,
  subscriptionTip,
  repaymentTip,
  commitmentTip,
  chosenContract,
};

// One line of a ticket, wherever it stands.
struct TicketRow {
  TicketItem item;
  QString caption{}, unit{};
  TicketTone tone = TicketTone::plain;  // of the caption
  std::optional<TicketItem> beside{};   // a narrow control at the end of the line
  bool inSecondColumn = false;

  bool operator==(const TicketRow&) const = default;
};
using TicketRows = std::vector<TicketRow>;

inline void append(TicketRows& rows, const TicketRows& more) { rows.insert(rows.end(), more.begin(), more.end()); }

// The height of a note at this width; 0 leaves it out.
using NoteHeight = std::function<double(TicketItem note, double width)>;

struct TicketArrangement {
  struct Control {
    TicketItem item;
    QRectF frame;
    bool operator==(const Control&) const = default;
  };
  struct Text {
    QString text;
    QRectF frame;
    TicketTone tone = TicketTone::plain;
    bool operator==(const Text&) const = default;
  };

  std::vector<Control> controls{};  // in the order of the Tab key
  std::vector<Text> texts{};        // captions and units

  QRectF frameOf(TicketItem item) const;  // empty when it has no place
  bool operator==(const TicketArrangement&) const = default;
};

class TicketForm : public View {
 public:
  explicit TicketForm(const QRectF& frame = {});

  // The item must be of that kind.
  TicketEntry& field(TicketItem item) { return dynamic_cast<TicketEntry&>(control(item)); }
  TicketChoice& choice(TicketItem item) { return dynamic_cast<TicketChoice&>(control(item)); }
  TicketValue& value(TicketItem item) { return dynamic_cast<TicketValue&>(control(item)); }
  TicketButton& button(TicketItem item) { return dynamic_cast<TicketButton&>(control(item)); }
  TicketCheckBox& checkBox(TicketItem item) { return dynamic_cast<TicketCheckBox&>(control(item)); }
  TicketNote& note(TicketItem item) { return dynamic_cast<TicketNote&>(control(item)); }

  static bool isEntry(TicketItem item) { return item < TicketItem::shareholder; }
  static bool isCheckBox(TicketItem item) { return item >= TicketItem::useContract && !isNote(item); }
  static bool isNote(TicketItem item) { return item >= TicketItem::information; }

  void arrange(const TicketArrangement& arrangement);
  const TicketArrangement& arrangement() const { return m_arrangement; }
  bool shows(TicketItem item) const { return !m_arrangement.frameOf(item).isEmpty(); }
  // Gives a control the keys, a field with its text selected. False when it isn't shown or is disabled.
  bool focus(TicketItem item);

  void changeScheme();

 protected:
  NoteHeight noteHeights() {
    return [this](TicketItem item, double width) { return note(item).heightFor(width); };
  }
  void draw(Canvas& canvas) override;
  // The user chooses from a selector or ticks a box; whoever owns that hears of it next.
  virtual void OnChoosing() {}

 private:
  Element& control(TicketItem item);

  std::map<TicketItem, Element*> m_controls;
  TicketArrangement m_arrangement;
};
