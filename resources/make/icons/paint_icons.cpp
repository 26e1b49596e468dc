// Paints the images of every skin: paint_icons ICONS HOME TARGET
//
// ICONS lists them, HOME/skin has a folder with the colours of each skin, and TARGET gets
// skin/<skin>/<folder>/<name>@2x.png. A line of the list is
//
//   [VyrCore]                       the folder of what follows
//   name size colour shapes...      shapes as drawing.h explains them
//   name size colour = other        the shapes of an earlier image of this folder
#include <QDir>
#include <QFile>
#include <QTextStream>
#include <QXmlStreamReader>
#include <cstdio>

#include "make/icons/drawing.h"

namespace {

// Both the drawing and the "@2x" of the file name take the factor from here, so the two can't
// disagree.
constexpr int kFactor = 2;

struct Icon {
  QString folder, name, colour, shapes;
  int size = 0;
};

// Gives false in every case, so that a caller can report and give up in one return, or put it
// behind || as the last resort.
bool fail(const QString& text) {
  std::fprintf(stderr, "%s\n", qPrintable(text));
  return false;
}

// One pass over the list: a folder line holds for every image line until the next one, and images
// are appended in the order of the list. The first bad line ends the reading, with the earlier
// images already in icons.
bool readIcons(const QString& path, QList<Icon>& icons) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return fail(path + ": " + file.errorString());
  QTextStream lines(&file);
  QString folder;
  for (QString line; lines.readLineInto(&line);) {
    if (line.isEmpty() || line.startsWith(';')) continue;
    if (line.startsWith('[')) {
      folder = line.mid(1, line.size() - 2);
      continue;
    }
    // Runs of spaces count as one, so columns may be aligned. The least is four words: name, size,
    // colour and one word of shapes or the "=".
    const QStringList words = line.split(' ', Qt::SkipEmptyParts);
    if (words.size() < 4) return fail("what is this: " + line);
    Icon icon{folder, words[0], words[2], words.mid(3).join(' '), words[1].toInt()};
    if (words[3] == "=") {
      // value(4) gives an empty name when nothing follows the "=". No image has an empty name, so
      // such a line ends in the error below.
      const QString name = words.value(4);
      // Only earlier lines can be found, since this image isn't appended yet. Their shapes are
      // already resolved, so "c 24 up = b" works even where b itself was "= a". Size and colour
      // stay those of the new line.
      const auto isWanted = [&](const Icon& one) { return one.folder == folder && one.name == name; };
      const auto other = std::ranges::find_if(icons, isWanted);
      if (other == icons.end()) return fail("there is no such image before: " + line);
      icon.shapes = other->shapes;
    }
    icons.append(icon);
  }
  return true;
}

// The colours of the section Default, under short names.
bool readPalette(const QString& path, Palette& palette) {
  static const QHash<QString, QString> names{{"Up", "up"},
                                             {"Down", "down"},
                                             {"TxtColor", "text"},
                                             {"NoteTxtColor", "dim"},
                                             {"ZBColor2", "gold"},
                                             {"BackColor", "page"},
                                             {"BtnTxtColor_Sel", "accent"},
                                             {"BtnbackColor", "band"},
                                             {"Mmbz_Sell", "sell"},
                                             {"BtnbackColor_Sel", "chosen"}};
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return fail(path + ": " + file.errorString());
  QXmlStreamReader xml(&file);
  while (xml.readNextStartElement() && xml.name() != u"Default") {
  }
  // When Default was found, the reader stands inside it, and this loop walks over its direct
  // children. Names that aren't in the table are passed over, and of two equal names the later one
  // wins.
  while (xml.readNextStartElement()) {
    const auto attributes = xml.attributes();
    const auto part = [&](const char* name) { return attributes.value(QLatin1String(name)).toInt(); };
    if (const QString name = names.value(attributes.value("name").toString()); !name.isEmpty())
      palette[name] = QColor(part("R"), part("G"), part("B"));
    // Without this the next readNextStartElement would meet the end of this same element, return
    // false and stop the loop after one colour.
    xml.skipCurrentElement();
  }
  // Equal sizes prove that every short name was found, provided that the caller handed in an empty
  // palette.
  return palette.size() == names.size() || fail(path + ": colours are missing");
}

// The palette comes by value: "main" differs from image to image and must not stay in the skin's
// palette.
bool paint(const Icon& icon, Palette palette, const QString& target) {
  if (!palette.contains(icon.colour)) return fail("there is no colour " + icon.colour);
  palette["main"] = palette[icon.colour];
  QString error;
  const auto image = draw(icon.shapes, icon.size, kFactor, palette, error);
  if (!image) return fail(icon.name + ": " + error);
  const QString folder = target + '/' + icon.folder;
  const QString path = folder + '/' + icon.name + '@' + QString::number(kFactor) + "x.png";
  // The image is saved only once its folder exists, and mkpath also succeeds for a folder that is
  // already there.
  return (QDir().mkpath(folder) && image->save(path)) || fail(path + ": can't be written");
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) return std::fprintf(stderr, "usage: %s ICONS HOME TARGET\n", arguments[0]), 2;
  const QString list = QFile::decodeName(arguments[1]), home = QFile::decodeName(arguments[2]);
  const QString target = QFile::decodeName(arguments[3]);
  QList<Icon> icons;
  if (!readIcons(list, icons)) return 1;
  // Every folder here counts as a skin, so one without a readable color_set.xml stops the run.
  // Images painted before that stay on the disk.
  for (const QString& skin : QDir(home + "/skin").entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
    Palette palette;
    if (!readPalette(home + "/skin/" + skin + "/color_set.xml", palette)) return 1;
    for (const Icon& icon : icons)
      if (!paint(icon, palette, target + "/skin/" + skin)) return 1;
  }
  return 0;
}
