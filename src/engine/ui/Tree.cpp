/*
 * Turns the enabled canvases into a sorted list of layers, and that list into quads for the
 * renderer. Canvases enter and leave a shared list as they are enabled and disabled.
 * UiTree::layers() places each root canvas, then UiWalk descends from it, laying objects out on
 * the way and collecting their graphics as nodes. UiTree::draw() does this walk once for a run of
 * calls that ends with the one without a camera; each call paints the layers of its own camera.
 * The walk and its result are static, so a new call of layers() overwrites what the last one
 * returned.
 */
#include "engine/ui/Tree.h"

#include <algorithm>
#include <limits>
#include <unordered_map>

#include "engine/graphics/Graphics.h"
#include "engine/ui/Debug.h"
#include "engine/ui/TextLayout.h"
#include "engine/ui/Theme.h"

namespace {

std::vector<Canvas*>& canvases() { // those that are on
    static std::vector<Canvas*> all;
    return all;
}

// --- what kind of part of the interface a component is, looked up by its type

enum Part : unsigned {
    None = 0,
    IsRect = 1,
    IsGraphic = 2,
    IsGroup = 4,
    IsMask = 8,
    IsCanvas = 16,
    IsHitTester = 32,
    IsControl = 64,
    IsLayout = 128,
    IsFitter = 256
};

// The dynamic casts run once for each component type; later components of that type get the stored
// bits. One type can have several bits, so callers test them one by one. A result of None is
// stored as well.
unsigned partOf(Component* component) {
    static std::unordered_map<const ComponentType*, unsigned> known;
    auto [place, isNew] = known.try_emplace(&component->type(), None);
    if (!isNew) return place->second;
    unsigned part = None;
    if (dynamic_cast<RectTransform*>(component)) part |= IsRect;
    if (dynamic_cast<Graphic*>(component)) part |= IsGraphic;
    if (dynamic_cast<CanvasGroup*>(component)) part |= IsGroup;
    if (dynamic_cast<Mask*>(component)) part |= IsMask;
    if (dynamic_cast<Canvas*>(component)) part |= IsCanvas;
    if (dynamic_cast<HitTester*>(component)) part |= IsHitTester;
    if (dynamic_cast<Selectable*>(component)) part |= IsControl;
    if (dynamic_cast<LayoutGroup*>(component)) part |= IsLayout;
    if (dynamic_cast<ContentSizeFitter*>(component)) part |= IsFitter;
    return place->second = part;
}

// What objects pass on to their children.
struct Inherited {
    Rect clip;
    Color tint{1};
    bool blocks = true, hittable = false;
    std::size_t layer = 0;
    Canvas* canvas = nullptr;
    Graphic* controlGraphic = nullptr; // gets the control's state colour on top
    Color controlColor{1};
    bool isMoved = false;
    UiPlace move{1, 0, 0, 1, 0, 0}; // on the screen, after the object's own place: pressed buttons shrink
};

// The result applies inner first, then outer. The axes are only turned and scaled by outer, while
// the origin gets outer's offset too.
UiPlace combine(const UiPlace& outer, const UiPlace& inner) {
    glm::mat2 turn(outer[0], outer[1]);
    return {turn * inner[0], turn * inner[1], turn * inner[2] + outer[2]};
}

// Boxes that don't meet give a size of 0, not a negative one: 0 to 10 and 20 to 30 start at 20,
// and 10 - 20 is raised to 0. Drawing skips nodes with such a clip.
Rect intersection(const Rect& a, const Rect& b) {
    float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(std::min(a.x + a.width, b.x + b.width) - x, 0.0f),
            std::max(std::min(a.y + a.height, b.y + b.height) - y, 0.0f)};
}

