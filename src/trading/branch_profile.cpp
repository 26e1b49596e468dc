/*
 * Reads a branch's settings from sectioned text with lines of key and value, and puts them into
 * the session. `GetServerTradeCCf` does this once for a session: it fetches the text from the disk
 * cache, parses it and sets `hasBranchProfile`. While there is no text the flag stays unset, so
 * the next call tries again.
 */
#include "trading/branch_profile.h"

#include "bridge/core_text.h"
#include "platform/base/values.h"
#include "tradecentre/disk_cache.h"

namespace {

// From a section's header to the end of the text.
class ProfileSection {
 public:
  ProfileSection(const QString& text, const QString& header) {
    if (const qsizetype at = text.indexOf(header); at >= 0) m_lines = text.mid(at + header.size()).split("\r\n");
    // The piece behind the last line break is dropped: "A=1\r\nB=2" yields only A. Without the
    // header there are no lines, and lookups give their fallback.
    if (!m_lines.isEmpty()) m_lines.removeLast();  // it has no end
  }

  std::optional<QString> text(const QString& key) const {
    // The first line with the key wins, so a section's own line goes before one further down.
    // Blanks around the key are ignored; those in the value stay.
    for (const QString& line : m_lines)
      if (const qsizetype equals = line.indexOf(u'='); equals > 0 && QStringView(line).left(equals).trimmed() == key)
        return line.mid(equals + 1);
    return std::nullopt;
  }
  int number(const QString& key, int fallback = 0) const {
    auto value = text(key);
    return value ? intOf(value->remove(u' ')) : fallback;
  }

 private:
  QStringList m_lines;
};

QHash<QString, QString> suitabilityModes(const ProfileSection& section) {
  constexpr int highestMode = 10, mostFeatures = 999;
  QHash<QString, QString> modes;
  const int count = std::min(section.number("SDX_GN"), mostFeatures);
  for (int entry = 1; entry <= count; ++entry) {
    // Entry 1 is read from "SDX_FID_01", and "12;3" there stores mode "3" under "12". A missing
    // entry splits into a single part and is skipped.
    const QStringList parts = section.text(QString::asprintf("SDX_FID_%02d", entry)).value_or("").split(u';');
    if (parts.size() == 2 && !parts.contains("") && intOf(parts[1]) >= 0 && intOf(parts[1]) <= highestMode)
      modes.insert(parts[0], parts[1]);
  }
  return modes;
}

}  // namespace

BranchProfile parseBranchProfile(const QString& text) {
  const ProfileSection bonds(text, "[GZ]"), orders(text, "[WTCONTROL]"), extensions(text, "[XYHYZQ]");
  BranchProfile profile;
  profile.nszgzdw = bonds.number("SZGZDW", profile.nszgzdw);
  profile.nshgzdw = bonds.number("SHGZDW", profile.nshgzdw);
  profile.m_strzghstip = orders.text("ZGHSTIP").value_or("");
  profile.zczbjfsfromtc = orders.number("GETBJFSFROMTC") != 0;
  profile.gtzzc = orders.number("GTZZC") != 0;
  profile.zjcxczbz = orders.number("ZJCXCZBZ") != 0;
  profile.m_sdxarr = suitabilityModes({text, "[TOTAL_SDX]"});
  if (extensions.number("POLICY_NUM") > 2) {
    profile.m_strxyhyzqinfo1 = extensions.text("Policy1").value_or("");
    // Pairs go first, or "@@" would become two line breaks instead of one.
    profile.m_strxyhyzqinfo2 = extensions.text("Policy2").value_or("").replace("@@", "\n").replace(u'@', u'\n');
  }
  return profile;
}

void GetServerTradeCCf(VyrTC50ClientInfo& session) {
  if (session.hasBranchProfile) return;
  const std::string text = tradecentre::readBranchConfigs(session.qsid, unsigned(intOf(session.mainzjzh.branchId)));
  if (text.empty()) return;
  // Assigns only the `BranchProfile` part; the session's other members stay as they are.
  static_cast<BranchProfile&>(session) = parseBranchProfile(screenText(text));
  session.hasBranchProfile = true;
}
