/*
 * Turns a form into the switches that it stands for and leaves the owner's switches as they were.
 */
#include "ui/charts/kline/chart_mode.h"

KlineMode withForm(KlineMode mode, KlineForm form) {
  using enum KlineForm;
  if (form < twoPanes || form == unchanged || form > small) return mode;
  mode.dynamic = mode.hasTitles = form != twoPanes;
  mode.vertical = form == stockPage || form == small;
  // A form can set this switch but not clear it, so a scale already at the right stays there.
  mode.scaleAtRight |= mode.vertical;
  mode.twoPanes = form == twoPanes;
  mode.landscape = form == landscape;
  mode.tradeAnalysis = form == tradeAnalysis;
  mode.adjustable &= form != small;
  mode.allowsOverlay = form == stockPage || form == landscape;
  mode.marksGaps = form == twoPanes || form == stockPage || form == landscape;
  mode.drags = form != twoPanes && form != small;
  return mode;
}
