// Which line study lies under the pointer.
#pragma once

#include <span>

#include "ui/charts/kline/studies/study_geometry.h"

// Near one of its lines, or anywhere in a rectangle. Texts and guides don't count.
bool isOnStudy(const StudyShape& shape, const QPointF& point);

// The first of the studies of the chart's period that is hit.
std::optional<size_t> GetPtInLineIndex(std::span<const VyrDrawTool_Data> studies, const KlineState& state,
                                       const QPointF& point);
