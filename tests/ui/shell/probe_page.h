// A page that notes what it is told, for the tests of the containers and the main window.
#pragma once

#include "support/screen_fixture.h"
#include "ui/shell/page/page.h"

class ProbePage : public Page {
 public:
  ProbePage(const VyrItemInfo& item, const QVariantMap& param, QStringList& journal)
      : Page(item, param), m_journal(journal) {}

  const QVariantMap& param() const { return m_param; }
  void InitWithGGInfos(const SecurityInfo& security) override {
    if (!security.isEmpty()) note("takes " + security.code + "/" + QString::number(security.target()));
  }
  void OnPushVC(const PageMessage& message) override { note("hears " + messageType(message)); }
  void OnSwitchGg(const SecurityInfo& security) override { note("opens " + security.code); }
  void SWitchGg_F5() override { note("F5"); }
  void RefreshView() override { note("refreshes"); }
  bool SwithViewWithZoneID(const QString& zoneId) override { return m_item.zones.value(0) == zoneId; }
  void changeScheme() override { note("recolours"); }

 protected:
  void viewDidAppear() override { note("appears"); }
  void viewDidDisappear() override { note("leaves"); }

 private:
  void note(const QString& what) { m_journal << m_item.title + " " + what; }
  QStringList& m_journal;
};

// Lists follow the security, the other classes don't.
struct ProbeFixture : ScreenFixture {
  ProbeFixture() {
    for (const char* name :
         {"VyrMGViewController", "VyrZXGViewController", "VyrGgComboController", "VyrHqComboController"})
      pages.addClass(QLatin1String(name), [this](const VyrItemInfo& item, const QVariantMap& param) {
        auto page = std::make_unique<ProbePage>(item, param, journal);
        made[item.title] = page.get();
        return page;
      });
  }

  // What has happened since the last call.
  QString news() { return std::exchange(journal, {}).join(", "); }

  QStringList journal;
  QHash<QString, ProbePage*> made;  // by title
};
