// What the process holds.
#pragma once

#include <malloc.h>
#include <unistd.h>

#include <QApplication>
#include <QDir>
#include <array>
#include <atomic>
#include <fstream>

extern Q_CORE_EXPORT quintptr qtHookData[];  // how debuggers hear of every QObject

struct Footprint {
  struct Figure {
    const char* name;
    double leeway;  // by which it may grow and still count as flat
  };
  // Resident memory includes the pages of libraries, which the system reads in and drops as it likes.
  static constexpr Figure kFigures[] = {{"resident MB", 25}, {"unshared MB", 8}, {"heap MB", 1.5}, {"threads", 3},
                                        {"descriptors", 3},  {"widgets", 10},    {"objects", 40}};

  // Before the first object is made.
  static void countObjects() {
    constexpr int added = 3, removed = 4;
    qtHookData[added] = reinterpret_cast<quintptr>(+[](QObject*) { ++objects; });
    qtHookData[removed] = reinterpret_cast<quintptr>(+[](QObject*) { --objects; });
  }

  static Footprint now() {
    constexpr double megabyte = 1 << 20;
    const auto entries = [](const QString& folder) { return double(QDir(folder).count() - 2); };
    double allPages = 0, residentPages = 0, filePages = 0;
    std::ifstream("/proc/self/statm") >> allPages >> residentPages >> filePages;
    const struct mallinfo2 heap = mallinfo2();
    return {{residentPages * getpagesize() / megabyte, (residentPages - filePages) * getpagesize() / megabyte,
             double(heap.uordblks + heap.hblkhd) / megabyte, entries("/proc/self/task"), entries("/proc/self/fd"),
             double(QApplication::allWidgets().size()), double(objects)}};
  }

  std::array<double, std::size(kFigures)> values;

 private:
  static inline std::atomic<int> objects = 0;
};
