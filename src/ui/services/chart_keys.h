// What the application asks of the two charts of the stock page before it hands a key on. A chart registers with
// `appServices()` when it comes on screen.
#pragma once

class GgFxtDelegate {
 public:
  virtual bool IsNowFxtGn() const = 0;       // it is the chart that the user sees
  virtual bool IsCrossShowFlag() const = 0;  // its cross-hair is shown
  virtual bool CloseGgFxtCross() = 0;        // false when there was none to close

 protected:
  ~GgFxtDelegate() = default;
};

class GgZstDelegate {
 public:
  virtual bool IsNowZstGn() const = 0;
  virtual bool IsCrossShowFlag() const = 0;
  virtual bool CloseGgZstCross() = 0;

 protected:
  ~GgZstDelegate() = default;
};
