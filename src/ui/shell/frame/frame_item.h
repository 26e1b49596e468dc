// One entry of the frame configuration, syscfg/UIConfig.xml, with the entries below it. The comments name its
// attributes.
//
// Screens also make items of their own: `VyrItemInfo{.itemID = "XTCSCOMBO", .title = "主站测速"}`.
#pragma once

#include <QString>
#include <QStringList>
#include <vector>

struct VyrItemInfo {
  bool ishide = false;     // HideFlag
  QString templateName{};  // Template: "Custom", "Dylib" or a container; see page_factory.h
  QString itemID{};        // ID
  QString image{};         // Image
  QString title{};         // Title
  QString subtitle{};      // subTitle
  QString type{};          // Type: the kind of page
  QString runTag{};        // RunTag: options of its page
  QString tool{};          // Tool
  QString tipInfo{};       // TipInfo
  QString preIf{};         // PreIf: a precondition, for web pages
  QString preParam{};      // RunParam: "key:value;key:value"
  QStringList zones{};     // Zones, split at ","
  QString colorDomain{};   // ColorDomain
  QString sizeDomain{};    // SizeDomain
  QString imageRight{};    // ImageRight
  std::vector<VyrItemInfo> childItems{};
  QStringList toolbarUnit{};  // Tool, split at ","
  QString strencode{};        // the code page of a web page; not in the file
  QString dylibname{};        // Dylib: the plug-in that has its page
  QString menuFeatureID{};    // FeatureID

  // A field of the run tag, counted from 0; empty when there are fewer.
  QString runTagField(int index, QChar separator = u',') const { return runTag.section(separator, index, index); }
};

// The summary of a function tab or of one of its children.
struct FrameControllerInfo {
  QString itemID{}, image{}, title{}, subtitle{}, type{}, runTag{};
  QStringList toolDes{};
  QString menuFeatureID{};
};

// An entry of the personal centre.
struct GrzxCellInfo {
  QString itemID{}, image{}, title{}, type{}, preIf{}, Tool{};
};
