/*
 * Converts an indicator to a flat dictionary and back. Both directions walk the same table of key
 * prefixes and member lists, so a list added there is written and read alike.
 */
#include "ui/charts/records/indicator_archive.h"

#include <algorithm>

#include "settings/default_indicators.h"

namespace {

constexpr std::pair<QLatin1String, std::vector<float> Zbxxmx::*> kArchivedLists[] = {
    {QLatin1String("ZbxxmxzbMax"), &Zbxxmx::nMaxarr},
    {QLatin1String("ZbxxmxzbMin"), &Zbxxmx::nMinarr},
    {QLatin1String("ZbxxmxzbParam"), &Zbxxmx::nParamarr},
    {QLatin1String("ZbxxmxzbDefault"), &Zbxxmx::nDefaultarr}};

}  // namespace

QVariantMap encodeWithCoder(const Zbxxmx& indicator) {
  // The stored count is the length of the defaults, and decoding reads that many entries for each
  // of the four lists.
  QVariantMap archive{{"Zbxxmxzbname", indicator.zbName},
                      {"Zbxxmxzbtype", indicator.nzbType},
                      {"ZbxxmxNum", int(indicator.nDefaultarr.size())}};
  for (const auto& [key, list] : kArchivedLists)
    for (int number = 0; const float value : indicator.*list) archive[key + QString::number(++number)] = value;
  return archive;
}

Zbxxmx indicatorWithCoder(const QVariantMap& archive) {
  Zbxxmx indicator{.nzbType = archive.value("Zbxxmxzbtype").toInt(),
                   .zbName = archive.value("Zbxxmxzbname").toString()};
  // The count is capped by the size of the dictionary, so a wrong number can't cause a huge loop:
  // 1000000 in one of 7 entries reads 7 per list. Keys that are absent give 0.
  const int count = std::min(archive.value("ZbxxmxNum").toInt(), int(archive.size()));
  for (const auto& [key, list] : kArchivedLists)
    for (int number = 1; number <= count; ++number)
      (indicator.*list).push_back(archive.value(key + QString::number(number)).toFloat());
  return indicator;
}
