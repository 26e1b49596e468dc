// The panels of one security, linked as in a side panel, with the market's world answering their requests.
#pragma once

#include <gtest/gtest.h>

#include "market/quotes/request_table.h"
#include "support/screen_fixture.h"
#include "ui/quotes/panels/base_quote_panel.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/quotes/panels/panel_messages.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/quotes/quotepanel/quote_panel.h"

// Receives what the panels tell their page and only keeps it, so a test can look at the messages
// afterwards.
struct PanelHost : View, VyrVCProtocol {
  QList<PageMessage> messages;
  void OnPushVC(const PageMessage& message) override { messages << message; }

  QList<PageMessage> take(QLatin1String type) {
    // Messages of other types are thrown away too, so each call sees only what came since the last
    // one.
    QList<PageMessage> found = std::exchange(messages, {});
    found.removeIf([&](const PageMessage& message) { return messageType(message) != type; });
    return found;
  }
};

struct LinkedPanels {
  explicit LinkedPanels(PanelForm form = PanelForm::expandable, BookLayout layout = BookLayout::withComputedCage) {
    base.m_ntickflag = int(form);
    book.SetTickFlag(layout);
    // The base panel reaches the book and the trades through these two pointers, which have to be
    // set before a security is shown.
    base.m_mmpdelegate = &book;
    base.m_tickdelegate = &trades;
    for (Page* page : pages()) {
      page->vcdelegate = &host;
      host.addSubview(page->view());
    }
    host.setFrame({0, 0, 310, 480});
    base.view()->setFrame({0, 0, 310, 268});
    book.view()->setFrame({0, 270, 180, 210});
    trades.view()->setFrame({180, 270, 130, 210});
    showAndSettle(host);
  }

  std::array<Page*, 3> pages() { return {&base, &book, &trades}; }
  void show(int market, const QString& code) {
    for (Page* page : pages()) page->InitWithGGInfos({.code = code, .setcode = market});
  }

  QStringList texts() {
    QStringList all;
    for (const PanelText& text : base.panel().picture().texts) all << text.text;
    return all;
  }
  // The value that follows a caption.
  QString figure(const QString& caption) {
    // A missing caption gives a text of its own, so a failed comparison tells it from a caption
    // with an empty value.
    const QStringList all = texts();
    return all.contains(caption) ? all.value(all.indexOf(caption) + 1) : QString("no such caption");
  }
  // As those do who click everything twice.
  void clickImage(const QString& name) {
    for (const PanelImage& image : base.panel().picture().images)
      if (image.name == name) {
        // The place is read before the first click, since a click can redraw the picture that this
        // loop walks through. For the same reason the function returns right after the clicks.
        const QPoint place = image.frame.center().toPoint();
        QTest::mouseClick(base.view(), Qt::LeftButton, {}, place);
        QTest::mouseDClick(base.view(), Qt::LeftButton, {}, place);
        return QTest::mouseRelease(base.view(), Qt::LeftButton, {}, place);
      }
    ADD_FAILURE() << "no image " << name.toStdString();
  }

  // Declared before the pages and so destroyed after them, because it holds their views.
  PanelHost host;
  VyrBaseInfoViewController base;
  VyrMmpViewController book;
  VyrTickViewController trades;
};

struct PanelFixture : testing::Test, ScreenFixture {
  PanelFixture() {
    world.setTime(10 * 3600);
    settings.nGGReflushTime = 3600;  // the tests start the rounds
  }

  // Answers the `count` oldest requests; by default all, also those that the answers lead to.
  void serve(std::size_t count = 100) {
    // The size is read anew each time, since settling can send further requests. The count of 100
    // ends the loop even if every answer leads to another request.
    for (; count > 0 && served < quotes.submitted.size(); --count) {
      const std::string request = vyr::textAt(quotes.submitted[served++]->Get("Body"), 0);
      // The first two bytes name the function, the low one first. Without the casts a byte from
      // 0x80 up would become negative and spoil the number.
      const auto function = std::uint16_t(std::uint8_t(request[0]) | std::uint8_t(request[1]) << 8);
      quotes.answer(market::answerQuote(world, function, request).body);
      // Events are handled at the end of a batch, so answers to requests sent together arrive
      // together.
      if (count == 1 || served == quotes.submitted.size()) settle();
    }
  }
  // Answers the oldest request with another record than the world's.
  template <class Record>
  void serveWith(const Record& record) {
    // The request counts as served, or the next serve() would answer it a second time.
    ++served;
    answer(record);
  }

  market::World world{1, 2026'03'02};
  // The place in quotes.submitted of the oldest request without an answer.
  std::size_t served = 0;
};
