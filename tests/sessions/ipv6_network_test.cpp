/*
 * Drives an Ipv6Network with invented clock values, an own address the test can change and a
 * resolver that blocks until it is given an answer. The resolver is asked on other threads, so
 * Resolver passes addresses through a locked queue while the test calls prefix() again and again.
 * No value means the answer is still awaited, an empty one that there is no prefix.
 */
#include "sessions/link/ipv6_network.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <queue>
#include <thread>

namespace vyr::mobile {
namespace {

// A resolver that keeps everybody waiting until the test answers.
struct Resolver {
  std::string ask() {
    std::unique_lock held(lock);
    // Counted before the wait, so waitForQuestion() can return while this thread is still blocked.
    ++asked;
    changed.notify_all();
    changed.wait(held, [this] { return !answers.empty(); });
    std::string answer = answers.front();
    answers.pop();
    return answer;
  }
  void answer(const std::string& address) {
    const std::lock_guard held(lock);
    answers.push(address);
    changed.notify_all();
  }
  void waitForQuestion(int number) {
    std::unique_lock held(lock);
    changed.wait(held, [&] { return asked >= number; });
  }

  std::mutex lock;
  std::condition_variable changed;
  std::queue<std::string> answers;
  int asked = 0;
};

TEST(Ipv6Network, NobodyWaitsForTheResolver) {
  const auto resolver = std::make_shared<Resolver>();  // shared with threads that may outlive the test
  std::string ownAddress;
  Ipv6Network network({[&] { return ownAddress; }, [resolver] { return resolver->ask(); }});
  const auto settled = [&](std::int64_t now) {
    std::optional<std::string> prefix;
    while (!(prefix = network.prefix(now))) std::this_thread::yield();
    return *prefix;
  };
  EXPECT_EQ(network.prefix(0), "") << "IPv4, or no network";
  EXPECT_EQ(resolver->asked, 0);

  ownAddress = "2001:db8::1";
  EXPECT_EQ(network.prefix(10), std::nullopt);
  EXPECT_EQ(network.prefix(12), std::nullopt);
  // The question put at 10 is still open at 12; at 13 the network settles for an empty prefix
  // although ask() has not returned.
  EXPECT_EQ(network.prefix(13), "") << "the resolver is silent";
  resolver->answer("64:ff9b::c000:aa");
  resolver->waitForQuestion(1);
  while (network.prefix(14) != "64:ff9b::") std::this_thread::yield();

  ownAddress = "2001:db8:2::1";
  EXPECT_EQ(network.prefix(20), std::nullopt) << "another network";
  resolver->answer("");
  EXPECT_EQ(settled(20), "") << "it makes up no addresses";
  resolver->answer("2001:db8:64::c000:aa");
  // No prefix() call runs during this wait and it has no timeout, so the third question has to
  // come from the calls made at 20.
  resolver->waitForQuestion(3);
  while (network.prefix(30) != "2001:db8:64::") std::this_thread::yield();
}

}  // namespace
}  // namespace vyr::mobile
