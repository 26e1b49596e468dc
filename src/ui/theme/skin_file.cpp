/*
 * Turns a skin's colour file into a flat list of entries and keeps one parsed result per file.
 * Colours that a section leaves open are resolved against Default while parsing, so users of the
 * entries need no fallback of their own. Results are shared and constant: a skin that is replaced
 * after a file change lives on for those who still hold it.
 */
#include "ui/theme/skin_file.h"

#include <QDateTime>
#include <QFileInfo>
#include <QHash>

#include "foundation/diagnostics/log_file.h"
#include "platform/base/values.h"
#include "platform/base/xml_nodes.h"
#include "settings/home_paths.h"

namespace {

QColor ownColour(const XmlNode& node) {
  const QString red = node.GetAttributeStringValue("R"), green = node.GetAttributeStringValue("G"),
                blue = node.GetAttributeStringValue("B"), opacity = node.GetAttributeStringValue("Opacity");
  if (red.isEmpty() && green.isEmpty() && blue.isEmpty()) return {};
  const int r = intOf(red), g = intOf(green), b = intOf(blue);
  // Black with an opacity of exactly "0" counts as no colour, so it can inherit. The text "0.0"
  // doesn't match and gives a see-through black.
  if (r == 0 && g == 0 && b == 0 && opacity == "0") return {};
  // Has to come before the upper limit below, which would let -1 through to QColor.
  if (r < 0 || g < 0 || b < 0) return Qt::transparent;
  QColor colour(std::min(r, 255), std::min(g, 255), std::min(b, 255));
  if (!opacity.isEmpty()) colour.setAlphaF(float(std::clamp(doubleOf(opacity), 0.0, 1.0)));
  return colour;
}

std::shared_ptr<const SkinFile> parse(const QString& folder, const QString& path) {
  auto skin = std::make_shared<SkinFile>();
  const XmlDocument document = XmlDocument::read(path);
  if (document.root().name() != "Nodes") {
    XLog::shared().write(1, ("no colours for the skin " + folder + ": " + document.error()).toStdString());
    return skin;
  }
  std::vector<XmlNode> sections = document.root().children();
  // Default must be read in full before the others look into it, wherever it stands in the file.
  // The stable partition keeps the remaining sections in their order.
  std::ranges::stable_partition(sections, [](const XmlNode& section) { return section.name() == "Default"; });
  QHash<QString, QColor> usual;
  for (const XmlNode& section : sections)
    for (const XmlNode& node : section.children("Node")) {
      SkinFile::Entry entry{section.name(), node.GetAttributeStringValue("name"), ownColour(node)};
      if (entry.name.isEmpty()) continue;
      if (entry.section == "Default") {
        usual[entry.name] = entry.colour;
      } else if (!entry.colour.isValid() && entry.name != "PriceColor") {
        entry.colour = usual.value(entry.name);
        entry.inherited = entry.colour.isValid();
      }
      skin->entries.push_back(std::move(entry));
    }
  return skin;
}

}  // namespace

std::shared_ptr<const SkinFile> SkinFile::read(const QString& folder) {
  struct Read {
    QDateTime changed;
    qint64 size = 0;
    std::shared_ptr<const SkinFile> skin;
  };
  static QHash<QString, Read> all;
  const QString path = homeFile("skin/" + folder + "/color_set.xml");
  const QFileInfo file(path);
  // Without a path the folder is the key, so that skins that aren't found don't share one entry.
  Read& known = all[path.isEmpty() ? folder : path];
  if (!known.skin || known.changed != file.lastModified() || known.size != file.size())
    known = {file.lastModified(), file.size(), parse(folder, path)};
  return known.skin;
}
