/*
 * Moves settings between two property lists and the members of one object, driven by a single
 * table that ties each key to a member and to the files it is read from or saved in. The
 * constructor fills in the facts of the machine and the broker, then loads the shipped file and
 * after it the user's, so that the later value wins where a row allows both. Values that would
 * upset the charts are corrected right after a load. Saving goes one way only: `flush` lays the
 * rows marked for the user's file over what that file holds now and writes it if something
 * differs.
 */
#include "settings/user_settings.h"

#include <QSysInfo>
#include <algorithm>

#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "settings/machine_facts.h"
#include "settings/setting_table.h"
#include "settings/state_file.h"

using S = CustomSetting;

static const QString kShippedFile = "user/customsetting.plist";
// Only this one is ever written here. Both names are made during static initialisation, and the
// order of that between source files isn't fixed, so no static object elsewhere may build a
// CustomSetting before `main` starts.
static const QString kUserFile = "customsetting.plist";

// Which files hold a setting: only the shipped one, both, only the user's.
constexpr unsigned shipped = fromFirst, kept = fromFirst | fromSecond | toSecond, own = fromSecond | toSecond;
// Read from both and saved under another name's value; saved, but the shipped value holds at the next start.
constexpr unsigned loaded = fromFirst | fromSecond, written = fromFirst | toSecond;

