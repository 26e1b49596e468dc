#include "ui/trading/forms/ticket_colours.h"

#include "platform/canvas.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/colour_set.h"

TicketColours TicketColours::now() {
  const VyrColorSet& set = VyrColorSet::sharedInstance();
  const auto trade = [&](const char* name) { return set.GetColor("TradeBar", name); };
  const QColor red = trade("BuyJgslLineColor"), sell = set.GetColor2("TradeBar", "SellTxtColor");
  return {.background = trade("BackColor"),
          .caption = set.GetColor("GGBAR", "BtnTxtColor"),
          .text = trade("ComboTxtColor"),
          .figure = trade("ZjNumTxtColor"),
          .line = trade("ComboLineColor"),
          .button = set.GetColor("GGBAR", "BtnbackColor3"),
          .buttonUnderPointer = set.GetColor("Default", "BtnbackColor_Sel"),
          .warning = red,
          .buy = red,
          .sell = sell.isValid() ? sell : QColor(70, 145, 247),
          .buyFill = trade("BuyBackColor"),
          .sellFill = trade("SellBackColor"),
          .neutralFill = trade("NeutralBackColor"),
          .onFill = trade("TradeBtnTxtColor"),
          .buyTint = trade("BuyJgslAddSubBackColor"),
          .sellTint = trade("SellJgslAddSubBackColor")};
}

QFont ticketCaptionFont() {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  return systemFont(sizes.TradeBar_LabelFont, sizes.TradeBar_LabelFontBold != 0);
}

QFont ticketTextFont() {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  return systemFont(sizes.TradeBar_TxtFont, sizes.TradeBar_TxtFontBold != 0);
}
