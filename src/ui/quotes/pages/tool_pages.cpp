/*
 * Puts a tool's page into the shared window, making it on the first request and using it again
 * afterwards. A change of scheme reaches the pages made so far.
 */
#include "ui/quotes/pages/tool_pages.h"

#include <QApplication>

#include "settings/screen_texts.h"
#include "ui/shell/frame/page_factory.h"

bool ToolPages::show(std::unique_ptr<Page>& page, const QString& id, const QString& title) {
  constexpr double height = 400, narrowest = 100;
  if (!page) page = CreateViewController({.templateName = "Custom", .itemID = id, .title = title});
  // The pointer stays null after a failure, so the next request tries again.
  if (!page) return false;
  page->m_bpopupflag = true;
  VyrWindowController& window = VyrWindowController::sharedInstance();
  window.setM_delegate(this);
  window.SetWindowTitle(VyrUtil::F(title));
  // A view without a size hint reports -1 and gets the narrowest width, 100.
  window.SetWindowFrame({0, 0, std::max<double>(narrowest, page->view()->sizeHint().width()), height});
  // The login over the main window would block what lies beside it.
  if (QApplication::activeModalWidget())
    window.RunModal(page->view());
  else
    window.RunFeModal(page->view());
  return true;
}

void ToolPages::changeScheme() {
  if (m_xtcsvc) m_xtcsvc->changeScheme();
  if (m_hqzqvc) m_hqzqvc->changeScheme();
}
