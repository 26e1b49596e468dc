// What the user and the installed edition have set, and what the screens share while the program runs.
//
// Built-in defaults come first, then the shipped file user/customsetting.plist, then the user's own copy. A change
// reaches the disk with `flush`. Main thread only.
#pragma once

#include <QHash>
#include <QList>
#include <QString>
#include <QVariant>

class CMainCalcInterface;

// An index in the tool bar of the quote pages.
struct ToolBarItem {
  QString code, setCode, name, zqName;  // `name` is the short one
};

class CustomSetting {
 public:
  CustomSetting();
  CustomSetting(const CustomSetting&) = delete;
  CustomSetting& operator=(const CustomSetting&) = delete;

  // Replaces the user's copy when something in it has changed. False, with the old one kept, when it can't be written.
  bool flush();

  void LoadConfig();
  void LoadConfig2(const QString& path);  // as the shipped file
  void LoadConfig3(const QString& path);  // as the user's copy

  // The list of an index's or a sector's members as the server numbers it; -1 when there is none.
  static int GetCfgDomain(const QString& code, int setcode);

  // --- look-ups for editions: nothing here asks for them ---

  // From config/zstoolbar.xml. An unknown ID has no items.
  void LoadToolBarInfo();
  QList<ToolBarItem> GetToolBarInfoDict(const QString& id) const { return m_toolbar_dict.value(id); }
  // Keeps the user's trades, by account and security, as the host has them now.
  template <class Host>
  void OnAnalyLsjy(Host* host) {
    m_lsjydict = host ? host->CentervalueForKey("vyrHqggJyBsData").toMap() : QVariantMap();
  }
  // The account of these trades; empty when the host doesn't say.
  template <class Host>
  static QString GetMainJyZh(Host* host) {
    return host ? host->GetParms({{"MSGTYPE", "GetMainJyZh"}}).value("PARAM0").toString() : QString();
  }
  // The number of the indicator formula of that name; -1 when there is none, or no engine.
  static int GetZbIndex(CMainCalcInterface* engine, const QString& name);
  // The model's name for the hardware identifier of a phone or a tablet; an unknown one as it is.
  static QString GetPhoneInfo(const QString& identifier);
  void WriteDebugLog(const QString& text) const;  // while m_bdebuglog is set

  // --- edition ---
  QString m_qsjc = "VYR";      // short code of the broker, see broker_codes.h
  int m_ncurqsid = 999;        // broker chosen by the user; 999: none
  QString m_strupdateurl;      // asked for upgrades when the main window shows; "mainexe_ver" stands for the version
  int m_nurltype_urgent = 3;   // takes the place of "whichurltype" in the address of urgent notices
  int m_nurgent_tipdate = -1;  // day of the last urgent notice; one a day
  bool bvobeflag = false;      // charts and quotes of one broker differ in many places

  // --- colours ---
  int m_nscheme = 0;                  // scheme at start: 0 black, 1 white
  QString skin_foldername = "black";  // the present one, for the addresses of web pages
  bool m_bbwflag_heri = false;        // landscape charts follow the scheme instead of staying dark

  // --- refreshing ---
  int nHQReflushTime = 5;        // seconds between two refreshes of quote lists; at least 5
  int nGGReflushTime = 5;        // the same for the page of a single security
  bool bautoRefHq = true;        // off: nothing refreshes by itself
  int nfxt_autorefreshtime = 0;  // K-lines refresh after ten times this and ten seconds

  // --- quote lists ---
  QString m_zxgGroupName = "zxg";  // the present group of self-selected securities
  int m_ndgtlcolnum = 2;           // columns and rows of the page with many charts
  int m_ndgtlrownum = 2;

  // --- page of a single security ---
  bool bfirstload = true;             // until the first click on the panel with basic figures
  bool bbaseextraflag = false;        // that panel shows its second part
  bool bggzxgflag = true;             // it opens with the self-selected list
  int nssxs_style = 0;                // the style of its labels
  bool m_bxcssxsflag = false;         // it takes no clicks on some figures; its trend always shows 均价 and 现量
  int nzstlrflag = 1;                 // panels at the right: 1 to 3
  int nzstlrflag2 = 2;                // panels at the left: 1 or 2
  int nzstudflag = 2;                 // panels below: 1 or 2
  bool m_bshowlrflag = true;          // state 2 of the panels is allowed
  bool m_bdelayhqshowtick = false;    // delayed quotes count as live ones
  bool m_bdelayhqshowtip = false;     // the delay is shown in minutes
  int m_nggqsflag = 0;                // 1: Hong Kong connect is asked under its own market number while level 2 is on
  bool m_bpkvolflag = true;           // volumes in the list of trades
  bool bmmpvolswitch = true;          // with a button for them
  bool m_bfulltick_l2zbcjmx = false;  // the page of all trades shows each of level 2

