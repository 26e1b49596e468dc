#include "ui/web/detail_windows.h"

#include <QApplication>
#include <QScreen>
#include <QUrl>

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

// In the middle of the screen, and never larger than it.
void placeDetailWindow(CalmothEx& window, const QVariantMap& request) {
  const auto side = [&](const QString& key, int usual) {
    return intOf(request[key]) > 0 ? intOf(request[key]) : usual;
  };
  const QRect screen = window.screen()->availableGeometry();
  const QSize content = QSize(side("OpenWidth", 1024), side("OpenHeight", 622)).boundedTo(screen.size());
  QRect frame({}, (content + QSize(0, pixelOf(window.titleBarHeight()))).boundedTo(screen.size()));
  frame.moveCenter(screen.center());
  window.setGeometry(frame);
}

// The main window; not an alert or a floating one, which may close first.
QWidget* windowBelowNotice() {
  const QWidgetList windows = QApplication::topLevelWidgets();
  const auto main = std::ranges::find_if(windows, [](QWidget* each) { return dynamic_cast<Calmoth*>(each); });
  return main == windows.end() ? nullptr : *main;
}

}  // namespace

QString encodedAddress(const QString& address) {
  return QString::fromLatin1(QUrl::toPercentEncoding(address, ":/?&=#"));
}

NoticeOptions NoticeOptions::of(const QVariantMap& request) {
  const auto flag = [&](const QString& key) { return intOf(request[key]) != 0; };
  return {.offersNotToday = flag("URGENT_JRBZTSFLAG"),
          .needsConfirmation = flag("CONFIRMFLAG"),
          .hasCancel = flag("CANCELFLAG"),
          .isModal = flag("MODALFLAG"),
          .isExtensionNotice = flag("URGENT_ZQXZFLAG"),
          .confirmsExtension = flag("URGENT_ZQQRFLAG"),
          .checkText = textOf(request["CHECKSTRING"]),
          .extensionText = flag("URGENT_ZQQRFLAG") ? textOf(request["URGENT_ZQQRINFO"]) : QString(),
          .viewId = textOf(request["URGENT_ZQXZ_VIEW"])};
}

DetailWindows::DetailWindows(PageMaker makePage) : m_makePage(std::move(makePage)) {}
DetailWindows::~DetailWindows() = default;

DetailWindows::Kind DetailWindows::kindOf(const QString& address) {
  if (address.contains("/xuangu/xgstock.html") || address.contains("/ztgnevent/ztgn_zx.html")) return Kind::screening;
  return address.contains("/MobInfo/html/cjzx.html") ? Kind::news : Kind::notices;
}

void DetailWindows::PopDetailWebView(const QVariantMap& request) {
  const VyrItemInfo item{.title = textOf(request["OpenName"]),
                         .type = textOf(request["OpenType"]),
                         .runTag = textOf(request["OpenUrl"]),
                         .strencode = textOf(request["PARAM2"])};
  const Kind kind = kindOf(item.runTag);
  Slot& slot = m_slots[size_t(kind)];
  if (!slot.page) slot.page = m_makePage(kind, item);
  if (!slot.window) slot.window = std::make_unique<CalmothEx>();
  CalmothEx& window = *slot.window;

  const NoticeOptions options = kind == Kind::notices ? NoticeOptions::of(request) : NoticeOptions{};
  if (kind == Kind::notices) slot.page->setNoticeOptions(options);
  // Qt applies the modality only when a window is shown, and ends it whenever the window is hidden.
  const auto modality = options.isModal ? Qt::ApplicationModal : Qt::NonModal;
  if (window.windowModality() != modality) window.hide();
  // Keep it on top: behind the window that it blocks, it would look as if the program hung.
  if (!window.isVisible()) window.keepAbove(options.isModal ? windowBelowNotice() : nullptr);
  window.setWindowModality(modality);
  window.setResizable(false);
  placeDetailWindow(window, request);
  window.setContent(slot.page->detailView());
  window.SetWindowTitle(item.title.isEmpty() ? VyrUtil::F("资讯") : item.title);
  window.bringToFront();
  slot.page->ReInitItem(item);
  slot.page->InitWithGGInfos2(request);
}

void DetailWindows::SetWebWindowTitle(Kind kind, const QString& title) {
  if (window(kind)) window(kind)->SetWindowTitle(title);
}

void DetailWindows::changeScheme() {
  for (const Slot& slot : m_slots)
    if (slot.page) slot.page->changeScheme();
}

void DetailWindows::closeAll() {
  for (const Slot& slot : m_slots)
    if (slot.window) slot.window->close();
}
