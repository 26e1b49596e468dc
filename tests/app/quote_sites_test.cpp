/*
 * Starts the program with a list of quote sites and checks which site is chosen next and when the
 * login window for extended quotes opens and closes.
 */
#include <gtest/gtest.h>

#include <QPushButton>

#include "app/quote_site_choice.h"
#include "support/program_fixture.h"

namespace {

struct QuoteSites : testing::Test, ProgramFixture {};

}  // namespace

TEST_F(QuoteSites, RotateThroughTheListFromItsDefaultHost) {
  // DefHost names an ID, so the start is at "c". The next one wraps round to the first host, with
  // port 1 and index 0.
  folders.write("config/ulmex.xml", R"(<Optional><TAEngine><Proxy/><Log/><ClusterGroup><Cluster ID="100" DefHost="3">
    <Host ID="1" Name="a" Addr="127.0.0.1" Port="1"/><Host ID="2" Name="b" Addr="127.0.0.1" Port="2"/>
    <Host ID="3" Name="c" Addr="127.0.0.1" Port="3"/></Cluster></ClusterGroup></TAEngine></Optional>)");
  ASSERT_TRUE(start());
  QuoteSiteChoice& sites = application->quoteSites();
  EXPECT_EQ(sites.GetHqLoginSite().value().sname, "c");
  EXPECT_EQ(sites.getNextHqLoginSite().value().nport, 1);
  sites.dealChangeNextHqSite();
  EXPECT_EQ(sites.m_ncurhqsite, 0);
  // The text is an index counted from zero and not an ID: "1" gives "b", whose ID is 2.
  sites.DoAfterFindHqBest("1");
  sites.m_bfindbestflag = true;
  EXPECT_EQ(sites.GetHqLoginSite().value().sname, "b");

  application->PopSfHqLoginWindow();  // this list has no extended quotes
  ASSERT_TRUE(
      reaches([&] { return std::ranges::count(allShown<QPushButton>(), QString("重试"), &QPushButton::text) == 1; }));
}

TEST_F(QuoteSites, TheWindowOfTheExtendedQuotesClosesWhenTheyCome) {
  ASSERT_TRUE(start());
  application->PopSfHqLoginWindow();
  EXPECT_TRUE(application->tradeLogin().window().isVisible());
  EXPECT_TRUE(reaches([&] { return !application->tradeLogin().window().isVisible(); }));
  // Asked again at once, it must leave the window closed.
  application->PopSfHqLoginWindow();
  EXPECT_FALSE(application->tradeLogin().window().isVisible()) << "not again so soon";
}
