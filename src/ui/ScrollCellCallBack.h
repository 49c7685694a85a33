#pragma once

#include "engine/Component.h"

// A row of a list. NOT BUILT YET: it passes the list's messages on to the row's own component.
class ScrollCellCallBack : public Component {};
