// Where a key goes on a page with an order ticket. What is typed belongs to the order that the eyes are on, and nothing
// of it is lost silently:
//
//   When                                      A digit goes to             Return                  Tab
//   a field has the keys                      it, in place of its text    the next field;         the next control
//                                                                         the quantity asks
//   a code was just completed, by typing or   the quantity                the price               the price
//   by a list, whether answered or not
//   back on the ticket; after unlocking or    a new code                  the price               the next control
//   a change of accounts
//   an order was asked for, and its question  the quantity, and the       the next line           the next control
//   isn't open yet                            question never opens
//   Return was pressed for that question      the code of the next one;   the price               the next control
//   before it was open                        the question still comes
//   the question was declined, or the order   the quantity                asks again              the order button
//   refused
//   an order was sent and isn't answered      the code of the next one    the next field, but     the next control
//                                                                         it asks nothing yet;
//                                                                         pressed twice, it
//                                                                         says so
//   a price of the order book was clicked     the quantity; of a batch    asks                    the order button
//                                             the part, while it is empty
//   a list or a panel beside it has the keys  the ticket's code           the list's chosen row   as everywhere
//
// What stands in a field is also replaced after a click into it, and when the keys come back from another window, a
// menu or an alert: only a part of it may be there. Backspace goes back into a code that was just completed. Escape
// only takes back an order whose question isn't open yet; without one it closes a flash order. A letter there opens the
// quick search, which may call another one.
//
// A number with a point is the price, also when it was begun in the quantity. The next code may be begun in the wrong
// field, too:
//
//   in the price       six digits without a point
//   in the quantity    six digits on a ticket without a code
//                      six digits with a zero before or a point behind them
//                      six digits of which two of these are true: they take the place of another quantity; there are no
//                        such lots, which is enough for a purchase; nobody can order that much; a price follows. It is
//                        decided at Return or Tab, but at once for those in place of another quantity
//                      nine digits in place of another quantity: a code and its quantity
//
// Who leaves the page before a question is open isn't asked any more, unless he has pressed Return for it. A window
// that opens while the user types heeds no key until he pauses (platform/alert.h). When it stays unknown whether an
// amount was paid, no field has the keys: Return mustn't pay it again.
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
  // `ask` is called for Return in the quantity and on the order button, `escape` for that key.
  TicketKeys(TicketForm& form, Callback<> ask, Callback<> escape)
      : m_form(form), m_ask(std::move(ask)), m_escape(std::move(escape)) {}

  // What the table begins with. The first three take the keys from wherever they are, the others only from another
  // control of the ticket.
  void OnAppear();
  void OnCodeComplete();
  void OnPriceChosen();
  void OnAskedOrRefused();
  void OnSentOrCleared();
  void OnOutcomeUnknown();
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
  bool hasKeys() const;

  void getFocus(int tag) override;
  void getEnter(int tag) override;
  void getNext(int tag) override;
  void getEsc(int) override { m_escape(); }

  TicketForm& m_form;
  const Callback<> m_ask, m_escape;
  bool m_isMoving = false;
  bool m_isCodeNew = false;
};
