// Extends credit contracts by some days. This is no order: the list beside the ticket sends the requests for the marked
// contracts.
#pragma once

#include "ui/trading/forms/sub_form.h"

class ContractExtension : public SubForm {
 public:
  using SubForm::SubForm;

  bool takesOrderButton() override;

 private:
  void hyzqdoBuySell();
};
