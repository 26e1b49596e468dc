// When the user last did something. The trading core asks every few seconds and locks after a while.
#pragma once

#include <chrono>

// Seconds of a clock that no correction moves and that runs on while the machine sleeps.
std::chrono::seconds activityClock();

// From the first call on, every key, click and turn of the wheel counts, wherever it goes. Who wants more to count,
// such as a pointer that moves over a chart, stamps that himself.
void watchUserActivity();

void stampUserActivity(std::chrono::seconds now = activityClock());
std::chrono::seconds lastUserActivity();

// The number of the user's last press of a key or a mouse button. Who asks him something only later remembers which
// press that belongs to (platform/alert.h).
int lastPress();
void countPress();
