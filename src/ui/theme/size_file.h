// The sizes of the screens, syscfg/size_set.xml, for both that read it: by section and name, and as metrics.
//
//   <Root>
//     <Rate><IOS><Font em0="1" ... em4="1"/><Size .../><ImgSize .../></IOS></Rate>     factors of the levels 0 to 4
//     <Nodes>
//       <GGBAR>                                                                       a section
//         <Node name="Font" Ivalue="13" Bold="1"/>
//
// A node has a value, "Ivalue", and may have one for each level, "Ivalue0" to "Ivalue5". Level 3 is in force.
#pragma once

#include <QMap>
#include <QString>
#include <array>
#include <optional>
#include <vector>

struct SizeFile {
  using Rates = std::array<double, 5>;
  struct Node {
    QString section, name;
    QMap<QString, QString> values;  // those that aren't empty, "IFem" and "Bold" among them
  };
  std::vector<Node> nodes;
  std::optional<Rates> font, size, image;

  // Empty when the file is missing or damaged.
  static SizeFile read(const char* path = "syscfg/size_set.xml");
};
