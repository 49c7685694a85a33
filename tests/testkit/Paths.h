#pragma once
#include <string>

const std::string& dataFolder(); // authored files
const std::string& packFile();   // baked assets of this build
