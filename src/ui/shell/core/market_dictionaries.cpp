/*
 * Turns shipped XML files into hash tables when it is constructed, and answers by key from memory.
 * The fixed lists are the exception: they are searched in a freshly parsed file at each call, and
 * nothing is kept. Loading a table again replaces its contents, so pointers that the lookups gave
 * out before must not be used afterwards.
 */
#include "ui/shell/core/market_dictionaries.h"

#include "platform/base/xml_nodes.h"
#include "settings/home_paths.h"

namespace {

XmlNode shippedRoot(const QString& path) { return XmlDocument::read(homeFile(path)).root(); }

// The name may come from a web page, so it never becomes a part of a query.
XmlNode lastElementNamed(const XmlNode& node, const QString& name) {
  // The node itself is the first candidate, and any match further on replaces it. So the last
  // match in document order wins, and an element nested in another of the same name is preferred
  // to the outer one.
  XmlNode last = node.name() == name ? node : XmlNode();
  for (const XmlNode& child : node.children())
    if (const XmlNode below = lastElementNamed(child, name)) last = below;
  return last;
}

// Gives the address of the value inside the table, so nothing is copied; null when the key is
// missing.
template <class Value>
const Value* entryOf(const QHash<QString, Value>& table, const QString& key) {
  const auto found = table.constFind(key);
  return found == table.constEnd() ? nullptr : &*found;
}

}  // namespace

MarketDictionaries::MarketDictionaries() {
  LoadPzxx();
  InitHyDict();
  LoadScxxDict("hqzoneinfo.xml");
}

const BreedFigures* MarketDictionaries::GetGgPzxxDict(const QString& breed) const { return entryOf(m_figures, breed); }

const Zone* MarketDictionaries::GetZoneInfo(const QString& zoneId) const { return entryOf(m_zones, zoneId); }

void MarketDictionaries::LoadPzxx() {
  m_figures.clear();
  for (const XmlNode& breed : shippedRoot("config/breedhq.xml").select("/Nodes/NodesLx")) {
    BreedFigures figures{.items = {},
                         .canTrade = breed.GetAttrbuteBoolValue("CanJy"),
                         .hasLevel2 = breed.GetAttrbuteBoolValue("CanL2"),
                         .bottomTool = breed.GetAttributeStringValue("BottomTool"),
                         .defaultRows = breed.GetAttrbuteIntValue("DefaultRowNum"),
                         .extraColumns = breed.GetAttributeStringValue("ColIdEx")};
    for (const XmlNode& item : breed.children("Item"))
      figures.items.append({.index = item.GetAttrbuteIntValue("ColID"),
                            .width = item.GetAttrbuteIntValue("Width"),
                            .pos = item.GetAttrbuteIntValue("Pos"),
                            .name = item.GetAttributeStringValue("Name")});
    // A second element with the same ID replaces the whole record; the items of the two aren't
    // merged.
    m_figures.insert(breed.GetAttributeStringValue("ID"), figures);
  }
}

void MarketDictionaries::InitHyDict() {
  m_industries.clear();
  for (const XmlNode& node : shippedRoot("config/breedconst.xml").select("/Nodes/ConstNodes/Node")) {
    const QString id = node.GetAttributeStringValue("ID"), name = node.GetAttributeStringValue("Name");
    // An industry without an index code is kept, so `GetHyBkCode` can return an empty text for a
    // known industry too.
    if (!id.isEmpty() && !name.isEmpty()) m_industries.insert(id, {name, node.GetAttributeStringValue("BKCode")});
  }
}

std::optional<QList<SecurityInfo>> MarketDictionaries::LoadFixBlockFromXML(const QString& name) {
  const XmlNode block = lastElementNamed(shippedRoot("config/fixblock.xml"), name);
  // No element of that name gives nothing, while one without children gives an empty list; callers
  // can tell the two apart.
  if (!block) return std::nullopt;
  QList<SecurityInfo> securities;
  // The tag is "ITEM" here but "Item" in breedhq.xml, and XML names are case-sensitive.
  for (const XmlNode& item : block.children("ITEM"))
    securities.append(
        {.code = item.GetAttributeStringValue("code"), .setcode = qint16(item.GetAttrbuteIntValue("setcode"))});
  return securities;
}
