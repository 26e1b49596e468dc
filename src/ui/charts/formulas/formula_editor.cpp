#include "ui/charts/formulas/formula_editor.h"

#include <QApplication>
#include <QDesktopServices>
#include <QFileInfo>
#include <QKeyEvent>
#include <QShortcut>
#include <QUrl>

#include "foundation/config/keys.h"
#include "platform/alert.h"
#include "platform/owned.h"
#include "platform/type_ahead.h"
#include "platform/web/web_page.h"
#include "settings/home_paths.h"
#include "settings/screen_texts.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/form_parts.h"

namespace {

using EditorForm = EVyrWebGsDetailController;

// The open forms and the unsaved drafts. They are destroyed with the core object at the latest.
struct OpenEditorForms {
  Owned<EditorForm> indicator, formula;
  std::vector<std::shared_ptr<FormulaBridge>> drafts;
};
OpenEditorForms& openEditorForms() { return VyrCore::sharedInstance().part<OpenEditorForms>(); }

// The unsaved draft of the requested formula if there is one, else a new draft made from the stored formula.
std::shared_ptr<FormulaBridge> draftFor(const FormulaEditRequest& request) {
  auto& drafts = openEditorForms().drafts;
  std::erase_if(drafts, [](const auto& draft) { return draft.use_count() == 1 && !draft->isUnsaved(); });
  auto fresh = std::make_shared<FormulaBridge>(request.number, request.forPricePane);
  for (const auto& draft : drafts)
    if (draft->isUnsaved() && draft->hasOriginOf(*fresh)) return draft;
  return drafts.emplace_back(std::move(fresh));
}

}  // namespace

void openFormulaEditor(const FormulaEditRequest& request) {
  constexpr double kWidth = 475, kLeastHeight = 480;
  Owned<EditorForm>& form = openEditorForms().indicator;
  form = new EditorForm(EditorForm::Form::indicator, draftFor(request));
  form->showInWindow(request.title, {kWidth, std::max(request.pickerSize.height(), kLeastHeight)});
}

bool hasUnsavedFormula() { return std::ranges::any_of(openEditorForms().drafts, &FormulaBridge::isUnsaved); }

