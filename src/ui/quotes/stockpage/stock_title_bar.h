// The strip above a chart: the security's name, its price and its change, kept up to date while the page is on screen.
// On a tile of a grid it adds the figures that there is room for; an empty tile shows a button that adds a security.
#pragma once

#include <optional>
#include <vector>

#include "platform/view.h"
#include "ui/charts/records/base_quote_feed.h"
#include "ui/shell/page/panel_life.h"

// The numbers are those of run tags; any other one gives a bar without a name.
enum class TitleMode { codeAndName = 1, tile = 2 };

struct TitleText {
  QString text{};
  QColor color{};
  double gap = 0;        // before it
  bool isValue = false;  // of the caption before it: both are shown, or neither
  QString widest{};      // keeps as much room as this, so what follows stays in its place
};

// What the bar shows after the name.
std::vector<TitleText> titleQuoteTexts(const EVyrSinHqInfo& quote, TitleMode mode);

class VyrGpTitleView : public View {
 public:
  VyrGpTitleView();

  void InitWithGGInfos(const SecurityInfo& security);                 // asks at once; an empty one clears the bar
  const SecurityInfo& security() const { return m_life.security(); }  // with the name that the server gave
  void ProcessTimer(bool onScreen) { m_life.setOnScreen(onScreen); }
  void OnTime() { m_life.askNow(); }

  TitleMode titleMode() const { return m_ntitlemode; }
  void setTitleMode(TitleMode mode);
  double wantedHeight() const { return m_ntitlemode == TitleMode::tile ? 20 : 40; }
  void setTextholder(const QString& text);  // in place of the name while there is no security
  void changeScheme();

  QStringList shownTexts() const;

  // Hears of every click: true for one on the name, or on the add button of an empty tile.
  Callback<bool> m_wantsSearch;

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  struct Shown {
    TitleText text;
    QRectF frame;
  };

  void FetchBaseInfo() { m_baseQuote.ask(); }
  void UpdateHq(const EVyrSinHqInfo& quote);
  TitleText nameText() const;
  bool showsAddButton() const { return m_ntitlemode == TitleMode::tile && security().isEmpty(); }

  PanelLife m_life{Callback<>(this, &VyrGpTitleView::FetchBaseInfo), [] { return 0.0; }};  // the chart goes on asking
  BaseQuoteFeed m_baseQuote{m_life, {this, &VyrGpTitleView::UpdateHq}};
  TitleMode m_ntitlemode = TitleMode::codeAndName;
  QString m_holder;
  std::optional<EVyrSinHqInfo> m_sinHqInfo;
  std::vector<Shown> m_shown;
  QRectF m_searchArea;
};
