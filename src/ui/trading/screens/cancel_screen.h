// The screens of the order lists. Their run tag is "0,host type".
#pragma once

#include "ui/trading/screens/grid_screen.h"

// The id of its frame item says which list it is (cancel/cancel_queries.h).
class VyrCancelController : public GridScreen {
 public:
  using GridScreen::GridScreen;

 protected:
  void viewDidLoad() override;
};
