/*
 * Forwards to Focus::offer, so that callers need only ui/Parts.h.
 */
#include "ui/Parts.h"

#include "engine/ui/Focus.h"

void parts::focusOn(SceneObject* control) { Focus::offer(control); }