  // --- charts ---
  int nklinetype = 0;           // how K-lines are drawn
  int nklinetype_gg = 1;        // those inside the trend chart: 0 filled
  bool blay_AmeriLine = false;  // as bars with open and close
  int nmaxknum = -1;            // most bars on screen; -1: no limit
  int nmaxqknum = 5;            // most price gaps that are marked; 0: none
  bool bshowqkdata = true;
  int m_nmamode = 1;  // 1: the legend of MA reads "MA5 : 12.34"; else its title and bare values
  int nfxtdatemode = 1;
  bool m_bsaveknumflag = true;  // the number of bars is remembered
  int m_nklinenum = -1;         // that number; -1: none yet
  int nklinedefdrawnum = -1;    // bars that a zoomed chart begins with
  int m_nlock_fxtnum = 420;
  int nfqflag = 0;           // adjusted prices of a new K-line page: 0 none, 1, 2
  int m_nfqflag = 0;         // those chosen by the button; saved for both
  bool bfxt_cqcx = false;    // dividends are marked
  bool bvolTQ = false;       // volumes are adjusted too
  bool bminute_fen = false;  // minute periods are written with 分
  int nftnum_fxt = 1;        // panes below the K-line chart
  int nftnum_ggfxt = 2;      // the same on the page of a single security
  int nftnum_zst = 1;        // panes below the trend chart
  int nftnum_ggzst = 2;
  bool m_blp_ftmax = false;      // a long press on a pane lets it fill the chart
  bool m_blp_showcross = false;  // a long press shows the cross-hair
  bool b3zstfxtflag = true;
  bool bnoyxztzb = false;         // the price pane's formula doesn't widen the scale; what lies outside is left out
  int m_nzst_cordsys = 0;         // coordinate system of the trend chart
  int njhjjrate = 4;              // the call auction takes one part in so many; at least 2
  bool bJhjj_showflag = true;     // the call auction is shown
  bool bJhjj_gnflag_heri = true;  // it is offered in landscape, upright and single charts
  bool bJhjj_gnflag_vert = false;
  bool bJhjj_gnflag_ph = false;
  bool bggjjxwflag = false;
  bool m_bzqhg_plustime = false;  // repurchases trade longer; from the broker's edition
  bool m_bhideZSTExpandButton = false;
  bool m_bZstFxtBtn_Frame = false;    // buttons in the charts have a frame instead of a background
  bool m_bzstFxtBtn_DropView = true;  // a pane's title has an arrow, which alone takes the click
  bool m_bfxt_bottime = false;        // the time axis lies at the bottom
  bool m_bzst_bottime = false;
  bool m_bzblaytx = false;               // K-line legends lie inside their panes and show no values
  bool m_bclick_zsfxswitchflag = false;  // a click on an upright trend chart leads to the K-lines
  bool m_bfxtls_textflag = false;
  bool m_bjjzq_maxsflag_3 = false;  // averages of funds and bonds get three decimals in the legends
  bool m_bfxhs_hslflag = false;
  bool m_bherititle_jshq = false;

  // Indexes laid over a chart.
  bool blayzs_gnflag = false;
  bool m_bgggzlayflag = false;  // over securities of Hong Kong and the equities exchange too
  int m_nautolayType_fxt = 0;   // 0: none
  int m_nautolayType_zst = 0;

  // Distribution of costs.
  bool bmobilechip_gnflag = true;
  int nmaxchipnum = 200;  // bars that count
  int nchip_cbmethod = 1;
  int nchip_maxfenb = 85;
  double fchip_sjxs = 1.0;  // 0.1 to 10

  // The user's own trades.
  bool m_bjymm_cbx = false;    // cost line
  bool m_bjymm_bst = false;    // marks in the K-lines
  bool m_bjymm_fsbst = false;  // marks in the trend chart

  // --- trading ---
  int nJYLockTime = 5;         // minutes until trading locks itself; at least 1
  bool m_bjylockflag = false;  // trading is locked
  bool m_bsavejyzh = true;     // the login remembers the account
  bool m_bipv6tip = true;      // the login has a hint about IPv6
  bool m_bjysslShake = false;  // the secure channel is made before the login is sent
  int m_ndlxydate_sqs = 0;     // days on which the user accepted the authorisation and the privacy terms
  int m_ndlxydate_ysbhtk = 0;
  bool m_bhkqyzdhy = false;    // tickets of kinds 20 to 23 have one more option
  bool m_bsdmmppflag = false;  // no page has answered yet for which security a flash order is
  int JyFxcp_gnflag = 0;

