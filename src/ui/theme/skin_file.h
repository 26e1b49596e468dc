// The colour file of a skin, skin/<folder>/color_set.xml. Everything that has colours fills itself from it.
//
//   <Nodes>
//     <GGK>                                              a section
//       <Node name="Up" R="255" G="82" B="92"/>          a colour; Opacity="0.3" makes it see-through
//       <Node name="BackColor"/>                         the colour of "BackColor" in the section Default
//       <Node name="PriceColor"/>                        none: prices take rise, fall or level
//     </GGK>
//   </Nodes>
//
// -1 for R, G or B is the clear colour.
#pragma once

#include <QColor>
#include <QString>
#include <memory>
#include <vector>

// The fallback colour, visible on both dark and light pages.
inline constexpr QColor kMissingColour(128, 128, 128);

struct SkinFile {
  struct Entry {
    QString section, name;
    QColor colour;           // invalid: none
    bool inherited = false;  // from Default
  };
  std::vector<Entry> entries;  // in the file's order, Default first

  // Parsed once for each skin, and again when the file has changed. Without entries when it is missing or damaged.
  // Main thread only.
  static std::shared_ptr<const SkinFile> read(const QString& folder);
};
