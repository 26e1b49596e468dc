// Random histories of one user's three devices, which add, remove, reorder, rename and delete, and come, go and start
// anew at any moment. Nothing is lost that nobody removed, nothing comes back that was on each device and is on none
// any more, and in the end all devices hold the same.
//
// The market's cloud answers without its wire, one request at a time, whose turn it is being random too: a seed always
// gives the same history. VYR_SEED=7 plays only that one, and tells it.
#include <algorithm>
#include <deque>
#include <filesystem>
#include <random>
#include <set>

#include "market/services/call_table.h"
#include "sessions/cloud_device.h"
#include "support/fakes/fake_engine.h"

namespace vyr::test {
namespace {

using Shares = std::set<std::string>;

// Every change is flushed to the disk, which would take most of the time.
struct FoldersInMemory {
  // Works through TMPDIR, which temp_directory_path() reads, so it has to exist before anything
  // that makes its folders there. Without /dev/shm the folder stays what it was.
  FoldersInMemory() { setenv("TMPDIR", std::filesystem::exists("/dev/shm") ? "/dev/shm" : before.c_str(), 1); }
  ~FoldersInMemory() { setenv("TMPDIR", before.c_str(), 1); }

  // Initialised before the constructor's body changes the variable, so it holds the original
  // folder for the destructor to put back.
  const std::string before = std::filesystem::temp_directory_path();
};

struct Member {
  // The lambda keeps a pointer to this member, so a Member must stay where it was built. engine is
  // declared before device and therefore exists when the device is constructed.
  explicit Member(bool isIncremental) : device(isIncremental, {}, [this](auto...) { return engine; }) {}

  Shares shares() {
    Shares all;
    for (const std::string& title : titles())
      for (const std::string& code : device.codes(title)) all.insert(code);
    return all;
  }
  // The default list comes last.
  Codes titles() {
    Codes all = device.titles();
    all.push_back("zxg");
    return all;
  }

  std::shared_ptr<FakeEngine> engine = std::make_shared<FakeEngine>();
  CloudDevice device;
  market::Session connection{market::BodyCipher("no wire")};
  // Changes by the other devices that this one hasn't been told yet, oldest first.
  std::deque<std::string> pushes;
  // Whatever this device held at the end of some tick. It outlives removals, because noteRemoval()
  // has to know whether a device ever had a share.
  Shares seen;
};

class SyncHistories : public testing::TestWithParam<std::tuple<bool, unsigned>> {
 protected:
  // The count must not be 0. Each call uses up one random number, so an additional call anywhere
  // changes the whole history that follows from a seed.
  int below(std::size_t count) { return int(random() % count); }
  // The reference points into the argument, so a caller that passes a temporary list must copy the
  // text in the same expression, as step() does.
  const std::string& anyOf(const Codes& texts) { return texts[below(texts.size())]; }

  // --- the cloud ---

