#pragma once
// A developer's console: place it in a scene to see the log on screen and keep it in a file.

#include <deque>
#include <string>
#include <vector>

#include "engine/Component.h"
#include "engine/Log.h"
#include "engine/Maths.h"

class Text;

class ULog : public Component {
public:
    static constexpr const char* kFile = "KrennLog.txt"; // in the player's folder; each console begins it anew
    static constexpr std::size_t kMostWaiting = 2000;    // lines for a file that cannot be written; the oldest go first

    static inline bool IsDebug = true;               // off: no operation does anything
    static inline std::deque<std::string> mLines;    // on screen, at most 26
    static inline std::deque<std::string> mWriteTxt; // waiting for the file
    static void Log(const std::string& log) {
        if (IsDebug) Log::info(log);
    }
    static void LogWarning(const std::string& warning) {
        if (IsDebug) Log::warning(warning);
    }
    static void LogError(const std::string& error) {
        if (IsDebug) Log::error(error);
    }
    static void LogException(const std::exception& failure) {
        if (IsDebug) Log::exception(failure);
    }
    static void ShowLog(const std::vector<std::string>& objs); // one line on screen

    bool isOutputScreen = true;
    Vec2 scrollPosition{0}, lastDeltaPos{0}; // units; pixels
    float scrollVelocity = 0;                // units a second
    float timeTouchPhaseEnded = 0;           // real time
    float inertiaDuration = 0.5f;            // seconds

    void started() override;
    void frame() override;
    void destroyed() override;

private:
    void HandleLog(const std::string& message, const std::string& stack, LogType type);
    void writeLines();
    void scroll();
    void show();

    int subscription_ = 0;
    bool writing_ = false;
    Ref<Text> text_;
};
