/*
 * Builds the state that all screens share and hands out references to it. The constructor loads
 * colours, sizes and trading hours at once, while the formula engine and the parts wait for their
 * first use. Parts are kept in the order in which they were finished, which the destructor walks
 * backwards. Questions about securities go to the rules in `securities`, with the user's settings
 * and entitlements added here.
 */
#include "ui/shell/core/core_object.h"

#include <QDate>
#include <QFileInfo>
#include <QTimer>

#include "bridge/notices/popup_notice.h"
#include "formula/engine/storage/formula_store.h"
#include "platform/base/notifications.h"
#include "securities/price_limits.h"
#include "securities/trading_hours_files.h"
#include "settings/default_indicators.h"
#include "settings/home_paths.h"
#include "settings/market_tests.h"
#include "ui/services/app_services.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/number_texts.h"

using securities::Kind;

namespace {

constexpr qint64 kLastLockIndex = 999'999;
constexpr int kFirstExtraIndustry = 80'000, kLastExtraIndustry = 89'999;

VyrCore* runningCore = nullptr;

securities::TradingHoursTable hoursOfToday() {
  return securities::loadTradingHours(QDate::currentDate().toString("yyyyMMdd").toInt());
}

// The number is padded to four digits but not cut: 12345 gives "T12345". Kinds without industries
// give an empty id, which finds nothing because `InitHyDict` takes no entry without an id.
QString industryId(Kind kind, int number) {
  switch (kind) {
    case Kind::AGG:
    case Kind::BZAG:
    case Kind::BGG:
    case Kind::KCB:
    case Kind::CYB:
      // Both ends belong to the range: 80000 becomes "X0000" and 89999 "X9999", but 90000 is
      // "T90000".
      if (number >= kFirstExtraIndustry && number <= kLastExtraIndustry)
        return QString::asprintf("X%04i", number - kFirstExtraIndustry);
      return QString::asprintf("T%04i", number);
    case Kind::MGGG:
    case Kind::HKGG:
    case Kind::SBGG: return QString::number(number);
    default: return {};
  }
}

}  // namespace

// Both sets start in "black" whatever the user's scheme is, and are made as a part when a
// landscape chart first asks.
struct VyrCore::LandscapeColours {
  ColourInfo screens{"black"};
  EVyrGetData charts{"black"};
};

// --- its life ---

VyrCore::Registration::Registration(VyrCore* core) {
  // Checked only where Qt's assertions are compiled in; elsewhere a second core object would take
  // the place of the first.
  Q_ASSERT_X(!runningCore, "VyrCore", "there is one already");
  runningCore = core;
}

// Runs after the other members are gone, as this one is declared first, but before the base
// classes are. Those are also constructed before it, so their constructors can't call
// `sharedInstance`.
VyrCore::Registration::~Registration() { runningCore = nullptr; }

bool VyrCore::exists() { return runningCore != nullptr; }

VyrCore& VyrCore::sharedInstance() {
  if (!runningCore) qFatal("The core object is used before the start or after the end.");
  return *runningCore;
}

VyrCore::VyrCore() : m_colorInfo("black"), m_colordata("black"), m_timecfginfos(hoursOfToday()) {
  // The list of schemes has to be set before `GetSkinCfg` below looks up a number in it.
  VyrUtil::SetSkinCfg(FrameConfigInfo::sharedInstance().skinCfgArray);
  VyrColorSet::sharedInstance().initialize();
  // A saved number that no longer has a scheme falls back to 0. If that is missing too,
  // `ChangeScheme` does nothing and the colours stay at "black".
  ChangeScheme(VyrUtil::GetSkinCfg(m_customsetting.m_nscheme) ? m_customsetting.m_nscheme : 0);
  m_colordata.m_nggqsflag = m_customsetting.m_nggqsflag;
  CenterSetObject(this, "VyrCoreHqProtocol");

  // The program may stay open over the day on which New York changes its clocks.
  auto* const hourly = new QTimer(this);
  // The new table goes into the same member, so a reference from `GetTimeCfgInfo` shows the new
  // hours.
  connect(hourly, &QTimer::timeout, this, [this] { m_timecfginfos = hoursOfToday(); });
  hourly->start(std::chrono::hours(1));
}

VyrCore::~VyrCore() {
  // Each part leaves the list before its destructor runs, so `findPart` can't return one that is
  // half destroyed. The list is tested anew each time, so a part that a destructor creates is
  // destroyed as well.
  while (!m_parts.empty()) {
    const Part last = std::move(m_parts.back());  // its destructor may still use the instances made earlier
    m_parts.pop_back();
  }
}

// Compares exact types, so asking for a base class doesn't find a derived part. `part` adds an
// object only after its constructor has finished; whatever that constructor asked for therefore
// stands earlier in the list and outlives it.
void* VyrCore::findPart(std::type_index type) const {
  const auto part = std::ranges::find(m_parts, type, &Part::type);
  return part == m_parts.end() ? nullptr : part->object.get();
}

SessionMgrBridge* VyrCore::GetSessionMgr() const { return appServices().GetSessionMgr(); }

// The formulas are compiled when the first chart needs them.
CMainCalcInterface& VyrCore::GetKRumb() {
  if (!m_krumb) {
    m_krumb = std::make_unique<CMainCalcInterface>();
    // The engine takes folders, so `path()` cuts the file name off.
    m_krumb->Init(QFileInfo(homeFile("syscfg/index.dat")).path().toStdString(), userFile({}).toStdString());
    if (m_krumb->hasFoundDamagedFile())
      NotificationCenter::shared().post(
          kPopupInfo, QStringLiteral("用户公式文件 PriGS.dat 已损坏, 能读出的内容已恢复, 原文件另存为 PriGS.dat.bad"));
  }
  return *m_krumb;
}

