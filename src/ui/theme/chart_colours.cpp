/*
 * Fills the chart colours of a skin in layers and picks the colour of a price from them.
 * LoadColorCfg1 takes the scheme of that name from colorset.xml; LoadColorCfg2 then lays the
 * skin's own file over it, derives the dependent colours and gives kMissingColour to what is still
 * invalid. Both write to the same m_colours without clearing it, so their order matters, and
 * earlier values show through where a source is silent.
 */
#include "ui/theme/chart_colours.h"

#include <QHash>
#include <algorithm>
#include <memory>
#include <utility>

#include "platform/base/values.h"
#include "platform/base/xml_nodes.h"
#include "settings/home_paths.h"
#include "ui/theme/skin_file.h"

void EVyrGetData::changeScheme(const QString& skin) {
  m_nstyle = skin == "black" ? 1 : skin == "red" ? 2 : 0;
  LoadColorCfg(skin);
}

void EVyrGetData::ReinitWithBackColor(int red, int green, int blue) {
  if (red == 255 && green == 0 && blue == 0) return changeScheme("red");
  // One bright channel is enough: 100, 0, 0 gives white, but 99, 99, 99 gives black.
  const bool isLight = red > 99 || green > 99 || blue > 99;
  changeScheme(isLight ? QStringLiteral("white") : QStringLiteral("black"));
}

void EVyrGetData::LoadColorCfg(const QString& skin) {
  LoadColorCfg1(skin);
  LoadColorCfg2(skin);
}

void EVyrGetData::LoadColorCfg1(const QString& skin) {
  const auto schemes = XmlDocument::read(homeFile("config/colorset.xml")).root().select("//colors/Nodes");
  const auto isWanted = [&](const XmlNode& scheme) { return scheme.GetAttributeStringValue("style") == skin; };
  const auto scheme = std::ranges::find_if(schemes, isWanted);
  if (scheme == schemes.end()) return;
  QHash<QString, XmlNode> nodes;
  for (const XmlNode& node : scheme->children("Node")) nodes.insert(node.GetAttributeStringValue("name"), node);

  const auto colour = [&](const QString& name, QColor& target) {
    if (const XmlNode node = nodes.value(name))
      target = QColor(node.GetAttrbuteIntValue("R"), node.GetAttrbuteIntValue("G"), node.GetAttrbuteIntValue("B"));
  };
  for (const ChartColourKey& key : chartFileColours()) colour(QLatin1String(key.key), m_colours.*key.colour);
  // The names count from 1, the array from 0: HQ_ZBCOLOR3 goes to index 2.
  for (std::size_t i = 0; i < m_colours.HQ_ZBCOLOR.size(); ++i)
    colour("HQ_ZBCOLOR" + QString::number(i + 1), m_colours.HQ_ZBCOLOR[i]);
  for (const ChartNumberKey& key : chartFileNumbers())
    if (const XmlNode node = nodes.value(QLatin1String(key.key)))
      m_colours.*key.number = node.GetAttrbuteIntValue("value");
  if (const XmlNode node = nodes.value("HQ_FXTHERIALPHA"))
    m_colours.HQ_FXTHERIALPHA = doubleOf(node.GetAttributeStringValue("value"));
}

void EVyrGetData::LoadColorCfg2(const QString& skin) {
  // Kept in a variable so that the entries outlive the loop.
  const std::shared_ptr<const SkinFile> file = SkinFile::read(skin);
  QHash<QString, QColor> given;
  // Joined in the form of the key table: section GGK and name Up become GGK_Up.
  for (const SkinFile::Entry& entry : file->entries) given.insert(entry.section + '_' + entry.name, entry.colour);

  const auto colour = [&](const QString& name, QColor& target) {
    if (const QColor own = given.value(name); own.isValid()) target = own;
  };
  for (const ChartColourKey& key : skinChartColours()) colour(QLatin1String(key.key), m_colours.*key.colour);
  for (std::size_t i = 0; i < m_colours.HQ_ZBCOLOR.size(); ++i)
    colour("GGK_ZBColor" + QString::number(i + 1), m_colours.HQ_ZBCOLOR[i]);
  // Assigned on every load, even when not given, so that nothing of the skin before stays in this
  // flag and the two colours below.
  m_colours.bhqtextcolorflag = given.value("Default_HqTextColor").isValid();
  m_price = given.value("GGK_PriceColor");
  m_upDown = given.value("GGK_UpDownColor");

  // Landscape charts differ only where the skin says so.
  if (!given.value("GGKLandscapeMode_Up").isValid()) m_colours.HQHeri_KPCOLOR = m_colours.HQ_KPCOLOR;
  if (!given.value("GGKLandscapeMode_Down").isValid()) m_colours.HQHeri_KNCOLOR = m_colours.HQ_KNCOLOR;
  // These copies come after the keys have been read, for they take the final HQ colours.
  m_colours.HQHeri_LEVELCOLOR = m_colours.HQ_LEVELCOLOR;
  m_colours.HQ_FQHIGHTXTCOLOR = m_colours.HQ_FQTXTCOLOR;
  // A colour that an earlier load has set is valid and stays, so this fills just those never
  // given.
  for (const auto& keys : {chartFileColours(), skinChartColours()})
    for (const ChartColourKey& key : keys)
      if (QColor& unknown = m_colours.*key.colour; !unknown.isValid()) unknown = kMissingColour;
}

// A single colour of the skin wins over the direction, but just for its own key.
QColor EVyrGetData::GetUpDownColor(QAnyStringView key, Direction direction) const {
  if (m_upDown.isValid() && key == "GGK_UpDownColor") return m_upDown;
  if (m_price.isValid() && key == "GGK_PriceColor") return m_price;
  switch (direction) {
    case Direction::rise: return m_colours.HQ_KPCOLOR;
    case Direction::fall: return m_colours.HQ_KNCOLOR;
    case Direction::landscapeRise: return m_colours.HQHeri_KPCOLOR;
    case Direction::landscapeFall: return m_colours.HQHeri_KNCOLOR;
    default: return m_colours.HQ_LEVELCOLOR;
  }
}

// Works on the loaded colours, so the next load that gives them brings the skin's own order back.
// With red for rise and green for fall, rise becomes green and the three fall colours red.
void EVyrGetData::reverse_RedGreen() {
  std::swap(m_colours.HQ_KPCOLOR, m_colours.HQ_KNCOLOR);
  m_colours.HQ_KNCOLOR2 = m_colours.HQ_KNCOLOR3 = m_colours.HQ_KNCOLOR;
}
