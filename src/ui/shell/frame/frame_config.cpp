#include "ui/shell/frame/frame_config.h"

#include "ui/shell/core/core_object.h"

namespace {

const VyrItemInfo* itemWith(const FrameItems& items, QString VyrItemInfo::*field, const QString& value) {
  return findItem(items, [&](const VyrItemInfo& item) { return item.*field == value; });
}

const VyrItemInfo* itemWith(std::initializer_list<const FrameItems*> trees, QString VyrItemInfo::*field,
                            const QString& value) {
  for (const FrameItems* items : trees)
    if (const VyrItemInfo* item = itemWith(*items, field, value)) return item;
  return nullptr;
}

// `half` is 0 for the keys, 1 for the values.
QStringList runParameters(const QString& text, int half) {
  QStringList found;
  for (const QString& entry : text.split(u';'))
    if (const QStringList parts = entry.split(u':'); parts.size() == 2) found << parts[half];
  return found;
}

}  // namespace

const VyrItemInfo* findItem(const FrameItems& items, const std::function<bool(const VyrItemInfo&)>& matches) {
  for (const VyrItemInfo& item : items) {
    if (matches(item)) return &item;
    if (const VyrItemInfo* below = findItem(item.childItems, matches)) return below;
  }
  return nullptr;
}

FrameConfigInfo& FrameConfigInfo::sharedInstance() { return VyrCore::sharedInstance().part<FrameConfigInfo>(); }

// --- by ID ---

const VyrItemInfo* FrameConfigInfo::GetFrameItem(const QString& id) const {
  return itemWith(frameItems, &VyrItemInfo::itemID, id);
}

const VyrItemInfo* FrameConfigInfo::GetOpenItem(const QString& id) const {
  return itemWith(openItems, &VyrItemInfo::itemID, id);
}

const VyrItemInfo* FrameConfigInfo::GetToolItem(const QString& id) const {
  return itemWith(toolItems, &VyrItemInfo::itemID, id);
}

const VyrItemInfo* FrameConfigInfo::GetUIItem(const QString& id) const {
  return itemWith({&frameItems, &openItems, &toolItems}, &VyrItemInfo::itemID, id);
}

const VyrItemInfo* FrameConfigInfo::GetChildItem(const VyrItemInfo& item, const QString& id) {
  return itemWith(item.childItems, &VyrItemInfo::itemID, id);
}

const VyrItemInfo* FrameConfigInfo::GetFrameClildItem(const QString& id) const {
  for (const VyrItemInfo& tab : frameItems)
    if (const VyrItemInfo* item = GetChildItem(tab, id)) return item;
  return nullptr;
}

const VyrItemInfo* FrameConfigInfo::GetTradeItem(const QString& id) const {
  for (const VyrItemInfo& tab : frameItems)
    if (tab.itemID.startsWith("Trade")) return GetChildItem(tab, id);
  return nullptr;
}

const VyrItemInfo* FrameConfigInfo::GetOpenTradeItem(const QString& id) const {
  for (const VyrItemInfo& view : openItems)
    if (const VyrItemInfo* item = view.itemID.startsWith("Trade.") ? GetChildItem(view, id) : nullptr) return item;
  return nullptr;
}

const VyrItemInfo* FrameConfigInfo::parentItem(const VyrItemInfo& item) const {
  const auto holdsIt = [&](const VyrItemInfo& parent) {
    return std::ranges::any_of(parent.childItems, [&](const VyrItemInfo& child) { return &child == &item; });
  };
  for (const FrameItems* items : {&frameItems, &openItems, &toolItems})
    if (const VyrItemInfo* parent = findItem(*items, holdsIt)) return parent;
  return nullptr;
}

bool FrameConfigInfo::IsSettingController(const QString& id) {
  static const QStringList pages{"GRZL", "GRZL2", "ZHGL",    "XXZX", "XXZX_NEW", "DYHTX", "WDSC", "ZXKF",
                                 "WDTG", "SJSZ",  "BBXX",    "ZDYS", "YYSZ",     "WLSZ",  "PFSZ", "KXSZ",
                                 "DGSZ", "FXMS",  "BBXXNEW", "ZTZB", "FXTQK",    "WLZT",  "ZZSZ", "FXTZQ",
                                 "SSGG", "YHFK",  "TGZX",    "ZXLS", "ZSXS",     "PMCL",  "GJXX"};
  return pages.contains(id);
}

// --- by run tag ---

const VyrItemInfo* FrameConfigInfo::GetFrameItemByRunTag(const QString& runTag) const {
  return itemWith(frameItems, &VyrItemInfo::runTag, runTag);
}

const VyrItemInfo* FrameConfigInfo::GetToolItemByRunTag(const QString& runTag) const {
  return itemWith(toolItems, &VyrItemInfo::runTag, runTag);
}

const VyrItemInfo* FrameConfigInfo::GetOpenItemByRunTag(const QString& runTag) const {
  return itemWith(openItems, &VyrItemInfo::runTag, runTag);
}

const VyrItemInfo* FrameConfigInfo::GetTradeItemByRunTag(const QString& runTag) const {
  return itemWith({&frameItems, &toolItems, &openItems}, &VyrItemInfo::runTag, runTag);
}

const VyrItemInfo* FrameConfigInfo::GetChildItemRunTag(const VyrItemInfo& item, const QString& runTag) {
  return itemWith(item.childItems, &VyrItemInfo::runTag, runTag);
}

QStringList FrameConfigInfo::GetRunParamsAllKeys(const QString& text) { return runParameters(text, 0); }
QStringList FrameConfigInfo::GetRunParamsAllValues(const QString& text) { return runParameters(text, 1); }
