// When the user last did something. Every widget stamps it on a user event; the trading core asks
// every few seconds and locks after a while.
#pragma once

#include <chrono>

// Seconds of a clock that no correction moves and that runs on while the machine sleeps.
std::chrono::seconds activityClock();

void stampUserActivity(std::chrono::seconds now = activityClock());
std::chrono::seconds lastUserActivity();
