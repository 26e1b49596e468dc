// Asks for the base quote of the security that a panel or chart shows. All of them ask in each of their rounds, so that
// no figure depends on another pane being on screen; and what one is told all take, so that they agree.
//
//   PanelLife m_life{Callback<>(this, &TitleBar::FetchBaseInfo)};
//   BaseQuoteFeed m_baseQuote{m_life, {this, &TitleBar::UpdateHq}};
//   void FetchBaseInfo() { m_baseQuote.ask(); }
#pragma once

#include "ui/charts/records/quote_snapshot.h"
#include "ui/shell/page/panel_life.h"

class BaseQuoteFeed : public Receiver {
 public:
  // `receiver` gets quotes while `life` is on screen, with the market that is shown and the name of the industry; of a
  // security that the server doesn't know no more than code and name. `life` learns the name.
  explicit BaseQuoteFeed(PanelLife& life, Callback<const EVyrSinHqInfo&> receiver = {});

  void ask();

 private:
  void OnAnswer(const Answer& answer, const marketdata::SecurityKey& asked);
  void OnQuote(const Notice& notice);

  PanelLife& m_life;
  const Callback<const EVyrSinHqInfo&> m_receiver;
};
