// `VyrZXGAddView`: a field that finds securities by code, initials or name, over a table of what it has found.
//
// Up and Down choose, Return or a double click opens the security or runs the command, Escape closes. The mark at the
// end of a row adds the security to the group, or takes it out. A panel that `adds()` adds on Return, too, and stays.
// Return may be typed before the server has answered: it then counts for that answer, never for the results of an
// earlier text. What is typed after it replaces the text, and a flash order is then for what the Return has asked for.
// Keys such as F10 that follow it wait for the security that it opens. A search that failed is repeated by Return, and
// when the quotes are connected again.
#pragma once

#include <QLabel>
#include <memory>
#include <optional>
#include <vector>

#include "platform/base/timers.h"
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
  void setAdds(bool adds);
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
  void hideEvent(QHideEvent* event) override;

 private:
  class Model;

  // One text that the server was asked for. Its answer finds it also when the user has typed on.
  struct Search {
    QString text;
    bool isConfirmed = false;  // by a Return that has found nothing so far
    QString addsTo{};          // the group that gets what a search finds that was left after such a Return
    SecurityInfo found{};      // until the answer, a whole code without its market
    std::vector<int> keys{};   // that are meant for what it opens
    int row = 0;               // of its results, by the arrows that came before them
  };

  void search();
  void leaveSearch();
  void repeatSearch(bool confirms);
  void OnFindSymbol(const Answer& answer, const std::shared_ptr<Search>& search);
  void searchWithoutServer();
  void showResults(const std::vector<SecurityInfo>& securities);
  void takeFound(const std::vector<SecurityInfo>& securities);
  bool takesKey(const QKeyEvent& event);
  bool keepsForLater(int key);
  int chosenRow() const;
  void confirm();
  void add(const SecurityInfo& security, const QString& group);
  void finish();
  void OnRowPressed(const QModelIndex& index);
  QString markedGroup() const;

  QString m_group;
  FlippedTextField* const m_field;
  GridTable* const m_table;
  SorvelScrollView* const m_scroll;
  Placed<QLabel>* const m_nothing;
  Model* const m_model;
  std::vector<Result> m_results;
  std::shared_ptr<Search> m_search = std::make_shared<Search>();  // for the text of the field
  // Left after its Return: what a flash order is for instead of what is on screen.
  std::shared_ptr<Search> m_leftSearch;
  Timer m_deadline;  // runs while an answer is awaited
  bool m_adds = false;
  bool m_isRowPicked = false;  // by the user, since the text changed
  bool m_hasFailed = false;    // without an answer, and nothing was found here
};
