#pragma once

// Counts up whenever the roads get other lines. Runs and best times say on which edition they were driven, and those of another
// one are left aside: such a run would lead through houses, such a time might never be beaten. The first edition says nothing.
constexpr int kRoadEdition = 2;
