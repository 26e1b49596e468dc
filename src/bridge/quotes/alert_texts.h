// How an alert about an unusual movement reads in a list.
#pragma once

#include <QString>
#include <optional>

#include "marketdata/movement_alerts.h"

struct AlertTexts {
  QString label{};
  const char* colour = "Level";  // or "Up", "Down", "TxtColor", "VolumeColor"
  std::optional<int> kind{};     // the number by which lists filter, 0 to 40; -1: none of those
  QString value{};
};

AlertTexts alertTexts(const marketdata::Alert& alert, int priceDecimals);
