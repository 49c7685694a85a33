// What a developer tries out runs with. Nothing in the game calls it.

#include <fmt/format.h>

#include "engine/Clock.h"
#include "engine/Log.h"
#include "engine/io/Files.h"
#include "engine/io/Lzma.h"
#include "race/PlayerRecord.h"

// Reads from the persistent folder only. The full path is logged before the check, so it also
// shows up for a file that isn't there; the result is then empty.
std::optional<std::string> PlayerRecord::readData(const std::string& fileName) {
    const Folder& own = Files::persistent();
    Log::error("readData fileName: " + (own.root() / fileName).string());
    return own.exists(fileName) ? own.read(fileName) : std::nullopt;
}

void PlayerRecord::initRecordData(const std::string& fileName) {
    // The added ":" closes the last sample, so that readSamples() finds it ended like the others.
    // A missing or empty file leaves the record as it was.
    if (const auto text = readData(fileName); text && !text->empty()) readSamples(*text + ":"); // the last one may stand open
}

// Packs the stored run "1_0" and logs its size before and after, with the level time around the
// call. A missing file counts as empty text and is still handed to the compressor.
void PlayerRecord::testCompressData() {
    const std::string text = readData("1_0").value_or("");
    Log::error(fmt::format("origin file byte length: {}", text.size()));
    Log::error(fmt::format("start compress time: {}", Clock::levelTime()));
    const auto bytes = lzma::compress(text);
    Log::error(fmt::format("end compress time: {}", Clock::levelTime()));
    Log::error(std::string("compressSuccess: ") + (bytes ? "True" : "False"));
    // A size of 0 is also logged when compression failed, so read it together with the line
    // before.
    Log::error(fmt::format("compressed byte lenght: {}", bytes ? bytes->size() : 0));
}

void PlayerRecord::TestLoadLocalData() { loadBuiltIn("NewYorksGolf0", {}, {}); }
