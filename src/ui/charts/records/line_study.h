// What the user draws on a K-line chart, and the file that keeps the drawings of a security.
//
//   drawtool/<market><code>_dt.dict      markets 0 and 1
//   drawtool/<market>#<code>_dt.dict     all others; shares of the connect have those of Hong Kong
//
// It is a property list with a dictionary for each study: SETCODE, ZQDM, PERIODINDEX, DRAWTYPE, LINEWIDTH, LINETYPE,
// FONTSIZE, TEXT, LOCKFLAG and POINTSARR, whose dictionaries hold PRICE, DATE, TIME and INDEX. Colours aren't kept.
// A study in a period of several seconds, minutes or days also has MULNUM.
#pragma once

#include <QColor>
#include <QString>
#include <optional>
#include <vector>

// A point of a study: a price at the bar of this date and time.
struct StudyAnchor {
  float price = 0;
  int date = 0, time = 0;
  int state = 0;  // how far placing the study had come, 0 to 3

  bool operator==(const StudyAnchor&) const = default;
};

struct VyrDrawTool_Data {
  bool blockflag = false;  // locked
  int ndrawtype = 1;       // the tool
  int nsetcode = 0;
  float linewidth = 1;
  int nlinetype = 2;
  int nfontsize = 14;
  int nperiodIndex = 4;  // it shows in the period that it was drawn in
  int nmulnum = 0;       // of that period, where it has a multiple; 0 stands for any
  QString strzqdm{};
  std::vector<StudyAnchor> pointsarr{};  // in the order in which the user set them
  QColor linecolor{0, 128, 255};
  QString strtext{};

  bool operator==(const VyrDrawTool_Data&) const = default;
};

// The path is always inside the user's folder, whatever characters the code has. Empty for an empty code.
QString studyFile(int market, const QString& code);

// An empty list without a file; nullopt when the file is damaged, which is then kept as NAME.bad. Entries that name no
// security are left out.
std::optional<std::vector<VyrDrawTool_Data>> loadStudies(int market, const QString& code);
// False, with the old file untouched, when it can't be written.
[[nodiscard]] bool saveStudies(int market, const QString& code, const std::vector<VyrDrawTool_Data>& studies);
