// What the pages with many charts show.
#pragma once

#include <QList>
#include <limits>

#include "ui/shell/page/security_info.h"

// The securities of the user's present group and then those of all others, each once.
QList<SecurityInfo> watchedSecurities(int most = std::numeric_limits<int>::max());

// Seconds by which one of many charts delays its requests. The answers then arrive one by one in every round, and the
// window never has to paint all charts at once.
inline double askDelayOf(int chart, int charts) { return charts > 6 ? 0.3 * chart / charts : 0; }
