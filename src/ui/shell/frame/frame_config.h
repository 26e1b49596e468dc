// The arrangement of the whole program, from syscfg/UIConfig.xml, and the look-ups in it.
//
//   Root/UI/Nav/Frame/Item       the function tabs, each with the tree of its pages
//   Root/UI/Nav/LeftSide/Item    the personal centre
//   Root/UI/Tool/Item            tools and groups of them
//   Root/UI/SecViewDef/Item      secondary views
//   Root/UI/Skin/Item            the colour schemes; their order is their number
//
// A search goes depth first, takes the first exact match, and gives null without one. Items stay where they are until
// the configuration is loaded again.
#pragma once

#include <QHash>
#include <QVariant>
#include <functional>
#include <optional>

#include "ui/shell/frame/frame_item.h"
#include "ui/theme/skin_images.h"

class XmlNode;

using FrameItems = std::vector<VyrItemInfo>;

const VyrItemInfo* findItem(const FrameItems& items, const std::function<bool(const VyrItemInfo&)>& matches);

// What the file holds.
struct FrameLayout {
  FrameItems frameItems;  // the function tabs
  QString firstTabItemID;
  QHash<QString, FrameControllerInfo> fciDict;  // the tabs and their children by ID
  std::vector<FrameControllerInfo> tabinfoArray;
  FrameItems marketArray;  // below "HQ", "SC"
  FrameItems openItems;    // secondary views

  FrameItems toolItems;
  FrameItems stockTools, creditTool, ggMoreTool, xxMoreTool, zxMoreTool, twMoreTool, webMoreTool;
  std::optional<VyrItemInfo> hometitle;

  std::optional<VyrItemInfo> grzxGroupInfoArray, grzxHeadParentItem, grzxBottomParentItem;
  bool bSettingInGrzxCenter = false;

  QList<VyrColorCfg> skinCfgArray;
  int ninitskin = 0;
};

class FrameConfigInfo : public FrameLayout {
 public:
  static FrameConfigInfo& sharedInstance();  // owned by the core object

  FrameConfigInfo() { ReLoad(); }
  // A file that is missing or damaged leaves everything empty, and a line in the log.
  void ReLoad();
  void loadxml(const XmlNode& root);
  static VyrItemInfo GetItemFromXMLNode(const XmlNode& element);
  // These replace the tab "HQ" from syscfg/UIConfigHQ<number>.xml, and "Trade" from
  // syscfg/qs<number>/UIConfigTrade.xml.
  bool ReloadHQConfig(unsigned number);
  bool ReloadTradeConfig(unsigned number);

  // --- by ID ---
  const VyrItemInfo* GetFrameItem(const QString& id) const;
  const VyrItemInfo* GetOpenItem(const QString& id) const;
  const VyrItemInfo* GetToolItem(const QString& id) const;
  const VyrItemInfo* GetUIItem(const QString& id) const;  // tries the three look-ups above in turn
  static const VyrItemInfo* GetChildItem(const VyrItemInfo& item, const QString& id);
  const VyrItemInfo* GetFrameClildItem(const QString& id) const;  // below the function tabs
  const VyrItemInfo* GetTradeItem(const QString& id) const;       // below the first tab "Trade…"
  const VyrItemInfo* GetOpenTradeItem(const QString& id) const;   // below the secondary views "Trade.…"
  bool IsOpenTradeItem(const QString& id) const { return GetOpenTradeItem(id); }
  // The item that holds one of this configuration's items; null for a top-level one.
  const VyrItemInfo* parentItem(const VyrItemInfo& item) const;
  static bool IsSettingController(const QString& id);

  // --- by run tag ---
  const VyrItemInfo* GetFrameItemByRunTag(const QString& runTag) const;
  const VyrItemInfo* GetToolItemByRunTag(const QString& runTag) const;
  const VyrItemInfo* GetOpenItemByRunTag(const QString& runTag) const;
  const VyrItemInfo* GetTradeItemByRunTag(const QString& runTag) const;  // tries the three look-ups above in turn
  static const VyrItemInfo* GetChildItemRunTag(const VyrItemInfo& item, const QString& runTag);

  // --- run parameters, "key:value;key:value" ---
  static QStringList GetRunParamsAllKeys(const QString& text);
  static QStringList GetRunParamsAllValues(const QString& text);

  // --- lists and dictionaries that tabs keep, in the user's tabPersistent.plist ---
  void loadtabPersistents();
  QVariant getTabPersistents(const QString& key) const { return m_tabPersistents.value(key); }
  void setTabPersistents(const QString& key, const QVariant& collection);  // an empty one changes nothing
  bool flushPersistents() const;

 private:
  bool replaceTab(const QString& id, const QString& file, const char* path);

  QVariantMap m_tabPersistents;
};