// References from `GetKRumb` end here. A later call of it would start a new engine.
void VyrCore::PreClose() { m_krumb.reset(); }

ZbxxInfo& VyrCore::GetZbxxInfo() {
  ZbxxInfo& choices = part<ZbxxInfo>();
  // An empty list counts as not loaded, so the reading is tried again at the next call. It needs
  // the engine, which this may be the first to start.
  if (choices.zbmxs().empty()) choices.loadZbxxFromFile(&GetKRumb());
  return choices;
}

const Zbxxmx* VyrCore::GetZbmx(int number) { return GetZbxxInfo().getZbmxfromZbType(number); }

// --- colours ---

VyrCore::LandscapeColours& VyrCore::landscapeColours() { return part<LandscapeColours>(); }
const ColourInfo& VyrCore::GetColorInfo_Black() { return landscapeColours().screens; }
const EVyrGetData& VyrCore::GetFxtColorData_Black() { return landscapeColours().charts; }

void VyrCore::ChangeScheme(int index) {
  const VyrColorCfg* scheme = VyrUtil::GetSkinCfg(index);
  if (!scheme) return;
  VyrUtil::SetSkinScheme(index);
  m_customsetting.skin_foldername = scheme->folderName;
  m_colorInfo.changeScheme(scheme->folderName);
  m_colordata.changeScheme(scheme->folderName);
  if (m_colorInfo.breverse_redgreen) m_colordata.reverse_RedGreen();  // they were loaded with rise and fall unswapped
  // Without the setting the landscape colours stay dark, and aren't even created here.
  if (!m_customsetting.m_bbwflag_heri) return;
  landscapeColours().screens.changeScheme(scheme->folderName);
  landscapeColours().charts.changeScheme(scheme->folderName);
}

void VyrCore::reverse_redgreen(int flag) {
  // The exchange works on the colours as they stand, so it may run only when the flag changes.
  if (m_colorInfo.breverse_redgreen == flag) return;
  m_colorInfo.breverse_redgreen = flag;
  m_colorInfo.reverse_redgreen();
  m_colordata.reverse_RedGreen();
}

// --- securities ---

Kind VyrCore::kindOf(int setcode, const QString& code) const { return kindOfSecurity(setcode, code); }

QString VyrCore::GetBreedTypeStr(int setcode, const QString& code) const {
  return kindText(securities::olderKindOf(setcode, code.toStdString(), hasThirdBoardIndexes()));
}

QString VyrCore::GetZqTypeStr4(int setcode, const QString& code) const {
  return kindText(securities::bondKindOf(setcode, code.toStdString()));
}

QString VyrCore::kindText(Kind kind) {
  const std::string_view word = securities::kindWord(kind);
  // A string view needn't end with a null character, so the length is passed along.
  return QString::fromLatin1(word.data(), qsizetype(word.size()));
}

int VyrCore::GetStockType(int setcode, const QString& code) {
  return securities::stockType(setcode, code.toStdString());
}

QString VyrCore::FormatWanYi(double value) { return ::FormatWanYi(value); }

const securities::TradingHours& VyrCore::hoursOf(int setcode, const QString& code) const {
  return m_timecfginfos.hoursOf(setcode, code.toStdString());
}

// The pointer leads into the dictionary and holds until `InitHyDict` runs again.
const Industry* VyrCore::industryOf(int setcode, const QString& code, int belonghy) const {
  const auto industry = GetGgHyDict().constFind(industryId(kindOf(setcode, code), belonghy));
  return industry == GetGgHyDict().constEnd() ? nullptr : &*industry;
}

QString VyrCore::GetHyBkCode(int setcode, const QString& code, int belonghy) const {
  const Industry* industry = industryOf(setcode, code, belonghy);
  return industry ? industry->code : QString();
}

// --- entitlements ---

securities::QuoteEntitlements VyrCore::entitlements() const {
  // The result refers to `m_broker`, not to a text of its own. The member is assigned only when
  // the name differs, so results given earlier stay valid until the broker changes.
  if (const std::string broker = m_customsetting.m_qsjc.toStdString(); broker != m_broker) m_broker = broker;
  // Mainland level 2 comes from `grantedLevel2`; the flag behind `GetL2Hqflag` has no part in it.
  return {.mainlandLevel2 = grantedLevel2.mainland,
          .hongKongLevel2 = m_bGgl2hqflag,
          .unitedStatesLevel2 = grantedLevel2.unitedStates,
          .ownLevel2Servers = m_customsetting.bvobeflag,
          .connectAsHongKong = m_customsetting.m_nggqsflag == 1,
          .broker = m_broker};
}

securities::QuoteRoute VyrCore::quoteRoute(securities::QuoteRequester requester, int setcode,
                                           const QString& code) const {
  return securities::quoteRoute(requester, setcode, code.toStdString(), entitlements());
}

qint64 VyrCore::GetLockIndex() {
  const qint64 taken = m_lockIndexes++;
  // 0 is given once. After that the numbers run from 1 to 999999 and start over: a count of 999999
  // gives 999998 % 999999 + 1 = 999999, and 1000000 gives 0 + 1 = 1.
  return taken == 0 ? 0 : (taken - 1) % kLastLockIndex + 1;
}
