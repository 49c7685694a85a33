#pragma once
// Small helpers that every room uses.

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/Names.h"
#include "engine/SceneObject.h"
#include "engine/WallClock.h"

class RectTransform;
class Sprite;
class Texture;

class Tools {
public:
    // --- copies of templates; the template's place in the world is not kept
    static SceneObject* Instantiate(const SceneObject* original, SceneObject* parent, Vec3 localPosition = Vec3(0),
                                    Quat localRotation = Quat(1, 0, 0, 0), Vec3 localScale = Vec3(1));
    static SceneObject* Instantiate(const SceneObject* original, Vec3 position, Quat rotation); // without a parent
    template <typename M>
    requires std::derived_from<M, Component>
    static M* Instantiate(const M* original, SceneObject* parent, Vec3 localPosition = Vec3(0),
                          Quat localRotation = Quat(1, 0, 0, 0), Vec3 localScale = Vec3(1)) {
        SceneObject* copy =
            original ? Instantiate(original->object(), parent, localPosition, localRotation, localScale) : nullptr;
        return copy ? copy->template get<M>() : nullptr;
    }
    static SceneObject* instantiateUI(const SceneObject* original, SceneObject* parent); // keeps its own layout
    static SceneObject* instantiateUI(const SceneObject* original, SceneObject* parent, Vec3 localPosition);
    static RectTransform* InstantiateRectTransform(const RectTransform* rTrans, SceneObject* parent, Vec2 anchorPos,
                                                   Vec3 localScale);

    // --- durations as text
    static std::string convertToMinuteTime(int milliTime);   // 83456 ms: "01:23:45"
    static std::string convertToMinuteTime_NoH(int seconds); // 125 s: "02:05"
    static std::string convertToHourTime(int milliTime);     // "01:02:03"
    static std::string convertToHourTimeBySeconds(std::int64_t secondTime);
    static std::string convertSecondToDHMTime(std::int64_t second); // with localised units
    static std::string convertSecondToHMSTime(std::int64_t second);

    // --- moments as seconds of the player's clock; texts are "2026-12-31-23-59-59", missing numbers count as 1970-1-1-0-0-0
    static std::int64_t
    convertDateTimeToSecond(const std::string& dateStr); // 0 for "" and impossible dates; throws when a part is no number
    static std::int64_t convertCurDateTimeToSecond();
    static std::int64_t ConvertDateTimeToTimeStamp(const WallClock::Date& time);
    static WallClock::Date ConvertTimeStampToDateTime(std::int64_t timeStamp);    // no zone applied
    static WallClock::Date convertDateTimeToDateTime(const std::string& dateStr); // now for "" and impossible dates

    // --- numbers, lists, texts
    static bool FloatEqual(float l, float r, float inacc) { return std::abs(l - r) < inacc; }
    NESTED_ENUM(VectorDir, X, Y, Z)

    // Spare: nothing in the game calls these.
    // A copy that lies exactly over the element, for tutorials.
    static RectTransform* instantiateGuideUI(const RectTransform* uiElement, SceneObject* parent, bool active);
    static void DestroyChildren(SceneObject* root);
    static std::string GetUIAddress(const SceneObject* root, const SceneObject* target); // "A/B/Target", without the root
    static std::shared_ptr<Texture> textureFromSprite(const Sprite& sprite);             // only the sprite's part of its texture
    static std::string convertSecondToMSTime(std::int64_t second);                       // "1m 5s"
    static std::string ConvertDateTimeToDHM(const WallClock::Date& datetime);
    static int GetCurrentWeekRemainSeconds(); // until Sunday, 0:00
    static bool FloatFlagEqual(float l, float r) { return (l > 0 && r > 0) || (l < 0 && r < 0); }
    static bool checkPointOnTheLeftOFLine(Vec3 A_B, Vec3 A_P) { return A_B.x * A_P.z - A_B.z * A_P.x < 0; } // on the ground
    static VectorDir GetVectorDir(Vec3 vector);
    static void Swap(int& p1, int& p2) { std::swap(p1, p2); }
    template <typename T>
    static void CombineArray(const std::vector<T>& first, const std::vector<T>& second, std::vector<T>& result) {
        std::vector<T> both = first;
        both.insert(both.end(), second.begin(), second.end());
        result = std::move(both);
    }
    static bool IntArraryContainsValue(const std::vector<int>& arrary, int targetValue);
    static int getClosedValueInList(const std::vector<float>& lists,
                                    float targetValue);                 // index of the nearest, the first of equals
    static std::string getNumPartFromString(const std::string& str);    // only the digits
    static std::string getLetterPartFromString(const std::string& str); // without the digits
    static int gcd(int a, int b);
    static int lcm(int a, int b); // wraps at 32 bits
    static int lcm(const std::vector<int>& value);
};

class SystemExtend {
public:
    // Fills `floats` from "1,2,3". False, and no change, when the text is too short or a part is no number.
    static bool SetConfig(std::vector<float>& floats, const std::string& configString);
};
