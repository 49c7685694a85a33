#pragma once
// How amounts are written for players: 12500 is "12,500". Parts of a whole number are left out.

#include <string>

std::string amount(long long number);
std::string amount(int number);
std::string amount(float number);
