#include "settings/controller_settings.h"

#include <QJsonDocument>
#include <QJsonObject>

#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "settings/secret_store.h"
#include "settings/setting_table.h"
#include "settings/state_file.h"

using S = ControllerCustomSetting;

static const QString kFirstFile = "controllercustomsetting.plist";
static const QString kSecondFile = "controllercustomsetting_userdata.plist";
static const QString kPeriodFile = "zdyzq.ini";
static const QString kPasswords = "AccountPasswords";

// Where a setting is read and written: the first file, the second, or read from both and written to one of them.
constexpr unsigned first = fromFirst | toFirst, second = fromSecond | toSecond, both = fromFirst | second,
                   firstSaved = fromSecond | first;

static constexpr SettingRow<S> kRows[] = {
    {"showBigSize", &S::showBigSize, both},
    {"bHidePUL", &S::bHidePUL, first | onlyAbove0},
    {"bHidePULInAccountManager", &S::bHidePULInAccountManager, first | onlyAbove0},
    {"bLimitPUL", &S::bLimitPUL, first | onlyAbove0},
    {"bQueryNotice", &S::bQueryNotice, first},
    {"bZxgHideXGBtn", &S::bZxgHideXGBtn, first},
    {"bHideAnonymousLogin", &S::bHideAnonymousLogin, first | onlyAbove0},
    {"bSyncInZXGEdit", &S::bSyncInZXGEdit, first | onlyAbove0},
    {"bShowZS", &S::bShowZS, firstSaved | onlyAbove0},
    {"bHideZXGSZView", &S::bHideZXGSZView, first | onlyAbove0},
    {"bHidewStockTypeSec", &S::bHidewStockTypeSec, first | onlyAbove0},
    {"bShowL2InAccountManager", &S::bShowL2InAccountManager, first | onlyAbove0},
    {"iPhoneIdleTimerDisabled", &S::iPhoneIdleTimerDisabled, both},
    {"bProtectTradeAcc", &S::bProtectTradeAcc, both},
    {"bRemaindTradeAcc", &S::bRemaindTradeAcc, both},
    {"bFTFlag", &S::bFTFlag, first},
    {"bQDXFlag", &S::bQDXFlag, first},
    {"bShowGuideJump", &S::bShowGuideJump, first},
    {"bEnableShake", &S::bEnableShake, first},
    {"bL2OffFlag", &S::bL2OffFlag, first},
    {"bZXGBig", &S::bZXGBig, first},
    {"fGuideViewBtnHeightPercent", &S::fGuideViewBtnHeightPercent, first},
    {"fGuideViewBtnWidthPercent", &S::fGuideViewBtnWidthPercent, first},
    {"schemeType", &S::schemeType, both},
    {"haveSyncZXG", &S::haveSyncZXG, first},
    {"reverseRedGreen", &S::reverseRedGreen, both},
    {"clusterID", &S::clusterID, first | notWhenEmpty},
    {"feedbackPhone", &S::feedbackPhone, first | notWhenEmpty},
    {"zxgSyncTime", &S::zxgSyncTime, both | notWhenEmpty},
    {"zxgCCSyncTime", &S::zxgCCSyncTime, both | notWhenEmpty},
    {"bindphone", &S::bindphone, second | notWhenEmpty},
    {"waityzmSec", &S::waityzmSec, first},
    {"VYRID", &S::VYRID, first | notWhenEmpty},
    {"guideViewCount", &S::guideViewCount, first},
    {"nZXGRows", &S::nZXGRows, first},
    {"ggguideViewCount", &S::ggguideViewCount, first},
    {"stockTypeArray", &S::stockTypeArray, first | notWhenEmpty},
    {"zxgNewStockView", &S::zxgNewStockView, first},
    {"kIFlyAppID", &S::kIFlyAppID, first | notWhenEmpty},
    {"posterViewCount", &S::posterViewCount, first},
    {"posterViewMode", &S::posterViewMode, first},
    {"ggjyFlag", &S::ggjyFlag, first},
    {"posterShowDuration", &S::posterShowDuration, first},
    {"zdzqDataArray", &S::zdzqDataArray, first | notWhenEmpty},
    {"xskLineNumDict", &S::xskLineNumDict, first | notWhenEmpty},
    {"refreshImageCount", &S::refreshImageCount, first},
    {"marketShowType", &S::marketShowType, both},
    {"selectedZXGGroup", &S::selectedZXGGroup, first | notWhenEmpty},
    {"selectedQsAppId", &S::selectedQsAppId, first | notWhenEmpty},
    {"nCloudSyncType", &S::nCloudSyncType, both},
    {"webLanguage", &S::webLanguage, both | notWhenEmpty},
    {"lastTabIndex", &S::lastTabIndex, both},
    {"zqtlConfigDataArray", &S::zqtlConfigDataArray, first | notWhenEmpty},
    {"dpjkConfigDataArray", &S::dpjkConfigDataArray, first | notWhenEmpty},
    {"zxgSyncNoticeUrl", &S::zxgSyncNoticeUrl, both},
    {"guideShowDuration", &S::guideShowDuration, first},
    {"searchMarketCfg", &S::searchMarketCfg, first},
    {"jyloginyzfs", &S::jyloginyzfs, first},
    {"nHQReflushTime", &S::nHQReflushTime, both},
    {"nJYLockTime", &S::nJYLockTime, both},
    {"nGGReflushTime", &S::nGGReflushTime, both},
};

