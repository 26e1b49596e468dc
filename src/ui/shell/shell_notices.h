// Names of the notices between the application and the screens. Those of windows and lists are the widget kit's.
#pragma once

#include <QLatin1String>
#include <QString>

namespace notice {

// The quote connection is established, for the first time or again.
inline constexpr QLatin1String kQuotesConnected("MSG_HQ_CONNECTED");

// The user has switched the refreshing of the quotes on or off: `CustomSetting::bautoRefHq`.
inline constexpr QLatin1String kRefreshingSwitched("MSG_AUTOREFHQ");

// Every K-line chart reads its settings again when "PARA" is "KLINETYPE": the user has changed how bars look, or made a
// choice for all charts (ui/charts/parts/shared_choices.h).
inline constexpr QLatin1String kRedrawKline("MSG_FXT_DISPLAY2");

// --- to the application: what the function keys do ---
inline constexpr QLatin1String kActionF5("ACTION_F5");
inline constexpr QLatin1String kActionF6("ACTION_F6");
inline constexpr QLatin1String kActionF9("ACTION_F9");
inline constexpr QLatin1String kActionF10("ACTION_F10");

// --- to the application: open the overall ranking of a market ---
inline constexpr QLatin1String kRankingShanghai("ACTION_ZHSORT_HA");
inline constexpr QLatin1String kRankingShenzhen("ACTION_ZHSORT_SA");
inline constexpr QLatin1String kRankingBeijing("ACTION_ZHSORT_BZ");
inline constexpr QLatin1String kRankingStar("ACTION_ZHSORT_KC");
inline constexpr QLatin1String kRankingAll("ACTION_ZHSORT_HS");
inline constexpr QLatin1String kRankingChiNext("ACTION_ZHSORT_CY");

// --- to the application: show a market's list on the quote page ---
inline constexpr QLatin1String kListShanghai("ACTION_ZFB_HA");
inline constexpr QLatin1String kListShenzhen("ACTION_ZFB_SA");
inline constexpr QLatin1String kListAll("ACTION_ZFB_HS");
inline constexpr QLatin1String kListSmallCaps("ACTION_ZFB_ZX");
inline constexpr QLatin1String kListBeijing("ACTION_ZFB_BZ");
inline constexpr QLatin1String kListChiNext("ACTION_ZFB_CY");
inline constexpr QLatin1String kListSectors("ACTION_ZFB_BK");
inline constexpr QLatin1String kListStar("ACTION_ZFB_KC");

// --- to the application: the user has cancelled unlocking the trading pages ---
inline constexpr QLatin1String kUnlockCancelled("MSG_UNLOCK_CANCEL");

// --- keys; those for a chart have it as their sender, and an arrow's number under "ARROWKEY" ---
inline constexpr QLatin1String kKeyF1("MSG_HQ_F1");
inline constexpr QLatin1String kKlineEnter("MSG_FXT_ENTER");
inline constexpr QLatin1String kKlineUp("MSG_FXT_INIT_UP");
inline constexpr QLatin1String kKlineDown("MSG_FXT_INIT_DOWN");
inline constexpr QLatin1String kKlineLeft("MSG_FXT_INIT_LEFT_KEY");
inline constexpr QLatin1String kKlineRight("MSG_FXT_INIT_RIGHT_KEY");
inline constexpr QLatin1String kTrendLeft("MSG_ZST_INIT_LEFT_KEY");
inline constexpr QLatin1String kTrendRight("MSG_ZST_INIT_RIGHT_KEY");

// --- the palette of drawing tools; `appServices().drawingTool()` tells which one is taken ---
inline constexpr QLatin1String kStartDrawing("MSG_STARTDRAWTOOL");
inline constexpr QLatin1String kEndDrawing("MSG_ENDDRAWTOOL");
inline constexpr QLatin1String kDeleteDrawings("MSG_DELDRAWTOOL");
// A chart that takes line studies has gone off the screen.
inline constexpr QLatin1String kDrawingChartHidden("MSG_DRAWTOOL_CHARTHIDDEN");

// --- tab pages ---
inline constexpr QLatin1String kSegmentMenu("NOTIFY_SEGMENU_CHANGE");  // "MenuTitle", for the page that is its sender
inline constexpr QLatin1String kHoldingPicked("NOTIFY_ZJGF_ZQDM_CHANGE");  // "hosttype", "HGTFLAG", "SGTFLAG"
inline constexpr QLatin1String kHoldingForNewTicket("NOTIFY_ZJGF_TAB_ZQDM_CHANGE");

}  // namespace notice

// The key of the recently opened securities among `FrameConfigInfo::getTabPersistents`: dictionaries with the texts
// "ZQCODE" and "ZQSETCODE", the newest first.
inline constexpr QLatin1String kHistoryStocks("VYR_HISTORY_STOCK");
// The "MSGTYPE" of `notice::kOperSystem` that puts a security at the head of that list, and how it is posted.
inline constexpr QLatin1String kSecurityOpened("MSG_HISTORY");
void postSecurityOpened(const QString& code, int setcode);
