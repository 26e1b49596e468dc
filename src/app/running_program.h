// One running program for each user folder.
//
// It holds locks on two bytes of a file, whose content doesn't matter:
//
//   0   the program runs: from its start until all its files are written
//   1   its window can be shown
//
// The system names the process that holds a lock, so that a second start can ask it, by a signal, to show its window.
#pragma once

#include <chrono>
#include <memory>
#include <string>

#include "platform/base/callback.h"

class QSocketNotifier;

class RunningProgram {
 public:
  // One at a time in a process: it takes the signals over, and keeps them until `watchSignals`.
  explicit RunningProgram(const std::string& lockFile);
  // Releases the locks, so that the next start can proceed.
  ~RunningProgram();
  RunningProgram(const RunningProgram&) = delete;
  RunningProgram& operator=(const RunningProgram&) = delete;

  enum class Start {
    first,         // this is the running program now
    othersShown,   // another one runs, and shows its window
    othersHidden,  // another one runs, and can't be asked
  };
  // Waits for another instance that is still starting or about to end.
  Start start(std::chrono::milliseconds patience = std::chrono::seconds(5));

  // From now on SIGTERM, SIGINT and SIGHUP end all event loops, so that the program shuts down in order. Needs the
  // application object.
  void watchSignals();
  bool isAskedToEnd() const { return m_isAskedToEnd; }

  // From now on a second start comes here. An empty callback: there is no window any more.
  void setShowWindow(Callback<> show);

 private:
  const int m_file;
  const int m_signals;
  Callback<> m_show;
  bool m_isAskedToEnd = false;
  std::unique_ptr<QSocketNotifier> m_notifier;
};
