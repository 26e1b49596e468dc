/*
 * Reads the file of share pairs into a new table that replaces the former one; a file that can't
 * be opened counts as empty text.
 */
#include "ui/shell/core/share_pairs.h"

#include <QFile>

#include "settings/home_paths.h"
#include "ui/shell/core/core_object.h"

AHBlockInfo& AHBlockInfo::sharedInstance() { return VyrCore::sharedInstance().part<AHBlockInfo>(); }

void AHBlockInfo::initXML() {
  QFile file(homeFile("config/ahblock.xml"));
  const bool isOpen = file.exists() && file.open(QIODevice::ReadOnly);
  m_table = securities::RelatedSharesTable(isOpen ? file.readAll().toStdString() : std::string());
}
