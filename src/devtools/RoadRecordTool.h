#pragma once

#include <nlohmann/json.hpp>
#include <optional>
#include <string>

#include "engine/Component.h"

// Writes the player's next run into the game's own data, as a run that ships with it. Put it into a scene with recording="true".
class RoadRecordTool : public Component {
public:
    static inline Ref<RoadRecordTool> instance;
    static RoadRecordTool* Instance(); // makes one where there is none
    static void describe(Describe& d);

    bool recording = false;   // until a run is written
    bool fileWritten = false; // this race's run was handed over
    // Scene -> variant of the track -> car -> names of its runs.
    nlohmann::ordered_json recordFileNameData = nlohmann::ordered_json::object();

    void created() override;
    void frame() override;
    void LoadRecordedFileName();
    void WriteRoadData(const std::optional<std::string>& data); // ends the tool
    bool WriteFileNameData() const;
    static std::optional<std::string> LoadFileData(const std::string& fileName);
};
