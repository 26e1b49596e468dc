// Checks the home tree and packs it: pack_home HOME.ZIP FOLDER...
//
// What the folders hold is joined, so that files made by the build stand beside those of the checkout. The same tree
// gives the same bytes.
#include <cstdio>

#include "foundation/archive/zip_writer.h"
#include "make/home_rules.h"

int main(int count, char** arguments) {
  if (count < 3) return std::fprintf(stderr, "usage: %s HOME.ZIP FOLDER...\n", arguments[0]), 2;
  HomeTree tree;
  std::vector<std::string> faults;
  for (int i = 2; i < count; ++i) readTree(arguments[i], tree, faults);
  checkTree(tree, faults);
  for (const std::string& fault : faults) std::fprintf(stderr, "home/%s\n", fault.c_str());
  if (!faults.empty()) return 1;

  foundation::ZipWriter archive(arguments[1], 0644);
  for (const auto& [path, content] : tree) archive.add("home/" + path, content);
  if (archive.finish()) return 0;
  std::fprintf(stderr, "%s: can't be written\n", arguments[1]);
  return 1;
}