static QVariantList usualPeriods() {
  QVariantList periods;
  for (const char* name : {"周期1", "周期2", "周期3", "周期4"})
    periods.append(QVariantMap{{"Name", QString::fromUtf8(name)}, {"Value", "0"}, {"Type", 0}});
  return periods;
}

static QVariantList usualAlerts() {
  static constexpr const char* names[] = {
      "拖拉机买(L2)", "拖拉机卖(L2)", "挂大买量(L2)", "撤大买量(L2)", "挂大卖量(L2)", "撤大卖量(L2)",
      "主力买入",     "主力卖出",     "加速拉升",     "加速下跌",     "低位反弹",     "高位回落",
      "撑杆跳高",     "平台跳水",     "单笔冲涨",     "单笔冲跌",     "区间放量(涨)", "区间放量(跌)",
      "区间放量(平)", "大单托盘",     "大单压盘",     "大单锁盘",     "竞价试买",     "竞价试卖",
      "接近涨停",     "封涨停板",     "封涨大减",     "打开涨停",     "接近跌停",     "封跌停板",
      "封跌大减",     "打开跌停",     "特大多开(期货)", "特大多平(期货)", "特大空开(期货)", "特大空平(期货)"};
  QVariantList alerts;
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
  loadSettings<S>(*this, kRows, firstFile, fromFirst);
  if (!firstFile.isEmpty() && !firstFile.contains("bZXGBig")) bZXGBig = flagOf(edition.GetValue("Frame", "SHOWZXGBIG"));

  const QVariantMap secondFile = readStateFile(userFile(kSecondFile)).toMap();
  loadSettings<S>(*this, kRows, secondFile, fromSecond);
  loadPasswords(secondFile);
}

QVariant ControllerCustomSetting::getObjectForKey(const QString& key) const {
  return readStateFile(userFile(kFirstFile)).toMap().value(key);
}

bool ControllerCustomSetting::flush() {
  QVariantMap firstFile = readStateFile(userFile(kFirstFile)).toMap();
  storeSettings<S>(*this, kRows, firstFile, toFirst);
  bool good = writeStateFile(userFile(kFirstFile), firstFile);

  // Older files hold the passwords in the clear: they leave once they are safe elsewhere.
  QVariantMap secondFile = readStateFile(userFile(kSecondFile)).toMap();
  storeSettings<S>(*this, kRows, secondFile, toSecond);
  if (savePasswords()) secondFile.remove("pulAccountPwdDic");
  else good = false;
  good = writeStateFile(userFile(kSecondFile), secondFile) && good;
  return flushToINI() && good;
}

void ControllerCustomSetting::loadPasswords(const QVariantMap& userFile) {
  pulAccountPwdDic = userFile.value("pulAccountPwdDic").toMap();
  if (const auto stored = storedSecret(kPasswords))
    pulAccountPwdDic.insert(QJsonDocument::fromJson(*stored).object().toVariantMap());
}

bool ControllerCustomSetting::savePasswords() {
  if (pulAccountPwdDic.isEmpty()) return forgetSecret(kPasswords) || !storedSecret(kPasswords);
  const QJsonDocument passwords(QJsonObject::fromVariantMap(pulAccountPwdDic));
  return storeSecret(kPasswords, passwords.toJson(QJsonDocument::Compact));
}

bool ControllerCustomSetting::flushToINI() {
  bool good = true;
  for (qsizetype i = 0; i < zdzqDataArray.size(); ++i) {
    const QVariantMap period = zdzqDataArray[i].toMap();
    const QString section = "ZDYZQ" + QString::number(i), value = textOf(period.value("Value"));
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
