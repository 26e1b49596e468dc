/*
 * Checks with real processes and signals that a second start finds the first through a lock file,
 * and that a request to end reaches the event loop and child processes.
 */
#include "app/running_program.h"

#include <sys/wait.h>
#include <unistd.h>
#include <QProcess>
#include <csignal>

#include "support/screens.h"
#include "support/test_folders.h"

using Start = RunningProgram::Start;

namespace {

struct Window : Receiver {
  void show() { ++shown; }
  int shown = 0;
};

// A second process that starts the program, and the result that it gets.
class OtherStart {
 public:
  OtherStart(const std::string& lockFile, std::chrono::milliseconds patience) : m_process(fork()) {
    // The child leaves by _exit, so it neither returns into the test nor runs the destructors and
    // exit handlers copied from the parent.
    if (m_process == 0) _exit(int(RunningProgram(lockFile).start(patience)));
  }
  // Waits until the process has ended and collects its status, which can be done only once.
  Start result() {
    int status = 0;
    waitpid(m_process, &status, 0);
    return Start(WEXITSTATUS(status));
  }

 private:
  const pid_t m_process;
};

}  // namespace

TEST(RunningProgram, SecondStartShowsTheWindowOfTheFirst) {
  const TestFolders folders;
  const std::string lock = folders.root() + "/lock";
  const std::chrono::seconds patient(60);
  const std::chrono::milliseconds impatient(1);

  std::optional<RunningProgram> program(lock);
  EXPECT_EQ(program->start(), Start::first);
  EXPECT_EQ(OtherStart(lock, impatient).result(), Start::othersHidden);

  Window window;
  program->setShowWindow(Callback<>(&window, &Window::show));
  // result() blocks this thread, so the other process gets its answer before the event loop here
  // runs; show is counted after settle.
  EXPECT_EQ(OtherStart(lock, patient).result(), Start::othersShown);
  settle();
  EXPECT_EQ(window.shown, 1);

  // A process that starts while this one is ending becomes the first.
  program->setShowWindow({});
  // Patient enough to outlast the reset in the next line, which gives up the lock.
  OtherStart next(lock, patient);
  program.reset();
  EXPECT_EQ(next.result(), Start::first);
  settle();
  EXPECT_EQ(window.shown, 1);
}

TEST(RunningProgram, ASignalToEndLeavesTheEventLoop) {
  const TestFolders folders;
  RunningProgram program(folders.root() + "/lock");
  program.watchSignals();
  // Raised before exec begins, so the request has to be kept until the loop runs.
  raise(SIGTERM);
  EXPECT_EQ(QCoreApplication::exec(), 0);
  EXPECT_TRUE(program.isAskedToEnd());
}

TEST(RunningProgram, ProgramsThatItStartsCanBeAskedToEnd) {
  const TestFolders folders;
  const RunningProgram program(folders.root() + "/lock");
  QProcess child;
  child.start("sleep", {"60"});
  ASSERT_TRUE(child.waitForStarted());
  // Sends SIGTERM. A child inherits blocked signals, and sleep would then outlast the ten seconds.
  child.terminate();
  EXPECT_TRUE(child.waitForFinished(10'000));
}
