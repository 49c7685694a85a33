/*
 * Helpers without state of their own: cloning scene objects, writing durations as text, converting
 * between date texts and seconds, and small work on lists, strings and whole numbers. The duration
 * functions split a count by division and remainder, then join the parts with colons or with
 * translated units. Date texts are first cut into numbers, then checked and converted by
 * WallClock; an impossible date is logged and replaced by a fallback, while a part that is no
 * number throws out to the caller.
 */
#include "core/helpers/Tools.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Localization.h"

namespace {

std::string clockText(std::int64_t a, std::int64_t b, std::int64_t c) {
    return text::padded(a, 2) + ":" + text::padded(b, 2) + ":" + text::padded(c, 2);
}

std::string unit(std::int64_t count, std::string_view term) { return std::to_string(count) + Localization::translate(term); }
constexpr std::string_view kDay = "天", kHour = "时", kMinute = "分", kSecond = "秒";

// Throws for a part that is no number. Parts after the sixth are ignored.
WallClock::Date parts(const std::string& dateStr) {
    WallClock::Date date;
    // The order of the pieces decides the field, so "2026-12-31" sets year, month and day and
    // leaves the time at the defaults of Date.
    int* numbers[] = {&date.year, &date.month, &date.day, &date.hour, &date.minute, &date.second};
    std::vector<std::string> pieces = text::split(dateStr, "-");
    for (std::size_t i = 0; i < std::min(pieces.size(), std::size(numbers)); ++i) {
        std::optional<int> number = text::parseInt(pieces[i]);
        if (!number) throw std::invalid_argument("no number in the date text: " + dateStr);
        *numbers[i] = *number;
    }
    return date;
}

void logBadDate(const std::string& dateStr) { Log::error("dateStr: " + dateStr + ", convertDateTimeToSecond error:\n"); }

} // namespace

SceneObject* Tools::Instantiate(const SceneObject* original, SceneObject* parent, Vec3 localPosition, Quat localRotation,
                                Vec3 localScale) {
    SceneObject* copy = clone(original, parent);
    if (!copy) return nullptr;
    copy->setLocalPosition(localPosition);
    copy->setLocalRotation(localRotation);
    copy->setLocalScale(localScale);
    return copy;
}

SceneObject* Tools::Instantiate(const SceneObject* original, Vec3 position, Quat rotation) {
    SceneObject* copy = clone(original, nullptr);
    if (!copy) return nullptr;
    copy->setPosition(position);
    copy->setRotation(rotation);
    return copy;
}

SceneObject* Tools::instantiateUI(const SceneObject* original, SceneObject* parent) { return clone(original, parent); }
SceneObject* Tools::instantiateUI(const SceneObject* original, SceneObject* parent, Vec3 localPosition) {
    SceneObject* copy = instantiateUI(original, parent);
    if (copy) copy->setLocalPosition(localPosition);
    return copy;
}

std::string Tools::convertToMinuteTime(int milliTime) {
    milliTime = std::max(milliTime, 0);
    const int seconds = milliTime / 1000;
    // Takes the fraction of the second and cuts it to two digits: 83456 ms leaves 0.456, which
    // gives 45.
    const int hundredths = maths::truncToInt((static_cast<float>(milliTime) / 1000.0f - static_cast<float>(seconds)) * 100.0f);
    // Minutes are not wrapped at the hour, so 3600000 ms is written with 60 minutes.
    return clockText(milliTime / 60000, seconds % 60, hundredths);
}

// Minutes run on past 59: 3725 s gives "62:05". Negative input counts as 0.
std::string Tools::convertToMinuteTime_NoH(int seconds) {
    seconds = std::max(seconds, 0);
    return text::padded(seconds / 60, 2) + ":" + text::padded(seconds % 60, 2);
}

std::string Tools::convertToHourTime(int milliTime) { return convertToHourTimeBySeconds(milliTime / 1000); }

// Hours are not wrapped at a day: 90061 s gives "25:01:01". Negative input counts as 0.
std::string Tools::convertToHourTimeBySeconds(std::int64_t secondTime) {
    secondTime = std::max<std::int64_t>(secondTime, 0);
    return clockText(secondTime / 3600, secondTime / 60 % 60, secondTime % 60);
}

