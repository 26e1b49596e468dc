/*
 * Holds one colour table for each skin and answers look-ups by section and name. The tables are
 * read in the order of GetAllSkinCfg, so that a scheme's number is its index in m_schemes.
 * Look-ups of a colour go through the private colour method, which falls back to the section
 * Default; GetColor puts kMissingColour in place of an invalid result, while GetColor2 passes it
 * on.
 */
#include "ui/theme/colour_set.h"

#include <QJsonDocument>
#include <QJsonObject>

#include "platform/base/values.h"
#include "ui/theme/skin_file.h"
#include "ui/theme/skin_images.h"

VyrColorSet& VyrColorSet::sharedInstance() {
  static VyrColorSet instance;
  return instance;
}

void VyrColorSet::initialize() {
  m_schemes.clear();
  for (const VyrColorCfg& scheme : VyrUtil::GetAllSkinCfg()) initXML(scheme.folderName);
}

void VyrColorSet::initXML(const QString& folder) {
  NameTable<QColor>& colours = m_schemes.emplace_back();
  for (const SkinFile::Entry& entry : SkinFile::read(folder)->entries) {
    // Marks the section as present, even if none of its colours is valid; the fallback to Default
    // needs this mark.
    colours.insert({{entry.section, {}}, {}});
    if (entry.colour.isValid()) colours.insert_or_assign({entry.section, entry.name}, entry.colour);
  }
}

QColor VyrColorSet::colour(QAnyStringView section, QAnyStringView name, int scheme) const {
  if (scheme < 0 || scheme >= int(m_schemes.size())) return {};
  const NameTable<QColor>& colours = m_schemes[std::size_t(scheme)];
  if (const QColor* own = find(colours, section, name)) return *own;
  // If TOPBAR lacks BackColor, that of Default is taken; for a section the skin doesn't have,
  // nothing is.
  const QColor* usual = find(colours, section, "") ? find(colours, "Default", name) : nullptr;
  return usual ? *usual : QColor();
}

QColor VyrColorSet::GetColor(QAnyStringView section, QAnyStringView name) const {
  return GetColor(section, name, VyrUtil::GetSkinScheme());
}

QColor VyrColorSet::GetColor(QAnyStringView section, QAnyStringView name, int scheme) const {
  const QColor found = colour(section, name, scheme);
  return found.isValid() ? found : kMissingColour;
}

QColor VyrColorSet::GetColor2(QAnyStringView section, QAnyStringView name) const {
  return colour(section, name, VyrUtil::GetSkinScheme());
}

bool VyrColorSet::ColorExist(QAnyStringView section, QAnyStringView name) const {
  return ColorExist(section, name, VyrUtil::GetSkinScheme());
}

// An empty name is refused because it would find the mark of the section, which isn't a colour.
bool VyrColorSet::ColorExist(QAnyStringView section, QAnyStringView name, int scheme) const {
  return scheme >= 0 && scheme < int(m_schemes.size()) && !name.isEmpty() &&
         find(m_schemes[std::size_t(scheme)], section, name);
}

QString VyrColorSet::getColorJsonString() const {
  // A negative number becomes a huge one here and fails the next check.
  const auto scheme = std::size_t(VyrUtil::GetSkinScheme());
  if (scheme >= m_schemes.size()) return {};
  QVariantMap sections;
  // toMap gives a copy, so the section is written back after each entry. A section with just its
  // mark comes out as an empty object.
  for (const auto& [names, colour] : m_schemes[scheme]) {
    QVariantMap section = sections.value(names.first).toMap();
    if (!names.second.isEmpty())
      section[names.second] = QVariantMap{{"R", QString::number(colour.red())},
                                          {"G", QString::number(colour.green())},
                                          {"B", QString::number(colour.blue())},
                                          {"Opacity", QString::number(colour.alphaF(), 'g', 3)}};
    sections[names.first] = section;
  }
  return compactJson(QJsonDocument(QJsonObject::fromVariantMap(sections)));
}
