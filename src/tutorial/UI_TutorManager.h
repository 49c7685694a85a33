#pragma once

#include <memory>
#include <string_view>

#include "core/helpers/Singleton.h"

namespace Pim {

class UI_TutorAtomData;
class UI_TutorData;
class UI_TutorLayer;

// Runs the tours through garage and menus, one at a time.
class UI_TutorManager : public Singleton<UI_TutorManager> {
public:
    UI_TutorManager();
    ~UI_TutorManager() override;
    std::shared_ptr<UI_TutorData> UI_TutorData_; // null when it could not be loaded
    Ref<UI_TutorLayer> UI_TutorLayer_;           // each garage has its own

    void RunTutorWithName(std::string_view name); // a member of XGlobal::UIGuideType; an unknown one does nothing
    bool IsTutoring() const { return CurrentRunningTutorData_ != nullptr; }
    void GoNextTutor(); // for the steps: what they waited for has come
    void EndCurrentTutor();

    void created() override;
    void frame() override;

private:
    void findLayer();
    UI_TutorAtomData* CurrentRunningTutorData_ = nullptr;
    int CurrentRunningDataIndex_ = -1;
    float stuckTime_ = 0; // seconds for which the step's control has been missing

public:
    // Spare: nothing in the game calls these.
    void RunTutorWithIndex(int index) { RunTutorWithName("Level" + std::to_string(index)); }
    int GetCurrentRunningDataIndex() const { return CurrentRunningDataIndex_; } // -1: none yet
    UI_TutorAtomData* GetCurrentRunningTutorData() const { return CurrentRunningTutorData_; }
};

} // namespace Pim

inline bool isTutoring() {
    const auto* tutor = Pim::UI_TutorManager::GetInstance();
    return tutor && tutor->IsTutoring();
}
