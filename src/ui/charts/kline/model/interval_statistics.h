// The bars of a marked interval, as the caller that computes statistics over them gets them:
//
//   "STARTDICT", "ENDDICT"   {"CLOSE", "INDEX", "DATE", "VOL", "XPOS"} of the first and of the last bar
//   "XSFLAG"                 decimals of the prices
//   "CLOSEVOL"               {"close", "volume"} of every bar
//
// "INDEX" counts from the window's first bar; volumes are texts.
#pragma once

#include <QVariantMap>
#include <optional>

struct KlineState;

// Places in the window, both included.
struct BarInterval {
  int first = 0, last = 0;
};

// The bars whose whole body lies between two x.
std::optional<BarInterval> barsBetween(const KlineState& state, double left, double right);

// "XPOS" are the edges of the state's band. Places outside the series are brought into it; empty without bars.
QVariantMap intervalFigures(const KlineState& state, BarInterval bars);
