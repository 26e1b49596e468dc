/*
 * Copies settings between the object's fields and two state files, guided by a table that gives
 * the key, the field and the files of each setting. The constructor goes from weak to strong:
 * defaults, the edition's values, the first file, the second, and last the passwords of the secret
 * store over those of the second file. `flush` goes the other way and also writes the chart
 * periods to an INI file. The fields are public and changed directly, so a change lives only in
 * memory until then.
 */
#include "settings/controller_settings.h"

#include <QJsonDocument>
#include <QJsonObject>

#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "settings/secrets/secret_store.h"
#include "settings/setting_table.h"
#include "settings/state_file.h"

using Page = ControllerCustomSetting;

static const QString kFirstFile = "controllercustomsetting.plist";
static const QString kSecondFile = "controllercustomsetting_userdata.plist";
static const QString kPeriodFile = "zdyzq.ini";
static const QString kPasswords = "AccountPasswords";

// Where a setting is read and written: the first file, the second, or read from both and written to one of them.
constexpr unsigned first = fromFirst | toFirst, second = fromSecond | toSecond, both = fromFirst | second,
                   firstSaved = fromSecond | first;

// The text is the key in the files, so a renamed one no longer finds what was saved. A row with
// `both` is read from the first file and then from the second, and is written to the second alone.
// A new field needs a row to be loaded and saved here; `pulAccountPwdDic` has none because
// `loadPasswords` and `savePasswords` carry it.
static constexpr SettingRow<Page> kPageRows[] = {
    {"showBigSize", &Page::showBigSize, both},
    {"bHidePUL", &Page::bHidePUL, first | onlyAbove0},
    {"bHidePULInAccountManager", &Page::bHidePULInAccountManager, first | onlyAbove0},
    {"bLimitPUL", &Page::bLimitPUL, first | onlyAbove0},
    {"bQueryNotice", &Page::bQueryNotice, first},
    {"bZxgHideXGBtn", &Page::bZxgHideXGBtn, first},
    {"bHideAnonymousLogin", &Page::bHideAnonymousLogin, first | onlyAbove0},
    {"bSyncInZXGEdit", &Page::bSyncInZXGEdit, first | onlyAbove0},
    {"bShowZS", &Page::bShowZS, firstSaved | onlyAbove0},
    {"bHideZXGSZView", &Page::bHideZXGSZView, first | onlyAbove0},
    {"bHidewStockTypeSec", &Page::bHidewStockTypeSec, first | onlyAbove0},
    {"bShowL2InAccountManager", &Page::bShowL2InAccountManager, first | onlyAbove0},
    {"iPhoneIdleTimerDisabled", &Page::iPhoneIdleTimerDisabled, both},
    {"bProtectTradeAcc", &Page::bProtectTradeAcc, both},
    {"bRemaindTradeAcc", &Page::bRemaindTradeAcc, both},
    {"bFTFlag", &Page::bFTFlag, first},
    {"bQDXFlag", &Page::bQDXFlag, first},
    {"bShowGuideJump", &Page::bShowGuideJump, first},
    {"bEnableShake", &Page::bEnableShake, first},
    {"bL2OffFlag", &Page::bL2OffFlag, first},
    {"bZXGBig", &Page::bZXGBig, first},
    {"fGuideViewBtnHeightPercent", &Page::fGuideViewBtnHeightPercent, first},
    {"fGuideViewBtnWidthPercent", &Page::fGuideViewBtnWidthPercent, first},
    {"schemeType", &Page::schemeType, both},
    {"haveSyncZXG", &Page::haveSyncZXG, first},
    {"reverseRedGreen", &Page::reverseRedGreen, both},
    {"clusterID", &Page::clusterID, first | notWhenEmpty},
    {"feedbackPhone", &Page::feedbackPhone, first | notWhenEmpty},
    {"zxgSyncTime", &Page::zxgSyncTime, both | notWhenEmpty},
    {"zxgCCSyncTime", &Page::zxgCCSyncTime, both | notWhenEmpty},
    {"bindphone", &Page::bindphone, second | notWhenEmpty},
    {"waityzmSec", &Page::waityzmSec, first},
    {"VYRID", &Page::VYRID, first | notWhenEmpty},
    {"guideViewCount", &Page::guideViewCount, first},
    {"nZXGRows", &Page::nZXGRows, first},
    {"ggguideViewCount", &Page::ggguideViewCount, first},
    {"stockTypeArray", &Page::stockTypeArray, first | notWhenEmpty},
    {"zxgNewStockView", &Page::zxgNewStockView, first},
    {"kIFlyAppID", &Page::kIFlyAppID, first | notWhenEmpty},
    {"posterViewCount", &Page::posterViewCount, first},
    {"posterViewMode", &Page::posterViewMode, first},
    {"ggjyFlag", &Page::ggjyFlag, first},
    {"posterShowDuration", &Page::posterShowDuration, first},
    {"zdzqDataArray", &Page::zdzqDataArray, first | notWhenEmpty},
    {"xskLineNumDict", &Page::xskLineNumDict, first | notWhenEmpty},
    {"refreshImageCount", &Page::refreshImageCount, first},
    {"marketShowType", &Page::marketShowType, both},
    {"selectedZXGGroup", &Page::selectedZXGGroup, first | notWhenEmpty},
    {"selectedQsAppId", &Page::selectedQsAppId, first | notWhenEmpty},
    {"nCloudSyncType", &Page::nCloudSyncType, both},
    {"webLanguage", &Page::webLanguage, both | notWhenEmpty},
    {"lastTabIndex", &Page::lastTabIndex, both},
    {"zqtlConfigDataArray", &Page::zqtlConfigDataArray, first | notWhenEmpty},
    {"dpjkConfigDataArray", &Page::dpjkConfigDataArray, first | notWhenEmpty},
    {"zxgSyncNoticeUrl", &Page::zxgSyncNoticeUrl, both},
    {"guideShowDuration", &Page::guideShowDuration, first},
    {"searchMarketCfg", &Page::searchMarketCfg, first},
    {"jyloginyzfs", &Page::jyloginyzfs, first},
    {"nHQReflushTime", &Page::nHQReflushTime, both},
    {"nJYLockTime", &Page::nJYLockTime, both},
    {"nGGReflushTime", &Page::nGGReflushTime, both},
};

