/*
 * Carries the local list of securities over to a text file in the logged-in user's folder and
 * back. The path of that copy is built from the id at the moment of the call, so the id must be
 * set first; an unusable one gives an empty path, which each method turns into false. Writer and
 * reader share one line format and have to change together.
 */
#include "ui/shell/groups/user_identity.h"

#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/system/safe_path.h"
#include "platform/base/property_list.h"
#include "platform/base/values.h"
#include "securities/market_numbers.h"
#include "settings/home_paths.h"
#include "ui/shell/groups/local_list.h"

VyrUserInfo::VyrUserInfo() : m_home(VyrUtil::GetUnZipPath()) {}

QString VyrUserInfo::folder() const {
  const QString name = "user_" + m_vyrid;
  // `m_home` is joined without a separator, so it has to end with one.
  return !m_vyrid.isEmpty() && foundation::isSafeName(name.toStdString()) ? m_home + name : QString();
}

bool VyrUserInfo::CreateUserDir() const { return !folder().isEmpty() && VyrUtil::CreatePath(folder()); }

// This file is synchronised with the cloud, so an unreadable list must not be written to it as an empty one.
bool VyrUserInfo::FlushUserZxgBlk() const {
  const PropertyList::File list = PropertyList::read(userFile("zxg_local.plist"));
  if (folder().isEmpty() || list.state != PropertyList::State::read) return false;
  QString text;
  for (const QVariant& element : list.list()) {
    const QVariantMap entry = element.toMap();
    const int market = intOf(entry["ZQSETCODE"]);
    // An unmarked line has room for one digit of market, so higher markets get the "#" even when
    // "TARGET" isn't 1.
    const bool isMarked = intOf(entry["TARGET"]) == 1 || market > securities::kShanghai;
    text += QString::number(market) + QLatin1String(isMarked ? "#" : "") + textOf(entry["ZQCODE"]) + "\r\n";
  }
  return foundation::replaceFile((folder() + "/zxg.blk").toStdString(), text.toStdString()) ==
         foundation::ReplaceResult::done;
}

bool VyrUserInfo::FlushUserZxgPlist(VYRZXGMgr& list) const {
  const auto text = folder().isEmpty() ? std::nullopt : foundation::readFile((folder() + "/zxg.blk").toStdString());
  QVariantList entries;
  for (const QString& line : QString::fromStdString(text.value_or("")).split("\r\n", Qt::SkipEmptyParts)) {
    const QStringList parts = line.split('#');
    // "31#00700" gives market 31, code 00700 and "TARGET" 1; "1600000" has no "#", so its first
    // character is the market and the rest, 600000, the code.
    const bool isMarked = parts.size() == 2;
    entries.append(QVariantMap{{"TARGET", isMarked ? 1 : 0},
                               {"ZQSETCODE", intOf(isMarked ? parts[0] : line.left(1))},
                               {"ZQCODE", isMarked ? parts[1] : line.mid(1)}});
  }
  return !entries.isEmpty() && list.ReplaceZXG(entries);
}
