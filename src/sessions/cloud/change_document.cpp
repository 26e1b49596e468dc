#include "sessions/cloud/change_document.h"

#include <algorithm>
#include <set>
#include <utility>

#include "sessions/messages/json_object.h"
#include "sessions/watchlists/group_index.h"
#include "sessions/watchlists/list_text.h"

namespace cloud {
namespace {

using Elements = std::vector<std::string>;

Elements ListDiff(const Elements& list, const Elements& other) {
  const std::set<std::string> known(other.begin(), other.end());
  Elements only;
  for (const std::string& element : list)
    if (!element.empty() && !known.contains(element)) only.push_back(element);
  return only;
}

Elements elementsOf(bool isIndex, std::string_view bytes) {
  Elements elements;
  if (!isIndex) {
    for (const watchlists::Entry& entry : watchlists::parseList(bytes).entries) {
      const std::string line = watchlists::listText({&entry, 1});
      elements.push_back(line.substr(0, line.find('\r')));
    }
    return elements;
  }
  for (const watchlists::GroupRecord& group : watchlists::parseIndex(bytes).groups) {
    const JsonHandle entry = clibJsonNewChild(nullptr, {}, JT_ARRAY);
    for (const std::string_view text : {group.title.c_str(), group.name.c_str(), group.cloudBytes.c_str()})
      clibJsonAddChild(entry, clibJsonNewString(TClibStr(text)));
    elements.emplace_back(clibJsonToText(entry).view());
  }
  return elements;
}

std::string joined(bool isIndex, const Elements& elements) {
  std::string text;
  for (const std::string& element : elements) text += (text.empty() ? "" : isIndex ? "," : "\r\n") + element;
  return isIndex && !text.empty() ? "[" + text + "]" : text;
}

std::string wholeText(bool isIndex, std::string_view bytes) {
  return isIndex ? joined(true, elementsOf(true, bytes)) : std::string(bytes);
}

std::string documentText(const std::string& sorted, const std::string& added, const std::string& removed) {
  return messages::JsonObject{{"sort", sorted}, {"add", added}, {"del", removed}}.json();
}

}  // namespace

ListDifference CompareOrderedLists(const Elements& before, const Elements& now) {
  ListDifference difference{.removed = ListDiff(before, now)};
  auto expected = now.end();
  bool hasBegun = false;
  for (std::size_t i = 0; i < before.size() && !difference.isOutOfOrder; ++i) {
    const auto place = std::ranges::find(now, before[i]);
    if (before[i].empty() || place == now.end()) continue;
    if (!std::exchange(hasBegun, true)) {
      expected = place;
      difference.growsInFront = std::size_t(place - now.begin()) > i;
    }
    difference.isOutOfOrder = expected == now.end() || *expected++ != before[i];
  }
  if (!difference.isOutOfOrder) difference.added = ListDiff(now, before);
  return difference;
}

ChangeDocument changesOf(bool isIndex, std::string_view before, std::string_view now) {
  const ListDifference difference = CompareOrderedLists(elementsOf(isIndex, before), elementsOf(isIndex, now));
  const std::string sorted = difference.isOutOfOrder ? wholeText(isIndex, now) : "",
                    added = joined(isIndex, difference.added), removed = joined(isIndex, difference.removed);
  return {.text = documentText(sorted, added, removed),
          .growsInFront = difference.growsInFront,
          .isEmpty = sorted.empty() && added.empty() && removed.empty()};
}

ChangeDocument wholeAsChanges(bool isIndex, std::string_view now) {
  return {.text = documentText(wholeText(isIndex, now), "", "")};
}

}  // namespace cloud