// The upright box around all four corners; the two bits of i choose the corner. A turned box
// therefore gets a larger one than itself, and a turned mask clips to that.
Rect around(const Rect& box, const UiPlace& place) {
    Vec2 low(std::numeric_limits<float>::max()), high(-low);
    for (int i = 0; i < 4; ++i) {
        Vec2 p = place * Vec3(box.x + (i & 1 ? box.width : 0), box.y + (i & 2 ? box.height : 0), 1);
        low = glm::min(low, p);
        high = glm::max(high, p);
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

} // namespace

// Solves place * p = screenPoint by determinants. With axes (2, 0) and (0, 2), origin (10, 10) and
// the point (14, 12), d is (4, 2), the area 4 and the result (2, 1).
std::optional<Vec2> toOwnFrame(const UiPlace& place, Vec2 screenPoint) {
    Vec2 x = place[0], y = place[1], d = screenPoint - place[2];
    float area = x.x * y.y - x.y * y.x;
    if (std::abs(area) < 1e-9f) return {};
    return Vec2(d.x * y.y - d.y * y.x, x.x * d.y - x.y * d.x) / area;
}

struct UiWalk {
    std::vector<UiLayer> layers;
    std::size_t used = 0; // the others keep their memory for the next walk
    SceneObject* focus = nullptr;

    // Returns an index because a later call may grow the vector and move its layers, which would
    // leave a pointer or reference dangling.
    std::size_t open(Canvas* canvas, Camera* camera) {
        if (used == layers.size()) layers.emplace_back();
        UiLayer& layer = layers[used];
        layer.canvas = canvas;
        layer.camera = camera;
        layer.order = canvas->sortingOrder;
        layer.nodes.clear();
        return used++;
    }

    // The inherited values come as a copy, so what this object changes reaches its descendants but
    // not its siblings. Nodes are added in drawing order: the object's own graphics, its children,
    // then the focus ring.
    void visit(SceneObject* object, Inherited given, bool isRootCanvas) {
        unsigned parts = 0;
        RectTransform* rect = nullptr;
        Graphic* graphics[4];
        int graphicCount = 0;
        Selectable* control = nullptr;
        Mask* mask = nullptr;
        LayoutGroup* layout = nullptr;
        bool hitTester = false, isNestedCanvas = false;
        for (Component* component : object->components()) {
            unsigned part = partOf(component);
            // Taken before the test for being enabled, so a disabled RectTransform still counts
            // and no second one is added below.
            if (part & IsRect) rect = static_cast<RectTransform*>(component);
            if (!part || !component->isEnabled()) continue;
            parts |= part;
            if (part & IsGraphic && graphicCount < 4) graphics[graphicCount++] = static_cast<Graphic*>(component);
            if (part & IsControl) control = static_cast<Selectable*>(component);
            if (part & IsMask) mask = static_cast<Mask*>(component);
            if (part & IsLayout) layout = static_cast<LayoutGroup*>(component);
            if (part & IsHitTester) hitTester = true;
            if (part & IsFitter) static_cast<ContentSizeFitter*>(component)->fit();
            if (part & IsGroup) {
                auto* group = static_cast<CanvasGroup*>(component);
                // The reset comes before the group's own values: under a parent of alpha 0.5, a
                // group of 0.8 gives 0.4, or 0.8 when it ignores its parents.
                if (group->ignoreParentGroups) {
                    given.tint.a = 1;
                    given.blocks = true;
                }
                given.tint.a *= maths::clamp01(group->alpha);
                given.blocks &= group->blocksRaycasts;
            }
            if (part & IsCanvas && !isRootCanvas) {
                auto* canvas = static_cast<Canvas*>(component);
                given.canvas = canvas;
                isNestedCanvas = true;
                if (canvas->overrideSorting) {
                    // From here on the subtree fills a layer of its own under the same camera.
                    // Siblings that follow still go to the outer layer, as their copy of the index
                    // is unchanged.
                    given.layer = open(canvas, layers[given.layer].camera);
                    given.clip = {-1e6f, -1e6f, 2e6f, 2e6f}; // lifted out of its window
                }
            }
        }
        if (graphicCount && !rect) rect = object->add<RectTransform>();
        // A nested canvas is reached by the pointer through a tester of its own, or that of the outer one while it sorts with it.
        if (hitTester || isRootCanvas || (isNestedCanvas && given.canvas->overrideSorting)) given.hittable = hitTester;
        // The rect of a root canvas is left out, since placeCanvas() has already set it.
        if (rect && !isRootCanvas) {
            rect->sync();
            rect->place();
        }
        Rect box = rect ? rect->rect() : Rect{};
        // Has to come before the children are visited, so that they are read where the layout puts
        // them.
        if (layout) layout->arrange();

        const Mat4& world = object->worldMatrix();
        // Keeps x and y of the two flat axes and of the origin; depth plays no part on the screen.
        UiPlace place{Vec2(world[0]), Vec2(world[1]), Vec2(world[3])};
        if (given.isMoved) place = combine(given.move, place);

        if (control) {
            // A control that can't be used passes its state colour to the whole subtree through
            // the tint. A usable one colours a single graphic, which may be a descendant, so the
            // pointer travels down with the inherited values.
            bool usable = control->interactable && UiTree::isUsable(object);
            Color state = control->glide(usable);
            if (!usable)
                given.tint *= state;
            else {
                given.controlGraphic = control->targetGraphic ? control->targetGraphic.get()
                                       : graphicCount         ? graphics[0]
                                                              : nullptr;
                given.controlColor = state;
            }
            if (float s = control->shownScale(); s != 1) {
                Vec2 middle = place * Vec3(box.x + box.width / 2, box.y + box.height / 2, 1);
                // Scales about the middle of the box. With s = 0.9 and the middle at (100, 50) the
                // offset is (10, 5): the middle stays, and a point at x = 200 moves to 190. It
                // works in screen pixels, so it goes outside the moves inherited from above.
                UiPlace shrink{Vec2(s, 0), Vec2(0, s), middle * (1 - s)};
                given.move = given.isMoved ? combine(shrink, given.move) : shrink;
                given.isMoved = true;
                place = combine(shrink, place);
            }
        }
        for (int i = 0; i < graphicCount; ++i) {
            UiNode node{graphics[i], rect,       given.canvas, box,
                        place,       given.clip, given.tint,   given.blocks && given.hittable && graphics[i]->raycastTarget,
                        false};
            if (graphics[i] == given.controlGraphic) node.tint *= given.controlColor;
            layers[given.layer].nodes.push_back(node);
        }
        // Set after the object's own graphics were added, so the mask cuts its descendants and not
        // itself. Of the padding, w belongs to the low y side and y to the high one: a box 50 high
        // with y = 10 and w = 20 leaves 20, starting at 20. Nested masks can only narrow the clip.
        if (mask) {
            Rect inner{box.x + mask->padding.x, box.y + mask->padding.w, box.width - mask->padding.x - mask->padding.z,
                       box.height - mask->padding.y - mask->padding.w};
            given.clip = intersection(given.clip, around(inner, place));
        }
        for (std::size_t i = 0; i < object->children().size(); ++i) // a layout may add rows
            if (SceneObject* child = object->children()[i]; child->activeSelf()) visit(child, given, false);
        // Comes after the children so that the ring lies over them. It may have no graphic at all,
        // which draw() and drawFocus() allow for.
        if (control && object == focus) {
            Graphic* shown = control->targetGraphic ? control->targetGraphic.get() : graphicCount ? graphics[0] : nullptr;
            layers[given.layer].nodes.push_back({shown, rect, given.canvas, box, place, given.clip, Color(1), false, true});
        }
    }
};

namespace {

// By place in the scene.
bool standsBefore(const SceneObject* a, const SceneObject* b) {
    // Compares the sibling indices from the root down. A parent comes before its children, and
    // these before the parent's next sibling: {0}, {0, 2}, {1}.
    auto line = [](const SceneObject* o) {
        std::vector<int> way;
        for (; o; o = o->parent()) way.insert(way.begin(), o->siblingIndex());
        return way;
    };
    return line(a) < line(b);
}

// Layers without a camera come last and so lie in front of those that have one.
float rank(const Camera* camera) { return camera ? camera->order : std::numeric_limits<float>::max(); }

} // namespace

const std::vector<UiLayer*>& UiTree::layers() {
    static auto* walk = new UiWalk;
    static auto* sorted = new std::vector<UiLayer*>;
    // Starts filling from the first layer again; layers and their node lists keep their memory.
    walk->used = 0;
    EventSystem* events = EventSystem::current();
    walk->focus = events && events->focusShows() ? events->focus() : nullptr;

    std::vector<Canvas*> roots;
    for (Canvas* canvas : canvases())
        if (canvas->isRoot() && (!canvas->camera || canvas->camera->isActive())) roots.push_back(canvas);
    // The order of enabling must not show, so roots are opened in scene order. The stable sort
    // below keeps that order among layers of equal rank.
    std::stable_sort(roots.begin(), roots.end(), [](Canvas* a, Canvas* b) { return standsBefore(a->object(), b->object()); });
    for (Canvas* canvas : roots) {
        placeCanvas(*canvas);
        Inherited start;
        Vec2 size = screenSize(*canvas);
        start.clip = {0, 0, size.x, size.y};
        start.canvas = canvas;
        start.layer = walk->open(canvas, canvas->camera);
        walk->visit(canvas->object(), start, true);
    }
    sorted->clear();
    // Pointers are taken only when the walk is over, as opening layers may move them.
    for (std::size_t i = 0; i < walk->used; ++i) sorted->push_back(&walk->layers[i]);
    std::stable_sort(sorted->begin(), sorted->end(), [](const UiLayer* a, const UiLayer* b) {
        // The camera's order decides first, so a sortingOrder of 100 on a camera of order 0 still
        // lies behind 0 on a camera of order 1.
        return rank(a->camera) != rank(b->camera) ? rank(a->camera) < rank(b->camera) : a->order < b->order;
    });
    return *sorted;
}

Vec2 UiTree::screenSize(const Canvas& canvas) {
    if (canvas.camera && canvas.camera->target) return {canvas.camera->target->width, canvas.camera->target->height};
    return {Screen::width(), Screen::height()};
}

void UiTree::placeCanvas(Canvas& canvas) {
    SceneObject* object = canvas.object();
    auto* rect = object->getOrAdd<RectTransform>();
    rect->isCanvas_ = true;
    Vec2 screen = screenSize(canvas);
    float scale = canvas.scale();
    // Size in canvas units: 1920 pixels at scale 2 make 960 units, which the local scale brings
    // back to 1920. With both anchors in one point, sizeDelta is the size itself. The position
    // puts the pivot where the lower corner falls on (0, 0).
    rect->sizeDelta_ = screen / scale;
    rect->anchorMin_ = rect->anchorMax_ = Vec2(0.5f);
    Vec3 place(screen * rect->pivot_, 0);
    if (object->position() != place) object->setPosition(place);
    if (object->localScale() != Vec3(scale)) object->setLocalScale(Vec3(scale));
}

// Climbs from the object itself. A group that forbids use decides before its ignoreParentGroups is
// looked at; disabled groups are passed over.
bool UiTree::isUsable(const SceneObject* object) {
    for (; object; object = object->parent())
        if (auto* group = object->get<CanvasGroup>(); group && group->isEnabled()) {
            if (!group->interactable) return false;
            if (group->ignoreParentGroups) return true;
        }
    return true;
}

// --- drawing

UiQuad& UiPaint::add(const Rect& rect, Color color) const {
    // The reference points into the batch's vector and holds only until the next quad is added.
    UiQuad& quad = batch->quads.emplace_back();
    quad.rect = rect;
    quad.top = quad.bottom = color * tint;
    quad.transform = place;
    quad.clip = clip;
    return quad;
}

namespace {

void drawFocus(const UiPaint& paint, const Graphic* around) {
    Color color = UiTheme::color("focus").value_or(Color(1, 0.8f, 0.2f, 1));
    auto* shape = dynamic_cast<const Shape*>(around);
    Rect box = paint.rect;
    constexpr float gap = 4;
    Rect outer{box.x - gap, box.y - gap, box.width + 2 * gap, box.height + 2 * gap};
    // The radii grow with the gap so that the ring runs parallel to the shape: a corner of 6 gets
    // 10. Anything but a Shape gets corners of 4.
    Vec4 radii = shape ? shape->cornerRadii() + gap : Vec4(gap);
    float slant = shape ? shape->lean(outer.height) : 0;
    UiQuad& ring = paint.add(outer, Color(0));
    ring.radii = radii;
    ring.slant = slant;
    ring.border = 2.5f;
    ring.borderColor = color;
}

} // namespace

void UiTree::draw(Renderer& renderer, const Camera* camera) {
    // True while a pass over the cameras is under way. The first call lays out, further ones reuse
    // its layers, and the call without a camera makes the next one lay out again.
    static bool fresh = false;
    static const std::vector<UiLayer*>* shown = nullptr;
    static UiBatch batch;
    if (!fresh) {
        TextLayout::trim();
        shown = &layers();
    }
    fresh = camera != nullptr; // the last call of a frame comes without a camera
    batch.quads.clear();
    for (const UiLayer* layer : *shown) {
        if (layer->camera != camera) continue;
        float scale = layer->canvas->scale();
        for (const UiNode& node : layer->nodes) {
            UiPaint paint{&batch, node.place, node.box, scale, node.tint, node.clip};
            if (node.focused)
                drawFocus(paint, node.graphic);
            else if (node.tint.a > 0 && (node.graphic->color.a > 0) && node.clip.width > 0 && node.clip.height > 0) {
                // Remembers where this graphic's quads begin, so that its material goes to these
                // alone. An index stays valid when the vector grows.
                std::size_t first = batch.quads.size();
                node.graphic->draw(paint);
                if (node.graphic->material)
                    for (std::size_t i = first; i < batch.quads.size(); ++i)
                        batch.quads[i].material = node.graphic->material.get();
            }
        }
    }
    if (!camera) {
        DebugGui gui(batch);
        // Loops over a copy, so a panel that changes the list while drawing doesn't upset the
        // loop.
        for (DebugPanel* panel : std::vector(DebugPanel::all()))
            if (auto* component = dynamic_cast<Component*>(panel); component && component->isActive()) panel->drawDebug(gui);
    }
    if (!batch.quads.empty()) renderer.drawInterface(batch, camera ? camera->target.get() : nullptr);
}

// Hands draw() to the renderer during static initialization; the comma makes the value true.
static const bool drawerSet [[maybe_unused]] = (Renderer::setInterfaceDrawer(&UiTree::draw), true);

void Canvas::onEnabled() { canvases().push_back(this); }
void Canvas::onDisabled() { std::erase(canvases(), this); }
// Called for the placing and layout that the walk does; the list itself is dropped.
void Canvas::updateAll() { UiTree::layers(); }
