/*
 * Reads a size file into plain data: the optional rates, then a flat list of nodes in document
 * order, each carrying the name of its section. Node values stay text, so choosing a level and
 * scaling are left to the users of the result.
 */
#include "ui/theme/size_file.h"

#include "foundation/diagnostics/log_file.h"
#include "platform/base/values.h"
#include "platform/base/xml_nodes.h"
#include "settings/home_paths.h"

static std::optional<SizeFile::Rates> ratesOf(const XmlNode& element) {
  // Keeps a missing element distinct from rates of 0, so callers can hold on to the factors they
  // have.
  if (!element) return std::nullopt;
  SizeFile::Rates rates;
  for (std::size_t level = 0; level < rates.size(); ++level)
    rates[level] = doubleOf(element.GetAttributeStringValue("em" + QString::number(level)));
  return rates;
}

SizeFile SizeFile::read(const char* path) {
  static const QStringList attributes{"Ivalue",  "Ivalue0", "Ivalue1", "Ivalue2", "Ivalue3",
                                      "Ivalue4", "Ivalue5", "IFem",    "Bold"};
  const XmlDocument document = XmlDocument::read(homeFile(QLatin1String(path)));
  if (!document.root()) XLog::shared().write(1, std::string("no sizes: ") + path + document.error().toStdString());
  const XmlNode rates = document.root().child("Rate").child("IOS");
  SizeFile file{{}, ratesOf(rates.child("Font")), ratesOf(rates.child("Size")), ratesOf(rates.child("ImgSize"))};
  for (const XmlNode& section : document.root().child("Nodes").children())
    for (const XmlNode& node : section.children("Node")) {
      Node& read = file.nodes.emplace_back(Node{section.name(), node.GetAttributeStringValue("name"), {}});
      // Empty attributes are left out, so contains("Ivalue3") means that level 3 really has a
      // value.
      for (const QString& name : attributes)
        if (const QString value = node.GetAttributeStringValue(name); !value.isEmpty()) read.values[name] = value;
    }
  return file;
}
