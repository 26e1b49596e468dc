// `VyrCore`: what all screens share. The settings, the colours and sizes, the formula engine, the dictionaries, the
// rules for securities with the broker's switches applied, and the way to the bridge.
//
//   VyrCore& core = VyrCore::sharedInstance();
//   if (core.GetCustomSetting().bautoRefHq) ask(core.quoteRoute(QuoteRequester::orderBook, setcode, code));
//
// The application makes it once the shipped tree is in place, and destroys it after the last screen; a test gets one
// from `ScreenFixture`. References that it gives stay valid as long, also when the scheme changes. Main thread only.
#pragma once

#include <QString>
#include <atomic>
#include <memory>
#include <typeindex>
#include <vector>

#include "platform/base/callback.h"
#include "securities/market_numbers.h"
#include "securities/quote_route.h"
#include "securities/security_kinds.h"
#include "securities/trading_hours.h"
#include "settings/user_settings.h"
#include "ui/services/object_centre.h"
#include "ui/shell/core/fixed_answers.h"
#include "ui/shell/core/market_dictionaries.h"
#include "ui/theme/chart_colours.h"
#include "ui/theme/layout_metrics.h"
#include "ui/theme/ui_colours.h"

class CMainCalcInterface;
class SessionMgrBridge;
class VYRLastedReviewImp;
class VYRZXGMgr;
class VyrUserInfo;
class ZbxxInfo;
enum class UserLoginType;
struct FetchedQuote;
struct Zbxxmx;

class VyrCore : public QObject, public ObjectCentre, public MarketDictionaries, public FixedAnswers {
 public:
  static VyrCore& sharedInstance();
  static bool exists();

  VyrCore();  // loads everything, in the scheme that the user chose last
  ~VyrCore() override;

  // The program's single instance of `T`: made on first use, and destroyed with the core object in reverse order of
  // creation. For a `sharedInstance()` that needs no static variable, and that every test gets anew.
  template <class T>
  T& part() {
    if (void* known = findPart(typeid(T))) return *static_cast<T*>(known);
    const auto made = std::make_shared<T>();
    m_parts.push_back({typeid(T), made});
    return *made;
  }

  SessionMgrBridge* GetSessionMgr() const;  // the application's; null after its end
  CustomSetting& GetCustomSetting() { return m_customsetting; }
  CMainCalcInterface& GetKRumb();  // the formula engine
  void PreClose();                 // the engine saves its files and shuts down

  ZbxxInfo& GetZbxxInfo();            // what the user chose for the indicators
  const Zbxxmx* GetZbmx(int number);  // the parameters of one; null for an unknown number

  // --- colours and sizes ---

  const ColourInfo& GetColorInfo() const { return m_colorInfo; }
  const EVyrGetData& GetFxtColorData() const { return m_colordata; }
  const PositionInfo& GetPosInfo() const { return m_posInfo; }
  // For landscape charts: dark, unless the setting `m_bbwflag_heri` lets them follow the scheme.
  const ColourInfo& GetColorInfo_Black();
  const EVyrGetData& GetFxtColorData_Black();
  int GetColorStyle() const { return m_colordata.m_nstyle; }  // 0 white, 1 black, 2 red

  // Takes the scheme with this number; nothing happens when there is none. The screens aren't told.
  void ChangeScheme(int index);
  void reverse_redgreen(int flag);  // not 0: rises are green

  // --- securities ---

  securities::Kind kindOf(int setcode, const QString& code) const;
  // The same as a word, "AGG"; the other three follow older rules and those of bonds (securities/security_kinds.h).
  QString GetBreedTypeStr3(int setcode, const QString& code) const { return kindText(kindOf(setcode, code)); }
  QString GetBreedTypeStr(int setcode, const QString& code) const;
  QString GetBreedTypeStr2(int setcode, const QString& code) const { return GetBreedTypeStr(setcode, code); }
  QString GetZqTypeStr4(int setcode, const QString& code) const;
  static QString kindText(securities::Kind kind);
  static int GetStockType(int setcode, const QString& code);
  static securities::MarketGroup getMarketTypeFromSetCode(int setcode) { return securities::marketGroup(setcode); }
  static QString FormatWanYi(double value);

  const securities::TradingHoursTable& GetTimeCfgInfo() const { return m_timecfginfos; }
  const securities::TradingHours& hoursOf(int setcode, const QString& code) const;

  // The industry of a share by the number in its quote; null when it has none, or an unknown one.
  const Industry* industryOf(int setcode, const QString& code, int belonghy) const;
  QString GetHyBkCode(int setcode, const QString& code, int belonghy) const;  // the code of that industry's index

  // --- what the user is entitled to ---

  // No edition has level 2 of these markets. This is the one place to grant it.
  struct {
    bool mainland = false, unitedStates = false;
  } grantedLevel2;
  bool GetL2Hqflag() const { return m_bl2hqflag; }  // level 2 of the mainland
  void SetL2Hqflag(bool on) { m_bl2hqflag = on; }
  bool GetGgL2Hqflag() const { return m_bGgl2hqflag; }  // of Hong Kong
  void SetGgL2Hqflag(bool on) { m_bGgl2hqflag = on; }
  securities::QuoteEntitlements entitlements() const;
  securities::QuoteRoute quoteRoute(securities::QuoteRequester requester, int setcode, const QString& code) const;

  // --- the user's lists (ui/shell/groups) ---

  bool IsRealInZxgWithGroup(const QString& code, int setcode, const QString& group) const;
  bool IsRealInZxg(const QString& code, int setcode) const;  // in any group
  VYRZXGMgr& GetZXGProtocol();
  VYRLastedReviewImp& GetLastReviewProtocol();
  VyrUserInfo& GetVyrUserInfo();
  UserLoginType getLoginType();

  // --- the rest ---

  // One quote with so many levels of its order book; see order_book_fetch.h.
  void FetchHqInfo(int setcode, const QString& code, int levels,
                   const Callback<const FetchedQuote&>& destination) const;

  // A number for a key in the object centre: 0, 1 … 999999, 1 … Any thread may ask.
  qint64 GetLockIndex();
  bool IsBackGround() const { return false; }  // a desktop program is never suspended

 private:
  // Keeps `sharedInstance` valid while the other members are constructed and destroyed.
  struct Registration {
    explicit Registration(VyrCore* core);
    ~Registration();
  };
  struct Part {
    std::type_index type;
    std::shared_ptr<void> object;
  };
  struct LandscapeColours;

  void* findPart(std::type_index type) const;
  LandscapeColours& landscapeColours();

  Registration m_registration{this};
  CustomSetting m_customsetting;
  ColourInfo m_colorInfo;
  EVyrGetData m_colordata;
  PositionInfo m_posInfo;
  securities::TradingHoursTable m_timecfginfos;
  std::unique_ptr<CMainCalcInterface> m_krumb;
  std::vector<Part> m_parts;
  mutable std::string m_broker;  // what `entitlements` points to
  bool m_bl2hqflag = false, m_bGgl2hqflag = false;
  std::atomic<qint64> m_lockIndexes = 0;
};
