/*
 * Fills the metric members from two sources: a shipped dictionary whose keys stand for members,
 * then the nodes of the size file, matched as section, underscore and name. The size file comes
 * second, so it wins where both set the same member. Tables of member pointers tie the text keys
 * to the fields, which lets a key without a table entry pass unnoticed.
 */
#include "ui/theme/layout_metrics.h"

#include <QHash>

#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

PositionInfo::PositionInfo() : LayoutMetrics{} {
  FillPosInfo(readShippedFile(homeFile("syscfg/posinfo_6p.dict")).toMap().value("posinfo").toList().value(0).toMap());
  FillSizeSet(SizeFile::read());
}

void PositionInfo::FillPosInfo(const QVariantMap& scheme) {
  for (const MetricKey& key : schemeMetrics())
    if (const auto entry = scheme.find(QLatin1String(key.key)); entry != scheme.end())
      this->*key.metric = doubleOf(*entry);
}

void PositionInfo::FillSizeSet(const SizeFile& file) {
  // Must precede the loop, since GetSizeValue reads these factors. A missing rate element leaves
  // its factor as it was, 1 at first.
  if (file.font) Rate_Font = (*file.font)[3];
  if (file.size) Rate_Size = (*file.size)[3];
  if (file.image) Rate_ImgSize = (*file.image)[3];

  QHash<QString, const MetricKey*> keys;
  for (const MetricKey& key : sizeSetMetrics()) keys.insert(QLatin1String(key.key), &key);
  // "Default" first: what has no value of its own takes the one of the same name there.
  QVariantMap usual;
  for (const bool isDefault : {true, false})
    for (const SizeFile::Node& node : file.nodes) {
      const MetricKey* key = keys.value(node.section + '_' + node.name);
      if (!key || (node.section == "Default") != isDefault) continue;
      GetSizeValue(*key, node, isDefault ? QVariantMap() : usual);
      if (isDefault) usual[node.name] = QString::number(this->*key->metric, 'f', 2);
    }
}

void PositionInfo::GetSizeValue(const MetricKey& key, const SizeFile::Node& node, const QVariantMap& usual) {
  static const QStringList images{"IconX", "IconY", "ImgWidth", "IconWidth"};
  const bool isImage = images.contains(node.name) && node.section != "GGUnitFXT";
  const double rate = key.bold ? Rate_Font : isImage ? Rate_ImgSize : Rate_Size;
  const bool isOfLevel = node.values.contains("Ivalue3");
  const bool isScaled = !isOfLevel && intOf(node.values.value("IFem")) != 0;
  const QString own = node.values.value(isOfLevel ? QStringLiteral("Ivalue3") : QStringLiteral("Ivalue"));
  // Ivalue 20 with IFem 1 and a rate of 1.5 gives 30. With an Ivalue3 of 24 the result is 24,
  // since a level's value is taken unscaled.
  this->*key.metric = doubleOf(own.isEmpty() ? usual.value(node.name) : own) * (isScaled ? rate : 1);
  if (key.bold) this->*key.bold = doubleOf(node.values.value("Bold"));
}