  void logIn(Member& member) {
    // There is no wire to wait for: the user is set and OnLoginOK() called directly. The cloud
    // gets the client last, when the session already counts as logged in.
    CloudDevice& device = member.device;
    const auto client = device.core->CreateClient(0, "TPSerSession");
    device.session = client->GetSession();
    device.session->Set("PushQueueTag", {1});
    device.session->Open({}, 16, "200");
    device.session->Connect();
    client->SetUserInfo(user, "", "1", 999);
    device.session->OnLoginOK();
    device.cloud->SetCurClient(client);
    device.cloud->Set("AnonyClient", {0});
    device.cloud->Set("AutoSyncPriData", {true});
    if (isIncremental) device.cloud->Set("DownAllData", {1, 0, ""});
  }
  // Requests under way may reach the server or not; their answers are lost.
  void logOut(Member& member) {
    // answerOf() is called for its effect alone: the store changes and the others get their
    // pushes, while the answer is dropped. So a device may leave without knowing whether its
    // upload counted.
    for (const auto& job : member.engine->waiting())
      if (below(2) == 0) answerOf(member, *job);
    CloudDevice& device = member.device;
    device.cloud->SetCurClient(nullptr);
    // A null session is the mark of a device that is off; answerOf(), tick() and step() go by it.
    std::exchange(device.session, nullptr)->Close(true);
    device.core->RemoveClient("TPSerSession");
    device.cloud->Set("ConnectExit");
    // Pushes that weren't delivered are lost. The device has to find out by asking after its next
    // login.
    member.pushes.clear();
  }
  std::string answerOf(Member& member, const ulmex::IJob& job) {
    member.connection.user = user;
    market::CallContext context{world, identity, member.connection,
                                store, files,    std::uint32_t(member.device.cloud->now)};
    const std::string body = market::answerCall(context, job.name(), job.body()).value_or("");
    // Only the other devices that are logged in hear of a change. The sender has its answer, and
    // an absent device gets nothing for later.
    for (const std::string& change : context.changes)
      for (Member& other : members)
        if (&other != &member && other.device.session) other.pushes.push_back(change);
    return body;
  }
  void push(Member& member) {
    const auto session = member.device.session;
    const auto job = session->CreateJob("CTAJob_PushingX7ByRoute", 0, 5);
    job->Set("PushType", {105});
    job->Set("PushBody", {member.pushes.front()});
    member.pushes.pop_front();
    session->PostMessage({mobile::MessageKind::push, session, job});
  }
  // One answer or push reaches one device. False when nothing is under way.
  bool deliver() {
    // Collected anew for each delivery, since the last one may have caused requests or pushes on
    // any device.
    std::vector<Member*> busy;
    for (Member& member : members)
      if (!member.pushes.empty() || !member.engine->waiting().empty()) busy.push_back(&member);
    if (busy.empty()) return false;
    Member& member = *busy[below(busy.size())];
    const auto jobs = member.engine->waiting();
    // A busy device without requests must have a push, so front() in push() is valid. With both at
    // hand a coin decides which comes first.
    if (jobs.empty() || (!member.pushes.empty() && below(2) == 0))
      push(member);
    else
      member.engine->answer(jobs.front(), answerOf(member, *jobs.front()));
    // Handles all that this delivery has caused on the device before the next one is drawn.
    while (member.device.session && member.device.session->PopMessage()) {
    }
    return true;
  }
  // Everybody looks at all lists meanwhile. False when no device had anything to say.
  bool tick(int deliveries = 1000) {
    for (Member& member : members) {
      for (const std::string& title : member.titles()) member.device.lists->GetAllZXG(title);
      member.device.tick();
    }
    // Stopping at the limit leaves the remaining requests and pushes under way, to be met by the
    // next steps or lost in logOut().
    int count = 0;
    while (count < deliveries && deliver()) ++count;
    for (Member& member : members) member.seen.merge(member.shares());
    return count > 0;
  }

  // --- the users ---

