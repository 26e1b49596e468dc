// Holds every figure that the screens show while an answer is spoilt against the sound screen afterwards.
//
// It reads the texts that the windows paint, wherever they come from, and the rows of tables. A figure may be missing,
// but a wrong one needs a warning on its screen. A row that has lost some of its cells is wrong, and so is a list that
// has lost some of its rows.
#pragma once

#include <QElapsedTimer>
#include <QString>
#include <map>
#include <set>
#include <tuple>
#include <vector>

class FigureWatch {
 public:
  void begin();
  void end() { m_sinceLook.invalidate(); }
  // Nothing before the beginning and after the end.
  void look();
  void lookSometimes();  // for a timer

  // What has been shown was sound: on their way to the last picture, screens choose accounts and dates by themselves.
  void keepAsSound();

  // With the sound screen before the user. Where the scene itself changes the figures, those from before it are as
  // good.
  std::set<QString> wrongFigures(bool mayBeEarlier) const;

 private:
  // By window, y and x; for tables by table, row and nothing.
  using Texts = std::map<std::tuple<QString, int, int>, QString>;
  struct Known;

  static Texts shownTexts();
  std::vector<Texts> changedTexts() const;  // without those from before the scene has begun to change the screen

  std::vector<Texts> m_shown;  // the first from before the scene
  std::vector<Texts> m_sound;
  QElapsedTimer m_sinceLook;  // valid from the beginning to the end
};
