#include "app/running_program.h"

#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QSocketNotifier>
#include <atomic>
#include <thread>

#include "foundation/diagnostics/diagnostic_log.h"

namespace {

constexpr int kShowWindow = SIGUSR1;
constexpr off_t kRuns = 0, kHasWindow = 1;

// A lock belongs to the process, not to the opened file: children don't inherit it, and it goes when the process does.
struct flock lockOf(off_t byte, short type) {
  struct flock lock {};
  lock.l_type = type;
  lock.l_whence = SEEK_SET;
  lock.l_start = byte;
  lock.l_len = 1;
  return lock;
}

bool setLock(int file, off_t byte, short type) {
  struct flock lock = lockOf(byte, type);
  return fcntl(file, F_SETLK, &lock) == 0;
}

// Asks who holds the window's lock. False when nobody does, or when the system can't name the process.
bool askToShow(int file) {
  struct flock lock = lockOf(kHasWindow, F_WRLCK);
  return fcntl(file, F_GETLK, &lock) == 0 && lock.l_type != F_UNLCK && lock.l_pid > 0 &&
         kill(lock.l_pid, kShowWindow) == 0;
}

std::atomic<int> signalPipe = -1;  // the pipe's write end; global, because a signal handler takes no context

void forwardSignal(int signal) {
  const int error = errno;
  const char number = char(signal);
  [[maybe_unused]] const ssize_t written = write(signalPipe, &number, 1);
  errno = error;
}

// Gives the reading end. The signals are caught, not blocked: the programs that this one starts, such as the user's
// browser, would inherit the block and could no longer be asked to end.
int openSignals() {
  int ends[2];
  if (pipe2(ends, O_NONBLOCK | O_CLOEXEC) != 0) return -1;
  signalPipe = ends[1];
  struct sigaction action {};
  action.sa_handler = forwardSignal;
  action.sa_flags = SA_RESTART;
  for (const int signal : {kShowWindow, SIGTERM, SIGINT, SIGHUP}) sigaction(signal, &action, nullptr);
  return ends[0];
}

}  // namespace

RunningProgram::RunningProgram(const std::string& lockFile)
    : m_file(open(lockFile.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)), m_signals(openSignals()) {}

RunningProgram::~RunningProgram() {
  m_notifier.reset();
  if (m_signals >= 0) {
    close(signalPipe.exchange(-1));
    close(m_signals);
  }
  if (m_file >= 0) close(m_file);
}

RunningProgram::Start RunningProgram::start(std::chrono::milliseconds patience) {
  const auto end = std::chrono::steady_clock::now() + patience;
  while (!setLock(m_file, kRuns, F_WRLCK)) {
    if (errno != EACCES && errno != EAGAIN) {  // a disk without locks, or one that can't be written
      clibSafeVCRTLog("The program's lock can't be taken: error %d\n", errno);
      return Start::first;
    }
    if (askToShow(m_file)) return Start::othersShown;
    if (std::chrono::steady_clock::now() >= end) return Start::othersHidden;
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  }
  return Start::first;
}

void RunningProgram::watchSignals() {
  if (m_notifier || m_signals < 0) return;
  m_notifier = std::make_unique<QSocketNotifier>(m_signals, QSocketNotifier::Read);
  QObject::connect(m_notifier.get(), &QSocketNotifier::activated, m_notifier.get(), [this] {
    char signal = 0;
    while (read(m_signals, &signal, sizeof signal) == sizeof signal) {
      if (signal == kShowWindow) {
        m_show();
      } else {
        m_isAskedToEnd = true;
        QCoreApplication::exit(0);
      }
    }
  });
}

void RunningProgram::setShowWindow(Callback<> show) {
  m_show = std::move(show);
  watchSignals();
  setLock(m_file, kHasWindow, m_show ? F_WRLCK : F_UNLCK);
}
