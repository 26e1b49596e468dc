/*
 * Plays the server for the company page and checks the tabs, the text and the requests that
 * follow. An answer with sections fills the tabs and leads to a request for the text of the first
 * one, and a click on a tab asks for another. Answers have to be given in the order of the
 * requests, so most tests send the sections before any text. The cases after that cover late, cut,
 * missing and endless answers.
 */
#include <gtest/gtest.h>

#include "support/screen_fixture.h"
#include "ui/quotes/companyinfo/company_info_view.h"

namespace {

struct CompanyInfo : testing::Test, ScreenFixture {
  using Text = marketdata::CompanyTextAnswer;
  using TextRequest = marketdata::CompanyTextRequest;

  CompanyInfo() {
    page.InitWithGGInfos({.code = "830799", .setcode = 2});
    page.view()->resize(800, 600);
    showAndSettle(*page.view());
  }
  // `length` applies to the first section alone, the one that is asked for without a click.
  void answerSections(int length = 100) {
    answer(marketdata::CompanySectionsAnswer{
        {{"最新提示", "a.txt", 0, length}, {"公司概况", "a.txt", 100, 50}, {"财务分析", "a.txt", 150, 50}}});
  }
  // An index past the last tab is allowed: the pointer must stay an arrow there, and the click
  // must do nothing.
  void clickTab(int index) {
    QTest::mouseMove(&f10, f10.tabFrame(index).center().toPoint());
    EXPECT_EQ(f10.cursor().shape(), index < f10.tabCount() ? Qt::PointingHandCursor : Qt::ArrowCursor);
    QTest::mouseClick(&f10, Qt::LeftButton, {}, f10.tabFrame(index).center().toPoint());
  }

  const marketdata::SecurityKey company{0, "830799"};
  VyrF10ViewController page;
  EUF10& f10 = page.f10();
};

TEST_F(CompanyInfo, ShowsOnlyTheSectionThatWasChosenLast) {
  answerSections();
  answer(Text{company, "├──┼──┤\r\n│ab│"});
  EXPECT_EQ(f10.textValue(), "───────\n   ab   ");
  clickTab(1);
  clickTab(2);
  clickTab(2);
  clickTab(6);
  // One request for the first section and one each for tabs 1 and 2. The second click on tab 2 and
  // the click beside the tabs add none.
  EXPECT_EQ(requests<TextRequest>().size(), 3);
  // The text of tab 1 arrives when tab 2 is already chosen, so it must not appear.
  answer(Text{company, "概况"});
  EXPECT_EQ(f10.textValue(), "");
  answer(Text{company, "财务"});
  EXPECT_EQ(f10.textValue(), "财务");
}

TEST_F(CompanyInfo, TheSectionsOfTheSecurityBeforeLeadToNoRequest) {
  page.InitWithGGInfos({.code = "999999", .setcode = 1});
  answerSections();
  EXPECT_TRUE(requests<TextRequest>().empty());
  answer(marketdata::CompanySectionsAnswer{});
  EXPECT_EQ(f10.tabCount(), 0);
  EXPECT_EQ(f10.textValue(), "暂无数据");
}

TEST_F(CompanyInfo, WhatCameInPartIsAskedForAgain) {
  // Both answers are cut short on purpose. Of the two sections one can still be read, and the text
  // is shown with a note that it is not complete.
  quotes.answer(marketdata::write(marketdata::CompanySectionsAnswer{{{"甲", "a.txt", 0, 6}, {"乙", "a.txt", 6, 6}}})
                    ->substr(0, 150));
  settle();
  quotes.answer(marketdata::write(Text{company, "abcdef"})->substr(0, 15));
  settle();
  EXPECT_EQ(f10.tabCount(), 1);
  EXPECT_TRUE(f10.textValue().endsWith("(资料未能完整接收)"));

  // Showing the page again starts over from the sections, so whole answers replace the partial
  // ones.
  page.view()->hide();
  showAndSettle(*page.view());
  answerSections();
  answer(Text{company, "abcdef"});
  EXPECT_EQ(f10.tabCount(), 3);
  EXPECT_EQ(f10.textValue(), "abcdef");
}

TEST_F(CompanyInfo, WhatGotNoAnswerIsAskedForAgain) {
  quotes.answer({}, {100, 10012, "作业已超时"});
  settle();
  EXPECT_EQ(f10.textValue(), "资料未能接收,稍后自动重试");
  EXPECT_TRUE(QTest::qWaitFor([&] { return requests<marketdata::CompanySectionsRequest>().size() == 2; }, 10'000));
  answerSections();
  answer(Text{company, "abcdef"});
  EXPECT_EQ(f10.textValue(), "abcdef");
}

TEST_F(CompanyInfo, ALongSectionComesInPiecesOfWholeLines) {
  answerSections(40'000);
  const std::string line(29'995, 'x');
  // The piece ends within its second line. That part is dropped and asked for again from the start
  // of the line: 29995 + 1 for the line break = 29996, and 40000 - 29996 = 10004 are left.
  answer(Text{company, line + "\n第二"});
  EXPECT_EQ(lastRequest<TextRequest>()->offset, 29'996);
  EXPECT_EQ(lastRequest<TextRequest>()->length, 10'004);
  answer(Text{company, "第二行"});
  EXPECT_EQ(f10.textValue().toStdString(), line + "\n第二行");
}

TEST_F(CompanyInfo, AServerThatNeverEndsFillsNoMemory) {
  answerSections(INT_MAX);
  // Each answer brings 30000 more bytes of a section that claims to be of the greatest length. The
  // page has to stop within 50 of them and show what it has.
  for (int i = 0; i < 50 && f10.textValue().isEmpty(); ++i) answer(Text{company, std::string(29'999, 'x') + "\n"});
  EXPECT_TRUE(f10.textValue().endsWith("(资料未能完整接收)"));
}

}  // namespace
