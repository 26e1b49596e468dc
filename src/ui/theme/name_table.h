// Values by two names, such as a section and a name in it, for look-ups with literals: they allocate nothing.
//
//   NameTable<QColor> colours;
//   colours.insert({{"GGK", "Up"}, red});
//   if (const QColor* colour = find(colours, "GGK", "Up")) ...
//
// The names are ASCII and their letter case counts.
#pragma once

#include <QAnyStringView>
#include <QString>
#include <cstdint>
#include <unordered_map>

struct NamePair {
  QAnyStringView first, second;
};

struct StoredNames {
  QString first, second;
  operator NamePair() const { return {first, second}; }
};

struct HashNames {
  using is_transparent = void;
  std::size_t operator()(const NamePair& names) const {
    std::uint64_t hash = 14695981039346656037u;
    const auto add = [&](auto text) {
      for (qsizetype i = 0; i < text.size(); ++i) hash = (hash ^ unitOf(text.data()[i])) * 1099511628211u;
      hash = (hash ^ '/') * 1099511628211u;
    };
    names.first.visit(add);
    names.second.visit(add);
    return hash;
  }

 private:
  static std::uint16_t unitOf(QChar unit) { return unit.unicode(); }
  static std::uint16_t unitOf(char unit) { return std::uint8_t(unit); }
  static std::uint16_t unitOf(char8_t unit) { return unit; }
};

struct EqualNames {
  using is_transparent = void;
  bool operator()(const NamePair& a, const NamePair& b) const { return a.first == b.first && a.second == b.second; }
};

template <class Value>
using NameTable = std::unordered_map<StoredNames, Value, HashNames, EqualNames>;

template <class Value>
const Value* find(const NameTable<Value>& table, QAnyStringView first, QAnyStringView second) {
  const auto entry = table.find(NamePair{first, second});
  return entry == table.end() ? nullptr : &entry->second;
}
