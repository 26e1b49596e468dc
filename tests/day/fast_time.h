// The machine's time for a program that lives through a day in minutes. This replaces functions of the C library and
// of Qt for the whole process: the date and the time of day are what the driver says, and repeating timers run faster.
// The steady clock stays real, and with it the core's seconds and the time-outs and heartbeats of connections.
#pragma once

#include <chrono>
#include <cstdint>

namespace fast_time {

void setNow(std::int64_t secondsSince1970);  // it runs on from there at its usual pace
void setTimerSpeed(int factor);              // for timers that start from now on
void sleepFor(std::chrono::seconds time);    // only the clock that counts the machine's sleep moves

}  // namespace fast_time
