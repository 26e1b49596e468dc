// What users keep on the server, so that all their devices have it. Texts are UTF-8.
#pragma once

#include <array>
#include <map>
#include <string>

namespace market {

// A watch list or a personal file, as it was uploaded.
struct StoredList {
  int version = 0;
  std::string payload{}, isPacked{}, remark{}, device{}, updated{};
};

// A formula, a group or the index of the groups.
struct CloudItem {
  enum Type { formula = 0, defaultList = 1, groupIndex = 2, group = 3 };

  int type = formula;
  int version = 0;
  std::string title{}, explain{}, content{}, storageType{}, updated{};
};

enum class Shelf { lists, personal };

struct UserData {
  std::array<std::map<std::string, StoredList>, 2> shelves{};
  std::map<std::string, CloudItem> items{};  // by DataID

  std::map<std::string, StoredList>& shelf(Shelf which) { return shelves[std::size_t(which)]; }
};

struct CloudStore {
  std::map<std::string, UserData> users{};  // by VYRID
  int lastItem = 100'000;
  bool refusesConflicts = false;  // a changed list that comes from an older version than the stored one
};

}  // namespace market
