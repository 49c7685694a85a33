#pragma once
// Which of the career's chapters and races are open, and which one comes next. Both count from 0.

#include "core/config/XGameConfigs.h"

namespace careerMap {

int chapterCount();
int raceCount(int chapter);                             // 0 for an unknown chapter
const XGameConfigs::MatchLevel* chapterAt(int chapter); // null for an unknown one

bool isRaceOpen(int chapter, int race); // by stars, or because its chapter was bought
int nextRace(int chapter);              // the open one with the fewest stars; with all stars won, the one entered last
// The chapter to go on with: the stored one, or one that has just opened once every race here has a star.
int nextChapter();

void openReached(); // chapters whose stars the player had before they were asked for so many

int price(int chapter);       // of opening it before it has its stars
bool isForSale(int chapter);  // closed, with races, and for gold or diamonds
bool buyChapter(int chapter); // false when there is nothing to buy, or too little to pay: then the shop opens

} // namespace careerMap
