/*
 * Shows the formulas for one pane under three tabs, in a window host that other dialogs share.
 * Opening stores the pane, the current name and the callback, then shows the window. A tab change
 * or the notice of changed formulas builds the rows anew from the core object's data, and clicks
 * in the list come back through onCommand. On the edit tab, once an editor is set, a row at the
 * bottom holds the new-formula button and, if there is one, the sync button.
 */
#include "ui/charts/formulas/indicator_picker.h"

#include <QEvent>

#include "platform/base/notifications.h"
#include "settings/screen_texts.h"
#include "ui/charts/formulas/formula_choices.h"
#include "ui/charts/formulas/parameter_form.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/overlay_scroll.h"
#include "ui/widgets/text_fields.h"

namespace {

constexpr int kButtonIconTag = 1;

// Left of the button's centred title.
void placeButtonIcon(FormButton& button, const QString& name) {
  // The tag finds the icon of an earlier call, so repeated layouts reuse one view instead of
  // stacking up new ones.
  auto* icon = dynamic_cast<VyrNSImageView*>(button.viewWithTag(kButtonIconTag));
  if (!icon) {
    button.addSubview(icon = new VyrNSImageView);
    icon->setTag(kButtonIconTag);
  }
  icon->setImage(VyrUtil::GetVyrSkinImg2(u"VyrCore", name));
  const QSizeF size = icon->image().deviceIndependentSize(), room = button.bounds().size();
  const double title = textSize(button.text(), button.font()).width();
  // With a button 283 wide, a title of 60 and an icon of 16, the icon starts at (283 - 60) / 2 -
  // 16 - 5 = 90.5, which leaves a gap of 5 before the title.
  icon->setFrame({{(room.width() - title) / 2 - size.width() - 5, (room.height() - size.height()) / 2}, size});
}

}  // namespace

void setFormulaEditor(std::function<void(const FormulaEditRequest&)> editor) {
  EVyrSelFxtZb::editor().open = std::move(editor);
}

// A part of its own in the core object, not a member of the picker, so setFormulaEditor can store
// the editor without asking for a picker.
EVyrSelFxtZb::Editor& EVyrSelFxtZb::editor() { return VyrCore::sharedInstance().part<Editor>(); }

EVyrSelFxtZb& EVyrSelFxtZb::sharedInstance() { return VyrCore::sharedInstance().part<EVyrSelFxtZb>(); }

EVyrSelFxtZb::EVyrSelFxtZb(const Action& onSync)
    : m_tabs(new TabrelControl({VyrUtil::F("指标选项"), VyrUtil::F("指标编辑"), VyrUtil::F("选指入常")})),
      m_scroll(new SorvelScrollView("SCGrid", SorvelScrollView::Scrollers::vertical)),
      m_list(new PickerList),
      m_newFormula(formButton("+ 新建指标", Action(this, &EVyrSelFxtZb::OnClickNewGs))),
      m_sync(onSync ? formButton("同步指标", onSync) : nullptr) {
  m_tabs->setStyle(SegmentStyle::parted);
  m_tabs->m_delegate = this;
  m_list->onCommand = {this, &EVyrSelFxtZb::onCommand};
  m_scroll->setDocumentView(m_list);
  for (Element* child : std::initializer_list<Element*>{m_tabs, m_scroll, m_newFormula}) addSubview(child);
  if (m_sync) addSubview(m_sync);
  // Has to follow the creation of the children: it colours the tabs and, with a sync button, runs
  // setFrame, which lays all of them out.
  changescheme();
  NotificationCenter::shared().observe(this, notice::kFormulasChanged, &EVyrSelFxtZb::Reload);
}

EVyrSelFxtZb::~EVyrSelFxtZb() = default;

void EVyrSelFxtZb::open(PaneKind pane, const QString& current, Callback<const QString&> chosen, View* chart) {
  m_pane = pane;
  m_current = current;
  m_chosen = std::move(chosen);
  showInWindow("选择指标", chart);
}

void EVyrSelFxtZb::openForManaging(bool pricePane) {
  m_pane = {ChartKind::kline, pricePane ? kPricePane : kFirstLowerPane};
  // The picker is shared, so the name and callback that the last chart left are dropped; otherwise
  // a choice could still reach that chart.
  m_current.clear();
  m_chosen = {};
  showInWindow(pricePane ? QString("主图公式管理") : QString("副图公式管理"));
}

void EVyrSelFxtZb::showInWindow(const QString& title, View* chart) {
  m_tabs->setSelectedIndex(int(PickerTab::choose));
  VyrWindowController& host = VyrWindowController::sharedInstance();
  host.setM_delegate(this);
  host.SetWindowTitle(VyrUtil::F(title));
  host.SetWindowFrame({0, 0, 600, 525});
  host.RunFeModal(this, chart);
}

void EVyrSelFxtZb::OnSegmentChange(int) {
  m_newFormula->setVisible(tab() == PickerTab::edit && editor().open);
  // The frame stays the same, but the layout must run again: setFrame reserves the button row only
  // while the new-formula button isn't hidden, which the line above has just decided.
  setFrame(frame());
  Reload();
  m_scroll->scrollTo({});
}

void EVyrSelFxtZb::Reload() {
  VyrCore& core = VyrCore::sharedInstance();
  m_list->setRows(pickerRowsOf(core.GetKRumb(), tab(), m_pane, usualFormulas(core.GetZbxxInfo(), m_pane)), tab(),
                  m_current, bool(editor().open));
}

void EVyrSelFxtZb::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  const double bar = VyrCore::sharedInstance().GetPosInfo().GGBAR_Height;
  const double bottom = frame.height() - (m_newFormula->isHidden() ? 0 : kButtonRow);
  m_tabs->setFrame({0, 1, frame.width(), bar});
  m_scroll->setFrame({0, bar + 1, frame.width(), bottom - bar - 1});
  // Only the width follows the window; the list keeps its own height and its position.
  m_list->setFrame({m_list->frame().topLeft(), QSizeF(frame.width(), m_list->frame().height())});
  const QRectF buttons = QRectF(0, bottom, frame.width(), kButtonRow).adjusted(12, 8, -12, -8);
  // At a width of 600 the row is 576 wide inside its margins, so half is 293: the buttons span 12
  // to 295 and 305 to 588, with 10 between them.
  const double half = buttons.width() / 2 + 5;
  m_newFormula->setFrame(buttons.adjusted(0, 0, m_sync ? -half : 0, 0));
  if (!m_sync) return;
  m_sync->setFrame(buttons.adjusted(half, 0, 0, 0));
  m_sync->setVisible(!m_newFormula->isHidden());
  placeButtonIcon(*m_newFormula, "gsadd");
  placeButtonIcon(*m_sync, "gssync");
}

void EVyrSelFxtZb::changescheme() {
  const ColourInfo& colours = VyrCore::sharedInstance().GetColorInfo();
  setBackground(SchemeColour{"SCGrid", "BackColor"}.now());
  m_tabs->textColor = colours.GGBAR_BtnTxtColor;
  m_tabs->selectLableTextColor = colours.GGBAR_BtnTxtColor_Sel;
  m_tabs->backgroundColor = colours.GGBAR_BtnbackColor;
  m_tabs->selectLableBackgroundColor = colours.GGBAR_BtnbackColor_Sel;
  m_tabs->redraw();
  m_scroll->changescheme();
  if (m_sync) setFrame(frame());  // for its icons
}

void EVyrSelFxtZb::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) changescheme();
  View::changeEvent(event);
}