// A new setting needs a row here to be loaded or saved at all. The key is the name in the files,
// so changing it loses what users have saved. "nfqflag" stands here twice on purpose: with 2 in
// the user's file both members start as 2, but only `m_nfqflag` is written back, as the first row
// lacks `toSecond`. Were both saved, two values would compete for one key. With `written`, a
// shipped "nftnum_fxt" of 1 and a user's choice of 3 puts 3 into the user's file, yet the next
// start shows 1.
static constexpr SettingRow<S> kRows[] = {
    {"HQReflushTime", &S::nHQReflushTime, kept},
    {"JYLockTime", &S::nJYLockTime, kept},
    {"GGReflushTime", &S::nGGReflushTime, kept},
    {"Title", &S::title, shipped},
    {"ProductName", &S::productName, shipped},
    {"Style", &S::nStyle, shipped},
    {"vyrbkstr", &S::vyrbkstr, shipped},
    {"bL2zjzh", &S::bL2zjzh, shipped},
    {"L2zjzh", &S::L2zjzh, shipped},
    {"GGQSFLAG", &S::m_nggqsflag, shipped},
    {"HAVEHQBK", &S::m_bhavehqbk, shipped},
    {"ZXGZSLIST", &S::zxgzslist, shipped},
    {"ZXGGroupName", &S::m_zxgGroupName, own},
    {"showAB", &S::bshowab, shipped},
    {"showQH", &S::bshowqh, shipped},
    {"showHK", &S::bshowgg, shipped},
    {"showNUM", &S::bshownum, shipped},
    {"showUS", &S::bshowus, shipped},
    {"TODAY", &S::ntoday, kept},
    {"XGNUM", &S::nxgnum, kept},
    {"bfirstload", &S::bfirstload, kept},
    {"bfirstloadzst", &S::bfirstloadzst, kept},
    {"bfirstloadfxt", &S::bfirstloadfxt, kept},
    {"bbaseextraflag", &S::bbaseextraflag, kept},
    {"bggzxgflag", &S::bggzxgflag, shipped},
    {"b3zstfxtflag", &S::b3zstfxtflag, kept},
    {"bvobeflag", &S::bvobeflag, shipped},
    {"bbwflag_heri", &S::m_bbwflag_heri, shipped},
    {"bvobelhb", &S::bvobelhb, shipped},
    {"UpdateUrl", &S::m_strupdateurl, shipped},
    {"bminute_fen", &S::bminute_fen, shipped},
    {"search_type", &S::search_type, shipped},
    {"bzstl2expandflag", &S::bzstl2expandflag, kept},
    {"bfxtl2expandflag", &S::bfxtl2expandflag, kept},
    {"nzstlrflag", &S::nzstlrflag, kept},
    {"nzstlrflag2", &S::nzstlrflag2, kept},
    {"nzstudflag", &S::nzstudflag, kept},
    {"nklinetype", &S::nklinetype, kept},
    {"nklinetype_gg", &S::nklinetype_gg, shipped},
    {"ggqs_hgsgjyflag", &S::ggqs_hgsgjyflag, shipped},
    {"nmaxknum", &S::nmaxknum, shipped},
    {"bJhjj_showflag", &S::bJhjj_showflag, kept},
    {"bJhjj_gnflag_heri", &S::bJhjj_gnflag_heri, shipped},
    {"bJhjj_gnflag_vert", &S::bJhjj_gnflag_vert, shipped},
    {"bmmpvolswitch", &S::bmmpvolswitch, shipped},
    {"bpkvolflag", &S::m_bpkvolflag, kept},
    {"bhkqyzdhy", &S::m_bhkqyzdhy, shipped},
    {"urltype_urgent", &S::m_nurltype_urgent, shipped},
    {"CCFOFFSET", &S::m_nccfOffset, kept},
    {"nmaxqknum", &S::nmaxqknum, kept},
    {"bnoyxztzb", &S::bnoyxztzb, kept},
    {"MainQSID", &S::m_ncurqsid, kept},
    {"bshowqkdata", &S::bshowqkdata, shipped},
    {"blay_AmeriLine", &S::blay_AmeriLine, shipped},
    {"bshowyzbflag", &S::bshowyzbflag, shipped},
    {"mashowmode", &S::m_nmamode, shipped},
    {"bmobilechip_gnflag", &S::bmobilechip_gnflag, shipped},
    {"bdstx_gnflag", &S::bdstx_gnflag, kept},
    {"blayzs_gnflag", &S::blayzs_gnflag, shipped},
    {"nfxtdatemode", &S::nfxtdatemode, shipped},
    {"nmaxchipnum", &S::nmaxchipnum, shipped},
    {"bvolTQ", &S::bvolTQ, kept},
    {"nautolayType_fxt", &S::m_nautolayType_fxt, kept},
    {"customlay_zqdm_fxt", &S::m_customlay_zqdm_fxt, kept},
    {"customlay_setcode_fxt", &S::m_customlay_setcode_fxt, kept},
    {"nautolayType_zst", &S::m_nautolayType_zst, kept},
    {"customlay_zqdm_zst", &S::m_customlay_zqdm_zst, kept},
    {"customlay_setcode_zst", &S::m_customlay_setcode_zst, kept},
    {"nchip_cbmethod", &S::nchip_cbmethod, shipped},
    {"nchip_maxfenb", &S::nchip_maxfenb, shipped},
    {"nftnum_fxt", &S::nftnum_fxt, written},
    {"nftnum_ggfxt", &S::nftnum_ggfxt, kept},
    {"nftnum_zst", &S::nftnum_zst, written},
    {"nftnum_ggzst", &S::nftnum_ggzst, kept},
    {"blp_ztmax", &S::m_blp_ztmax, kept},
    {"blp_ftmax", &S::m_blp_ftmax, kept},
    {"bggxgsgflag", &S::m_bggxgsgflag, shipped},
    {"SYSSCHEME", &S::m_nscheme, kept},
    {"IPV6TIPFLAG", &S::m_bipv6tip, shipped},
    {"nfqflag", &S::nfqflag, loaded},
    {"fchip_sjxs", &S::fchip_sjxs, shipped},
    {"njhjjrate", &S::njhjjrate, shipped},
    {"bfxt_cqcx", &S::bfxt_cqcx, shipped},
    {"bggjjxwflag", &S::bggjjxwflag, shipped},
    {"nfxt_autorefreshtime", &S::nfxt_autorefreshtime, kept},
    {"nzst_cordsys", &S::m_nzst_cordsys, kept},
    {"nssxs_style", &S::nssxs_style, shipped},
    {"bsynczb", &S::m_bsynczb, shipped},
    {"bJhjj_gnflag_ph", &S::bJhjj_gnflag_ph, shipped},
    {"bpzxhflag", &S::m_bpzxhflag, shipped},
    {"bjrzqsgflag", &S::m_bjrzqsgflag, shipped},
    {"nfqflag", &S::m_nfqflag, kept},
    {"bshowlrflag", &S::m_bshowlrflag, kept},
    {"bkt10hq_gnflag", &S::m_bkt10hq_gnflag, shipped},
    {"bdelayhqshowtick", &S::m_bdelayhqshowtick, shipped},
    {"bdelayhqshowtip", &S::m_bdelayhqshowtip, shipped},
    {"bsczszhdl", &S::m_bsczszhdl, shipped},
    {"bZstFxtBtn_Frame", &S::m_bZstFxtBtn_Frame, shipped},
    {"bzstFxtBtn_DropView", &S::m_bzstFxtBtn_DropView, shipped},
    {"ggfxzst_init", &S::strggfxzst, shipped},
    {"bfulltick_l2zbcjmx", &S::m_bfulltick_l2zbcjmx, shipped},
    {"bjjzq_maxsflag_3", &S::m_bjjzq_maxsflag_3, shipped},
    {"bggqq_plusflag", &S::m_bggqq_plusflag, shipped},
    {"bfxhs_hslflag", &S::m_bfxhs_hslflag, shipped},
    {"bxcmode_qq", &S::m_bxcmode_qq, shipped},
    {"bsaveknumflag", &S::m_bsaveknumflag, shipped},
    {"nklinenum", &S::m_nklinenum, own},
    {"bdemoreload", &S::m_bdemoreload, shipped},
    {"bzbxsflag_sync", &S::m_bzbxsflag_sync, shipped},
    {"bqqbdhq_gnflag", &S::m_bqqbdhq_gnflag, shipped},
    {"bherititle_jshq", &S::m_bherititle_jshq, shipped},
    {"bl2zbtickflag", &S::m_bl2zbtickflag, shipped},
    {"bgggzlayflag", &S::m_bgggzlayflag, shipped},
    {"bxcssxsflag", &S::m_bxcssxsflag, shipped},
    {"nmmptickshowflag", &S::m_nmmptickshowflag, shipped},
    {"bjymm_cbx", &S::m_bjymm_cbx, kept},
    {"bjymm_bst", &S::m_bjymm_bst, kept},
    {"bjymm_fsbst", &S::m_bjymm_fsbst, kept},
    {"m_nbenablepkvolclick", &S::m_nbenablepkvolclick, shipped},
    {"m_bhideZSTExpandButton", &S::m_bhideZSTExpandButton, shipped},
    {"bqjtj_gnflag", &S::m_bqjtj_gnflag, shipped},
    {"bqjtj_showflag", &S::m_bqjtj_showflag, shipped},
    {"nlock_fxtnum", &S::m_nlock_fxtnum, kept},
    {"blp_showcross", &S::m_blp_showcross, shipped},
    {"bfxt_midzq", &S::m_bfxt_midzq, shipped},
    {"bfxt_bottime", &S::m_bfxt_bottime, shipped},
    {"bzst_bottime", &S::m_bzst_bottime, shipped},
    {"bzblaytx", &S::m_bzblaytx, shipped},
    {"bclick_zsfxswitchflag", &S::m_bclick_zsfxswitchflag, shipped},
    {"bfxtls_textflag", &S::m_bfxtls_textflag, shipped},
    {"bsavejyzh", &S::m_bsavejyzh, kept},
    {"QSJC", &S::m_qsjc, kept},
    {"JyFxcp_gnflag", &S::JyFxcp_gnflag, shipped},
    {"SSLSHAKE", &S::m_bjysslShake, shipped},
    {"SupportPelno", &S::m_bjysupportPelno, shipped},
    {"DGTL_COLNUM", &S::m_ndgtlcolnum, kept},
    {"DGTL_ROWNUM", &S::m_ndgtlrownum, kept},
    {"pinchrate", &S::npinchrate, shipped},
    {"Urgent_TipDate", &S::m_nurgent_tipdate, own},
    {"bzs3fxt_ydyflag", &S::m_bzs3fxt_ydyflag, own},
    {"AUTOREFHQ", &S::bautoRefHq, own},
    {"DlxyDate_Sqs", &S::m_ndlxydate_sqs, own},
    {"DlxyDate_Ysbhtk", &S::m_ndlxydate_ysbhtk, own},
};

