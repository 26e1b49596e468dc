/*
 * Reads a zone file from config/ into a hash of zones by ID. readZones selects the Zone elements
 * and zoneOf turns each into a value: two tables pair attribute names with members for the plain
 * copies, and the kind, the header flag and the lists of securities and columns are worked out
 * afterwards.
 */
#include "ui/shell/core/zones.h"

#include "foundation/diagnostics/log_file.h"
#include "platform/base/values.h"
#include "platform/base/xml_nodes.h"
#include "securities/market_numbers.h"
#include "settings/home_paths.h"

namespace {

constexpr int kRowsOfAZone = 30;

// A further text attribute needs only a row here; zoneOf walks the table.
constexpr std::pair<const char*, QString Zone::*> kZoneTexts[] = {
    {"ID", &Zone::zoneID},        {"name", &Zone::name},       {"type", &Zone::type},
    {"SubCode", &Zone::subcode},  {"ColType", &Zone::coltype}, {"showtype", &Zone::showtype},
    {"MoreUIID", &Zone::MoreUIID}};

constexpr std::pair<const char*, int Zone::*> kZoneNumbers[] = {
    {"Domain", &Zone::ndomainid},    {"HostType", &Zone::nhosttype},   {"SortColID", &Zone::nsortcolid},
    {"SortType", &Zone::nsorttype},  {"blocktype", &Zone::nblocktype}, {"NoToolBar", &Zone::noToolBar},
    {"NoMoreBtn", &Zone::noMoreBtn}, {"CloseFlag", &Zone::CloseFlag},  {"VertFlag", &Zone::VertFlag}};

// The first rule that fits wins, so a rule with an ID must stand before the general one of its
// type: "ggqq" is a plain list for "qq_gg_ggqqbd" and options for any other ID. "xgrl" has no
// general rule and falls back to a list.
ZoneKind zoneKindOf(const Zone& zone) {
  static constexpr struct {
    const char* type;
    const char* id;  // null: any
    ZoneKind kind;
  } rules[] = {{"zst", nullptr, ZoneKind::trends},
               {"lzbk", nullptr, ZoneKind::leadingSectors},
               {"bkzhangsu", nullptr, ZoneKind::fastestSectors},
               {"hgted", nullptr, ZoneKind::connectQuota},
               {"xgrl", "hs_sj_xgrl", ZoneKind::mainlandNewIssues},
               {"xgrl", "gg_sj_xgrl", ZoneKind::hongKongNewIssues},
               {"ggqq", "qq_gg_ggqqbd", ZoneKind::list},
               {"ggqq", nullptr, ZoneKind::options},
               {"zszdjs", nullptr, ZoneKind::risersAndFallers}};
  for (const auto& rule : rules)
    if (zone.type == QLatin1String(rule.type) && (!rule.id || zone.zoneID == QLatin1String(rule.id))) return rule.kind;
  return ZoneKind::list;
}

}  // namespace

Zone zoneOf(const XmlNode& element) {
  Zone zone;
  for (const auto& [name, field] : kZoneTexts) zone.*field = element.GetAttributeStringValue(QLatin1String(name));
  for (const auto& [name, field] : kZoneNumbers) zone.*field = element.GetAttrbuteIntValue(QLatin1String(name));
  // Needs the type and the ID, so it comes after the text attributes.
  zone.ntype = zoneKindOf(zone);
  zone.nshownum = kRowsOfAZone;
  // Only a value of 1 hides the header.
  zone.nheadershowflag = zone.noToolBar == 1 ? 0 : 1;
  // "style:1,UseDividerLine:1" gives two pairs. Unknown keys are passed over, and a missing
  // attribute gives one empty key, which matches nothing.
  for (const QString& pair : element.GetAttributeStringValue("OtherParam").split(u',')) {
    const QString key = pair.section(u':', 0, 0);
    if (key == "style") zone.style = intOf(pair.section(u':', 1, 1));
    if (key == "UseDividerLine") zone.busedivideline = intOf(pair.section(u':', 1, 1));
  }
  for (const XmlNode& node : element.select("StkInfo/Node")) {
    const int market = node.GetAttrbuteIntValue("SetCode");
    // The target isn't in the file; it follows from the market.
    zone.StkInfoList.append({market, securities::quoteTarget(market), node.GetAttributeStringValue("Code"),
                             node.GetAttributeStringValue("Name")});
  }
  for (const XmlNode& node : element.select("ShowCont/Node"))
    zone.ShowContList.append(
        {node.GetAttrbuteIntValue("Width"), node.GetAttrbuteIntValue("ColID"), node.GetAttributeStringValue("Name")});
  return zone;
}

QHash<QString, Zone> readZones(const QString& fileName) {
  const XmlDocument file = XmlDocument::read(homeFile("config/" + fileName));
  // After the log line the function goes on: no element is selected, and the hash stays empty.
  if (!file.root()) XLog::shared().write(1, ("no zones in " + fileName + ": " + file.error()).toStdString());
  QHash<QString, Zone> zones;
  for (const XmlNode& element : file.root().select("/ProfileOfSystem/Zone")) {
    const Zone zone = zoneOf(element);
    // Of two zones with the same ID, the later one in the file stays.
    zones.insert(zone.zoneID, zone);
  }
  return zones;
}
