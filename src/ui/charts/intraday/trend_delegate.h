// What a trend chart asks of its host, and the host of its own owner.
#pragma once

#include <vector>

#include "ui/charts/intraday/input/readouts.h"
#include "ui/charts/kline/model/period.h"

struct ZstDelegate {
  virtual void Refresh() {}                            // it needs data now
  virtual void OnDaysChosen(int /*days*/) {}           // by its own tabs
  virtual void OnKcbPhZst() {}                         // show the trades after the close
  virtual void SwitchFxtView() {}                      // show the K-lines instead
  virtual void dealTheDirection2(bool /*earlier*/) {}  // show the neighbour of a past day
  virtual void OnExitHisZst() {}                       // close it
  virtual void OnSelLayGp2() {}                        // lay an index over the prices
  virtual void ClearLayZs2() {}

  // For an owner that asks for the landscape form, or for further buttons.
  virtual void switchToFxt3(KlinePeriod /*period*/) {}
  virtual void switchToBdFxt() {}  // the K-lines of an option's underlying
  virtual void SwitchPreZst() {}   // another security
  virtual void SwitchNextZst() {}
  virtual void OnZstSingleClick() {}  // the full screen
  virtual void OnZstDoubleClick() {}  // leave the full screen
  virtual void OnZstL2Expand(bool /*isExpanded*/) {}

 protected:
  ~ZstDelegate() = default;
};

// For a view that shows more of the minute under the cross-hair.
struct VyrZstFsViewDelegate {
  virtual void UpdateCrossInfo(bool /*isShown*/, double /*x*/) {}
  virtual void UpdateInfo(const std::vector<MinuteDetail>& /*details*/) {}

 protected:
  ~VyrZstFsViewDelegate() = default;
};
