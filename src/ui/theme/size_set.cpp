/*
 * Answers look-ups of sizes and fonts from tables that ReLoad builds out of a size file and a font
 * family file. Look-ups go through item(), which falls back to the section "Default", except for
 * the bold flag, which is asked of the section alone. Rates are applied at look-up, so one stored
 * item can serve as size, font or image size. Pointers to items last only until the next ReLoad.
 */
#include "ui/theme/size_set.h"

#include <QFontDatabase>
#include <QJsonDocument>
#include <QJsonObject>
#include <cmath>

#include "platform/base/values.h"
#include "platform/base/xml_nodes.h"
#include "platform/canvas.h"
#include "settings/home_paths.h"

VyrSizeSet& VyrSizeSet::sharedInstance() {
  static VyrSizeSet instance;
  return instance;
}

void VyrSizeSet::ReLoad(bool large) {
  m_file = SizeFile::read(large ? "syscfg/size_set_big.xml" : "syscfg/size_set.xml");
  // Rates that the new file lacks keep the values of the file read before.
  if (m_file.font) {
    m_rates.font = (*m_file.font)[3];
    m_fontScale = (*m_file.font)[0];
  }
  if (m_file.size) m_rates.size = (*m_file.size)[3];
  if (m_file.image) m_rates.image = (*m_file.image)[3];

  m_items.clear();
  for (const SizeFile::Node& node : m_file.nodes) {
    const bool isScaled = node.values.contains("Ivalue3");
    const QString value = isScaled ? node.values["Ivalue3"] : node.values.value("Ivalue");
    // The entry under the empty name marks the section as present, which item() checks before it
    // turns to Default. Repeating the insert for further nodes of the section changes nothing.
    m_items.insert({{node.section, {}}, {}});
    const Item item{doubleOf(value), isScaled, doubleOf(node.values.value("Ivalue5")),
                    flagOf(node.values.value("Bold"))};
    // When a section repeats a name, the last node wins.
    m_items.insert_or_assign({node.section, node.name}, item);
  }

  m_families.clear();
  for (const XmlNode& node : XmlDocument::read(homeFile("syscfg/fontfamily.xml")).root().children("Node"))
    m_families.insert(node.GetAttributeStringValue("name"), node.GetAttributeStringValue("family"));
}

const VyrSizeSet::Item* VyrSizeSet::item(QAnyStringView section, QAnyStringView name) const {
  if (const Item* own = find(m_items, section, name)) return own;
  return find(m_items, section, "") ? find(m_items, "Default", name) : nullptr;
}

double VyrSizeSet::scaled(QAnyStringView section, QAnyStringView name, double rate) const {
  const Item* found = item(section, name);
  // Truncates towards zero: 13 at a rate of 1.25 is 16.25 and becomes 16. An item without Ivalue3
  // skips the rate but is truncated as well.
  return found ? std::trunc(found->isScaled ? found->value * rate : found->value) : 0;
}

double VyrSizeSet::GetSizeByHeight(QAnyStringView section, QAnyStringView name) const {
  const Item* found = item(section, name);
  return found ? found->byHeight : 0;
}

bool VyrSizeSet::isFontBold(QAnyStringView section, QAnyStringView name) const {
  const Item* own = find(m_items, section, name);
  return own && own->bold;
}

QFont VyrSizeSet::GetBoldFont(QAnyStringView section, QAnyStringView name) const {
  return GetBoldFonttWithSize(section, name, GetFont(section, name));
}

QFont VyrSizeSet::GetBoldFonttWithSize(QAnyStringView section, QAnyStringView name, double size) const {
  const Item* found = item(section, name);
  return systemFont(size, found && found->bold);
}

QFont VyrSizeSet::GetFont2(QAnyStringView section, QAnyStringView name) const {
  return GetFontWithSize(section, name, GetFont(section, name));
}

QFont VyrSizeSet::GetFontWithSize(QAnyStringView section, QAnyStringView name, double size) const {
  QFont font = GetBoldFonttWithSize(section, name, size);
  if (m_families.isEmpty()) return font;
  const QString key = section.toString() + '_' + name.toString();
  // A bold font whose key is listed looks for its own entry, as in "GGBAR_Font_Bold". If that one
  // is missing, the family is empty and the font stays as it came.
  const QString family = m_families.value(font.bold() && m_families.contains(key) ? key + "_Bold" : key);
  if (!family.isEmpty() && QFontDatabase::hasFamily(family)) font.setFamily(family);
  return font;
}

QString VyrSizeSet::getSizeJsonString() const {
  QVariantMap sections;
  for (const SizeFile::Node& node : m_file.nodes) {
    // toMap() returns a copy, so the section has to be stored back after the node is added.
    QVariantMap section = sections.value(node.section).toMap(), values;
    for (auto value = node.values.begin(); value != node.values.end(); ++value) values[value.key()] = value.value();
    section[node.name] = values;
    sections[node.section] = section;
  }
  return compactJson(QJsonDocument(QJsonObject::fromVariantMap(sections)));
}
