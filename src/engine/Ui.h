#pragma once
// The interface toolkit. Interface objects are ordinary scene objects with a RectTransform, below one that carries a Canvas.
// docs/interface.md shows how to write a window.

#include "engine/ScrollView.h"
#include "engine/UiControls.h"
#include "engine/UiEvents.h"
#include "engine/UiGraphics.h"
#include "engine/UiLayout.h"
#include "engine/UiTransform.h"
