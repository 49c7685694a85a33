/*
 * Small helpers that turn race and car data into pictures, texts and colours for the career's
 * windows. They keep no state of their own and read records, rules and theme colours at the time
 * of the call. The picture and label helpers accept a null target, and a missing sprite leaves the
 * old picture standing.
 */
#include "garage/career/RaceLooks.h"

#include "core/LocalDB.h"
#include "core/config/XGameConfigs.h"
#include "engine/Maths.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "garage/GarageState.h"
#include "race/RaceState.h"
#include "race/RaceTime.h"
#include "ui/LanguageTerm.h"
#include "ui/UiState.h"

namespace raceLooks {

void showTrack(RawImage* picture, const XGameConfigs::Match& match, bool closer) {
    const std::string name = UiState::getSceneImgByMatch(match.scene, match.roadNameSuffix);
    const auto sprite = name.empty() || !picture ? nullptr : Resources::load<Sprite>("RaceFieldTextures/" + name);
    if (!sprite) return;
    picture->texture = sprite->texture;
    if (!closer) return;
    const Vec2 size = picture->rect()->size();
    // Cuts a piece with the frame's proportions out of a 16:9 texture, so nothing is stretched. A
    // square frame gives a width of 0.7 * 9 / 16 = 0.39, a 16:9 frame 0.7. Very wide frames stop
    // at the full width, and the floor of 1 covers a frame that has no height yet.
    const float height = 0.7f, width = std::min(1.0f, height * 9 / 16 * size.x / std::max(size.y, 1.0f));
    picture->uv = {(1 - width) / 2, 1 - height, width, height}; // landmarks stand in the middle, above the road
}

void showMap(Image* map, const XGameConfigs::Match& match) {
    if (auto sprite = map ? UiState::getRoadSprite(match.scene, match.roadNameSuffix) : nullptr) map->sprite = sprite;
}

std::string bestTime(int chapter, int race) { return bestTimeText(LocalDB::getLevelBestTime(chapter, race)); }

void showCarRule(Text* label, int chapter, int race) {
    const XGameConfigs::Match* match = RaceState::careerMatch(chapter, race);
    if (!label || !match) return;
    label->text = UiState::getMatchLimitCarInfo(*match);
    // The text states the race's rule, while the colour answers for this player, so it has to be
    // set again when his cars change.
    label->color = *UiTheme::color(GarageState::checkPlayerCanPlayThisMatch(chapter, race) ? "text" : "bad");
}

// With a need of 60, 60 and more is good, 50 up to just under 60 is gold and less is bad.
// UIMatchDetail and its cards use the same margin of 10 for button and frames, so change them
// together.
Color strengthColor(float performance, float need) {
    return *UiTheme::color(performance >= need ? "good" : performance + 10 >= need ? "gold" : "bad");
}

std::string stars(const char* term, int count) {
    return text::replace(Localization::translate(term), "{tmp}", std::to_string(count));
}

} // namespace raceLooks
