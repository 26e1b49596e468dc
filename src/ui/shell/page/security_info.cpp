/*
 * Turns a security into the dictionary of notices and messages and back; keys without a field of
 * their own survive in `extras`.
 */
#include "ui/shell/page/security_info.h"

#include "platform/base/values.h"
#include "securities/market_numbers.h"

int SecurityInfo::target() const { return securities::quoteTarget(setcode); }

SecurityInfo SecurityInfo::fromMap(const QVariantMap& map) {
  SecurityInfo security{.extras = map};
  security.code = textOf(security.extras.take("ZQCODE"));
  security.setcode = intOf(security.extras.take("ZQSETCODE"));
  security.name = textOf(security.extras.take("ZQNAME"));
  // Not kept as an extra, since `toMap` derives it from the market each time.
  security.extras.remove("TARGET");
  return security;
}

QVariantMap SecurityInfo::toMap() const {
  QVariantMap map = extras;
  map.insert({{"ZQCODE", code}, {"ZQSETCODE", setcode}, {"ZQNAME", name}, {"TARGET", target()}});
  return map;
}
