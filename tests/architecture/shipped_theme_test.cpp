// Every colour, size and image that the screens' code asks for by name is in the shipped files, for both schemes.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <regex>
#include <set>
#include <string>

#include "support/paths.h"

namespace fs = std::filesystem;

namespace {

// A file that can't be opened gives an empty text and no error, which is why the tests check first
// that something was found.
std::string contentOf(const fs::path& path) {
  std::ifstream in(path);
  return {std::istreambuf_iterator<char>(in), {}};
}

using Names = std::map<std::string, std::set<std::string>>;  // by section or folder

// The nodes with a value, "R" of a colour or "Ivalue" of a size, below their sections.
Names namesInXml(const fs::path& path, const std::string& value) {
  const std::string content = contentOf(path);
  // Group 1 is a section, a tag without attributes. Group 2 is the name of a node, and group 3
  // matches only if the wanted attribute follows the name directly. Below <Default>, a node "Font"
  // with Ivalue is thus entered as Default/Font, and without it the node is passed over.
  const std::regex tags("<(\\w+)>|<Node name=\"(\\w+)\"( " + value + "=)?");
  Names names;
  std::string section;
  for (std::sregex_iterator tag(content.begin(), content.end(), tags), end; tag != end; ++tag) {
    if ((*tag)[1].matched) names[section = (*tag)[1]];
    if ((*tag)[3].matched) names[section].insert((*tag)[2]);
  }
  return names;
}

// A line such as "[VyrCore]" opens a folder, one that begins with ";" is skipped, and of the
// others the text before the first blank is the name.
Names imageNames() {
  std::ifstream in(sourceFolder() + "/resources/make/icons/icons.txt");
  Names names;
  std::string folder;
  for (std::string line; std::getline(in, line);) {
    if (line.starts_with('['))
      folder = line.substr(1, line.size() - 2);
    else if (!line.empty() && line[0] != ';')
      names[folder].insert(line.substr(0, line.find(' ')));
  }
  return names;
}

// The section itself must exist even if the name is then found in "Default". names.at throws if
// there is no "Default", so inDefaultToo is for files that have one.
bool isThere(const Names& names, const std::string& section, const std::string& name, bool inDefaultToo) {
  const auto found = names.find(section);
  if (found == names.end()) return false;
  return found->second.contains(name) || (inDefaultToo && names.at("Default").contains(name));
}

}  // namespace

TEST(ShippedTheme, HasWhatTheCodeAsksFor) {
  const std::string home = sourceFolder() + "/resources/home/";
  const Names black = namesInXml(home + "skin/black/color_set.xml", "R");
  const Names white = namesInXml(home + "skin/white/color_set.xml", "R");
  const Names sizes = namesInXml(home + "syscfg/size_set.xml", "Ivalue"), images = imageNames();
  // Guards against files that were not found or not understood.
  ASSERT_GT(black.size(), 50u);
  ASSERT_TRUE(sizes.at("Default").contains("Font"));
  ASSERT_TRUE(images.at("VyrCore").contains("zbparaset"));

  // Matches only calls whose section and name are both written as literals, with or without the u.
  // A name put together at run time is not checked.
  const std::regex request(R"re(\b(Get\w*)\(\s*u?"(\w+)",\s*u?"(\w+)"\s*[,)])re");
  for (const auto& entry : fs::recursive_directory_iterator(sourceFolder() + "/src/ui")) {
    if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h") continue;
    // Needs a name of its own, because the iterator below keeps pointing into this text.
    const std::string code = contentOf(entry.path());
    for (std::sregex_iterator call(code.begin(), code.end(), request), end; call != end; ++call) {
      const std::string operation = (*call)[1], section = (*call)[2], name = (*call)[3];
      const std::string where = entry.path().filename().string() + ": " + (*call).str();
      // Colours are looked up in both schemes, sizes and images in their one list. Calls of other
      // Get functions are passed over.
      if (operation == "GetColor" || operation == "GetColor2") {
        EXPECT_TRUE(isThere(black, section, name, true)) << where << " in the dark scheme";
        EXPECT_TRUE(isThere(white, section, name, true)) << where << " in the light scheme";
      } else if (std::set<std::string>{"GetSize", "GetFont", "GetFont2", "GetImgSize"}.contains(operation)) {
        EXPECT_TRUE(isThere(sizes, section, name, true)) << where;
      } else if (operation == "GetVyrSkinImg2") {
        // An image has to be in its own folder; "Default" doesn't stand in for it.
        EXPECT_TRUE(isThere(images, section, name, false)) << where;
      }
    }
  }
}

TEST(ShippedTheme, HasTheImagesOfTabsAndDrawingTools) {
  const std::string arrangement = contentOf(sourceFolder() + "/resources/home/syscfg/UIConfig.xml");
  const std::set<std::string> images = imageNames().at("VyrController_Resource");
  const std::regex image("Image=\"(\\w+)\"");
  int found = 0;
  // found is counted in the loop header, once for each image.
  for (std::sregex_iterator one(arrangement.begin(), arrangement.end(), image), end; one != end; ++one, ++found)
    EXPECT_TRUE(images.contains((*one)[1])) << (*one)[1];
  // Without this the test would also pass if the pattern matched nothing.
  EXPECT_GT(found, 20);
}
