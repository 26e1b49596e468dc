// The smallest plug-in: one page, for the frame item "SAMPLE".
#include "ui/shell/frame/page_registry.h"
#include "ui/shell/frame/plugin_loader.h"

namespace {

class SamplePlugin final : public VyrPlugin {
  void addClasses(PageRegistry& pages) override { pages.addClass<Page>("SamplePage"); }
  QString GetClassNameFromID(const QString& itemId) const override {
    return itemId == "SAMPLE" ? QStringLiteral("SamplePage") : QString();
  }
};

}  // namespace

extern "C" VyrPlugin* testdyna() {
  static SamplePlugin plugin;
  return &plugin;
}
