#pragma once
// Memory that is touched for the first time costs more than what is written into it: for a picture of the window's size 15 ms.

namespace Memory {

// Once, at the start of a program that draws: what is freed is kept, and what is new comes in large pages where there are any.
void keepAtHand();
// What was kept and is not used now. Takes up to 20 ms.
void giveBack();

} // namespace Memory
