// What may ship in the home tree. The build packs the tree only when nothing here objects.
//
// Never in it: files that the program writes itself, code, keys, accounts, addresses of real servers and people, names
// that some disk can't keep apart or can't hold, texts that the program's own readers can't read.
#pragma once

#include <map>
#include <string>
#include <vector>

// Content by path below home, such as "syscfg/keys.ini".
using HomeTree = std::map<std::string, std::string>;

// Adds what a folder holds. Each fault is one line that begins with the path.
void readTree(const std::string& folder, HomeTree& tree, std::vector<std::string>& faults);

// Adds what is wrong with the tree.
void checkTree(const HomeTree& tree, std::vector<std::string>& faults);
