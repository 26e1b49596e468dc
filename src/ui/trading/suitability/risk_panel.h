// `ETWltpview`: a notice of the broker's suitability service. A link line, the text, which scrolls, and up to four
// buttons, none of which Return presses. It sends nothing: what a button means is known to whoever asked.
#pragma once

#include "platform/view.h"
#include "trading/ordering/ticket_services.h"

class ETWltpview : public View {
 public:
  // `chosen` hears the number of a pressed button.
  ETWltpview(const RiskNotice& notice, Callback<int> chosen);

 protected:
  void draw(Canvas& canvas) override;
};

// In a modal window of its own, since the shared one may hold the flash ticket that asks. `answer` hears exactly once:
// a button, or `RiskNotice::kClosed` when the window was closed, by the user or by the lock.
void openRiskWindow(const RiskNotice& notice, QWidget* above, Callback<int> answer);
