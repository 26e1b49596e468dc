// For plug-ins that keep their views in the core object's centre: an answer that reaches its view only while that is
// registered. Our own screens need none of it, since a callback ends with its receiver.
//
//   const qint64 index = core.GetLockIndex();
//   core.CenterSetObject(view, relayKey(RelayedView::trades, index));
//   bridge.CallRedirectJob(..., relayedAnswer(RelayedView::trades, index, {view, &Trades::OnHQTickRecive}));
#pragma once

#include "bridge/answer.h"
#include "ui/shell/core/core_object.h"

enum class RelayedView { kline, trades, capitalChanges, companyTexts };

inline QString relayKey(RelayedView view, qint64 index) {
  constexpr const char* names[] = {"VyrGgFxtView_", "VyrTickView_", "VyrGbbqView_", "VyrF10View_"};
  return QLatin1String(names[int(view)]) + QString::number(index);
}

inline SessionCallParam relayedAnswer(RelayedView view, qint64 index, const SessionCallParam& receiver) {
  return SessionCallParam(&VyrCore::sharedInstance(), [key = relayKey(view, index), receiver](const Answer& answer) {
    if (VyrCore::sharedInstance().CenterobjectForKey(key)) receiver(answer);
  });
}
