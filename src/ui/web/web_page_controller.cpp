/*
 * Shows an item as a web page, as plain text or as a failure notice, of which show() leaves at
 * most one visible. load() chooses: a remote address, then a local page, then, in a popup, the
 * address itself as the text. A page that has loaded is told the current security and asked for
 * its height. m_hasBegun and m_isLoaded record how far this has come and decide whether a new
 * security, a new scheme or appearing on screen starts a load. With m_webDelegate set, that
 * delegate hears the web view and load() goes straight to the file.
 */
#include "ui/web/web_page_controller.h"

#include <QLabel>
#include <QUrlQuery>
#include <QVBoxLayout>

#include "platform/base/values.h"
#include "platform/web/web_page.h"
#include "settings/controller_settings.h"
#include "settings/home_paths.h"
#include "settings/screen_texts.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/web_navigation.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/theme/colour_set.h"
#include "ui/web/notice_form.h"
#include "ui/web/notice_text.h"
#include "ui/web/script_bridge.h"
#include "ui/widgets/form_parts.h"

namespace {

QColor webPageBackground() { return VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor"); }

QString withPlaceholdersFilled(QString address) {
  constexpr int kSynchronisesByItself = 2;
  for (const QLatin1String name : {kCloudAddress, kCalcAddress, kHongKongCalcAddress, kExtendedCalcAddress})
    address.replace(name, textOf(appServices().CentervalueForKey(name)));
  // A sync type of 2 puts "1" in the address, any other "0".
  const bool isAutomatic = ControllerCustomSetting::sharedInstance().nCloudSyncType == kSynchronisesByItself;
  return address.replace("AUTOSYNCFLAG", QString::number(isAutomatic));
}

// The file with its query and the scheme in it; empty when the address names no page.
QString localPageAt(const QString& address) {
  const QString file = VyrWebView::WebFile(address.section(u'?', 0, 0), VyrUtil::GetWebPath());
  if (file.isEmpty()) return {};
  QUrlQuery query(address.section(u'?', 1));
  // A colour already in the address wins. Otherwise "a.html?x=1" with a skin folder "black" ends
  // in "?x=1&color=black".
  if (!query.hasQueryItem("color"))
    query.addQueryItem("color", VyrCore::sharedInstance().GetCustomSetting().skin_foldername);
  return file + u'?' + query.toString(QUrl::FullyEncoded);
}

// Returns the short name, not the path found: load() resolves it again and adds the query.
QString sidePanelPageOf(const SecurityInfo& security) {
  const QString own = "ggcbl/" + VyrCore::sharedInstance().GetBreedTypeStr3(security.setcode, security.code) + ".html";
  return localPageAt(own).isEmpty() ? QStringLiteral("ggcbl/default.html") : own;
}

View* makeFailureNotice(const Callback<>& reload) {
  auto* notice = new View;
  notice->setFont(formFont());
  // The lambda copies `reload`, since the reference is no longer valid when the button is pressed.
  FormButton* button = formButton("重新加载", Action(notice, [reload] { reload(); }));
  auto* column = new QVBoxLayout(notice);
  column->setSpacing(12);
  column->addStretch();
  column->addWidget(new QLabel(VyrUtil::F("页面加载失败")), 0, Qt::AlignCenter);
  column->addWidget(button, 0, Qt::AlignCenter);
  column->addStretch();
  return notice;
}

}  // namespace

void registerWebPages(PageRegistry& pages) { pages.addClass<VyrWebViewController>("VyrWebViewController"); }

std::unique_ptr<DetailPage> makeDetailPage(DetailWindows::Kind, const VyrItemInfo& item) {
  auto page = std::make_unique<VyrWebViewController>(item);
  // Keeps viewDidAppear() from loading, as a popup loads in InitWithGGInfos2(), and lets load()
  // fall back to showing the address as text.
  page->m_bpopupflag = true;
  return page;
}

VyrWebViewController::VyrWebViewController(const VyrItemInfo& item, const QVariantMap& param)
    : VyrMacBaseViewController(item, param), m_address(item.runTag) {}

bool VyrWebViewController::isSidePanel() const { return m_item.type == "LocalURL3" && m_item.itemID == "ggcbl"; }

// --- what is shown ---

void VyrWebViewController::viewDidLoad() {
  view()->setBackground(webPageBackground());
  m_hasBegun = m_isLoaded = false;
}

void VyrWebViewController::viewDidAppear() {
  // The excluded kinds are started by other calls: popups by InitWithGGInfos2(), side panels by
  // InitWithGGInfos(), which first picks their page.
  if (!m_hasBegun && !m_bpopupflag && !m_webDelegate && !isSidePanel()) load();
}

void VyrWebViewController::changeScheme() {
  if (!isViewLoaded()) return;
  view()->setBackground(webPageBackground());
  send(m_text, &NoticeText::changeScheme);
  // Only local pages carry the scheme in their query, so only they have to load again.
  if (!m_web || !m_hasBegun || !m_web.get()->showsLocalPage()) return;
  m_hasBegun = false;
  if (view()->isOnScreen() || isSidePanel()) load();  // otherwise it loads when it appears
}

void VyrWebViewController::place(Element& content) {
  if (!content.superview()) view()->addSubview(&content);
  content.setPins({.left = 0, .top = 0, .right = 0, .bottom = NoticeBar::isNeeded(m_notice) ? -NoticeBar::kHeight : 0});
}

// Makes the web view on first use, but sets delegate, flag, background and place on every call;
// SetWebDelegate() calls it just for that.
VyrWebView& VyrWebViewController::web() {
  if (!m_web) m_web = new VyrWebView;
  VyrWebView& web = *m_web.get();
  web.setDelegate(m_webDelegate ? m_webDelegate : Weak<VyrWebViewDelegate>(this));
  web.m_bremoteflag = !m_webDelegate;
  // A remote page that names no background expects a white one.
  web.setPageBackground(isRemoteAddress(m_address) ? QColor(Qt::white) : webPageBackground());
  place(web);
  return web;
}

void VyrWebViewController::show(Shown shown) {
  if (shown == Shown::failure) {
    if (!m_failure) m_failure = makeFailureNotice(Callback<>(this, &VyrWebViewController::load));
    place(*m_failure.get());
  }
  send(m_web, &QWidget::setVisible, shown == Shown::page);
  send(m_text, &QWidget::setVisible, shown == Shown::text);
  send(m_failure, &QWidget::setVisible, shown == Shown::failure);
}

// --- loading ---

void VyrWebViewController::load() {
  if (m_webDelegate) return loadMylocalFile(m_address);
  // Called for its effect: viewDidLoad() clears m_hasBegun and m_isLoaded, so it has to run before
  // they are set.
  view();
  m_hasBegun = true;
  m_isLoaded = false;
  const QString address = withPlaceholdersFilled(m_address);
  if (isRemoteAddress(address)) {
    const bool hasBegun = web().LoadUrl(address);
    // Nothing is visible while the page loads; OnNavFinished() then brings up the page or the
    // failure notice.
    show(hasBegun ? Shown::nothing : Shown::failure);
  } else if (const QString page = localPageAt(address); !page.isEmpty()) {
    loadMylocalFile(page);
  } else if (m_bpopupflag) {
    // Takes m_address, not the filled copy, so that a notice's own words are never replaced as
    // placeholders.
    showNoticeText(m_address);
  } else {
    show(Shown::failure);
  }
}

void VyrWebViewController::loadMylocalFile(const QString& path) {
  if (m_webDelegate) m_address = path;  // for another try
  const bool hasBegun = web().LoadFile(path);
  show(hasBegun ? Shown::nothing : Shown::failure);
}

void VyrWebViewController::OnNavFinished(bool loaded) { loaded ? OnNavEnd() : show(Shown::failure); }

void VyrWebViewController::OnNavEnd() {
  m_isLoaded = true;
  show(Shown::page);
  tellSecurity();
}

void VyrWebViewController::SetWebDelegate(Weak<VyrWebViewDelegate> delegate) {
  m_webDelegate = delegate;
  if (m_web) web();
}

void VyrWebViewController::MyEvaluatingJavaScriptFromString(const QString& script) {
  if (m_web) m_web.get()->Evaluate(script);
}

bool VyrWebViewController::urlCall(const QString& url) {
  return VyrWebViewHelp::urlCall(url, {m_web.get()->isCallRemote(), m_web.get()->answerToCall(), vcdelegate});
}

// --- the security ---

void VyrWebViewController::InitWithGGInfos(const SecurityInfo& security) {
  if (security.isEmpty()) return;
  setCurrentSecurity(security);
  const QString before = m_address;
  if (isSidePanel()) m_address = sidePanelPageOf(security);
  if (!m_hasBegun || m_address != before)
    load();
  else if (m_isLoaded)
    tellSecurity();
}

void VyrWebViewController::tellSecurity() {
  VyrWebView* web = m_web.get();
  if (!web) return;
  // The `typeof` test lets pages without this function pass. One arg() call with all three values
  // fills them in a single pass, so a "%2" inside a name isn't taken for a place to fill.
  if (!curcode.isEmpty() && web->showsLocalPage())
    web->Evaluate(QStringLiteral("if (typeof OnStockChange === 'function') OnStockChange(%1, %2, %3)")
                      .arg(scriptLiteral(curcode), scriptLiteral(QString::number(cursetcode)), scriptLiteral(curname)));
  if (vcdelegate)
    web->Evaluate("[document.body ? document.body.offsetHeight : 0, innerHeight]",
                  Callback<const QVariant&>(this, &VyrWebViewController::OnMeasured));
}

// If the body grew by as much as the view did, its height depends on the view's: resizing to it would loop for ever.
void VyrWebViewController::OnMeasured(const QVariant& heights) {
  const int body = intOf(heights.toList().value(0)), view = intOf(heights.toList().value(1));
  const auto before = std::exchange(m_heights, {body, view});
  // After a body of 500 in a view of 400, a body of 600 in a view of 500 is ignored, as both grew
  // by 100; 600 in a view still at 400 is sent on. The new heights are remembered either way.
  if (body <= 0 || body == before.body || (before.body > 0 && body - before.body == view - before.view)) return;
  send(vcdelegate, &VyrVCProtocol::OnPushVC, PageMessage{{"MSGTYPE", MessageType::resizeWeb}, {"WEBHEIGHT", body}});
}

// --- notices ---

void VyrWebViewController::InitWithGGInfos2(const QVariantMap&) {
  m_address = decodedField(m_address);
  if (m_address.isEmpty()) m_address = textOfExtensionNotice(m_notice);
  // Taken before the substitute text is set below, so the bar knows that the real notice is
  // lacking and keeps its check box disabled.
  const bool hasText = !m_address.isEmpty();
  if (!hasText && m_notice.isExtensionNotice) m_address = VyrUtil::F("未能取得展期须知内容");
  if (!m_bar) {
    m_bar = new NoticeBar(Callback<>(this, &VyrWebViewController::closeNotice));
    view()->addSubview(m_bar.get());
    m_bar.get()->setPins({.left = 0, .right = 0, .bottom = 0, .height = NoticeBar::kHeight});
  }
  m_bar.get()->showOptions(m_notice, hasText);
  m_bar.get()->setVisible(NoticeBar::isNeeded(m_notice));
  load();
}

void VyrWebViewController::showNoticeText(const QString& text) {
  // A page from an earlier notice would otherwise keep running, hidden behind the text.
  send(m_web, &VyrWebView::Clear);
  if (!m_text) m_text = new NoticeText;
  place(*m_text.get());
  m_text.get()->showText(text);
  show(Shown::text);
}

void VyrWebViewController::closeNotice() { view()->window()->close(); }

// The window has closed, by whatever button: its page must not keep running unseen.
void VyrWebViewController::viewDidDisappear() {
  if (!m_bpopupflag) return;
  // The web view is emptied below, so the next security has to start a load and not just be told
  // to a page that is gone.
  m_hasBegun = false;
  send(m_web, &VyrWebView::Clear);
  show(Shown::nothing);
}