// Drops the leftover seconds: 93784 s is 1 day, 2 hours and 3 minutes, with 4 s left out.
std::string Tools::convertSecondToDHMTime(std::int64_t second) {
    return unit(second / 86400, kDay) + unit(second % 86400 / 3600, kHour) + unit(second % 3600 / 60, kMinute);
}
// Has no unit for days, so they are counted as hours: 93784 s is 26 hours, 3 minutes and 4
// seconds.
std::string Tools::convertSecondToHMSTime(std::int64_t second) {
    return unit(second / 3600, kHour) + unit(second % 3600 / 60, kMinute) + unit(second % 60, kSecond);
}

std::int64_t Tools::convertDateTimeToSecond(const std::string& dateStr) {
    if (dateStr.empty()) return 0;
    std::optional<std::int64_t> seconds = WallClock::localSeconds(parts(dateStr));
    // Reached for numbers that form no valid date; a part that is no number has already thrown in
    // `parts`.
    if (!seconds) logBadDate(dateStr);
    return seconds.value_or(0);
}
std::int64_t Tools::convertCurDateTimeToSecond() { return WallClock::localSeconds(); }
std::int64_t Tools::ConvertDateTimeToTimeStamp(const WallClock::Date& time) { return WallClock::localSeconds(time).value_or(0); }
WallClock::Date Tools::ConvertTimeStampToDateTime(std::int64_t timeStamp) { return WallClock::date(timeStamp); }

WallClock::Date Tools::convertDateTimeToDateTime(const std::string& dateStr) {
    if (dateStr.empty()) return WallClock::local();
    std::optional<std::int64_t> seconds = WallClock::localSeconds(parts(dateStr));
    // WallClock::date applies no zone, so the offset is added before the seconds become a date
    // again.
    if (seconds) return WallClock::date(*seconds + WallClock::zoneOffset1970());
    logBadDate(dateStr);
    return WallClock::local();
}

namespace {
bool isDigit(char c) { return c >= '0' && c <= '9'; }
} // namespace

bool SystemExtend::SetConfig(std::vector<float>& floats, const std::string& configString) {
    if (configString.empty()) return false;
    std::vector<std::string> pieces = text::split(configString, ",");
    // The length of `floats` before the call sets how many values are wanted, so the caller must
    // size it first.
    if (pieces.size() < floats.size()) return false;
    std::vector<float> values;
    // Parses into a separate list so that a bad piece leaves `floats` untouched. Surplus pieces
    // must be numbers too, though they are not copied: "1,2,x" fails even for two floats.
    for (const std::string& piece : pieces) {
        std::optional<float> value = text::parseFloat(piece);
        if (!value) return false;
        values.push_back(*value);
    }
    std::copy_n(values.begin(), floats.size(), floats.begin());
    return true;
}

// Spare: nothing in the game calls these.

void Tools::DestroyChildren(SceneObject* root) {
    // Goes from the last child to the first, so the remaining indices hold even if a child leaves
    // the list at once.
    for (int i = root->childCount() - 1; i >= 0; --i) destroy(root->child(i));
}

std::string Tools::GetUIAddress(const SceneObject* root, const SceneObject* target) {
    std::string address;
    // Builds the path from the target upwards, putting each parent's name in front. It ends at
    // `root` or at an object without a parent, whose name is left out as well.
    for (const SceneObject* o = target; o && o != root && o->parent(); o = o->parent())
        address = address.empty() ? o->name : o->name + "/" + address;
    return address;
}

std::shared_ptr<Texture> Tools::textureFromSprite(const Sprite& sprite) {
    const Texture& whole = *sprite.texture;
    const auto left = static_cast<int>(sprite.region.x), bottom = static_cast<int>(sprite.region.y);
    const auto width = static_cast<int>(sprite.region.width), height = static_cast<int>(sprite.region.height);
    if (width == whole.width) return sprite.texture;
    const int depth = whole.format == Texture::Format::RGBA ? 4 : 1; // bytes of a pixel
    // The pixels have to be recalled before the loop reads them.
    whole.recallPixels();
    std::vector<std::uint8_t> pixels;
    for (int row = bottom; row < bottom + height; ++row) {
        // Offset in bytes: in an RGBA texture 100 pixels wide, row 2 and left edge 3 start at (200
        // + 3) * 4 = 812. The region must lie within the texture.
        const auto from = whole.pixels.begin() + (row * whole.width + left) * depth;
        pixels.insert(pixels.end(), from, from + width * depth);
    }
    return Texture::create(width, height, whole.format, std::move(pixels));
}

