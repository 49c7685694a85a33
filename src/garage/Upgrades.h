#pragma once
// What can be raised of a car: four figures, level by level. What a level brings, what it costs, and what follows once it is
// paid.

#include <string>

#include "core/config/XGameConfigs.h"

struct UpgradeTypes {
    NESTED_ENUM(UpgradeType, TopSpeed, Acc, NosSpeed, Handle)
};

namespace upgrades {

using Stat = UpgradeTypes::UpgradeType;
using Car = XGameConfigs::Car;
inline constexpr Stat kStats[] = {Stat::TopSpeed, Stat::Acc, Stat::NosSpeed, Stat::Handle};

int most(const Car& car); // highest level; 0 for a car that cannot be upgraded
int level(const Car& car, Stat stat);
bool isFull(const Car& car);
int levelsLeft(const Car& car); // of all four
float value(const Car& car, Stat stat, int level);
float share(Stat stat, float value); // of its bar, 0..1
const char* unit(Stat stat);
std::string figure(float value); // "6.5", "188"

float price(const Car& car, Stat stat, int level); // as configured, of the step from that level
XGameConfigs::PriceType currency(const Car& car, int level);
int experienceLeft(const Car& car); // that all missing levels would bring

// The next level, or all of them, once paid. Counts for tasks and licence.
void raise(const Car& car, Stat stat);
void raiseAll(const Car& car);
void markFull(const Car& car); // once, for the achievement

// The one figure of this car that a video raises today.
bool isForVideo(int carIdx, Stat stat);
const char* eventName(Stat stat); // in reports

} // namespace upgrades
