#pragma once

#include "engine/Names.h"

// Used as MissionDlg::ContentType. The names are parts of stored keys.
struct MissionTypes {
    NESTED_ENUM(ContentType, Task, Achieve, WeekTask, None)
};
