/*
 * Lets a sequence of steps fail and succeed, with a journal in which small letters stand for begun
 * and capitals for ended.
 */
#include "app/start_steps.h"

TEST(StartSteps, EndIsTheReverseOfWhatHasBegun) {
  std::string journal;
  bool isDiskFull = true;
  const auto note = [&](const char* text) { return [&journal, text] { journal += text; }; };
  const auto begin = [&](const char* text) { return [&journal, text] { return journal += text, true; }; };
  StartSteps steps({{"a", begin("a"), note("A")},
                    {"b", begin("b")},
                    {"c", begin("c"), note("C")},
                    {"d", [&] { return !isDiskFull; }, note("D")}});

  EXPECT_FALSE(steps.begin());
  // The fourth step fails, so it gets no "D"; "b" has nothing to end.
  EXPECT_EQ(std::exchange(journal, {}), "abcCA");
  isDiskFull = false;
  EXPECT_TRUE(steps.begin());
  EXPECT_EQ(steps.taken().size(), 4u);
  steps.end();
  // A second end adds nothing to the journal.
  steps.end();
  EXPECT_EQ(journal, "abcDCA");
}