CustomSetting::CustomSetting() {
  strdevice = VyrUtil::getSysInfo2(1);
  striosversion = VyrUtil::getSysInfo2(2);
  striphone = QSysInfo::prettyProductName();
  strpdversion = QSysInfo::productVersion();
  fiosversion = 20;  // editions compare this number with a minimum system version
  // Asked of the broker's configuration, not of the two files. None of the members set up to here
  // has a row in `kRows`, so LoadConfig below can't replace them.
  m_bzqhg_plustime = intOf(VyrQsCfg::sharedInstance().GetValue("HQ", "HASGZHGTIME")) != 0;
  LoadToolBarInfo();
  LoadConfig();
}

void CustomSetting::LoadConfig() {
  // The order matters for rows marked `kept`: with 10 shipped and 30 saved for "HQReflushTime",
  // the second load leaves 30. The other way round, the shipped value would undo the user's at
  // every start.
  LoadConfig2(homeFile(kShippedFile));
  LoadConfig3(userFile(kUserFile));
}

void CustomSetting::LoadConfig2(const QString& path) {
  const QVariantMap file = readShippedFile(path).toMap();
  // A missing or damaged file, or one whose root is no dictionary, gives an empty map. The members
  // then stay as they were, and the adjustments below are left out too.
  if (file.isEmpty()) return;
  loadSettings<S>(*this, kRows, file, fromFirst);

  // Both limits are applied only here because these rows are `shipped`: the user's file can't
  // bring in another value later. A pinch rate of 0 becomes 1 and one of 25 becomes 10, while 6
  // stays.
  fchip_sjxs = std::clamp(fchip_sjxs, 0.1, 10.0);
  npinchrate = std::clamp(npinchrate, 1, 10);
  // Here a bad value falls back to the default instead of the nearest limit: 1 would give the
  // whole width to the call auction, so 1, 0 and negative numbers become 4, while 2 stays 2.
  if (njhjjrate <= 1) njhjjrate = 4;
  if (m_nfqflag < 0 || m_nfqflag > 2) m_nfqflag = 0;
  // Must come after the load, which sets `bvobeflag`, and before the user's file is read. The flag
  // set here is an `own` row, so this is merely its starting value: a saved one replaces it in
  // LoadConfig3, and `flush` saves it with the rest.
  if (!bvobeflag) m_bzs3fxt_ydyflag = true;
  // These two count only beside another key.
  if (file.contains("binitlrflag")) m_bzstinitlrflag = flagOf(file.value("bzstinitlrflag"));
  if (file.contains("binitlrflag2")) m_bzstinitlrflag2 = flagOf(file.value("bzstinitlrflag2"));
}

void CustomSetting::LoadConfig3(const QString& path) {
  // Rows without `fromSecond` are passed over, so a "Title" that someone puts into the user's file
  // changes nothing.
  loadSettings<S>(*this, kRows, readStateFile(path).toMap(), fromSecond);
  // Checked again because the user's file may have replaced the value that LoadConfig2 checked. A
  // bad one doesn't bring the shipped choice back: with 1 shipped and 7 saved, the result is 0.
  if (m_nfqflag < 0 || m_nfqflag > 2) m_nfqflag = 0;
}

bool CustomSetting::flush() {
  const QString path = userFile(kUserFile);
  const QVariantMap saved = readStateFile(path).toMap();
  // The rows go into a copy of what the file holds at this moment, so that entries no row saves
  // aren't dropped. `saved` keeps the former state for the comparison, as changing one of two
  // shared Qt maps detaches it.
  QVariantMap file = saved;
  storeSettings<S>(*this, kRows, file, toSecond);
  // Without a difference nothing is written, which counts as success and posts neither of the two
  // messages of writeStateFile. When the file is missing, `saved` is empty and all rows for the
  // user's file are written.
  return file == saved || writeStateFile(path, file);
}
