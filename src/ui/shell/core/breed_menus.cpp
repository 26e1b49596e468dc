/*
 * Reads menus from an XML file in the home folder and keeps them in the core object under the
 * file's name. GetBreedsArr() reads a file at its first request and afterwards returns the stored
 * result. Group 0 holds chart entries; each further group holds plain entries or parents with a
 * second level, both built by menuEntryOf().
 */
#include "ui/shell/core/breed_menus.h"

#include <map>

#include "bridge/session_bridge.h"
#include "platform/base/xml_nodes.h"
#include "settings/home_paths.h"
#include "ui/shell/core/core_object.h"

namespace {

// GetBreedsArr() hands out references into this map; they stay valid when more files are added,
// because a std::map doesn't move its elements.
struct KnownBreedMenus {
  std::map<QString, BreedMenus> m_breedsdict;
};

// Of the first element of that name that has any.
std::vector<XmlNode> menuElements(const XmlNode& root, const QString& group) {
  for (const XmlNode& element : root.children(group))
    if (std::vector<XmlNode> menus = element.children("Menu"); !menus.empty()) return menus;
  return {};
}

QString withQuoteHost(QString address) {
  const SessionMgrBridge* bridge = VyrCore::sharedInstance().GetSessionMgr();
  const std::optional<ServerHost> host = bridge ? bridge->GetCurentConnectAddr(SessionType::quotes) : std::nullopt;
  // Without a bridge or a connected host the address keeps its placeholders.
  return host ? address.replace("#HQIP#", host->ip).replace("#HQPORT#", host->port) : address;
}

EVyrSegDict menuEntryOf(const XmlNode& element, bool isFirstGroup) {
  const auto text = [&](const QString& name) { return element.GetAttributeStringValue(name); };
  EVyrSegDict entry{.name = text("Name")};
  // The first attribute that matches decides the kind of entry: an element with both OemAction and
  // Webpage becomes an action, and its page is ignored.
  if (element.IsAttriExit("OemAction")) {
    entry.stroemaction = text("OemAction");
  } else if (element.IsAttriExit("TypeID")) {
    entry.ntypeid = element.GetAttrbuteIntValue("TypeID");
    entry.html = isFirstGroup ? withQuoteHost(text("Webpage")) : text("Webpage");
  } else if (isFirstGroup && text("Action") == "LAB_GGYD") {
    entry.stroemaction = text("Action");
  } else if (element.IsAttriExit("Action")) {
    entry.bcfgflag = true;
    entry.html = text("Action");
    entry.ntypeid = element.GetAttrbuteIntValue("ReqNum");
  } else {
    entry.html = text("Webpage");
  }
  // Taken from the text, so an OemAction attribute that is present but empty leaves this false.
  entry.boemaction = !entry.stroemaction.isEmpty();
  return entry;
}

BreedMenus readBreedMenus(const XmlNode& root) {
  BreedMenus menus;
  // Another root element gives empty groups, not an error.
  if (root.name() != "Nodes") return menus;
  for (const XmlNode& element : menuElements(root, "FxNodes")) {
    EVyrSegDict chart{.name = element.GetAttributeStringValue("Name"),
                      .ntypeid = element.GetAttrbuteIntValue("ShowType"),
                      .html = element.GetAttributeStringValue("Action")};
    if (chart.html == "LAB_ZST_DR" || chart.html == "LAB_FXT_DUORZST") chart.html = "LAB_ZST_DUORZST";
    // A ShowType of 1 to 3 is kept; 0 or 4, for example, drops the entry.
    if (chart.ntypeid >= 1 && chart.ntypeid <= 3) menus[0].push_back(chart);
  }
  for (std::size_t group = 1; group < menus.size(); ++group)
    for (const XmlNode& element : menuElements(root, QString("Cw%1Nodes").arg(group))) {
      // The group number is part of the element's name, so group 1 comes from "Cw1Nodes". An
      // element without SecMenu children becomes an entry itself, and this parent is dropped.
      EVyrSegDict parent{.name = element.GetAttributeStringValue("Name"), .bsecflag = true};
      for (const XmlNode& child : element.children("SecMenu")) parent.psegarr.push_back(menuEntryOf(child, group == 1));
      menus[group].push_back(parent.psegarr.empty() ? menuEntryOf(element, group == 1) : parent);
    }
  return menus;
}

}  // namespace

const BreedMenus& GetBreedsArr(const QString& file) {
  const auto [known, isNew] = VyrCore::sharedInstance().part<KnownBreedMenus>().m_breedsdict.try_emplace(file);
  // The empty place is inserted first, so a file that yields no menus is remembered too and not
  // read again.
  if (isNew) known->second = readBreedMenus(XmlDocument::read(homeFile(file)).root());
  return known->second;
}
