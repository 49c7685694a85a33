#pragma once
// Looks over what the interface shows now and tells what a player would stumble over: texts that are cut off, overlap or are
// tiny; controls beyond the screen's edge or over each other; windows (shape "panel") that the screen cuts off, that something
// spills out of, or that the pointer cannot leave. One sentence each; empty when all is well. For writing layouts; tests of a
// window ask GameRun::layoutFaults(), which looks at every format of screen.

#include <string>
#include <vector>

std::vector<std::string> layoutFaults();
