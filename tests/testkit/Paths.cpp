/*
 * Joins folder macros set by the build into two fixed paths.
 */
#include "testkit/Paths.h"

const std::string& dataFolder() {
    static const std::string folder = RACER_SOURCE_DIR "/data";
    return folder;
}
const std::string& packFile() {
    static const std::string file = RACER_BINARY_DIR "/assets.pack";
    return file;
}
