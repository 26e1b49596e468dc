// The buttons of charts that are an image and nothing else.
#pragma once

#include <QAnyStringView>

#include "ui/charts/parts/chart_labels.h"

// From "VyrCore", in the scheme that `chartColourSet` gives the chart.
QPixmap chartImage(QAnyStringView name, bool isLandscape);
// The image stands in the middle of the area that takes the clicks.
ChartLabel imageButtonIn(const QRectF& area, const QPixmap& image, Callback<> action);
// In the upper right corner of a view.
ChartLabel closeButtonLabel(double viewWidth, double height, bool isLandscape, Callback<> action);
