#include "foundation/diagnostics/log_file.h"
#include "platform/xml_nodes.h"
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
