#pragma once
// The interface toolkit. Interface objects are ordinary scene objects with a RectTransform, below one that carries a Canvas.
// docs/interface.md shows how to write a window.

#include "engine/ui/Controls.h"
#include "engine/ui/Events.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Transform.h"
