#include "foundation/diagnostics/log_file.h"
#include "platform/base/xml_nodes.h"
#include "settings/home_paths.h"
#include "ui/shell/frame/frame_config.h"

namespace {

constexpr std::pair<const char*, QString VyrItemInfo::*> kItemAttributes[] = {
    {"Template", &VyrItemInfo::templateName},
    {"ID", &VyrItemInfo::itemID},
    {"Dylib", &VyrItemInfo::dylibname},
    {"Image", &VyrItemInfo::image},
    {"Title", &VyrItemInfo::title},
    {"subTitle", &VyrItemInfo::subtitle},
    {"Type", &VyrItemInfo::type},
    {"RunTag", &VyrItemInfo::runTag},
    {"Tool", &VyrItemInfo::tool},
    {"TipInfo", &VyrItemInfo::tipInfo},
    {"PreIf", &VyrItemInfo::preIf},
    {"RunParam", &VyrItemInfo::preParam},
    {"ColorDomain", &VyrItemInfo::colorDomain},
    {"SizeDomain", &VyrItemInfo::sizeDomain},
    {"ImageRight", &VyrItemInfo::imageRight},
    {"FeatureID", &VyrItemInfo::menuFeatureID},
};

constexpr std::pair<QLatin1String, FrameItems FrameLayout::*> kToolGroups[] = {
    {QLatin1String("StockTool"), &FrameLayout::stockTools}, {QLatin1String("CreditTool"), &FrameLayout::creditTool},
    {QLatin1String("GGMore"), &FrameLayout::ggMoreTool},    {QLatin1String("XXMore"), &FrameLayout::xxMoreTool},
    {QLatin1String("ZXMore"), &FrameLayout::zxMoreTool},    {QLatin1String("TWMore"), &FrameLayout::twMoreTool},
    {QLatin1String("WebMore"), &FrameLayout::webMoreTool},
};

FrameItems itemsAt(const XmlNode& node, const char* path) {
  FrameItems items;
  for (const XmlNode& element : node.select(path)) items.push_back(FrameConfigInfo::GetItemFromXMLNode(element));
  return items;
}

void append(FrameItems& items, const FrameItems& more) { items.insert(items.end(), more.begin(), more.end()); }

FrameControllerInfo summaryOf(const VyrItemInfo& item) {
  return {item.itemID, item.image,  item.title,       item.subtitle,
          item.type,   item.runTag, item.toolbarUnit, item.menuFeatureID};
}

void summariseTabs(FrameLayout& layout) {
  for (const VyrItemInfo& tab : layout.frameItems) {
    if (!tab.itemID.isEmpty()) layout.tabinfoArray.push_back(layout.fciDict[tab.itemID] = summaryOf(tab));
    for (const VyrItemInfo& child : tab.childItems) {
      if (tab.itemID == "HQ" && child.itemID == "SC") append(layout.marketArray, child.childItems);
      if (tab.itemID != "HQ" && !child.itemID.isEmpty()) layout.fciDict[child.itemID] = summaryOf(child);
    }
  }
  for (VyrItemInfo& market : layout.marketArray)
    if (market.zones.isEmpty()) market.zones << QString();
}

void takeLeftSide(FrameLayout& layout, const VyrItemInfo& item) {
  if (item.itemID == "GrzxHead") layout.grzxHeadParentItem = item;
  if (item.itemID == "GrzxBottom") layout.grzxBottomParentItem = item;
  if (item.itemID != "GrzxCenter") return;
  layout.grzxGroupInfoArray = item;
  const VyrItemInfo* bottom = FrameConfigInfo::GetChildItem(item, "GrzxBottom");
  layout.grzxBottomParentItem = bottom ? std::optional(*bottom) : std::nullopt;
  if (bottom) layout.bSettingInGrzxCenter = true;
}

void groupTools(FrameLayout& layout) {
  for (const VyrItemInfo& tool : layout.toolItems) {
    if (tool.itemID == "HomeTitle") layout.hometitle = tool;
    for (const auto& [id, group] : kToolGroups)
      if (tool.itemID == id) append(layout.*group, tool.childItems);
  }
}

QString attributeAt(const XmlNode& root, const char* path, const QString& name) {
  const std::vector<XmlNode> found = root.select(path);
  return found.empty() ? QString() : found.front().GetAttributeStringValue(name);
}

void readSchemes(FrameLayout& layout, const XmlNode& root) {
  const QString initial = attributeAt(root, "/Root/UI/Skin", "initSkin");
  for (const XmlNode& scheme : root.select("/Root/UI/Skin/Item")) {
    const QString folder = scheme.GetAttributeStringValue("ID");
    if (!initial.isEmpty() && folder == initial) layout.ninitskin = int(layout.skinCfgArray.size());
    layout.skinCfgArray.append({folder, scheme.GetAttributeStringValue("Title"),
                                scheme.GetAttributeStringValue("webcolor"), scheme.GetAttrbuteIntValue("vyrcore")});
  }
}

}  // namespace

VyrItemInfo FrameConfigInfo::GetItemFromXMLNode(const XmlNode& element) {
  VyrItemInfo item;
  for (const auto& [name, field] : kItemAttributes) item.*field = element.GetAttributeStringValue(QLatin1String(name));
  item.ishide = element.GetAttributeStringValue("HideFlag") == "1";
  item.toolbarUnit = item.tool.split(u',');
  if (const QString zones = element.GetAttributeStringValue("Zones"); !zones.isEmpty()) item.zones = zones.split(u',');
  for (const XmlNode& child : element.children("Item")) item.childItems.push_back(GetItemFromXMLNode(child));
  return item;
}

void FrameConfigInfo::ReLoad() {
  const XmlDocument file = XmlDocument::read(homeFile("syscfg/UIConfig.xml"));
  if (!file.root()) XLog::shared().write(1, "no frame configuration: " + file.error().toStdString());
  loadxml(file.root());
  loadtabPersistents();
}

void FrameConfigInfo::loadxml(const XmlNode& root) {
  static_cast<FrameLayout&>(*this) = {};
  firstTabItemID = attributeAt(root, "/Root/UI/Nav/Frame", "FirstItem");
  frameItems = itemsAt(root, "/Root/UI/Nav/Frame/Item");
  toolItems = itemsAt(root, "/Root/UI/Tool/Item");
  openItems = itemsAt(root, "/Root/UI/SecViewDef/Item");
  summariseTabs(*this);
  groupTools(*this);
  for (const VyrItemInfo& item : itemsAt(root, "/Root/UI/Nav/LeftSide/Item")) takeLeftSide(*this, item);
  readSchemes(*this, root);
}

bool FrameConfigInfo::ReloadHQConfig(unsigned number) {
  const QString suffix = number < 2 ? QString() : QString::number(number);
  return replaceTab("HQ", "syscfg/UIConfigHQ" + suffix + ".xml", "/HQ/Item");
}

bool FrameConfigInfo::ReloadTradeConfig(unsigned number) {
  return replaceTab("Trade", QString::asprintf("syscfg/qs%u/UIConfigTrade.xml", number), "/Trade/Item");
}

bool FrameConfigInfo::replaceTab(const QString& id, const QString& file, const char* path) {
  const FrameItems replacements = itemsAt(XmlDocument::read(homeFile(file)).root(), path);
  const auto tab = std::ranges::find(frameItems, id, &VyrItemInfo::itemID);
  if (replacements.empty() || tab == frameItems.end()) return false;
  *tab = replacements.front();
  return true;
}
