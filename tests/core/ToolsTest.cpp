/*
 * Calls the static helpers of Tools and the list reader SystemExtend::SetConfig with fixed inputs
 * and compares what comes back. No game runs here; the last test builds a small tree of interface
 * objects by hand. WallClock is set through static calls and so is shared by whatever reads the
 * time, which is why the clock test chooses zone and moment before it asks anything.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "core/helpers/Tools.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Transform.h"

namespace {

TEST(Tools, WritesDurations) {
    // Minutes, seconds and hundredths: 83456 ms is 1 min, 23 s and 456 ms, and the 456 is cut to
    // 45, not rounded. Negative time is written as zero, and the first field grows past two digits
    // at 100 minutes.
    const std::pair<int, const char*> races[] = {
        {83456, "01:23:45"}, {1010, "00:01:00"}, {-5, "00:00:00"}, {6000000, "100:00:00"}};
    for (auto [milliseconds, text] : races) EXPECT_EQ(Tools::convertToMinuteTime(milliseconds), text);
    const std::pair<int, const char*> hours[] = {{59999, "00:00:59"}, {3723000, "01:02:03"}, {36000000, "10:00:00"}};
    for (auto [milliseconds, text] : hours) EXPECT_EQ(Tools::convertToHourTime(milliseconds), text);
    EXPECT_EQ(Tools::convertToMinuteTime_NoH(125), "02:05");
    EXPECT_EQ(Tools::convertToHourTimeBySeconds(3723), "01:02:03");
}

TEST(Tools, ReadsMomentsOfThePlayersClock) {
    // In this notation the sign counts hours west of Greenwich, so CST-8 is eight hours ahead of
    // UTC. Local midnight therefore comes 8 * 3600 = 28800 seconds earlier than midnight in UTC.
    WallClock::setTimeZone("CST-8");
    EXPECT_EQ(Tools::convertDateTimeToSecond("1970-1-1-0-0-0"), -28800);
    // Parts left out take their lowest value, so a year alone means 1 January, 0:00. A seventh
    // part, as in the next line, changes nothing.
    EXPECT_EQ(Tools::convertDateTimeToSecond("2020"), 1577836800 - 28800);
    EXPECT_EQ(Tools::convertDateTimeToSecond("2020-2-29-23-59-59-7"), 1583020799 - 28800);
    // A date that the calendar does not have gives 0, while text that is no number throws.
    for (const char* impossible : {"", "2020-13-01", "2021-2-29", "2020-1-1-24"})
        EXPECT_EQ(Tools::convertDateTimeToSecond(impossible), 0);
    EXPECT_THROW(Tools::convertDateTimeToSecond("2020-x"), std::invalid_argument);

    WallClock::setTimeZone("UTC");
    WallClock::set(1772928000); // a Sunday, 0:00
    // The week turns at Sunday, 0:00. On the boundary a whole new week is left, 7 * 86400 = 604800
    // seconds, and never 0; one second before it, 1 is left.
    EXPECT_EQ(Tools::GetCurrentWeekRemainSeconds(), 604800);
    WallClock::advance(-1);
    EXPECT_EQ(Tools::GetCurrentWeekRemainSeconds(), 1);
}

TEST(Tools, CountsWithoutOverflow) {
    EXPECT_EQ(Tools::gcd(12, 18), 6);
    EXPECT_EQ(Tools::gcd(0, 5), 0);
    EXPECT_EQ(Tools::lcm(std::vector{4, 6, 10}), 60);
    EXPECT_EQ(Tools::lcm(65536, 65536), 0) << "wraps at 32 bits";
    EXPECT_EQ(Tools::getClosedValueInList({1, 3, 5}, 4), 1);
    // The digits of the whole text are joined, 12 and 3, not just the first run of them.
    EXPECT_EQ(Tools::getNumPartFromString("Mod_Exhaust12b3"), "123");
}

TEST(Tools, FillsListsWholeOrNotAtAll) {
    // A surplus fourth number is ignored, but a surplus that is no number spoils the whole text.
    // So all parts have to be read before the list is touched.
    const std::pair<const char*, std::vector<float>> cases[] = {
        {"1,2,3,4", {1, 2, 3}}, {"1,2", {7, 7, 7}}, {"1,x,3", {7, 7, 7}}, {"1,2,3,x", {7, 7, 7}}, {"", {7, 7, 7}}};
    for (auto& [text, result] : cases) {
        std::vector<float> list{7, 7, 7};
        // The 7 marks an untouched list: a case whose result begins with 7 expects false, the
        // others true.
        EXPECT_EQ(SystemExtend::SetConfig(list, text), result[0] != 7) << text;
        EXPECT_EQ(list, result) << text;
    }
}

TEST(Tools, CutsASpriteOutOfItsSheet) {
    auto sprite = Sprite::create(Texture::create(3, 2, Texture::Format::Alpha, {1, 2, 3, 4, 5, 6}));
    EXPECT_EQ(Tools::textureFromSprite(*sprite), sprite->texture) << "nothing to cut";
    // The sheet has the rows 1 2 3 and 4 5 6. The region starts at column 1 of row 1 and is two
    // wide and one high, which leaves 5 and 6.
    sprite->region = {1, 1, 2, 1};
    const auto cut = Tools::textureFromSprite(*sprite);
    EXPECT_EQ(cut->pixels, (std::vector<std::uint8_t>{5, 6}));
}

TEST(Tools, LaysACopyExactlyOverAnInterfaceElement) {
    SceneObject* screen = SceneObject::create("Screen");
    screen->add<RectTransform>()->setSize({800, 600});
    SceneObject* button = SceneObject::create("Button", screen);
    auto* rect = button->add<RectTransform>();
    // Uneven anchors, a pivot in a corner and an offset make each property count: a copy that lost
    // one of them could not pass by having the same defaults.
    rect->setAnchors({1, 0}, {1, 0.5f});
    rect->setPivot({0, 1});
    rect->setSizeDelta({120, -30});
    rect->setAnchoredPosition({-140, 25});
    RectTransform* copy = Tools::instantiateGuideUI(rect, screen, false);
    EXPECT_EQ(copy->object()->name, "Button");
    EXPECT_FALSE(copy->object()->activeSelf());
    EXPECT_EQ(copy->size(), rect->size());
    EXPECT_EQ(copy->anchoredPosition(), rect->anchoredPosition());
    EXPECT_EQ(copy->object()->position(), button->position());
}

} // namespace
