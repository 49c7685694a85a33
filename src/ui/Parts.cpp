#include "ui/Parts.h"

#include "engine/ui/Asked.h"

void parts::focusOn(SceneObject* control) { Asked::offerFocus(control); }
