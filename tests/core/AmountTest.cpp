/*
 * Checks that amount() groups digits by threes, keeps the sign, drops decimals and copes with
 * floats beyond the int range.
 */
#include <gtest/gtest.h>

#include "core/helpers/Amount.h"

TEST(Amount, ThousandsAreSeparated) {
    for (auto [number, text] :
         {std::pair{0, "0"}, {999, "999"}, {1000, "1,000"}, {-450, "-450"}, {-12500, "-12,500"}, {1234567, "1,234,567"}})
        EXPECT_EQ(amount(number), text);
    EXPECT_EQ(amount(1999.9f), "1,999");
    EXPECT_EQ(amount(4294967296.0f), "4,294,967,296"); // a rich player's purse
}
