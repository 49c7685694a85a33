/*
 * Drives by pressing the keys that the guide shows, and notes the lessons in the order they come.
 * Each round reads the wanted keys, exchanges them for those held so far and runs on briefly,
 * until the garage appears or time is up.
 */
#include "testkit/Pupil.h"

#include "app/LoadingScreen.h"
#include "engine/ui/Ui.h"
#include "race/RaceScene.h"

bool Pupil::inGarage(const GameRun& game) { return game.isShown("Garage/Car") && !UILoading::instance; }

std::vector<Key> Pupil::askedFor(const GameRun& game) {
    std::vector<Key> keys;
    for (const char* mode : {"Touch", "Tilt", "AssistedDrive"}) {
        const SceneObject* rows = game.find(std::string("Guide/Keys/") + mode);
        if (!rows || !rows->isActive()) continue;
        for (const SceneObject* row : rows->children()) {
            if (!row->isActive()) continue;
            for (const SceneObject* key : row->children()) {
                const auto* icon = key->get<Icon>("Icon");
                const auto* text = key->get<Text>("Text");
                const std::string shown = icon ? std::string(icon->icon) : "";
                if (shown == "arrow-right") keys.push_back(Key::Right);
                if (shown == "arrow-left") keys.push_back(Key::Left);
                if (shown == "arrow-down") keys.push_back(Key::Down);
                if (text && text->text == "Space") keys.push_back(Key::Space);
            }
        }
    }
    return keys;
}

std::vector<GuideItem::GuideType> Pupil::drive(float limit) {
    std::vector<GuideItem::GuideType> seen;
    std::vector<Key> held;
    const auto letGo = [&] {
        for (Key key : held) game.release(key);
        // This frame lets the game see the keys go up before any is pressed again.
        game.frame();
    };
    // An estimate of a round: 0.22 s with keys held, 0.26 s when Enter is pressed instead.
    for (float time = 0; time < limit && !inGarage(game); time += 0.24f) {
        const std::vector<Key> keys = RaceScene::instance ? askedFor(game) : std::vector<Key>();
        letGo();
        for (Key key : keys) game.hold(key);
        held = keys;
        if (game.isShown("Guide/Control-Option/Touch")) game.run(0.6f); // he reads the question
        if (keys.empty() && RaceScene::instance) game.press(Key::Enter);
        const auto now = GuideItem::curGuideType;
        // Only the last entry is compared, so a lesson that returns after another is noted again:
        // A, A, B, A gives A, B, A.
        if (now != GuideItem::GuideType::Null && (seen.empty() || seen.back() != now)) seen.push_back(now);
        game.run(0.2f);
        if (look) look();
    }
    letGo();
    return seen;
}
