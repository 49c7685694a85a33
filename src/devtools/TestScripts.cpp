/*
 * Holds small components that each try one thing in a scene, and a film clip that logs the stages
 * of its life. The components do their work in their frame calls, independently of one another.
 * What they act on comes from fields bound in describe, from a search of the world or from their
 * own object.
 */
#include "devtools/TestScripts.h"

#include "core/config/XGameConfigs.h"
#include "engine/Clock.h"
#include "engine/Describe.h"
#include "engine/Input.h"
#include "engine/Log.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/motion/Director.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "garage/showroom/CarView.h"
#include "garage/showroom/DragRotateCamera.h"
#include "garage/windows/GarageScene.h"

REGISTER_COMPONENT(CameraHelper);
REGISTER_COMPONENT(ChangeFont);
REGISTER_COMPONENT(TestVisibility);
REGISTER_COMPONENT(PimTest);
REGISTER_COMPONENT(ListAutoScrollTest);

void CameraHelper::describe(Describe& d) { d.field("enable", &CameraHelper::enable).field("speedX", &CameraHelper::speedX); }

void CameraHelper::started() {
    garage = World::first<GarageScene>(true);
    DragRotateCamera = World::first<::DragRotateCamera>(true);
}

void CameraHelper::frame() {
    if (!enable) return;
    CarView* view = CarView::Instance();
    const int count = static_cast<int>(XGameConfigs::instance->cars.size());
    for (const auto& [key, step] : {std::pair(Key::Left, -1), std::pair(Key::Right, 1)}) {
        // Without a car view or any cars the keys do nothing; the check also keeps the division
        // below from having a zero count.
        if (!view || count == 0 || !Input::wasPressed(key)) continue;
        // Adding count keeps the sum from going negative: with 5 cars, left from car 0 gives (0 -
        // 1 + 5) % 5 = 4, and right from car 4 gives 0.
        curCarIdx = (view->CurCarIdx() + step + count) % count;
        view->updateCurCar(curCarIdx, true, step < 0, false);
    }
    // Closes a share of the gap that grows with the frame time: at 60 frames a second, 20 / 60, a
    // third of what is left.
    if (DragRotateCamera) DragRotateCamera->speedX = maths::lerp(DragRotateCamera->speedX, speedX, Clock::delta() * 20);
}

void ChangeFont::describe(Describe& d) {
    d.field("changeFontRoot", &ChangeFont::changeFontRoot).field("newFont", &ChangeFont::newFont);
}

void ChangeFont::frame() {
    // Switched off before the work, so the change is made once; enabling the component again
    // repeats it.
    setEnabled(false);
    changeFont();
}

void ChangeFont::findFontText(SceneObject* trans) {
    // An unset root ends the walk here, and an empty style name ends it before any text is
    // touched.
    if (!trans || newFont.empty()) return;
    if (Text* text = trans->get<Text>()) {
        text->style = newFont;
        text->bold = text->italic = false;
        Log::error("task " + std::to_string(++cout));
    }
    // Goes on below an object that has a text itself, since texts can be nested.
    for (SceneObject* child : trans->children()) findFontText(child);
}

void TestVisibility::lateFrame() {
    const auto* renderer = object()->get<MeshRenderer>();
    // An object without a mesh renderer counts as not visible.
    const bool sees = renderer && renderer->wasVisible();
    // Only changes are logged. As seen_ starts false, an object that is never seen logs nothing.
    if (sees == seen_) return;
    seen_ = sees;
    Log::error(sees ? "TestVisibility: became visible" : "TestVisibility: became invisible");
}

void ListAutoScrollTest::describe(Describe& d) {
    d.field("scrollRect", &ListAutoScrollTest::scrollRect)
        .field("vertical", &ListAutoScrollTest::vertical)
        .field("horizontal", &ListAutoScrollTest::horizontal);
}

void ListAutoScrollTest::frame() {
    if (!scrollRect) return;
    // Exactly one direction must be set: with both or neither the list stays put. The position
    // still counts on, so setting a direction later jumps to the entry reached by then.
    if (vertical != horizontal) scrollRect->ScrollToCell(posIdx, 100);
    ++posIdx;
}

namespace {

// A film's clip that tells what happens to it.
struct TestPlayableBehaviour : PlayableBehaviour {
    void OnPlayableCreate() override { Log::error("TestPlayableAsset CreatePlayable:::" + director->object()->name); }
    void OnBehaviourPlay() override { Log::error("TestPlayableBehaviour OnBehaviourPlay"); }
    void OnGraphStop() override { Log::error("TestPlayableBehaviour OnGraphStop"); }
    void OnPlayableDestroy() override { Log::error("TestPlayableBehaviour OnPlayableDestroy"); }
};
// Registers the clip while static objects are initialised; each call of the factory makes a
// behaviour of its own.
const bool testPlayable [[maybe_unused]] =
    PlayableDirector::registerClip("TestPlayableAsset", [](SceneObject&) { return std::make_shared<TestPlayableBehaviour>(); });

} // namespace