static QVariantList usualPeriods() {
  QVariantList periods;
  for (const char* name : {"周期1", "周期2", "周期3", "周期4"})
    periods.append(QVariantMap{{"Name", QString::fromUtf8(name)}, {"Value", "0"}, {"Type", 0}});
  return periods;
}

static QVariantList usualAlerts() {
  static constexpr const char* names[] = {
      "拖拉机买(L2)", "拖拉机卖(L2)", "挂大买量(L2)",   "撤大买量(L2)",   "挂大卖量(L2)",   "撤大卖量(L2)",
      "主力买入",     "主力卖出",     "加速拉升",       "加速下跌",       "低位反弹",       "高位回落",
      "撑杆跳高",     "平台跳水",     "单笔冲涨",       "单笔冲跌",       "区间放量(涨)",   "区间放量(跌)",
      "区间放量(平)", "大单托盘",     "大单压盘",       "大单锁盘",       "竞价试买",       "竞价试卖",
      "接近涨停",     "封涨停板",     "封涨大减",       "打开涨停",       "接近跌停",       "封跌停板",
      "封跌大减",     "打开跌停",     "特大多开(期货)", "特大多平(期货)", "特大空开(期货)", "特大空平(期货)"};
  QVariantList alerts;
  // The size before the append is the entry's number: the first name gets 0, 封涨停板 25 and the last
  // 35. A name put in or moved shifts the numbers after it, away from those in lists already
  // saved, so new kinds belong at the end.
  for (const char* name : names)
    alerts.append(QVariantMap{{"Name", QString::fromUtf8(name)}, {"Value", int(alerts.size())}, {"Hidden", 0}});
  return alerts;
}

ControllerCustomSetting& ControllerCustomSetting::sharedInstance(int initialSkin) {
  static ControllerCustomSetting instance(initialSkin);
  return instance;
}