  void note(const Member& member, const std::string& what) {
    // The number is the member's place in the array, 0 to 2, so the reference must be to an
    // element of members and not to a copy.
    journal += "\n" + std::to_string(&member - members) + (member.device.session ? " " : " (off) ") + what;
  }
  void add(Member& member, const std::string& title) {
    // added doesn't shrink during a history, so its size gives an unused code each time: 600000
    // first, 600001 next.
    const std::string code = std::to_string(600000 + added.size());
    note(member, "adds " + code + " to " + title);
    member.device.add(title, code);
    added.insert(code);
  }
  // What was removed, and every device knows it, may be added again for good.
  void addAgain(Member& member) {
    // Everybody must know of the removal first. Otherwise a device that still had to hear of it
    // could rightly remove the share again, and faults() would call it lost.
    end();
    const Shares present = member.shares();
    const auto isAbsent = [&](const std::string& code) { return !present.contains(code); };
    const auto code = std::ranges::find_if(removed, isAbsent);
    if (code == removed.end()) return;
    note(member, "adds " + *code + " again");
    member.device.add("zxg", *code);
    // The share starts a new life: it can count as gone again only after each device has seen it
    // anew.
    for (Member& each : members) each.seen.erase(*code);
    // code points into removed, so that erasure comes last.
    gone.erase(*code), removed.erase(code);
  }
  void noteRemoval(const Codes& codes) {
    // Taken after the change, and over all lists: a share removed from one list may still be in
    // another.
    const Shares left[] = {members[0].shares(), members[1].shares(), members[2].shares()};
    for (const std::string& code : codes) {
      removed.insert(code);
      const auto holds = [&](const Shares& shares) { return shares.contains(code); };
      // If one device still holds the share, or never had it, its return is legitimate. Such a
      // share is just in removed, and faults() accepts it both present and absent.
      if (std::ranges::none_of(left, holds) && std::ranges::all_of(members, holds, &Member::seen)) gone.insert(code);
    }
  }

  void step() {
    Member& member = members[below(3)];
    CSelfStockDS& lists = *member.device.lists;
    const Codes titles = member.titles();
    const std::string title = anyOf(titles), name = anyOf({"ant", "bee", "cat", "dog"});
    const bool isGroup = title != "zxg";
    // A copy, which is still complete for noteRemoval() after DelGroup() has deleted the list.
    Codes codes = member.device.codes(title);
    // A case whose condition fails passes the number on to the later ones. A 35 for the default
    // list with a single share tries to create a group, and if the name is refused, the device
    // comes or leaves.
    const int dice = below(100);
    if (dice < 30) {
      add(member, title);
    } else if (dice < 40 && codes.size() > 1) {  // an emptied list isn't sent up
      const std::string code = anyOf(codes);
      note(member, "removes " + code + " from " + title);
      lists.DelZXG(title, {1, code});
      noteRemoval({code});
    } else if (dice < 45 && codes.size() > 1) {
      note(member, "reorders " + title);
      std::ranges::shuffle(codes, random);
      watchlists::Entries entries;
      for (const std::string& code : codes) entries.push_back({1, code});
      lists.SetAllZXG(title, entries);
    } else if (dice < 53 && lists.CreateGroup(name) == watchlists::Outcome::done) {
      note(member, "creates " + name);
      // A new group is the last of the device's titles, and gets a share at once.
      add(member, member.device.titles().back());
    } else if (dice < 62 && isGroup) {
      const std::string old = lists.GetGroupDisplayName(title);
      if (lists.ReNameGroup(old, name) == watchlists::Outcome::done) note(member, "renames " + old + " to " + name);
    } else if (dice < 68 && isGroup) {
      note(member, "deletes " + title);
      lists.DelGroup(title);
      noteRemoval(codes);
    } else if (dice < 78) {
      note(member, member.device.session ? "leaves" : "comes");
      member.device.session ? logOut(member) : logIn(member);
    } else if (dice < 80) {
      note(member, "starts anew");
      if (member.device.session) logOut(member);
      member.device.start();
    } else if (dice < 82) {
      addAgain(member);
    } else {
      // Half of the ticks stop after at most 11 deliveries, so that the next steps meet a
      // synchronisation that is half done.
      const int deliveries = below(2) ? 1000 : below(12);
      journal += "\n  a tick, " + std::to_string(deliveries) + " deliveries";
      tick(deliveries);
    }
  }

