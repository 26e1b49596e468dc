// What has changed in a list or in the index since it was last synchronised: a JSON object of three texts.
//
//            list                             index; an entry is ["title", "name", "id"]
//   "sort"   the whole file                   the array of all entries         only when the order changed
//   "add"    the new lines, CR LF between     the array of the new entries     only when it didn't
//   "del"    the same of what is gone
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace cloud {

struct ListDifference {
  bool isOutOfOrder = false;  // what both have stands in another order, or something new stands in between
  bool growsInFront = false;  // the first common element has moved back
  std::vector<std::string> removed{};
  std::vector<std::string> added{};  // only while the order holds
};
ListDifference CompareOrderedLists(const std::vector<std::string>& before, const std::vector<std::string>& now);

struct ChangeDocument {
  std::string text{};
  bool growsInFront = false;
  bool isEmpty = false;  // it only asks what others have changed
};
// `before` and `now` are the bytes of the file.
ChangeDocument changesOf(bool isIndex, std::string_view before, std::string_view now);
// Everything under "sort".
ChangeDocument wholeAsChanges(bool isIndex, std::string_view now);

}  // namespace cloud
