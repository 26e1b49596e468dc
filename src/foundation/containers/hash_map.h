// The core's hash map and set: any number of keys, walked in the order in which they came.
//
//   for (auto at = map.GetStartPosition(); at;) {
//     map.GetNextAssoc(at, key, value);  // the entry just returned may be removed
//   }
//
// Neither owns what a pointer points to, and neither has a lock.
// For plug-ins; the rooms use the standard library's containers.
#pragma once

#include <list>
#include <optional>
#include <unordered_map>
#include <utility>

template <class Key, class Value>
class CMap {
  struct Entry {
    Key key;
    Value value;
  };
  using Entries = std::list<Entry>;

 public:
  using POSITION = std::optional<typename Entries::iterator>;  // empty after the last entry

  CMap() = default;
  CMap(const CMap&) = delete;
  CMap& operator=(const CMap&) = delete;

  int GetCount() const { return int(entries_.size()); }
  bool IsEmpty() const { return entries_.empty(); }
  // Makes room for `size` entries.
  void InitHashTable(unsigned size) { index_.reserve(size); }

  // False, with `value` untouched, when the key is absent.
  bool Lookup(const Key& key, Value& value) const {
    const auto found = index_.find(key);
    if (found == index_.end()) return false;
    value = found->second->value;
    return true;
  }
  // The value, or an empty one when the key is absent.
  Value GetValueAt(const Key& key) const {
    Value value{};
    Lookup(key, value);
    return value;
  }
  // True when the key was there and its value is replaced.
  bool SetAt(const Key& key, Value value) {
    if (const auto found = index_.find(key); found != index_.end()) {
      found->second->value = std::move(value);
      return true;
    }
    entries_.push_back({key, std::move(value)});
    index_.emplace(key, std::prev(entries_.end()));
    return false;
  }
  bool RemoveKey(const Key& key) {
    const auto found = index_.find(key);
    if (found == index_.end()) return false;
    const auto entry = found->second;
    index_.erase(found);  // before the entry: `key` may lie in it
    entries_.erase(entry);
    return true;
  }
  void RemoveAll() {
    index_.clear();
    entries_.clear();
  }

  POSITION GetStartPosition() { return at(entries_.begin()); }
  void GetNextAssoc(POSITION& position, Key& key, Value& value) {
    if (!position) return;
    key = (*position)->key;
    value = (*position)->value;
    position = at(std::next(*position));
  }

 private:
  POSITION at(typename Entries::iterator entry) { return entry == entries_.end() ? POSITION() : POSITION(entry); }

  Entries entries_;
  std::unordered_map<Key, typename Entries::iterator> index_;
};

template <class Key>
class CSet {
  struct Nothing {};
  using Members = CMap<Key, Nothing>;

 public:
  using POSITION = typename Members::POSITION;

  int GetCount() const { return members_.GetCount(); }
  bool IsEmpty() const { return members_.IsEmpty(); }
  bool Lookup(const Key& key) const {
    Nothing nothing;
    return members_.Lookup(key, nothing);
  }
  void Add(const Key& key) { members_.SetAt(key, {}); }
  bool RemoveKey(const Key& key) { return members_.RemoveKey(key); }
  void RemoveAll() { members_.RemoveAll(); }

  POSITION GetStartPosition() { return members_.GetStartPosition(); }
  Key GetNext(POSITION& position) {
    Key key{};
    Nothing nothing;
    members_.GetNextAssoc(position, key, nothing);
    return key;
  }

 private:
  Members members_;
};
