/*
 * Fills the page registry in two steps: registerIds maps ids to class names given as text, then
 * each class is added under its name. The names must be spelled alike in both steps, because
 * nothing here ties the text to the type. Many ids share a class, whose screens then differ by
 * their own frame items.
 */
#include "ui/trading/screens/registered_screens.h"

#include "ui/shell/frame/page_registry.h"
#include "ui/trading/screens/bank_screen.h"
#include "ui/trading/screens/cancel_screen.h"
#include "ui/trading/screens/composite_order_screen.h"
#include "ui/trading/screens/composite_query_screen.h"
#include "ui/trading/screens/order_screen.h"
#include "ui/trading/screens/password_screen.h"
#include "ui/trading/screens/query_screen.h"
#include "ui/trading/screens/trade_page.h"

namespace {

void registerIds(PageRegistry& pages) {
  // Makes 3 x 8 = 24 ids. The generation ends both the id and the class name, so
  // "ComboJY_Buy_XJWT2022" leads to "VyrComboBuyController2022". Buying and selling share the
  // class. A new generation here also needs its class added below.
  for (const char* generation : {"2", "3", "2022"})
    for (const char* kind :
         {"Buy", "Sell", "Buy_XJWT", "Sell_XJWT", "Buy_KCBPHDJWT", "Sell_KCBPHDJWT", "XyBuy", "XySell"})
      pages.VyrRegisterViewControllor(QString("ComboJY_%1%2").arg(QLatin1String(kind), QLatin1String(generation)),
                                      QString("VyrComboBuyController") + QLatin1String(generation));
  // Lists of orders to cancel and lists of orders share one class, so "ComboJY_PHCancel" and
  // "ComboJY_PHDRWT" both lead to VyrCancelController.
  for (const char* list :
       {"DBPHZCancel", "Cancel", "PHCancel", "CybPHCancel", "HGTCancel", "SGTCancel", "XSBCancel", "BJSCancel", "DRWT",
        "PHDRWT", "CybPHDRWT", "HGTDRWT", "SGTDRWT", "XGSGWT", "XSBDRWT", "BJSDRWT"})
    pages.VyrRegisterViewControllor(QString("ComboJY_") + QLatin1String(list), "VyrCancelController");
  pages.VyrRegisterViewControllor("ComboJY_Query", "VyrQueryController");
  pages.VyrRegisterViewControllor("ComboJY_Query_Up", "VyrQueryController");
  pages.VyrRegisterViewControllor("ComboQuery_ComboTab", "VyrComboQueryController");
  pages.VyrRegisterViewControllor("ComboJY_Bank", "VyrBankController");
  pages.VyrRegisterViewControllor("ComboJY_PassWord", "VyrPasswordController");
}

}  // namespace

void VyrMacTradePluginPlus_Init(PageRegistry& pages) {
  registerIds(pages);
  pages.addClass<VyrJyComboController>("VyrJyComboController");

  // Tickets.
  pages.addClass<VyrTradeController>("VyrTradeController");
  // No id above leads to the two ticket classes; they are asked for by these class names, so
  // renaming them here breaks the composite screens.
  pages.addClass<VyrTradeController2022>("VyrTradeController2022");

  // Lists and forms.
  pages.addClass<VyrQueryController>("VyrQueryController");
  pages.addClass<VyrCancelController>("VyrCancelController");
  pages.addClass<VyrBankController>("VyrBankController");
  pages.addClass<VyrPasswordController>("VyrPasswordController");

  // Screens that combine them.
  pages.addClass<VyrComboBuyController2022>("VyrComboBuyController2022");
  pages.addClass<VyrComboBuyController3>("VyrComboBuyController3");
  pages.addClass<VyrComboBuyController2>("VyrComboBuyController2");
  pages.addClass<VyrComboQueryController>("VyrComboQueryController");
}