  // --- this run ---
  QString strinternetip;  // as a server saw us
  QString m_sellogpath;
  bool m_bdebuglog = false;

  // --- kept for editions: nothing here reads them ---
  QString title = "Orvane";
  QString productName = "OrvaneIPhone客户端";
  int nStyle = 0;
  bool bvobelhb = true;
  bool m_bdemoreload = false;

  // Quote lists.
  QString vyrbkstr = "0,1,2,3,4,5";
  QString zxgzslist = "1,999999,0,0,399001,0,0,399006,0";
  bool m_bhavehqbk = true;
  int bshowab = 2;
  int bshowqh = 1;
  int bshowgg = 1;
  int bshownum = 1;
  int bshowus = 1;
  int ntoday = 0;
  int nxgnum = -1;
  bool search_type = false;
  bool m_bsczszhdl = false;
  bool m_bkt10hq_gnflag = false;
  bool m_bqqbdhq_gnflag = false;
  bool m_bggxgsgflag = false;

  // Page of a single security.
  bool bfirstloadzst = true;
  bool bfirstloadfxt = true;
  bool m_bzstinitlrflag = true;  // whether new pages begin with the saved `nzstlrflag`, and `nzstlrflag2`
  bool m_bzstinitlrflag2 = true;
  QString strggfxzst = "LAB_ZST";  // the period to begin with
  QString strminute = "LAB_FXT_5";
  int nggfxzstsel = 0;
  int nggfxzstsel_minute = 0;
  int m_nmmptickshowflag = 0;
  int m_nbenablepkvolclick = 0;
  bool bL2zjzh = false;
  QString L2zjzh;
  bool m_bggqq_plusflag = false;
  bool m_bxcmode_qq = false;

  // Charts.
  int npinchrate = 6;           // percent of a zoom step, 1 to 10
  bool bftmaxflag_fxt = false;  // whether a pane fills the chart, and which one
  bool bftmaxflag_zst = false;
  int nftmaxindex_fxt = 1;
  int nftmaxindex_zst = 1;
  bool m_blp_ztmax = false;
  bool m_bzs3fxt_ydyflag = false;
  bool bzstl2expandflag = false;
  bool bfxtl2expandflag = false;
  bool m_bfxt_midzq = false;
  bool m_bqjtj_gnflag = false;  // statistics over a span
  bool m_bqjtj_showflag = false;
  bool m_lockflag = false;
  QString m_customlay_zqdm_fxt;  // an index of the user's choice, to be laid over the chart
  int m_customlay_setcode_fxt = 0;
  QString m_customlay_zqdm_zst;
  int m_customlay_setcode_zst = 0;
  QVariantMap m_lsjydict;  // see OnAnalyLsjy
  bool bshowyzbflag = true;
  bool bdstx_gnflag = false;
  bool m_bsynczb = false;
  bool m_bpzxhflag = false;
  bool m_bzbxsflag_sync = false;
  bool m_bl2zbtickflag = false;

  // Trading.
  bool m_bjysupportPelno = false;
  QString jysdxjc_login;       // what the server said of the user's suitability
  bool b_isFirstUsed = false;  // it has answered
  int m_nccfOffset = 21;       // where the trading configuration begins in its text
  bool m_bautorefzjgf = false;
  bool ggqs_hgsgjyflag = true;
  bool m_bjrzqsgflag = false;

  // What the quote hosts said at login; `sf` is the second host.
  QVariantList szStockArray, shStockArray, sfStockArray, bjStockArray;                         // securities
  int szStockNum = 0, shStockNum = 0, sfStockNum = 0, bjStockNum = 0;                          // how many there will be
  int szStockRec = 0, shStockRec = 0, sfStockRec = 0, bjStockRec = 0;                          // how many have come
  int yearDiff = 0, monthDiff = 0, dayDiff = 0, hourDiff = 0, minuteDiff = 0, secondDiff = 0;  // host minus machine
  int sfyearDiff = 0, sfmonthDiff = 0, sfdayDiff = 0, sfhourDiff = 0, sfminuteDiff = 0, sfsecondDiff = 0;
  int sysYMD = 0, sfsysYMD = 0;  // the host's date, 20240229
  int b_yesterday = 0, sfb_yesterday = 0;

  // This machine.
  QString strdevice;      // "Linux"
  QString striosversion;  // release of the kernel
  QString striphone;      // name and version of the distribution
  QString strpdversion;
  double fiosversion = 0;  // that version as a number

 private:
  QHash<QString, QList<ToolBarItem>> m_toolbar_dict;
};
