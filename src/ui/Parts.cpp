#include "ui/Parts.h"

#include "engine/World.h"

void parts::focusOn(SceneObject* control) {
    EventSystem* events = EventSystem::current();
    if (!events) events = World::first<EventSystem>(true); // rests: UIManager::DisableUIInteractable
    if (events && control) events->showFocus(control);
}
