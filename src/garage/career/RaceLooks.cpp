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

void showTrack(RawImage* picture, const XGameConfigs::Match& match, int part) {
    const std::string name = UiState::getSceneImgByMatch(match.scene, match.roadNameSuffix);
    const auto sprite = name.empty() || !picture ? nullptr : Resources::load<Sprite>("RaceFieldTextures/" + name);
    if (!sprite) return;
    picture->texture = sprite->texture;
    if (part < 0) return; // the whole picture
    const Vec2 size = picture->rect()->size();
    const float width = 0.46f, height = width * 16 / 9 * size.y / std::max(size.x, 1.0f);
    picture->uv = {(1 - width) * static_cast<float>(part * 2 % 5) / 4, 0.46f, width, height};
}

void showMap(Image* map, const XGameConfigs::Match& match) {
    if (auto sprite = map ? UiState::getRoadSprite(match.scene, match.roadNameSuffix) : nullptr) map->sprite = sprite;
}

std::string bestTime(int chapter, int race) { return bestTimeText(LocalDB::getLevelBestTime(chapter, race)); }

void showCarRule(Text* label, int chapter, int race) {
    const XGameConfigs::Match* match = RaceState::careerMatch(chapter, race);
    if (!label || !match) return;
    label->text = UiState::getMatchLimitCarInfo(*match);
    label->color = *UiTheme::color(GarageState::checkPlayerCanPlayThisMatch(chapter, race) ? "text" : "bad");
}

Color strengthColor(float performance, float need) {
    return *UiTheme::color(performance >= need ? "good" : performance + 10 >= need ? "gold" : "bad");
}

std::string stars(const char* term, int count) {
    return text::replace(Localization::translate(term), "{tmp}", std::to_string(count));
}

} // namespace raceLooks
