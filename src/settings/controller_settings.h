// The screens' own settings, beside those of the user (user_settings.h), and the user's own chart periods.
//
// They lie in two files of the user's folder, controllercustomsetting.plist and then
// controllercustomsetting_userdata.plist; passwords lie with the other secrets. A change reaches the disk with `flush`.
// Main thread only.
#pragma once

#include <QString>
#include <QVariant>

class ControllerCustomSetting {
 public:
  // `initialSkin` counts at the first call: the scheme of a user who has chosen none.
  static ControllerCustomSetting& sharedInstance(int initialSkin = 0);

  explicit ControllerCustomSetting(int initialSkin = 0);
  ControllerCustomSetting(const ControllerCustomSetting&) = delete;
  ControllerCustomSetting& operator=(const ControllerCustomSetting&) = delete;

  // What the first file holds on the disk, also under keys that aren't here.
  QVariant getObjectForKey(const QString& key) const;

  // Saves everything. False when something couldn't be written; the rest is saved nevertheless.
  bool flush();
  // `zdzqDataArray` for editions, as zdyzq.ini: section ZDYZQ0 with V=15, A=LAB_FXT_MINN, N=15分.
  bool flushToINI();

  // --- quotes ---
  bool bL2OffFlag = false;  // level 2 counts as switched off whatever the core reports
  int reverseRedGreen = 0;  // not 0: rises are green and falls red, in web pages too
  int schemeType = 0;       // colour scheme
  int nHQReflushTime = 5;
  int nGGReflushTime = 5;
  int nJYLockTime = 5;
  int marketShowType = 0;
  int searchMarketCfg = -100;
  int refreshImageCount = 0;
  QVariantList zdzqDataArray;        // own chart periods: "Name", "Value", "Type" (1: days, else minutes)
  QVariantMap xskLineNumDict;        // numbers of lines: "Total", "SelectNum", "ReservedNum"
  QVariantList dpjkConfigDataArray;  // kinds of market alerts: "Name", "Value", "Hidden"
  QVariantList zqtlConfigDataArray;
  QVariantList stockTypeArray;
  bool bShowZS = false;

  // --- self-selected securities ---
  QString selectedZXGGroup = "zxg";
  int nZXGRows = 3;
  int nCloudSyncType = 0;  // 2: lists are synchronised without asking
  int haveSyncZXG = 0;
  QString zxgSyncTime, zxgCCSyncTime, zxgSyncNoticeUrl;
  int zxgNewStockView = 0;
  bool bZXGBig = false;
  bool bZxgHideXGBtn = true;
  bool bSyncInZXGEdit = false;
  bool bHideZXGSZView = false;
  bool bHidewStockTypeSec = true;

  // --- account ---
  QString bindphone;             // the user's mobile number
  QVariantMap pulAccountPwdDic;  // remembered passwords by account
  QString VYRID;
  QString clusterID = "200";
  QString selectedQsAppId;
  int waityzmSec = 180;  // seconds until another code may be asked for
  bool bProtectTradeAcc = false;
  bool bRemaindTradeAcc = true;
  int jyloginyzfs = 0;
  int ggjyFlag = 0;
  bool bHidePUL = false;
  bool bHidePULInAccountManager = false;
  bool bLimitPUL = false;
  bool bHideAnonymousLogin = false;
  bool bShowL2InAccountManager = false;
  int sessionType = 6;

  // --- screens ---
  int lastTabIndex = 0;
  QString webLanguage;
  bool showBigSize = false;
  bool bFTFlag = false;
  bool bQDXFlag = false;
  bool bQueryNotice = false;
  bool bEnableShake = true;
  bool iPhoneIdleTimerDisabled = false;
  bool bShowGuideJump = false;
  int guideViewCount = 0;
  int ggguideViewCount = 0;
  int guideShowDuration = 0;
  double fGuideViewBtnHeightPercent = 0.08;
  double fGuideViewBtnWidthPercent = 0.0;
  int posterViewCount = 0;
  int posterViewMode = 0;
  int posterShowDuration = 0;

  // --- of the edition ---
  QString feedbackPhone;  // service telephone
  QString kIFlyAppID;     // identifier for speech services
  QString kWXSecretKey;

 private:
  void loadPasswords(const QVariantMap& userFile);
  bool savePasswords();
};
