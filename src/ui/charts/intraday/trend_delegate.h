// What a trend chart asks of its host, and the host of a past day of the K-line chart that opened it.
#pragma once

struct ZstDelegate {
  virtual void Refresh() {}                            // it needs data now
  virtual void OnDaysChosen(int /*days*/) {}           // by its own tabs
  virtual void OnKcbPhZst() {}                         // show the trades after the close
  virtual void SwitchFxtView() {}                      // show the K-lines instead
  virtual void dealTheDirection2(bool /*earlier*/) {}  // show the neighbour of a past day

 protected:
  ~ZstDelegate() = default;
};
