// `VyrZXGAddView`: a field that finds securities by code, initials or name, over a table of what it has found.
//
// Up and Down choose, Return or a double click opens the security or runs the command, Escape closes. The mark at the
// end of a row adds the security to the group, or takes it out. A panel that `adds()` adds on Return, too, and stays.
// Return and the arrows may be typed before the server has answered. They wait for that, and so does all that is typed
// behind them: the next code, a flash order, or F10 for the security that opens. A search that failed is repeated by
// Return, and when the quotes are connected again.
#pragma once

#include <QLabel>
#include <optional>
#include <vector>

#include "platform/base/timers.h"
#include "platform/type_ahead.h"
#include "platform/view.h"
#include "ui/quotes/lists/search_commands.h"
#include "ui/shell/page/security_info.h"
#include "ui/widgets/grid_rows.h"
#include "ui/widgets/text_fields.h"

class SorvelScrollView;

class VyrZXGAddView : public View {
 public:
  struct Result {
    SecurityInfo security{};
    std::optional<SearchCommand> command{};
  };

  explicit VyrZXGAddView(const QRectF& frame = {0, 0, 285, 430}, const QString& group = {});

  // The key of the group that the marks serve; empty stands for the default group.
  const QString& groupName() const { return m_group; }
  void setGroupName(const QString& group);
  // When this is set, the panel only picks a security for its owner, an empty one when nothing was found: it has
  // neither commands nor marks, and opens nothing.
  Callback<const SecurityInfo&> m_chosen;
  bool adds() const { return m_adds; }
  void setAdds(bool adds) { m_adds = adds; }
  // The search is finished or cancelled: the owner should remove the panel.
  Callback<> m_closed;

  // Restarts with this text and takes the focus. Further keys are appended. In picking mode the text is the security to
  // be replaced, and typing overwrites it.
  void readyinput(const QString& text);
  void changeschme();

  QLineEdit* field() const { return m_field; }
  GridTable* table() const { return m_table; }
  const std::vector<Result>& results() const { return m_results; }
  bool isSearching() const { return bool(m_deadline); }

  void setFrame(const QRectF& frame) override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  class Model;

  void search();
  void OnFindSymbol(const Answer& answer, const QString& text);
  void searchWithoutServer();
  void showResults(const std::vector<SecurityInfo>& securities);
  void takeFound(std::vector<SecurityInfo> securities);
  bool takesKey(const QKeyEvent& event);
  int chosenRow() const;
  void confirm();
  void OnRowPressed(const QModelIndex& index);
  QString markedGroup() const;

  QString m_group;
  FlippedTextField* const m_field;
  GridTable* const m_table;
  SorvelScrollView* const m_scroll;
  Placed<QLabel>* const m_nothing;
  Model* const m_model;
  std::vector<Result> m_results;
  QString m_text;         // the text that was searched last
  Timer m_deadline;       // runs while its answer is awaited
  EarlyKeys m_earlyKeys;  // as long as that runs
  bool m_adds = false;
  bool m_isRowPicked = false;  // by the user, since the text changed
  bool m_hasFailed = false;    // without an answer, and nothing was found here
  bool m_isInVain = false;     // the last Return found nothing: a flash order isn't for what is still on screen
};