ControllerCustomSetting::ControllerCustomSetting(int initialSkin)
    : schemeType(initialSkin),
      zdzqDataArray(usualPeriods()),
      xskLineNumDict{{"Total", 60}, {"SelectNum", 30}, {"ReservedNum", 20}},
      dpjkConfigDataArray(usualAlerts()) {
  const VyrQsCfg& edition = VyrQsCfg::sharedInstance();
  feedbackPhone = edition.GetValue("Public", "FeedbackPhone");
  kIFlyAppID = edition.GetValue("Public", "SpeechAppId");

  const QVariantMap firstFile = readStateFile(userFile(kFirstFile)).toMap();
  loadSettings<Page>(*this, kPageRows, firstFile, fromFirst);
  // A first file that has entries but lacks this key takes the edition's choice. When the file
  // gave nothing at all, the field keeps its default, false.
  if (!firstFile.isEmpty() && !firstFile.contains("bZXGBig")) bZXGBig = flagOf(edition.GetValue("Frame", "SHOWZXGBIG"));

  const QVariantMap secondFile = readStateFile(userFile(kSecondFile)).toMap();
  loadSettings<Page>(*this, kPageRows, secondFile, fromSecond);
  loadPasswords(secondFile);
}

// Reads the disk and not the fields: a change shows here only after `flush`, and an unknown key
// gives an invalid QVariant.
QVariant ControllerCustomSetting::getObjectForKey(const QString& key) const {
  return readStateFile(userFile(kFirstFile)).toMap().value(key);
}

bool ControllerCustomSetting::flush() {
  // The file is read again and the rows are put over its entries, so keys that no row names
  // survive the save; starting from an empty map would lose them.
  QVariantMap firstFile = readStateFile(userFile(kFirstFile)).toMap();
  storeSettings<Page>(*this, kPageRows, firstFile, toFirst);
  bool good = writeStateFile(userFile(kFirstFile), firstFile);

  // Older files hold passwords in the clear. They are removed from there once the secret store has them.
  QVariantMap secondFile = readStateFile(userFile(kSecondFile)).toMap();
  storeSettings<Page>(*this, kPageRows, secondFile, toSecond);
  // On failure the old entry stays in the map and is written back below, so passwords that are
  // nowhere else aren't lost.
  if (savePasswords())
    secondFile.remove("pulAccountPwdDic");
  else
    good = false;
  // The write stands left of `&&` so that it runs even after an earlier failure; turned round, one
  // failed step would skip the next. The following line and `flushToINI` do the same.
  good = writeStateFile(userFile(kSecondFile), secondFile) && good;
  return flushToINI() && good;
}

// Inserting replaces account by account: 1 and 2 for accounts A and B in the file and 3 for B in
// the store give A=1, B=3. Stored text that isn't JSON parses to an empty object and adds nothing.
// The parameter hides the function `userFile` in here.
void ControllerCustomSetting::loadPasswords(const QVariantMap& userFile) {
  pulAccountPwdDic = userFile.value("pulAccountPwdDic").toMap();
  if (const auto stored = storedSecret(kPasswords))
    pulAccountPwdDic.insert(QJsonDocument::fromJson(*stored).object().toVariantMap());
}

bool ControllerCustomSetting::savePasswords() {
  // With no passwords left, nothing should remain stored: when `forgetSecret` gives false, this
  // still succeeds if there is no secret under the name.
  if (pulAccountPwdDic.isEmpty()) return forgetSecret(kPasswords) || !storedSecret(kPasswords);
  const QJsonDocument passwords(QJsonObject::fromVariantMap(pulAccountPwdDic));
  return storeSecret(kPasswords, passwords.toJson(QJsonDocument::Compact));
}

bool ControllerCustomSetting::flushToINI() {
  bool good = true;
  for (qsizetype i = 0; i < zdzqDataArray.size(); ++i) {
    const QVariantMap period = zdzqDataArray[i].toMap();
    const QString section = "ZDYZQ" + QString::number(i), value = textOf(period.value("Value"));
    // A period of 3 with Type 1 gives V=3, A=LAB_FXT_DAYN, N=3日; any other Type counts as minutes.
    // The section's number is the period's place in the list.
    const bool days = intOf(period.value("Type")) == 1;
    const auto write = [&](const QString& key, const QString& text) {
      good = VyrQsCfg::sharedInstance().SetValueDomain(userFile(kPeriodFile), section, key, text) && good;
    };
    write("V", value);
    write("A", days ? "LAB_FXT_DAYN" : "LAB_FXT_MINN");
    write("N", value + (days ? "日" : "分"));
  }
  return good;
}
