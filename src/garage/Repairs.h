#pragma once
// Repairs: how long they take, what they cost, and how one ends. Seconds, and wear 0..100.

#include <string>

#include "engine/Names.h"

namespace repairs {

float wear(int carIdx);
bool isRunning(int carIdx);
float duration(int carIdx);
float elapsed(int carIdx); // 0 unless one is running
inline float remaining(int carIdx) { return duration(carIdx) - elapsed(carIdx); }
int gold(int carIdx);          // to start one that takes its time; the first car's costs nothing
int diamonds(float remaining); // to end one at once
bool endsByVideo();            // today still

bool payGold(int carIdx); // false: too little gold
void start(int carIdx);
// The car is as good as new. Tells the player, and counts, when there was something to repair.
bool finish(int carIdx);
std::string clockText(float seconds); // "01:02:03"

} // namespace repairs
