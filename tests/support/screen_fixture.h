// All that a screen needs around it: folders with the shipped tree, the core object with theme and settings, a bridge
// whose quote session the test answers, and an application that notes what it is asked.
//
//   struct OrderBook : testing::Test, ScreenFixture {};
//
//   TEST_F(OrderBook, ShowsItsAnswer) {
//     VyrMmpViewController panel;
//     panel.InitWithGGInfos({.code = "600000", .setcode = 1});
//     showAndSettle(*panel.view());
//     EXPECT_EQ(lastRequest<marketdata::OrderBookRequest>()->levels, 5);
//     answer(marketdata::OrderBookAnswer{...});
//   }
//
// Destroy the screens before the fixture.
#pragma once

#include <QStringList>

#include "marketdata/base_quote.h"
#include "marketdata/record.h"
#include "platform/base/xml_nodes.h"
#include "support/fakes/fake_core.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "trading/trading_core.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/shell/page/security_info.h"
#include "ui/widgets/scheme_palette.h"

class FakeApplication : public VYRCoreSDKDelegate {
 public:
  explicit FakeApplication(SessionMgrBridge& bridge) : m_bridge(bridge) { setAppServices(this); }

  QList<SecurityInfo> opened;  // by SWitchGg, SWitchGg2 and SWitchGgToZst
  QStringList alerts;          // by popAlertInfo
  QList<int> keys;             // that a screen handed on

  SessionMgrBridge* GetSessionMgr() override { return &m_bridge; }
  const ColourInfo* GetColorInfo() override { return &VyrCore::sharedInstance().GetColorInfo(); }
  void SWitchGg(const QString& code, int setcode, const QString& name) override {
    opened.append({code, setcode, name});
  }
  void SWitchGg2(const QString& code, int setcode, const QString& name, const QVariantList& relations) override {
    opened.append({code, setcode, name, {{"RELATIONS", relations}}});
  }
  void SWitchGgToZst(const QString& code, int setcode, const QString& name) override { SWitchGg(code, setcode, name); }
  void popAlertInfo(const QString& text) override { alerts << text; }
  void ProcesskeyDown(QKeyEvent* event, int, QWidget*) override { keys << event->key(); }

 private:
  SessionMgrBridge& m_bridge;
};

struct ScreenFixture {
  ScreenFixture() {
    applySchemePalette();
    VyrMacCore_Init(pages);
  }

  TestFolders folders;
  vyr::test::FakeBridge fake;
  vyr::test::FakeSession& quotes = fake.connect(SessionType::quotes);
  FakeApplication application{fake.bridge};
  VyrCore core;
  CustomSetting& settings = core.GetCustomSetting();
  VyrJyCoreV2 trading{settings, fake.bridge};
  PageRegistry& pages = PageRegistry::sharedInstance();

  // The requests of one function so far, oldest first.
  template <class Request>
  std::vector<Request> requests() const {
    std::vector<Request> found;
    for (const auto& job : quotes.submitted)
      if (auto request = marketdata::read<Request>(vyr::textAt(job->Get("Body"), 0))) found.push_back(*request);
    return found;
  }
  template <class Request>
  std::optional<Request> lastRequest() const {
    const std::vector<Request> all = requests<Request>();
    return all.empty() ? std::nullopt : std::optional(all.back());
  }

  // Answers the oldest request that has no answer yet, and lets the screen take it. Every chart also asks for the base
  // quote; where a test has none for it, the answer is empty.
  template <class Record>
  void answer(const Record& record) {
    if constexpr (!std::is_same_v<Record, marketdata::BaseQuoteAnswer>)
      while (const auto open = quotes.oldestOpen()) {
        if (!marketdata::read<marketdata::BaseQuoteRequest>(open->body())) break;
        quotes.answer({});
      }
    quotes.answer(std::optional<std::string>(marketdata::write(record)).value());
    settle();
  }

  // 0 is the dark scheme, 1 the light one. The test itself calls `changeScheme` of its screen.
  void useScheme(int index) {
    core.ChangeScheme(index);
    applySchemePalette();
  }

  // A frame item as it would stand in the configuration.
  static VyrItemInfo frameItem(const QByteArray& xml) {
    return FrameConfigInfo::GetItemFromXMLNode(XmlDocument::parse(xml).root());
  }
  // Puts these function tabs in place of the shipped ones.
  static void useFrame(const QByteArray& items) {
    FrameConfigInfo::sharedInstance().frameItems = frameItem("<Frame>" + items + "</Frame>").childItems;
  }
};
