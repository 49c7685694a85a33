#pragma once
// How the career's windows show a race.

#include <string>

#include "core/config/XGameConfigs.h"
#include "engine/Maths.h"

class Image;
class RawImage;
class Text;

namespace raceLooks {

// The road's picture; null hides nothing. `closer`: its landmark fills the frame, for a card.
void showTrack(RawImage* picture, const XGameConfigs::Match& match, bool closer);
void showMap(Image* map, const XGameConfigs::Match& match);
std::string bestTime(int chapter, int race);          // "01:23:45", "--:--:--"
void showCarRule(Text* label, int chapter, int race); // red when the player has no car for it
Color strengthColor(float performance, float need);   // green, yellow up to 10 below, red
std::string stars(const char* term, int count);       // "{tmp} more stars"

} // namespace raceLooks
