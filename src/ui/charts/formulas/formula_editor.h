// The formula editor: two local pages in two windows, which work on one formula (formula_bridge.h).
//
//   indicator form   name, pane, parameters and help; its button "公式编辑" leads to the
//   formula form     source, with "编译" and "保存"
//
// A save closes both. Keys, messages and a change of scheme close them too, as all floating windows: what was typed
// is there again when the same formula is opened next, until "退 出" gives it up or the program ends.
#pragma once

#include <memory>

#include "platform/type_ahead.h"
#include "ui/charts/formulas/formula_bridge.h"
#include "ui/charts/formulas/indicator_picker.h"
#include "ui/web/web_page_controller.h"

// For `setFormulaEditor`.
void openFormulaEditor(const FormulaEditRequest& request);
// What was typed into an editor, open or closed, would be gone with the program.
bool hasUnsavedFormula();

class EVyrWebGsDetailController : public View, public VyrWndDelegate, public VyrWebViewDelegate {
 public:
  enum class Form { indicator, formula };
  EVyrWebGsDetailController(Form form, std::shared_ptr<FormulaBridge> formula);

  // It deletes itself when that window has closed, or shows another view.
  void showInWindow(const QString& title, const QSizeF& size);

  bool urlCall(const QString& url) override;
  void OnNavFinished(bool loaded) override;
  void OnAlert(const QString& text) override;
  bool OnConfirm(const QString& text) override { return OnAlert(text), true; }
  std::optional<WebLogin> OnHttpAuth(const QString& host) override;
  void OnCloseWindowController() override { deleteLater(); }

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  QString pageFile() const;
  void givePageTheKeys();
  void GotoGsbj() { m_webvc.MyEvaluatingJavaScriptFromString("setParam()"); }
  void OnOkGs();
  void ProcessAfterSave();
  void closeBothForms();

  const Form m_form;
  const std::shared_ptr<FormulaBridge> m_formula;
  VyrWebViewController m_webvc;
  bool m_isLoaded = false;
  bool m_isFilled = false;       // the page shows the formula
  EarlyKeys m_earlyKeys{*this};  // until then
};
