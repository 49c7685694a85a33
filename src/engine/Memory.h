#pragma once

namespace Memory {

// Once, at the start of a program that draws. Memory that is touched for the first time costs more than what is written into
// it: a picture of the window's size 15 ms. So what is freed is kept, and what is new comes in large pages where there are any.
void keepAtHand();

} // namespace Memory
