/*
 * Keeps the user's drawings for a security in a property list of its own. Loading turns each
 * dictionary into a study through `studyOf`, and saving does the reverse through `studyEntry`, so
 * a key changed in one must change in the other. Both find the file through `studyFile`. Saving
 * writes the whole list, so a caller passes all studies of the security, not just the new one.
 */
#include "ui/charts/records/line_study.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>
#include <limits>

#include "platform/base/property_list.h"
#include "platform/base/values.h"
#include "securities/market_numbers.h"
#include "settings/home_paths.h"

namespace {

// Converting a double beyond the range of float is undefined in C++, so the value is clamped
// first: 1e300 becomes about 3.4e38.
float studyNumber(const QVariant& value) {
  constexpr double largest = std::numeric_limits<float>::max();
  return float(std::clamp(doubleOf(value), -largest, largest));
}

// The colour isn't read, so a loaded study has the default one of its struct.
VyrDrawTool_Data studyOf(const QVariantMap& entry) {
  VyrDrawTool_Data study{.blockflag = flagOf(entry["LOCKFLAG"]),
                         .ndrawtype = intOf(entry["DRAWTYPE"]),
                         .nsetcode = intOf(entry["SETCODE"]),
                         .linewidth = studyNumber(entry["LINEWIDTH"]),
                         .nlinetype = intOf(entry["LINETYPE"]),
                         .nfontsize = intOf(entry["FONTSIZE"]),
                         .nperiodIndex = intOf(entry["PERIODINDEX"]),
                         .nmulnum = intOf(entry["MULNUM"]),
                         .strzqdm = textOf(entry["ZQDM"]),
                         .strtext = textOf(entry["TEXT"])};
  // Without this key the list is empty and the study has no points. The order in the file is the
  // order in which they were set.
  for (const QVariant& item : entry["POINTSARR"].toList()) {
    const QVariantMap point = item.toMap();
    study.pointsarr.push_back(
        {studyNumber(point["PRICE"]), intOf(point["DATE"]), intOf(point["TIME"]), intOf(point["INDEX"])});
  }
  return study;
}

QVariantMap studyEntry(const VyrDrawTool_Data& study) {
  QVariantList points;
  for (const StudyAnchor& point : study.pointsarr)
    points << QVariantMap{
        {"PRICE", double(point.price)}, {"DATE", point.date}, {"TIME", point.time}, {"INDEX", point.state}};
  QVariantMap entry{{"SETCODE", study.nsetcode},
                    {"DRAWTYPE", study.ndrawtype},
                    {"ZQDM", study.strzqdm},
                    {"LINEWIDTH", double(study.linewidth)},
                    {"LINETYPE", study.nlinetype},
                    {"FONTSIZE", study.nfontsize},
                    {"TEXT", study.strtext},
                    {"LOCKFLAG", int(study.blockflag)},
                    {"PERIODINDEX", study.nperiodIndex},
                    {"POINTSARR", points}};
  // Left out at 0, which stands for any multiple.
  if (study.nmulnum != 0) entry["MULNUM"] = study.nmulnum;
  return entry;
}

}  // namespace

// Changing how this name is built would orphan the drawings already saved. In the code a "/"
// becomes "%2F" and "~" becomes "%7E", while "$" stays as it is.
QString studyFile(int market, const QString& code) {
  if (code.isEmpty()) return {};
  // Codes come from servers, lists and web pages. They are encoded and prefixed with the market, so that none can
  // escape the folder.
  const QString safeCode = QString::fromLatin1(code.toUtf8().toPercentEncoding("$", "~"));
  // Market 1 with code 600000 gives "1600000_dt.dict"; markets other than these two get a "#"
  // between number and code.
  const bool joined = market == securities::kShenzhen || market == securities::kShanghai;
  const QString exchange = QString::number(market == securities::kHongKongConnect ? securities::kHongKong : market);
  return userFile("drawtool/" + exchange + (joined ? QString() : QString("#")) + safeCode + "_dt.dict");
}

std::optional<std::vector<VyrDrawTool_Data>> loadStudies(int market, const QString& code) {
  std::vector<VyrDrawTool_Data> studies;
  // No code means no drawings, which isn't a failure, so the list is empty rather than nullopt.
  if (code.isEmpty()) return studies;
  const PropertyList::File file = PropertyList::read(studyFile(market, code));
  // Kept apart from an empty list, so that a caller can tell damage from a security without
  // drawings.
  if (file.state == PropertyList::State::damaged) return std::nullopt;
  for (const QVariant& entry : file.list())
    if (VyrDrawTool_Data study = studyOf(entry.toMap()); !study.strzqdm.isEmpty() && study.nsetcode >= 0)
      studies.push_back(std::move(study));
  return studies;
}

bool saveStudies(int market, const QString& code, const std::vector<VyrDrawTool_Data>& studies) {
  const QString path = studyFile(market, code);
  // An empty path comes from an empty code and fails here. The folder is created on the first
  // save, since writing needs it.
  if (path.isEmpty() || !QFileInfo(path).dir().mkpath(".")) return false;
  QVariantList entries;
  for (const VyrDrawTool_Data& study : studies) entries << studyEntry(study);
  return PropertyList::write(path, entries);
}
