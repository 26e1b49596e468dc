/*
 * Holds one security's studies in memory and mirrors them to its file. Adding and deleting go
 * through SaveDrawToolData, which writes the whole list, tells the other stores if that worked,
 * and calls onChanged in either case. A store on the same file answers by loading it again. The
 * last load decides which file is written, so it must precede the first change.
 */
#include "ui/charts/kline/studies/drawing_store.h"

#include <QFileInfo>

#include "bridge/notices/popup_notice.h"
#include "platform/base/notifications.h"
#include "ui/charts/kline/studies/study_geometry.h"

namespace {

constexpr QLatin1String kStudiesSaved("MSG_STUDIES_SAVED");  // "FILE"

}  // namespace

DrawingStore::DrawingStore() { NotificationCenter::shared().observe(this, kStudiesSaved, &DrawingStore::OnSaved); }

void DrawingStore::LoadDrawToolData(int market, const QString& code) {
  m_market = market;
  m_code = code;
  const auto loaded = loadStudies(market, code);
  if (!loaded) {
    const QString text = QStringLiteral("%1 的画线文件无法读取, 原文件另存为 %2.bad");
    NotificationCenter::shared().post(kPopupInfo, text.arg(code, QFileInfo(studyFile(market, code)).fileName()));
  }
  m_studies = loaded.value_or(std::vector<VyrDrawTool_Data>());
  // isDrawable accepts parallels with two anchors, so the size test asks for all three. It rejects
  // unknown kinds in turn, whose anchorCount of 0 would pass the size test.
  std::erase_if(m_studies, [](const VyrDrawTool_Data& study) {
    return !isDrawable(study) || study.pointsarr.size() < anchorCount(kindOf(study));
  });
  onChanged();
}

void DrawingStore::add(VyrDrawTool_Data study) {
  study.nsetcode = m_market;
  study.strzqdm = m_code;
  m_studies.push_back(std::move(study));
  SaveDrawToolData();
}

void DrawingStore::remove(size_t index) {
  m_studies.erase(m_studies.begin() + std::ptrdiff_t(index));
  SaveDrawToolData();
}

void DrawingStore::DelAllDrawLine(const KlinePeriod& period) {
  if (std::erase_if(m_studies, [&](const VyrDrawTool_Data& study) { return isInPeriod(study, period); }) > 0)
    SaveDrawToolData();
}

void DrawingStore::SaveDrawToolData() {
  const QString file = studyFile(m_market, m_code);
  if (saveStudies(m_market, m_code, m_studies))
    NotificationCenter::shared().post(kStudiesSaved, this, {{"FILE", file}});
  else
    NotificationCenter::shared().post(kPopupInfo, QStringLiteral("画线未能保存，请检查磁盘空间和权限。"));
  onChanged();
}

void DrawingStore::OnSaved(const Notice& notice) {
  // The sender's own list is already current. Loading posts no kStudiesSaved, so stores can't set
  // each other off in a loop.
  if (!notice.isFrom(this) && notice.userInfo.value("FILE") == studyFile(m_market, m_code))
    LoadDrawToolData(m_market, m_code);
}
