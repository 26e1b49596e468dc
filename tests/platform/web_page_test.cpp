// Pages whose scripts call the program: from the page, from frames inside it, and back.
#include "platform/web/web_page.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "support/screens.h"

static const bool schemesAreKnown = (WebPage::registerSchemes(), true);

namespace {

struct Page : WebPage {
  bool allows(const QUrl& url, const QUrl&) override {
    asked << url.fileName();
    return url.isLocalFile() && !url.fileName().contains("secret");
  }
  void called(const QString& link, const QUrl& origin) override {
    links << link;
    origins << origin.scheme();
    if (stopsAfter == links.size()) delete this;
  }
  void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& text, int, const QString&) override {
    complaints << text;
  }
  QStringList asked, links, origins, complaints;
  int stopsAfter = -1;
};

class WebPages : public testing::Test {
 protected:
  void write(const QString& name, const QByteArray& content) {
    QFile file(folder.filePath(name));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write("<!DOCTYPE html><meta charset='utf-8'>" + content) > 0);
  }
  void load(Page& page, const QString& name) {
    bool loaded = false;
    const auto connection =
        QObject::connect(&page, &QWebEnginePage::loadFinished, [&](bool ok) { loaded = loaded || ok; });
    page.load(QUrl::fromLocalFile(folder.filePath(name)));
    EXPECT_TRUE(QTest::qWaitFor([&] { return loaded; }, 60000));
    QObject::disconnect(connection);
  }
  QString valueOf(Page& page, const QString& script) {
    QString result;
    bool answered = false;
    page.runJavaScript(script, [&](const QVariant& value) {
      result = value.toString();
      answered = true;
    });
    EXPECT_TRUE(QTest::qWaitFor([&] { return answered; }, 60000));
    return result;
  }
  QTemporaryDir folder;
};

}  // namespace

TEST_F(WebPages, CallFromThePageAndFromAFrameInside) {
  write("inner.html", "<script>setTimeout(() => location = 'vyr-frame:WebCall;;inner', 50)</script>");
  write("page.html",
        "<iframe src='inner.html'></iframe><script>var ticks = 0;"
        "function call(what) { location = 'js-frame:' + encodeURIComponent(what); }"
        "function heard(text) { window.last = text; }</script>");
  Page page;
  load(page, "page.html");
  ASSERT_TRUE(QTest::qWaitFor([&] { return page.links.size() == 1; }, 60000));
  EXPECT_EQ(page.links[0], "vyr-frame:WebCall;;inner");
  page.runJavaScript("call('测'); setTimeout(() => call('b'), 100)");
  ASSERT_TRUE(QTest::qWaitFor([&] { return page.links.size() == 3; }, 60000));
  EXPECT_EQ(page.links.mid(1), QStringList({"js-frame:%E6%B5%8B", "js-frame:b"}));
  EXPECT_EQ(page.origins, QStringList({"file", "file", "file"}));
  const QString text = QString("'\"\\\r\n</script><!--测%1 ${x}`").arg(QChar(0x2028));
  EXPECT_TRUE(page.call("window.heard", {text}));
  EXPECT_EQ(valueOf(page, "last"), text);  // the page has stayed
  EXPECT_FALSE(page.call("alert(1);heard", {text}));
  page.call("ofAnother.page", {text});
  EXPECT_EQ(valueOf(page, "last"), text);
  EXPECT_TRUE(page.complaints.filter("ofAnother").isEmpty());
}

TEST_F(WebPages, LoadOnlyWhatIsAllowed) {
  write("secret.js", "1");
  write("page.html", "<script src='secret.js' onerror='window.state = \"refused\"'></script>");
  Page page;
  load(page, "page.html");
  EXPECT_EQ(valueOf(page, "state"), "refused");
  EXPECT_TRUE(page.asked.contains("page.html") && page.asked.contains("secret.js"));
}

TEST_F(WebPages, MayGoWhileTheyAreCalled) {
  write("page.html", "<p>x</p>");
  auto* page = new Page;
  const QPointer<QObject> watched(page);
  load(*page, "page.html");
  page->stopsAfter = 1;
  page->runJavaScript("location = 'vyr-frame:a'");
  EXPECT_TRUE(QTest::qWaitFor([&] { return !watched; }, 60000));
  settle();
}
