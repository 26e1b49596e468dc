#include "settings/archived_records.h"

#include <type_traits>

namespace {

// Each record names its coded fields once, for both directions.

void codeFields(TradeSite& site, auto&& code) {
  code("TradeSitenport", site.nport);
  code("TradeSiteweight", site.weight);
  code("TradeSitehosttype", site.hosttype);
  code("TradeSitetradever", site.tradever);
  code("TradeSitesname", site.sname);
  code("TradeSiteip", site.ip);
  code("TradeSiteyybids", site.yybids);
}

void codeFields(HqParamInfo& quotes, auto&& code) {
  code("HqParamInfobautocheckfast", quotes.bautocheckfast);
  code("HqParamInfobautorefreshhq", quotes.bautorefreshhq);
  code("HqParamInfonhqrefreshspan", quotes.nhqrefreshspan);
  code("HqParamInfonsortrefreshspan", quotes.nsortrefreshspan);
  code("HqParamInfonfontsize", quotes.nfontsize);
  code("HqParamInfonjylockspan", quotes.njylockspan);
}

void codeFields(ZxLinks& link, auto&& code) {
  code("ZxLinksname", link.zxname);
  code("ZxLinksurl", link.url);
}

void codeFields(ZxLinkInfo& links, auto&& code) {
  code("ZxLinkInfomainlink", links.mainlink);
  code("ZxLinkInfolinkItems", links.linkItems);
}

void codeFields(JyParamInfo& trading, auto&& code) { code("JyParamInfonhqrefreshspan", trading.nlockscreenspan); }

void codeFields(VersionParam& version, auto&& code) {
  code("VersionParamversionID", version.versionID);
  code("VersionParamhostUpdate", version.hostUpdate);
  code("VersionParamriskUpdate", version.riskUpdate);
  code("VersionParamserviceUpdate", version.serviceUpdate);
  code("VersionParamzxUpdate", version.zxUpdate);
  code("VersionParamblzdone", version.blzdone);
  code("VersionParamblzdtwo", version.blzdtwo);
}

void codeFields(StyleParams& style, auto&& code) {
  code("StyleParamcolorStyle", style.colorStyle);
  code("StyleParampaomaStyle", style.paomaStyle);
  code("StyleParamlanStyle", style.lanStyle);
  code("StyleParambackStyle", style.backStyle);
  code("StyleParamblzdone", style.blzdone);
  code("StyleParamblzdtwo", style.blzdtwo);
}

// Invalid for a text or a link that isn't there.
QVariant archived(auto number) { return number; }
QVariant archived(HostType type) { return int(type); }
QVariant archived(const QString& text) { return text.isNull() ? QVariant() : text; }
QVariant archived(const std::optional<ZxLinks>& link) { return link ? encodeWithCoder(*link) : QVariant(); }
QVariant archived(const QList<ZxLinks>& links) {
  QVariantList list;
  for (const ZxLinks& link : links) list.append(encodeWithCoder(link));
  return list;
}

template <class Plain>
void unarchive(const QVariant& value, Plain& field) {
  field = value.value<Plain>();
}
void unarchive(const QVariant& value, HostType& type) { type = HostType(value.toInt()); }
void unarchive(const QVariant& value, std::optional<ZxLinks>& link) {
  if (value.isValid()) link = initWithCoder<ZxLinks>(value.toMap());
}
void unarchive(const QVariant& value, QList<ZxLinks>& links) {
  for (const QVariant& link : value.toList()) links.append(initWithCoder<ZxLinks>(link.toMap()));
}

}  // namespace

template <class Record>
QVariantMap encodeWithCoder(const Record& record) {
  QVariantMap archive;
  Record fields = record;
  codeFields(fields, [&](const char* key, const auto& field) {
    if (const QVariant value = archived(field); value.isValid()) archive.insert(QLatin1String(key), value);
  });
  return archive;
}

template <class Record>
Record initWithCoder(const QVariantMap& archive) {
  Record record;
  codeFields(record, [&](const char* key, auto& field) { unarchive(archive[QLatin1String(key)], field); });
  if constexpr (std::is_same_v<Record, TradeSite>) record.ntime = record.stime = 0;
  if constexpr (std::is_same_v<Record, HqParamInfo>) record = record.deepcopy();
  return record;
}

template QVariantMap encodeWithCoder(const TradeSite&);
template TradeSite initWithCoder(const QVariantMap&);
template QVariantMap encodeWithCoder(const HqParamInfo&);
template HqParamInfo initWithCoder(const QVariantMap&);
template QVariantMap encodeWithCoder(const ZxLinks&);
template ZxLinks initWithCoder(const QVariantMap&);
template QVariantMap encodeWithCoder(const ZxLinkInfo&);
template ZxLinkInfo initWithCoder(const QVariantMap&);
template QVariantMap encodeWithCoder(const JyParamInfo&);
template JyParamInfo initWithCoder(const QVariantMap&);
template QVariantMap encodeWithCoder(const VersionParam&);
template VersionParam initWithCoder(const QVariantMap&);
template QVariantMap encodeWithCoder(const StyleParams&);
template StyleParams initWithCoder(const QVariantMap&);
