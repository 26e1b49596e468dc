// Random histories of one user's three devices. Whatever they do and whenever they are online, no share is lost that
// nobody removed, none comes back that is on no device any more, and in the end all devices hold the same.
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <random>
#include <set>

#include "sessions/cloud_device.h"

namespace vyr::test {
namespace {

class ThreeDevices : public testing::TestWithParam<bool> {
 protected:
  struct Share {
    std::string list, code;
  };

  void begin(unsigned seed) {
    random.seed(seed);
    user = "user " + std::to_string(seed);
    added.clear(), removed.clear(), gone.clear(), journal.clear();
    for (auto& shares : seen) shares.clear();
    for (Device& device : devices) {
      std::filesystem::remove_all(device.info.folder);
      device.lists->ResetZxgData();
      device.core.GetDataCacheCfg()->RemoveItem("", "PriChange");
      device.core.GetDataCacheCfg()->SetInt("Public", "FistRun", 0);
      device.cloud->now += 100;
    }
    Device& first = devices[0];
    first.lists->CreateGroup("bank");
    for (const char* title : {"zxg", "BANK"}) add(first, title), add(first, title);
    end();
  }
  // All devices are on line until they have nothing more to say.
  void end() {
    for (Device& device : devices)
      if (!device.session) logIn(device);
    for (int quiet = 0, ticks = 0; quiet < 5 && ticks < 60; ++ticks) quiet = tick() ? 0 : quiet + 1;
  }
  void logIn(Device& device) {
    device.logIn(true, user.c_str());
    if (GetParam()) device.cloud->Set("DownAllData", {1, 0, ""});
  }
  void finish() {
    for (Device& device : devices)
      if (device.session) device.logOut();
  }

  int below(std::size_t count) { return int(random() % count); }
  template <class List>
  auto& anyOf(List& list) {
    return list[below(std::size(list))];
  }
  Codes listsOf(Device& device) {
    Codes titles = device.titles();
    titles.push_back("zxg");
    return titles;
  }
  std::set<std::string> sharesOf(Device& device) {
    std::set<std::string> shares;
    for (const std::string& title : listsOf(device))
      for (const std::string& code : device.codes(title)) shares.insert(code);
    return shares;
  }

  void add(Device& device, const std::string& title) {
    const std::string code = std::to_string(600000 + added.size());
    note(device, "adds " + code + " to " + title);
    device.add(title, code);
    added.insert(code);
  }
  void noteRemoval(const Codes& codes) {
    const std::set<std::string> left[] = {sharesOf(devices[0]), sharesOf(devices[1]), sharesOf(devices[2])};
    for (const std::string& code : codes) {
      removed.insert(code);
      const bool isLeft = std::ranges::any_of(left, [&](const auto& shares) { return shares.contains(code); });
      if (!isLeft && std::ranges::all_of(seen, [&](const auto& shares) { return shares.contains(code); }))
        gone.insert(code);
    }
  }
  void note(const Device& device, const std::string& what) {
    journal += "\n" + std::to_string(&device - devices) + (device.session ? " " : " (off) ") + what;
  }

  void step() {
    static constexpr std::string_view kNames[] = {"ant", "bee", "cat", "dog"};
    Device& device = anyOf(devices);
    const Codes groups = device.titles();
    const Codes lists = listsOf(device);
    const std::string title = anyOf(lists), name(anyOf(kNames));
    Codes codes = device.codes(title);
    const int dice = below(100);
    if (dice < 30) return add(device, title);
    if (dice < 40) {
      if (codes.size() < 2) return;  // an emptied list isn't sent up
      const std::string code = anyOf(codes);
      note(device, "removes " + code + " from " + title);
      device.lists->DelZXG(title, {1, code});
      return noteRemoval({code});
    }
    if (dice < 45) {
      watchlists::Entries entries;
      std::ranges::shuffle(codes, random);
      for (const std::string& code : codes) entries.push_back({1, code});
      note(device, "reorders " + title);
      return void(device.lists->SetAllZXG(title, entries));
    }
    if (dice < 52) {
      if (device.lists->CreateGroup(name) != watchlists::Outcome::done) return;
      note(device, "creates " + name);
      return add(device, device.titles().back());
    }
    if (dice < 60 && !groups.empty()) {
      const std::string group = anyOf(groups);
      const std::string old = device.lists->GetGroupDisplayName(group);
      if (device.lists->ReNameGroup(old, name) == watchlists::Outcome::done)
        note(device, "renames " + old + " to " + name);
      return;
    }
    if (dice < 66 && !groups.empty()) {
      const std::string group = anyOf(groups);
      codes = device.codes(group);
      note(device, "deletes " + group);
      device.lists->DelGroup(group);
      return noteRemoval(codes);
    }
    if (dice < 80) {
      note(device, device.session ? "leaves" : "comes");
      return device.session ? device.logOut() : logIn(device);
    }
    const int ticks = 1 + below(3);
    journal += "\n  " + std::to_string(ticks) + " ticks";
    for (int i = 0; i < ticks; ++i) tick();
  }
  // False when no device had anything to say.
  bool tick() {
    for (Device& device : devices) device.tick();
    const bool isActive = std::ranges::any_of(devices, &Device::isBusy);
    for (int round = 0; isActive && round < 2; ++round)
      for (Device& device : devices) device.rest();
    for (int device = 0; device < 3; ++device) seen[device].merge(sharesOf(devices[device]));
    return isActive;
  }

  std::string state() {
    std::string text;
    for (Device& device : devices)
      for (const std::string& title : listsOf(device)) {
        text += "\n" + std::to_string(&device - devices) + " " + title + ":";
        for (const std::string& code : device.codes(title)) text += " " + code;
      }
    return text;
  }

  market::Market market;
  Device devices[3] = {{market, GetParam()}, {market, GetParam()}, {market, GetParam()}};
  std::mt19937 random;
  std::string user, journal;
  std::set<std::string> added, removed, gone;  // shares; gone: each device had it, and none has it any more
  std::set<std::string> seen[3];               // by each device
};

TEST_P(ThreeDevices, LoseNoShareInRandomHistories) {
  const char* only = std::getenv("VYR_SEED");
  int failures = 0;
  for (unsigned seed = only ? std::atoi(only) : 1, last = only ? seed : 10; seed <= last; ++seed) {
    begin(seed);
    const int steps = 8 + below(20);
    for (int i = 0; i < steps; ++i) step();
    end();
    std::string faults;
    for (Device& device : devices) {
      const std::set<std::string> shares = sharesOf(device);
      for (const std::string& code : added)
        if (!removed.contains(code) && !shares.contains(code)) faults += " lost " + code;
      for (const std::string& code : gone)
        if (shares.contains(code)) faults += " back " + code;
      Codes mine = listsOf(device), theirs = listsOf(devices[0]);
      std::ranges::sort(mine), std::ranges::sort(theirs);
      if (mine != theirs) faults += " groups";
      for (const std::string& title : mine)
        if (device.codes(title) != devices[0].codes(title)) faults += " differ " + title;
    }
    if (!faults.empty()) ++failures;
    if (only || !faults.empty()) std::printf("seed %u:%s\n", seed, faults.c_str());
    EXPECT_EQ(faults, "") << "seed " << seed << journal << state();
    finish();
  }
  std::printf("%d failures\n", failures);
}

INSTANTIATE_TEST_SUITE_P(, ThreeDevices, testing::Values(false),
                         [](const auto& info) { return info.param ? "Incremental" : "Whole"; });

}  // namespace
}  // namespace vyr::test
