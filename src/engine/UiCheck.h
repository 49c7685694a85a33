#pragma once
// Looks over what the interface shows now and tells what a player would stumble over: texts that are cut off or overlap, controls
// beyond the screen's edge or over each other. One sentence each; empty when all is well. For tests and for writing layouts.

#include <string>
#include <vector>

std::vector<std::string> layoutFaults();
