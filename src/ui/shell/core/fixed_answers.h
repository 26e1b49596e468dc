// What plug-ins that were written for the mobile editions may ask of the core object, and the desktop has no use for:
// each operation has one fixed answer, or does nothing. Our own screens call none of them.
#pragma once

#include <QVariant>

struct FixedAnswers {
  static QString GetReleaseDate() { return "2020-05-28 09:18"; }
  static bool isConnectionAvailable() { return true; }
  static int getSessionType() { return 0; }
  static QVariantList getAllZXG() { return {}; }

  // Accepts any arguments and does nothing.
  static constexpr auto kNothing = [](const auto&...) {};
  static constexpr auto kNone = [](const auto&...) { return QVariant(); };
  static constexpr auto kNoText = [](const auto&...) { return QString(); };
  static constexpr auto kNo = [](const auto&...) { return false; };

  static constexpr auto SetParam = kNothing, SetParms = kNothing, bindAfterLogin = kNothing,
                        ShowStatusBarNotification = kNothing, SetZsFxtHeriFlag = kNothing, runCommand = kNothing,
                        SetActionDelegate = kNothing, deleteZXGFromGroup = kNothing, reloadMsgCount = kNothing;
  static constexpr auto GetParam = kNone, GetParms = kNone, GetCurTabController = kNone, GetMainToolBarProtocol = kNone,
                        GetBindPhone = kNone, GetActionDelegate = kNone, getZXGGroupName = kNone, GetEGetData = kNone;
  static constexpr auto GetTabbarImage = kNoText, GetTabbarImageTitle = kNoText, GetTabbarName = kNoText,
                        getOID = kNoText, getShowGroupName = kNoText;
  static constexpr auto GetZsFxtHeriFlag = kNo, isHuShenStock = kNo, isQiHuoStock = kNo, isHKStock = kNo,
                        isUSStock = kNo, AddZXG = kNo, isInZXG = kNo;
};