// Whole hours are dropped: 3665 s also gives "1m 5s".
std::string Tools::convertSecondToMSTime(std::int64_t second) {
    return std::to_string(second % 3600 / 60) + "m " + std::to_string(second % 60) + "s";
}

std::string Tools::ConvertDateTimeToDHM(const WallClock::Date& datetime) {
    return unit(datetime.day, kDay) + unit(datetime.hour, kHour) + unit(datetime.minute, kMinute);
}

int Tools::GetCurrentWeekRemainSeconds() {
    const WallClock::Date now = WallClock::local();
    // Ranges from 604800 at the very start of day 0 down to 1 in the last second of day 6.
    return 604800 - (now.dayOfWeek * 86400 + now.hour * 3600 + now.minute * 60 + now.second);
}

Tools::VectorDir Tools::GetVectorDir(Vec3 vector) {
    if (vector.x > vector.y && vector.x > vector.z) return VectorDir::X;
    return vector.y > vector.x && vector.z > vector.x ? VectorDir::Y : VectorDir::Z;
}

bool Tools::IntArraryContainsValue(const std::vector<int>& arrary, int targetValue) {
    return std::ranges::find(arrary, targetValue) != arrary.end();
}

int Tools::getClosedValueInList(const std::vector<float>& lists, float targetValue) {
    auto nearest = std::ranges::min_element(lists, {}, [&](float value) { return std::abs(value - targetValue); });
    // An empty list gives 0 too, so callers that must tell this from the first index check for it
    // beforehand.
    return nearest == lists.end() ? 0 : static_cast<int>(nearest - lists.begin());
}

// Digits from separate numbers run together: "v1.5" gives "15".
std::string Tools::getNumPartFromString(const std::string& str) {
    std::string digits = str;
    std::erase_if(digits, [](char c) { return !isDigit(c); });
    return digits;
}

// Takes numbers out, with their decimal part: "v1.5x" gives "vx".
std::string Tools::getLetterPartFromString(const std::string& str) {
    std::string letters;
    for (std::size_t i = 0; i < str.size();) {
        if (!isDigit(str[i])) {
            letters += str[i++];
            continue;
        }
        while (i < str.size() && isDigit(str[i])) ++i;
        // A dot belongs to the number only when a digit follows, so "1.x" leaves ".x" and "1.2.3"
        // leaves a single dot.
        if (i + 1 < str.size() && str[i] == '.' && isDigit(str[i + 1]))
            for (++i; i < str.size() && isDigit(str[i]);) ++i;
    }
    return letters;
}

// Euclid's method: 12 and 18 leave 12, then 6, then 0, so the result is 6. Zero on either side
// gives 0. The 64-bit operands keep the smallest int with -1 from overflowing in the remainder.
int Tools::gcd(int a, int b) {
    if (a == 0 || b == 0) return 0;
    for (std::int64_t x = a, y = b;;) {
        const std::int64_t rest = x % y;
        if (rest == 0) return static_cast<int>(y);
        x = std::exchange(y, rest);
    }
}

int Tools::lcm(int a, int b) {
    const int divisor = gcd(a, b);
    if (divisor == 0) return 0;
    // Multiplies unsigned because signed overflow is undefined, then reads the result as signed.
    // For 4 and 6 the product 24 is divided by 2, giving 12.
    const auto product = static_cast<std::int32_t>(static_cast<std::uint32_t>(a) * static_cast<std::uint32_t>(b));
    return static_cast<int>(std::int64_t{product} / divisor);
}

// Folds the list from the left: 4, 6, 10 goes through 12 to 60. A single value comes back
// unchanged, and a zero anywhere makes the result 0.
int Tools::lcm(const std::vector<int>& value) {
    return value.empty() ? 0
                         : std::accumulate(value.begin() + 1, value.end(), value.front(), [](int a, int b) { return lcm(a, b); });
}
