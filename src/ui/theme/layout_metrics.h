// The sizes of the screens as plain members: `positions.GGBAR_Height`. Filled once, when it is made.
#pragma once

#include <QString>
#include <QVariantMap>

#include "ui/theme/layout_metric_keys.h"
#include "ui/theme/size_file.h"

class PositionInfo : public LayoutMetrics {
 public:
  PositionInfo();

  // The constructor's two steps, for use with other files. Unknown names are ignored.
  void FillPosInfo(const QVariantMap& scheme);
  void FillSizeSet(const SizeFile& file);

 private:
  void GetSizeValue(const MetricKey& key, const SizeFile::Node& node, const QVariantMap& usual);

  double Rate_Font = 1, Rate_Size = 1, Rate_ImgSize = 1;
};
