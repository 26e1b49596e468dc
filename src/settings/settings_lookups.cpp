#include "formula/engine/storage/formula_store.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/text/gbk.h"
#include "platform/base/xml_nodes.h"
#include "securities/index_codes.h"
#include "settings/home_paths.h"
#include "settings/user_settings.h"

int CustomSetting::GetCfgDomain(const QString& code, int setcode) {
  return securities::memberListOf(setcode, code.toStdString());
}

void CustomSetting::LoadToolBarInfo() {
  m_toolbar_dict.clear();
  for (const XmlNode& group : XmlDocument::read(homeFile("config/zstoolbar.xml")).root().select("/Nodes/NodesLx")) {
    QList<ToolBarItem> items;
    for (const XmlNode& item : group.children("Item"))
      items.append({item.GetAttributeStringValue("Code"), item.GetAttributeStringValue("SetCode"),
                    item.GetAttributeStringValue("Jc"), item.GetAttributeStringValue("Name")});
    m_toolbar_dict.insert(group.GetAttributeStringValue("ID"), items);
  }
}

void CustomSetting::WriteDebugLog(const QString& text) const {
  if (m_bdebuglog) XLog::shared().write(0, text.toStdString());
}

int CustomSetting::GetZbIndex(CMainCalcInterface* engine, const QString& name) {
  constexpr int kIndicators = 0;
  const auto gbk = engine && !name.isEmpty() ? foundation::utf8ToGbkExactly(name.toStdString()) : std::nullopt;
  const tag_INDEXINFO* formula = gbk ? engine->FindFormulaByName(kIndicators, gbk->view()) : nullptr;
  return formula ? formula->nIndexNo : -1;
}

QString CustomSetting::GetPhoneInfo(const QString& identifier) {
  struct Model {
    const char* family;
    int first, last;  // the number after the comma
    const char* name;
  };
  static constexpr Model kModels[] = {
      {"iPhone1", 1, 1, "iPhone 1G"},   {"iPhone1", 2, 2, "iPhone 3G"},      {"iPhone2", 1, 1, "iPhone 3GS"},
      {"iPhone3", 1, 2, "iPhone 4"},    {"iPhone4", 1, 1, "iPhone 4S"},      {"iPhone5", 1, 2, "iPhone 5"},
      {"iPhone5", 3, 4, "iPhone 5C"},   {"iPhone6", 1, 2, "iPhone 5S"},      {"iPhone7", 1, 1, "iPhone 6 Plus"},
      {"iPhone7", 2, 2, "iPhone 6"},    {"iPhone8", 1, 1, "iPhone 6s"},      {"iPhone8", 2, 2, "iPhone 6s Plus"},
      {"iPhone8", 4, 4, "iPhone SE"},   {"iPhone9", 1, 1, "iPhone 7"},       {"iPhone9", 2, 2, "iPhone 7 Plus"},
      {"iPhone10", 1, 1, "iPhone 8"},   {"iPhone10", 2, 2, "iPhone 8 Plus"}, {"iPhone11", 1, 1, "iPhone X"},
      {"iPod1", 1, 1, "iPod Touch 1G"}, {"iPod2", 1, 1, "iPod Touch 2G"},    {"iPod3", 1, 1, "iPod Touch 3G"},
      {"iPod4", 1, 1, "iPod Touch 4G"}, {"iPod5", 1, 1, "iPod Touch 5G"},    {"iPad1", 1, 1, "iPad 1G"},
      {"iPad2", 1, 4, "iPad 2"},        {"iPad2", 5, 7, "iPad Mini 1G"},     {"iPad3", 1, 3, "iPad 3"},
      {"iPad3", 4, 6, "iPad 4"},        {"iPad4", 1, 3, "iPad Air"},         {"iPad4", 4, 6, "iPad Mini 2G"}};
  if (identifier == "i386" || identifier == "x86_64") return "iPhone Simulator";
  for (const Model& model : kModels)
    for (int number = model.first; number <= model.last; ++number)
      if (identifier == QString("%1,%2").arg(QLatin1String(model.family)).arg(number)) return QLatin1String(model.name);
  return identifier;
}
