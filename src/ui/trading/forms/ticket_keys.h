// Where a key goes on a page with an order ticket: a number belongs to the field that has the cursor. As soon as an
// order is asked for, the cursor is back at the code; Return leads from there to price and quantity. Escape empties the
// ticket. What has become of an order is told once the user pauses. An alert may still cut a number that he is typing:
// that field is emptied, and the cursor is at the code, too, unless the alert asks for a field. When it swallows what
// he types, the whole ticket is emptied.
//
//   When                                      A digit goes to             Return                  Tab
//   a field has the cursor                    it, in place of its text    the next field;         the next control
//                                                                         the quantity asks
//   a code was just completed, by typing or   the quantity                the price               the price
//   by a list, whether answered or not
//   a price, its type or a share of the       the quantity                asks                    the order button
//   maximum was clicked
//   anything else has the keys, such as a     the code                    the list's chosen row   as everywhere
//   list beside the ticket
//
// Two numbers can't be mistaken: one with a point is the price, and six digits without one in the price are the next
// code.
//
// The cursor is at the code, too, when the ticket comes back on screen and after a change of accounts. A ticket for an
// amount has no code, and then no cursor until a digit comes: Return mustn't pay twice. Backspace goes back into a code
// that was just completed. What stands in a field is also replaced after a click into it, and when the keys come back
// from another window, a menu or an alert: only a part of it may be there. The list of contracts is a part of the order
// and leaves the cursor alone.
//
// Who types on, presses Escape or leaves the page before a question is open isn't asked any more, unless he has pressed
// Return once more to confirm it or an alert has swallowed what he typed. While an order is unanswered, the next one
// can be typed, but Return only says that it wasn't sent. A window that opens while the user types heeds no key until
// he pauses (platform/alert.h).
//
// Escape closes a flash order, and a letter there opens the quick search, which may call another one.
#pragma once

#include "ui/trading/forms/ticket_form.h"

// A form that takes the digits for which nothing else on its page has a use; some take letters, too.
struct DigitForm {
  // Gives the keys to the field that such a character belongs to. Null when no field can have it now, and it is lost.
  virtual QWidget* fieldForDigit() = 0;
  // For a form with passwords: the quick search would show them.
  virtual bool takesLetters() const { return false; }

 protected:
  ~DigitForm() = default;
};

// Hands a digit or a letter to the form of the active window, or to the lock behind it. False when there is none that
// takes it.
bool giveToForm(const QKeyEvent& character);

// Gives the keys of a ticket to the right field in time.
class TicketKeys final : public Receiver, public getFocusDelegate {
 public:
  // `ask` is called for Return in the quantity and on the order button, `escape` for that key. `confirm` is called
  // first for each Return, and tells whether that has confirmed an order before its question was open.
  TicketKeys(TicketForm& form, Callback<> ask, Callback<> escape, std::function<bool()> confirm)
      : m_form(form), m_ask(std::move(ask)), m_escape(std::move(escape)), m_confirm(std::move(confirm)) {}

  // What the table begins with. The first three take the keys from wherever they are, the others only from another
  // control of the ticket.
  void OnAppear();
  void OnCodeComplete();
  void OnPriceChosen();
  void OnAsked();
  void OnAlert();
  void OnCleared();
  // Whatever else the user does in the ticket: his last input is no longer a new code.
  void OnInput() { m_isCodeNew = false; }

  // False when the field can't have the keys.
  bool moveTo(TicketItem item);
  // Of the form's events: true when the key was used.
  bool OnTab();
  bool OnBackspace();
  QWidget* fieldForDigit();

 private:
  bool moveToFirstOf(std::initializer_list<TicketItem> items);
  bool toNextOrder();
  bool hasKeys() const;

  void getFocus(int tag) override;
  void getEnter(int tag) override;
  void getNext(int tag) override;
  void getEsc(int) override { m_escape(); }

  TicketForm& m_form;
  const Callback<> m_ask, m_escape;
  const std::function<bool()> m_confirm;
  bool m_isMoving = false;
  bool m_isCodeNew = false;
};
