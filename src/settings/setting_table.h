// Settings kept in property lists: a table names each one's key, its member and the files that hold it.
//
//   constexpr SettingRow<Store> rows[] = {{"SYSSCHEME", &Store::m_nscheme, fromFirst | fromSecond | toSecond}, ...};
//
// A store has two files. The first is read first, so what the second one says holds.
#pragma once

#include <QString>
#include <QVariant>
#include <span>
#include <type_traits>
#include <variant>

#include "platform/base/values.h"

enum SettingPlace : unsigned {
  fromFirst = 1,
  fromSecond = 2,
  toFirst = 4,
  toSecond = 8,
  onlyAbove0 = 16,   // a flag that negative numbers leave off
  notWhenEmpty = 32  // written only when there is something to write
};

template <class Store>
struct SettingRow {
  using Member = std::variant<bool Store::*, int Store::*, double Store::*, QString Store::*, QVariantList Store::*,
                              QVariantMap Store::*>;
  const char* key;
  Member member;
  unsigned places;
};

// Sets the members whose key the file has. A text, list or map takes only its own kind; numbers and flags also come
// out of texts.
template <class Store>
void loadSettings(Store& store, std::span<const SettingRow<Store>> rows, const QVariantMap& file, SettingPlace place) {
  for (const SettingRow<Store>& row : rows) {
    const auto entry = file.constFind(QLatin1String(row.key));
    if (!(row.places & place) || entry == file.constEnd()) continue;
    std::visit(
        [&](auto member) {
          auto& value = store.*member;
          using Kind = std::remove_reference_t<decltype(value)>;
          if constexpr (std::is_same_v<Kind, bool>)
            value = row.places & onlyAbove0 ? longOf(*entry) > 0 : flagOf(*entry);
          else if constexpr (std::is_same_v<Kind, int>)
            value = intOf(*entry);
          else if constexpr (std::is_same_v<Kind, double>)
            value = doubleOf(*entry);
          else if (entry->typeId() == qMetaTypeId<Kind>())
            value = entry->template value<Kind>();
        },
        row.member);
  }
}

// Puts the members into what the file holds. Of the table's keys only those that belong there stay; keys of others
// and of newer versions aren't touched.
template <class Store>
void storeSettings(const Store& store, std::span<const SettingRow<Store>> rows, QVariantMap& file, SettingPlace place) {
  for (const SettingRow<Store>& row : rows) {
    const QString key = QLatin1String(row.key);
    file.remove(key);
    if (!(row.places & place)) continue;
    std::visit(
        [&](auto member) {
          const auto& value = store.*member;
          using Kind = std::remove_cvref_t<decltype(value)>;
          if constexpr (std::is_same_v<Kind, bool> || std::is_same_v<Kind, int>)
            file[key] = qlonglong(value);
          else if constexpr (std::is_same_v<Kind, double>)
            file[key] = value;
          else if (!value.isEmpty() || !(row.places & notWhenEmpty))
            file[key] = value;
        },
        row.member);
  }
}