  void begin(unsigned seed) {
    random.seed(seed);
    // The store lives through all seeds of a test, so each seed has a user of its own, 1000007 for
    // seed 7, and finds nothing of the earlier ones.
    user = std::to_string(1'000'000 + seed);
    added.clear(), removed.clear(), gone.clear(), journal.clear();
    for (Member& member : members) {
      std::filesystem::remove_all(member.device.info.folder);
      member.device.lists->ResetZxgData();
      member.device.core->GetDataCacheCfg()->RemoveItem("", "PriChange");
      member.device.core->GetDataCacheCfg()->SetInt("Public", "FistRun", 0);
      member.device.cloud->now += 100;
      member.seen.clear();
    }
    members[0].device.lists->CreateGroup("bank");
    // Two shares for each list, 600000 to 600003, because step() removes and reorders only where
    // there is more than one.
    for (const char* title : {"zxg", "BANK"}) add(members[0], title), add(members[0], title);
    end();
  }
  // Everybody comes, and stays until nobody has anything to say any more.
  void end() {
    for (Member& member : members)
      if (!member.device.session) logIn(member);
    // Five ticks in a row without a delivery count as rest, and any delivery starts the count
    // again. After 100 ticks it gives up silently, and faults() shows what still differs.
    for (int quiet = 0, ticks = 0; quiet < 5 && ticks < 100; ++ticks) quiet = tick() ? 0 : quiet + 1;
  }

  std::string faults() {
    std::string text;
    Codes expected = members[0].titles();
    // Groups may stand in a different order on each device. The shares within a list may not:
    // their codes are compared in order.
    std::ranges::sort(expected);
    for (Member& member : members) {
      const Shares shares = member.shares();
      for (const std::string& code : added)
        if (!removed.contains(code) && !shares.contains(code)) text += " lost " + code;
      for (const std::string& code : gone)
        if (shares.contains(code)) text += " back " + code;
      Codes titles = member.titles();
      std::ranges::sort(titles);
      if (titles != expected) text += " other groups";
      for (const std::string& title : titles)
        if (member.device.codes(title) != members[0].device.codes(title)) text += " other " + title;
    }
    return text;
  }
  std::string state() {
    std::string text;
    for (Member& member : members)
      for (const std::string& title : member.titles()) {
        text += "\n" + std::to_string(&member - members) + " " + title + ":";
        for (const std::string& code : member.device.codes(title)) text += " " + code;
      }
    return text;
  }

  // The order of these fields matters: members are built with isIncremental, and their folders
  // must be made after inMemory has redirected them and be gone before it puts the old folder
  // back.
  const bool isIncremental = std::get<bool>(GetParam());
  const FoldersInMemory inMemory;
  market::World world{1, 20270115};
  market::Identity identity;
  market::CloudStore store;
  market::FileStore files;
  Member members[3] = {Member(isIncremental), Member(isIncremental), Member(isIncremental)};
  std::mt19937 random;
  std::string user, journal;
  Shares added, removed, gone;  // gone: each device had it, and none has it any more
};

TEST_P(SyncHistories, LoseNoShareThatNobodyRemoved) {
  const char* only = std::getenv("VYR_SEED");
  const unsigned first = only ? unsigned(std::atoi(only)) : std::get<unsigned>(GetParam());
  // Each parameter is the first of 50 seeds, so 1, 51 and 101 cover 1 to 150 without overlap. With
  // VYR_SEED there is one seed, the same for each instantiation.
  for (unsigned seed = first; seed < first + (only ? 1 : 50); ++seed) {
    begin(seed);
    for (int steps = 10 + below(25); steps > 0; --steps) step();
    end();
    const std::string found = faults();
    EXPECT_EQ(found, "") << "seed " << seed << journal << state();
    if (only) std::printf("%s%s\n", journal.c_str(), state().c_str());
    // begin() changes the user and clears the folders, which needs devices without a session.
    for (Member& member : members) logOut(member);
  }
}

INSTANTIATE_TEST_SUITE_P(WholeLists, SyncHistories,
                         testing::Combine(testing::Values(false), testing::Values(1, 51, 101)));
INSTANTIATE_TEST_SUITE_P(Changes, SyncHistories, testing::Combine(testing::Values(true), testing::Values(1)));

}  // namespace
}  // namespace vyr::test
