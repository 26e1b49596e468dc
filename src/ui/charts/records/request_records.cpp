/*
 * Writes a trading site to a dictionary and reads it back under the same keys, which both
 * functions must spell alike.
 */
#include "ui/charts/records/request_records.h"

QVariantMap encodeWithCoder(const TradeSiteHq& site) {
  // Measured times aren't stored; the host type is written as a plain int and cast back on
  // reading.
  return {
      {"TradeSitenport", site.nport},       {"TradeSiteweight", site.weight}, {"TradeSitehosttype", int(site.hosttype)},
      {"TradeSitetradever", site.tradever}, {"TradeSitesname", site.sname},   {"TradeSiteip", site.ip},
      {"TradeSiteyybids", site.yybids}};
}

// A decoded site is marked as not measured: with times of 0 it would count as the fastest.
TradeSiteHq siteWithCoder(const QVariantMap& archive) {
  // Keys that are absent give 0, false or an empty text. Members not named here take the defaults
  // of the struct.
  return {.nport = archive.value("TradeSitenport").toInt(),
          .weight = archive.value("TradeSiteweight").toInt(),
          .hosttype = HostType(archive.value("TradeSitehosttype").toInt()),
          .tradever = archive.value("TradeSitetradever").toBool(),
          .sname = archive.value("TradeSitesname").toString(),
          .ip = archive.value("TradeSiteip").toString(),
          .yybids = archive.value("TradeSiteyybids").toString()};
}
