/*
 * Waits for the end of a race and writes the player's run as a file of its own, then enters its
 * name in an index of scene, track variant and car. The index is read when the tool is created, so
 * new names are added to the known ones. One instance stays across scenes; frame hands it the run,
 * and a successful write ends the tool.
 */
#include "devtools/RoadRecordTool.h"

#include <filesystem>
#include <fstream>

#include "core/LocalDB.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/io/Resources.h"
#include "garage/GarageState.h"
#include "race/GameUI.h"
#include "race/PlayerRecord.h"
#include "race/RaceScene.h"
#include "race/RaceState.h"

REGISTER_COMPONENT(RoadRecordTool);

static constexpr const char *DataFolder = "RoadRecordData/", *ConfigFileName = "RecordFileList";

static bool write(const std::string& name, const std::string& bytes, const char* said) {
    const std::filesystem::path file = Files::shipped().root() / DataFolder / name;
    std::error_code error;
    // A failure here is not examined by itself: the file then does not open, and the check of the
    // stream below reports it.
    std::filesystem::create_directories(file.parent_path(), error);
    std::ofstream out(file, std::ios::binary);
    out << bytes;
    // Closing comes before the check, because bytes still in the buffer may fail to reach the disk
    // only now.
    out.close();
    if (out)
        Log::error(said + file.string());
    else
        Log::error("cannot write " + file.string());
    return static_cast<bool>(out);
}

void RoadRecordTool::describe(Describe& d) { d.field("recording", &RoadRecordTool::recording); }

RoadRecordTool* RoadRecordTool::Instance() {
    if (!instance) SceneObject::create("RoadRecordTool")->add<RoadRecordTool>();
    return instance;
}

void RoadRecordTool::created() {
    // A second tool removes itself before it reads the index or takes over the instance.
    if (instance) return destroy(object());
    instance = this;
    object()->keepAcrossScenes();
    LoadRecordedFileName();
}

void RoadRecordTool::frame() {
    if (instance.get() != this || !recording || fileWritten || !RaceScene::instance || !GameUI::levelComplete) return;
    // Set before the run is handed over, so a run that is refused or cannot be written is not
    // tried again in every frame.
    fileWritten = true;
    if (PlayerRecord* runs = PlayerRecord::Instance) WriteRoadData(runs->getBuiltInTrackData());
}

void RoadRecordTool::LoadRecordedFileName() {
    const auto index = Resources::read(std::string(DataFolder) + ConfigFileName + ".txt");
    // Without an index the names stay empty, and numbering starts at 0.
    if (!index) return;
    const Json all = json::parse(index->text());
    for (const auto& [scene, variants] : all.items())
        for (const auto& [suffix, cars] : variants.items())
            for (const auto& [car, names] : cars.items())
                for (const Json& name : names.is_array() ? names : Json::array())
                    if (name.is_string()) recordFileNameData[scene][suffix][car].push_back(name);
}

void RoadRecordTool::WriteRoadData(const std::optional<std::string>& data) {
    const XGameConfigs::Match* match = RaceState::curCfgMatch;
    // Less than 100 bytes is not taken for a run; missing data is logged with length 0.
    if (!data || data->size() < 100 || !match)
        return Log::error("Write Data Error, dataLen:::" + std::to_string(data ? data->size() : 0));
    const std::string car = GarageState::getCarNameByIdx(LocalDB::curCarIdx);
    // Levels that do not exist yet are created here. A new car yields a null value, whose size is
    // 0 and which push_back turns into an array.
    Json& names = recordFileNameData[match->scene][match->roadNameSuffix][car];
    // The number of names so far makes the name unique within its car: with two runs listed, the
    // third ends in 2.
    const std::string name = match->scene + match->roadNameSuffix + car + std::to_string(names.size());
    // The run first: the index never names one that is missing.
    if (!write(name + ".bytes", *data, "Write Road Data Success, fileName::: ")) return;
    names.push_back(name);
    WriteFileNameData();
    recording = false;
    // The object is gone after this, so nothing may touch a member afterwards; frame also makes
    // this call its last step.
    destroyNow(object());
}

bool RoadRecordTool::WriteFileNameData() const {
    return write(std::string(ConfigFileName) + ".txt", json::write(recordFileNameData, 1),
                 "Write Name Data Success, fileName::: ");
}

std::optional<std::string> RoadRecordTool::LoadFileData(const std::string& fileName) {
    const auto file = Resources::read(DataFolder + fileName + ".bytes");
    // Takes a name as the index holds it, without folder or ending; a missing file gives an empty
    // optional.
    if (!file) return {};
    return std::string(file->text());
}