EVyrWebGsDetailController::EVyrWebGsDetailController(Form form, std::shared_ptr<FormulaBridge> formula)
    : m_form(form), m_formula(std::move(formula)) {
  setBackground(VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor"));
  m_webvc.SetWebDelegate(this);
  addSubview(m_webvc.view());
  m_webvc.view()->setPins({.left = 0, .top = 0, .right = 0, .bottom = form == Form::indicator ? -kButtonRow : -10});
  // A text field of the page takes Escape for itself, so the window wouldn't hear of it. An open drop-down list of the
  // page closes first; it leaves the keys to the window.
  new QShortcut(
      Qt::Key_Escape, this,
      [this] {
        QWidget* openList = QApplication::activePopupWidget();
        (openList ? openList : window())->close();
      },
      Qt::WidgetWithChildrenShortcut);
  if (form != Form::indicator) return;
  FormButton* next = formButton("公式编辑", Action(this, &EditorForm::GotoGsbj), ButtonRole::main);
  FormButton* exit = formButton("退 出", Action(this, &EditorForm::OnOkGs));
  addSubview(next);
  addSubview(exit);
  const QSizeF size = kButtonSize;
  exit->setPins({.right = -12, .bottom = -8, .width = size.width(), .height = size.height()});
  next->setPins({.right = leftOf(exit, -10), .bottom = -8, .width = size.width(), .height = size.height()});
}

QString EVyrWebGsDetailController::pageFile() const {
  return VyrUtil::GetWebPath() + "/mainhtml/vyrgsedit/" +
         QLatin1String(m_form == Form::indicator ? "indexedit.html" : "gsedit.html");
}

void EVyrWebGsDetailController::showInWindow(const QString& title, const QSizeF& size) {
  VyrWindowController& host =
      m_form == Form::indicator ? VyrWindowController2::sharedInstance() : VyrWindowController3::sharedInstance();
  // Done before the window is shown: Qt may recreate a window that gets its first web view later.
  m_webvc.loadMylocalFile(pageFile() + "?color=" + VyrCore::sharedInstance().GetCustomSetting().skin_foldername);
  host.setM_delegate(this);
  host.SetWindowTitle(title);
  host.SetWindowFrame({{}, size});
  host.RunFeModal(this);
  holdKeysFor(host.myWindow());
  setFocus();
  if (!m_webvc.hasFailed()) m_earlyKeys.wait();
}

// Keys that the page has left must not open the quick search or another screen.
void EVyrWebGsDetailController::keyPressEvent(QKeyEvent* event) { event->setAccepted(event->key() != Qt::Key_Escape); }

// An empty script ends behind the one that fills the page: else that would replace what is typed.
void EVyrWebGsDetailController::givePageTheKeys() {
  if (!m_isLoaded || !m_isFilled) return;
  m_webvc.webView()->Evaluate({}, {this, [this] {
                                     m_webvc.webView()->setFocus();
                                     m_earlyKeys.act();
                                   }});
}

void EVyrWebGsDetailController::OnOkGs() {
  if (!m_formula->isUnsaved()) return void(window()->close());
  showAlert({.text = VyrUtil::F("公式尚未保存，确定要放弃修改吗?"),
             .buttons = {VyrUtil::F("确定"), VyrUtil::F("取消")},
             .window = window()},
            this, [this](int button) {
              if (button != 0) return;
              m_formula->discardChanges();
              closeBothForms();
            });
}

void EVyrWebGsDetailController::ProcessAfterSave() { closeBothForms(); }

void EVyrWebGsDetailController::closeBothForms() {
  for (EditorForm* form : {openEditorForms().formula.get(), openEditorForms().indicator.get()})
    if (form && form->m_formula == m_formula && form->isVisible()) form->window()->close();
}

// --- what the page asks ---

// The view never navigates away from its own page, so no other page can give commands.
bool EVyrWebGsDetailController::urlCall(const QString& url) {
  if (isRemoteAddress(url)) return QDesktopServices::openUrl(QUrl(url)), false;
  if (!url.startsWith("vyr-frame")) return QFileInfo(QUrl(url).toLocalFile()) == QFileInfo(pageFile());

  const EditorOutcome outcome = m_formula->urlCall(url);
  if (!outcome.answer.isEmpty()) {
    m_webvc.webView()->CallPage(outcome.callback, {"", "", "", outcome.answer});
    if (!std::exchange(m_isFilled, true)) givePageTheKeys();  // the first thing that the page asks for is the formula
  }
  if (outcome.next == EditorOutcome::Next::askBeforeSaving)
    showAlert({.text = VyrUtil::F("确定要保存修改吗?"),
               .detail = outcome.told,
               .buttons = {VyrUtil::F("确定"), VyrUtil::F("取消")},
               .window = window()},
              this, [this, url](int button) {
                if (button != 0) return;
                m_formula->acceptCost();
                urlCall(url);
              });
  if (outcome.next == EditorOutcome::Next::close) {
    ProcessAfterSave();
    if (!outcome.told.isEmpty()) showAlert({.title = VyrUtil::F("提示"), .text = VyrUtil::F(outcome.told)});
  }
  if (outcome.next == EditorOutcome::Next::editSource && m_form == Form::indicator) {
    Owned<EditorForm>& form = openEditorForms().formula;
    form = new EditorForm(Form::formula, m_formula);
    form->showInWindow(VyrUtil::F("编辑公式"), window()->size());
  }
  return false;
}

void EVyrWebGsDetailController::OnNavFinished(bool loaded) {
  m_webvc.OnNavFinished(loaded);
  if (loaded && !std::exchange(m_isLoaded, true)) givePageTheKeys();
  if (m_webvc.hasFailed()) m_earlyKeys.act();
}

void EVyrWebGsDetailController::OnAlert(const QString& text) {
  showFormHint(QString(text).replace("<br>", "\n"), this);
}

std::optional<WebLogin> EVyrWebGsDetailController::OnHttpAuth(const QString& host) {
  const foundation::Keys keys;
  const auto setting = [&](const char* name) {
    return QString::fromStdString(keys.find("FormulaPages", name).value_or(""));
  };
  if (host.isEmpty() || host.compare(setting("Host"), Qt::CaseInsensitive) != 0) return std::nullopt;
  return WebLogin{setting("User"), setting("Password")};
}
