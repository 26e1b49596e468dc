// What becomes of the keys that no page, table or field has used:
//
//   digits                belong to the order ticket of the page (ui/trading/forms/ticket_keys.h), as letters do to a
//                         form with passwords; the lock gets both, also from a window in front of it
//   letters, digits       open the quick search, but do nothing in a window such as 选择合约
//   Return                the K-line's day under the cross-hair; between the two charts; else open the list's row,
//                         or the framed one of several charts
//   Escape                closes the cross-hair; else the floating windows, and empties the order ticket of the page or
//                         leads back to the list or the last tab
//   F1                    all trades            F3, F4    the indexes of Shanghai and Shenzhen
//   F5, F9, F10           the stock page        F6        the self-selected list
//   arrows, page keys     the chart of the stock page, else the current list; with Ctrl, Up and Down turn pages
//
// A floating window keeps its Return and Escape from the page behind it, and one with lists its arrows, too.
//
// A held key counts ten times a second, but zooms the K-lines at its full rate. While a modal window is open no key
// does anything.
#pragma once

#include <QtGlobal>

#include "ui/services/app_services.h"

class KeyDispatcher : public Receiver {
 public:
  // Who hands the key on: the `flag` of `ProcesskeyDown`.
  enum class Source { window = 0, tradeTable = 1, quoteList = 2 };

  explicit KeyDispatcher(VYRCoreSDKDelegate& application) : m_application(application) {}

  void ProcesskeyDown(const QKeyEvent& event, Source source, QWidget* view);

  Weak<GgFxtDelegate> m_ggfxtDelegate;
  Weak<GgZstDelegate> m_ggzstDelegate;

 private:
  GgFxtDelegate* currentKline() const;
  GgZstDelegate* currentTrend() const;
  bool isTooSoon(const QKeyEvent& event) const;

  static bool isForFloatingWindow(const QKeyEvent& event, Source source, QWidget* view);
  void OnCharacter(const QKeyEvent& event, Source source);
  void OnReturn();
  void OnEscape();
  void OnSideways(bool toLeft);
  void OnUpOrDown(bool up, QWidget* view);
  void OnPageKey(bool up, Source source, QWidget* view);
  void OnStockPageKey(QLatin1String action, Source source);
  void showIndex(const QString& code, int setcode, const QString& name);

  VYRCoreSDKDelegate& m_application;
  quint64 m_lastKeyTime = 0;  // milliseconds, as events count them
};
