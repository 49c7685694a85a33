/*
 * Checks that enumerations declared through the naming macros turn into names and back, with
 * explicit, negative and shared values, and what comes of values and names that do not exist.
 */
#include "engine/Names.h"

#include <gtest/gtest.h>

namespace {

// Counting goes on from the last value given: Snow is 6 and new_ 7, while Mask_ is 16 and the
// member after it 17.
NAMED_ENUM(Weather, Clear, Rain = 5, Snow, new_, Drizzle = Rain, // shares the value of Rain
           Mask_ = (1 << 4), 进场状态)

struct Race {
    NESTED_ENUM(Phase, None = -1, Grid, Run)
};
struct CareerRace : Race {};

TEST(Names, LeadBothWays) {
    EXPECT_EQ(nameOf(Weather::Clear), "Clear");
    EXPECT_EQ(nameOf(Weather::Snow), "Snow");
    EXPECT_EQ(static_cast<int>(Weather::Snow), 6);
    EXPECT_EQ(nameOf(Weather::Drizzle), "Rain") << "the first of two members with one value";
    EXPECT_EQ(valueOf<Weather>("Drizzle"), Weather::Rain);
    EXPECT_EQ(nameOf(Weather::new_), "new") << "keywords drop their underscore";
    EXPECT_EQ(nameOf(Weather::Mask_), "Mask_") << "other names keep it";
    EXPECT_EQ(valueOf<Weather>("进场状态"), static_cast<Weather>(17));
    // Drizzle counts as well, although it has the value of Rain.
    EXPECT_EQ(allValues<Weather>().size(), 7u);
}

TEST(Names, WorkForNestedEnumerationsAndNegativeValues) {
    EXPECT_EQ(nameOf(CareerRace::Phase::None), "None");
    EXPECT_EQ(valueOf<Race::Phase>("Run"), Race::Phase::Run);
    EXPECT_EQ(allValues<Race::Phase>(), (std::vector{Race::Phase::None, Race::Phase::Grid, Race::Phase::Run}));
}

TEST(Names, UnknownValuesAndNames) {
    EXPECT_EQ(nameOf(static_cast<Weather>(-3)), "");
    EXPECT_EQ(nameOrNumber(static_cast<Weather>(-3)), "-3");
    EXPECT_EQ(valueOf<Weather>("clear"), std::nullopt);
    EXPECT_EQ(valueOf<Weather>(""), std::nullopt);
}

} // namespace
