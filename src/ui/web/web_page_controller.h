// The page of a frame item that names a web page, and of the detail windows. Its address is the item's run tag:
//
//   http://…, https://…            a remote page
//   a file below webApp/app        a local page; it is told the colour scheme, and the security by `OnStockChange`
//   anything else                  in a detail window the text of a notice, elsewhere a page that can't be loaded
//
// It loads when it first appears or gets its first security; only then is the web engine started.
#pragma once

#include "ui/shell/page/page.h"
#include "ui/web/detail_windows.h"
#include "ui/web/web_view.h"

class NoticeBar;
class NoticeText;
class PageRegistry;

// Addresses may hold these. The application leaves their values, "address:port", under them in its object centre.
inline constexpr QLatin1String kCloudAddress("##vyrcloudaddress_tp##"), kCalcAddress("##vyrcloudaddress_calc##"),
    kHongKongCalcAddress("##vyrcloudaddress_hkcalc##"), kExtendedCalcAddress("##vyrcloudaddress_excalc##");

void registerWebPages(PageRegistry& pages);
std::unique_ptr<DetailPage> makeDetailPage(DetailWindows::Kind kind, const VyrItemInfo& item);

class VyrWebViewController : public VyrMacBaseViewController, public DetailPage, public VyrWebViewDelegate {
 public:
  explicit VyrWebViewController(const VyrItemInfo& item = {}, const QVariantMap& param = {});

  void InitWithGGInfos(const SecurityInfo& security) override;
  void changeScheme() override;  // a local page is loaded again

  // --- in a detail window ---
  void setNoticeOptions(const NoticeOptions& options) override { m_notice = options; }
  View* detailView() override { return view(); }
  void ReInitItem(const VyrItemInfo& item) override { m_address = item.runTag; }
  void InitWithGGInfos2(const QVariantMap& request) override;

  // --- for a screen with a page and commands of its own ---
  // It answers the web view in place of this object, and hears calls of local pages only.
  void SetWebDelegate(Weak<VyrWebViewDelegate> delegate);
  // `path` may end in "?" and a query. The page is hidden until `OnNavEnd`.
  void loadMylocalFile(const QString& path);
  void OnNavEnd();
  // A notice with a button for another try stands in place of the page.
  bool hasFailed() const { return m_failure && m_failure.get()->isVisible(); }
  void MyEvaluatingJavaScriptFromString(const QString& script);
  VyrWebView* webView() const { return m_web.get(); }  // null before the first load

  bool urlCall(const QString& url) override;
  void OnNavFinished(bool loaded) override;

 protected:
  void viewDidLoad() override;
  void viewDidAppear() override;
  void viewDidDisappear() override;

 private:
  enum class Shown { nothing, page, text, failure };

  bool isSidePanel() const;
  VyrWebView& web();
  void load();
  void showNoticeText(const QString& text);
  void show(Shown shown);
  void place(Element& content);
  void closeNotice();
  void tellSecurity();
  void OnMeasured(const QVariant& heights);

  QString m_address;
  NoticeOptions m_notice;
  Weak<VyrWebViewDelegate> m_webDelegate;
  bool m_hasBegun = false, m_isLoaded = false;
  struct {
    int body = 0, view = 0;
  } m_heights;

  Weak<VyrWebView> m_web;
  Weak<NoticeText> m_text;
  Weak<View> m_failure;
  Weak<NoticeBar> m_bar;
};
