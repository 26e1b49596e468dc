/*
 * Fills the colours from a scheme's dictionary, then from a skin's file, and decides which colour
 * a price takes. Both passes walk a key table: a usable entry overwrites its member, a missing one
 * leaves it, and a member still invalid turns grey. The second pass also keeps the skin, which
 * `IsConfigColor` searches later, and the fixed price colours that `GetUpDownColor` tries first.
 */
#include "ui/theme/ui_colours.h"

#include <QHash>
#include <algorithm>
#include <utility>

#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"
#include "ui/theme/skin_file.h"

// Prices and changes that a skin may colour whatever their direction.
static constexpr const char* kPrices[] = {"ZXGrid_PriceColor",  "ZXZS_UpDownColor",     "SCZS_UpDownColor",
                                          "ZXGrid_UpDownColor", "SCGrid_PriceColor",    "SCGrid_UpDownColor",
                                          "SCGrid_VolumeColor", "SCQQHead_UpDownColor", "GGKPanKou_PriceColor",
                                          "GGHQ22_UpDownColor", "GGHQ1_UpDownColor",    "SCGrid_VolumeRatioColor"};

// "255082092", or "255082092050" with the opacity in percent; an empty text is the clear colour.
static QColor colourOfDigits(const QString& digits) {
  // Qt::transparent is a valid colour, so an empty text replaces the former colour and doesn't
  // count as missing.
  if (digits.isEmpty()) return Qt::transparent;
  if (digits.size() != 9 && digits.size() != 12) return Qt::black;
  // Field n starts at character 3n: "255082092" gives 255, 82 and 92. The clamp matters because
  // QColor is invalid when a component is outside 0 to 255.
  const auto field = [&](int number) { return std::clamp(intOf(digits.mid(number * 3, 3)), 0, 255); };
  QColor colour(field(0), field(1), field(2));
  // "050" becomes 0.5; anything above 100 counts as fully opaque.
  if (digits.size() == 12) colour.setAlphaF(float(std::min(field(3), 100)) / 100);
  return colour;
}

// Only "black" has a dictionary of its own; every other skin shares `colourInfo`.
void ColourInfo::changeScheme(const QString& skin) {
  fillScehme(skin == "black" ? QStringLiteral("colourInfo_black") : QStringLiteral("colourInfo"));
  FillColorSet(skin);
}

void ColourInfo::fillScehme(const QString& name) {
  const QVariantMap file = readShippedFile(homeFile("config/" + name + ".dict")).toMap();
  fillColorInfo(file.value("colorInfo").toList().value(0).toMap());
}

void ColourInfo::fillColorInfo(const QVariantMap& dictionary) {
  if (dictionary.contains("breverse_redgreen")) breverse_redgreen = intOf(dictionary["breverse_redgreen"]);
  for (const UiColourKey& key : dictionaryColours()) {
    QColor& colour = this->*key.colour;
    if (const auto entry = dictionary.find(QLatin1String(key.key)); entry != dictionary.end())
      colour = colourOfDigits(textOf(*entry));
    else if (!colour.isValid())
      colour = kMissingColour;
  }
  // Must follow the loop, which would otherwise overwrite the exchanged colours.
  if (breverse_redgreen == 1) reverse_redgreen();
}

void ColourInfo::FillColorSet(const QString& skin) {
  m_skin = SkinFile::read(skin);
  QHash<QString, const SkinFile::Entry*> given;
  // The pointers lead into `m_skin`, which therefore has to be set first. Of two entries with the
  // same key the later one stays.
  for (const SkinFile::Entry& entry : m_skin->entries) given.insert(entry.section + '_' + entry.name, &entry);

  for (const UiColourKey& key : colourFileColours()) {
    QColor& colour = this->*key.colour;
    const SkinFile::Entry* entry = given.value(QLatin1String(key.key));
    if (entry && entry->colour.isValid())
      colour = entry->colour;
    else if (!colour.isValid())
      colour = kMissingColour;
  }
  // Unlike the members, these forget the former skin: a key without an entry becomes invalid, and
  // the direction decides again.
  for (int i = 0; i < kPriceKeys; ++i) {
    const SkinFile::Entry* entry = given.value(QLatin1String(kPrices[i]));
    m_prices[std::size_t(i)] = entry ? entry->colour : QColor();
  }
  const auto alpha = [&](const char* key, double& opacity) {
    const SkinFile::Entry* entry = given.value(QLatin1String(key));
    if (entry && entry->colour.isValid() && !entry->inherited) opacity = entry->colour.alphaF();
  };
  alpha("GGHQ4_UnderlineColor", GGHQ4_UnderlineColor_Alpha);
  alpha("GGBAR_UnderlineColor", GGBAR_UnderlineColor_Alpha);
  alpha("GGKTab_UnderlineColor", GGKTab_UnderlineColor_Alpha);
}

void ColourInfo::reverse_redgreen() {
  std::swap(Ggbaseinfo_textColor_hyup, Ggbaseinfo_textColor_hydown);
  std::swap(Ggbaseinfo_backColor_up, Ggbaseinfo_backColor_down);
  std::swap(Ggbaseinfo_textColor_up, Ggbaseinfo_textColor_down);
  std::swap(hq_up_Color, hq_down_Color);
  // These two are derived from the pair just swapped, so they come after it.
  SC_BklzgZfColor = hq_up_Color;
  hq_down_Color2 = hq_down_Color;
}

QColor ColourInfo::GetUpDownColor(QAnyStringView key, Direction direction) const {
  for (std::size_t i = 0; i < kPriceKeys; ++i)
    if (m_prices[i].isValid() && key == kPrices[i]) return m_prices[i];
  // The Default colours are never swapped in place; exchanging them here lets a new
  // `breverse_redgreen` take effect at the next call.
  const bool swapped = breverse_redgreen != 0;
  switch (direction) {
    case Direction::rise: return swapped ? Default_Down : Default_Up;
    case Direction::fall: return swapped ? Default_Up : Default_Down;
    case Direction::level:
      if (key == "ZXGrid_UpDownColor") return Default_Levelback;
      return key == "GGHQ1_PriceColor" || key == "GGHQ1_UpDownColor" ? GGHQ1_Level : Default_Level;
    case Direction::panelFall: return swapped ? Default_Up : GGHQ1_Down;
    default: return Default_Level;
  }
}

bool ColourInfo::IsConfigColor(QAnyStringView key) const {
  const QString name = key.toString();
  // A key that the file doesn't have at all gives true. The lengths must add up, as in GGHQ1_Down:
  // 5 + 1 + 4 = 10.
  return std::ranges::none_of(m_skin->entries, [&](const SkinFile::Entry& entry) {
    return !entry.colour.isValid() && entry.section.size() + 1 + entry.name.size() == name.size() &&
           name.startsWith(entry.section) && name.endsWith(entry.name);
  });
}
