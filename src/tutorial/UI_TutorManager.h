#pragma once

#include "core/Singleton.h"

namespace Pim {

// The menu tutorials.
class UI_TutorManager : public Singleton<UI_TutorManager> {
public:
    bool IsTutoring() const { return false; }     // NOT BUILT YET
    void RunTutorWithName(std::string_view) {} // NOT BUILT YET
};

} // namespace Pim
