#include "ui/shell/frame/page_factory.h"

#include "foundation/diagnostics/log_file.h"
#include "settings/screen_texts.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/shell/frame/plugin_loader.h"
#include "ui/theme/colour_set.h"

namespace {

struct ClassRule {
  QString VyrItemInfo::*field;
  const char* value;
  const char* className;
};

constexpr auto kType = &VyrItemInfo::type, kTemplate = &VyrItemInfo::templateName;
constexpr ClassRule kClassRules[] = {
    {kType, "JyURL", "VyrWebViewController"},
    {kType, "LocalURL", "VyrWebViewController"},
    {kType, "LocalURL2", "VyrWebViewController"},
    {kType, "LocalURL3", "VyrWebViewController"},
    {kType, "LocalURL4", "VyrWebViewController"},
    {kType, "LocalURL5", "VyrWebViewController"},
    {kType, "NetURL", "VyrWebViewController"},
    {kType, "SafariURL", "VyrWebViewController"},
    {kType, "HQGG", "VyrGGViewController"},
    {kType, "HQMG", "VyrMGViewController"},
    {kType, "ZXG", "VyrZXGViewController"},
    {kType, "FXT", "VyrFxtViewController"},
    {kType, "FXTZH", "VyrFxtZhViewController"},
    {kType, "ZST", "VyrZstViewController"},
    {kType, "FSFX", "VyrFxZstViewController"},
    {kType, "TICK", "VyrTickViewController"},
    {kType, "MMP", "VyrMmpViewController"},
    {kType, "GGBASEINFO", "VyrBaseInfoViewController"},
    {kType, "GGRELATIONBLOCK", ""},
    {kTemplate, "ViewLayout", "VyrViewLayoutViewController"},
    {kTemplate, "Tab", "VyrTabViewController"},
    {kTemplate, "VScroll", "VyrScrollViewController"},
    {kType, "Observe", "VyrObserveViewController"},
};

// Empty when the item names none.
QString pageClassOf(const VyrItemInfo& item) {
  if (item.templateName == "Dylib") {
    PluginLoader& plugins = PluginLoader::sharedInstance();
    return plugins.LoadDylib(item.dylibname) ? plugins.GetDylib_ClassName(item.itemID) : QString();
  }
  if (item.templateName == "Custom") {
    const QString name = PageRegistry::sharedInstance().GetVyrRegisterViewControllorClassName(item.itemID);
    return name == "FSFX" ? "VyrFxZstViewController" : name == "F10" ? "VyrF10ViewController" : name;
  }
  for (const ClassRule& rule : kClassRules)
    if (item.*rule.field == QLatin1String(rule.value)) return QLatin1String(rule.className);
  return {};
}

bool isRowOfSegments(const VyrItemInfo& item) {
  const QString barPlace = item.runTagField(0);
  return !item.childItems.empty() && (item.templateName == "Tab" || barPlace == "top" || barPlace == "bottom");
}

class NoticeView : public View {
 public:
  explicit NoticeView(const QString& text) { setAccessibleName(text); }

 protected:
  void draw(Canvas& canvas) override {
    const VyrColorSet& colors = VyrColorSet::sharedInstance();
    canvas.setFill(colors.GetColor("SCGrid", "BackColor"));
    canvas.fillRect(bounds());
    canvas.text(accessibleName(), bounds().adjusted(8, 8, -8, -8), systemFont(14),
                colors.GetColor("Default", "NoteTxtColor"), Qt::AlignCenter | Qt::TextWordWrap);
  }
};

class NoticePage : public Page {
 public:
  using Page::Page;
  void changeScheme() override { view()->redraw(); }

 protected:
  std::unique_ptr<View> loadView() override {
    const QString name = m_item.title.isEmpty() ? m_item.itemID : m_item.title;
    return std::make_unique<NoticeView>(VyrUtil::F(QStringLiteral("无法显示页面“%1”：界面配置有误").arg(name)));
  }
};

}  // namespace

std::unique_ptr<Page> CreateViewController(const VyrItemInfo& item, const QVariantMap& param) {
  const bool takesParam = item.templateName == "Dylib" || item.templateName == "Custom";
  return PageRegistry::sharedInstance().make(pageClassOf(item), item, takesParam ? param : QVariantMap());
}

std::unique_ptr<Page> createPageOrNotice(const VyrItemInfo& item) {
  if (std::unique_ptr<Page> page = CreateViewController(item)) return page;
  XLog::shared().write(1, ("no page for the frame item " + item.itemID + " " + item.title).toStdString());
  return std::make_unique<NoticePage>(item);
}

bool isOffered(const VyrItemInfo& item) {
  if (item.templateName == "Dylib") return true;  // a plug-in is loaded when its page is shown
  const QString className = pageClassOf(item);
  if (className.isEmpty()) return true;
  if (!PageRegistry::sharedInstance().hasClass(className)) return false;
  return !isRowOfSegments(item) || std::ranges::any_of(item.childItems, isOffered);
}

bool IsVyrMacGGViewController(const Page& page) {
  static const QStringList classes{"VyrGGViewController",    "VyrFxtViewController", "VyrFxtZhViewController",
                                   "VyrFxZstViewController", "VyrZstViewController", "VyrTickViewController",
                                   "VyrMmpViewController",   "VyrWebViewController", "VyrTabViewController",
                                   "VyrF10ViewController",   "VyrMGViewController",  "VyrGgInfoComboController",
                                   "VyrTradeController"};
  return classes.contains(page.className());
}
