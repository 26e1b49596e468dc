// Credit contracts go on for some more days. It is no order: the list beside the ticket asks for the marked ones.
#pragma once

#include "ui/trading/forms/sub_form.h"

class ContractExtension : public SubForm {
 public:
  using SubForm::SubForm;

  bool takesOrderButton() override;

 private:
  void hyzqdoBuySell();
  void OnConfirmation(int button, int days);
};
