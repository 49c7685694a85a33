// Object trees from their XML form.
//
//   <object name="Lamp" tag="" layer="Road" active="false" pos="0 4 0" rot="0 90 0" scale="1">
//     <MeshRenderer mesh="Props/lamp"/>            a component with its fields; enabled="false" switches it off
//     <object name="Glow"> ... </object>
//     <object use="button.primary" name="BtnRace" label="Race"/>
//   </object>
//
// `use` takes a piece: "button.primary" is the child "primary" of Pieces/button.xml, "UI/Row" the template of that path. What the
// using element adds goes over it: components of the same kind and children of the same name are merged. Other attributes fill
// the piece's "${label}" or "${label|default}". A scene may extend another: <scene extends="Garage">.

#include <cmath>
#include <ctime>
#include <deque>
#include <limits>
#include <map>
#include <set>

#include "engine/Describe.h"
#include "engine/Layers.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"
#include "engine/SceneBuild.h"

namespace {

using Kind = DataNode::Kind;

constexpr std::string_view kObjectFields[] = {"name", "tag", "layer", "active", "pos", "rot", "scale", "use"};

bool isObjectField(std::string_view name) {
    return std::find(std::begin(kObjectFields), std::end(kObjectFields), name) != std::end(kObjectFields);
}

// Each file is parsed once and then shared, so callers copy what they change. A failed read throws
// before the entry is filled, and the next use tries again.
std::shared_ptr<const DataNode> parsedFile(const std::string& path, const DataNode& from) {
    static std::map<std::string, std::shared_ptr<const DataNode>> files;
    auto& entry = files[path];
    if (!entry) {
        auto bytes = Resources::read(path);
        if (!bytes) from.fail("there is no piece file '" + path + "'");
        entry = std::make_shared<const DataNode>(DataNode::parseXml(bytes->text(), bytes->file));
    }
    return entry;
}

using Parameters = std::map<std::string, DataNode, std::less<>>;

// Replaces the placeholders in the texts of the piece, at any depth, and collects the keys it
// meets in `used`. For "${label|Go}" the key is label and the default Go; a given label wins over
// the default, and a key with neither is a fault of the using element.
void fillIn(DataNode& node, const Parameters& given, const DataNode& use, std::set<std::string, std::less<>>& used) {
    if (node.kind == Kind::Text) {
        for (std::size_t start = node.text.find("${"); start != std::string::npos; start = node.text.find("${", start)) {
            std::size_t end = node.text.find('}', start);
            if (end == std::string::npos) node.fail("'${' without '}'");
            std::string key = node.text.substr(start + 2, end - start - 2), value;
            std::size_t bar = key.find('|');
            if (bar != std::string::npos) {
                value = key.substr(bar + 1);
                key.resize(bar);
            }
            auto found = given.find(key);
            if (found != given.end()) {
                value = found->second.text;
                node.file = found->second.file; // a fault lies where the value was written
                node.line = found->second.line;
            } else if (bar == std::string::npos)
                use.fail("the piece '" + use.text + "' needs '" + key + "'");
            used.insert(key);
            node.text.replace(start, end - start + 1, value);
            // Goes on behind the inserted value: one that itself holds "${" stays as it is, and
            // could otherwise be replaced without end.
            start += value.size();
        }
    }
    for (DataNode& item : node.items) fillIn(item, given, use, used);
}

void merge(DataNode& piece, const DataNode& over);

// A file that uses itself, also by way of others, would go on for ever.
struct Depth {
    // Counts the expand() calls under way. The destructor lowers it also when a fault is thrown,
    // so the next load starts from 0.
    static inline int now = 0;
    explicit Depth(const DataNode& node) {
        constexpr int kDeepest = 200;
        if (now >= kDeepest) node.fail("objects lie in one another without end: something here uses itself");
        ++now;
    }
    ~Depth() { --now; }
};

// Gives the node with its piece put in place. The order matters: parameters are filled in first,
// so that a piece that uses another can hand them on; then that inner piece is unfolded; the using
// element goes over the result last and so wins. Children with a `use` of their own stay as
// written until begin() or merge() reaches them.
DataNode expand(const DataNode& node) {
    const DataNode* use = node.find("use");
    if (!use) return node;
    const Depth deeper(*use);
    std::string_view path = use->text;
    std::size_t dot = path.find('.');
    DataNode piece;
    if (dot == path.npos)
        piece = *parsedFile(std::string(path) + ".xml", *use);
    else {
        auto file = parsedFile("Pieces/" + std::string(path.substr(0, dot)) + ".xml", *use);
        std::string_view name = path.substr(dot + 1);
        auto found = std::find_if(file->items.begin(), file->items.end(),
                                  [&](const DataNode& n) { return n.name == "object" && n.textOf("name") == name; });
        if (found == file->items.end()) use->fail("there is no piece '" + use->text + "'");
        piece = *found;
    }
    Parameters given;
    DataNode over = node;
    // Splits the using element: attributes that are no object fields become parameters, the rest
    // stays for merge(). `use` is dropped, or the result would be expanded again.
    std::erase_if(over.items, [&](const DataNode& item) {
        if (item.kind != Kind::Text || isObjectField(item.name)) return item.name == "use";
        given[item.name] = item;
        return true;
    });
    std::set<std::string, std::less<>> used;
    fillIn(piece, given, *use, used);
    // An attribute that no placeholder takes up would vanish unseen, so it is a fault.
    for (const auto& [key, value] : given)
        if (!used.contains(key)) node.fail("the piece '" + use->text + "' has no '" + key + "'");
    piece = expand(piece);
    merge(piece, over);
    return piece;
}

// Lays `over` on the piece in place: a twin record is merged item by item, a twin text is
// replaced, and what has no twin is added. An object without a name finds no twin, so it is added
// even beside another nameless one.
void merge(DataNode& piece, const DataNode& over) {
    piece.line = over.line;
    piece.file = over.file;
    for (const DataNode& item : over.items) {
        bool isObject = item.name == "object";
        auto twin = std::find_if(piece.items.begin(), piece.items.end(), [&](const DataNode& n) {
            return n.name == item.name &&
                   (!isObject || (n.textOf("name") == item.textOf("name") && !item.textOf("name").empty()));
        });
        if (twin == piece.items.end()) {
            // Attributes stand before child elements.
            if (item.kind == Kind::Text)
                piece.items.insert(piece.items.begin(), item);
            else
                piece.items.push_back(item);
        } else if (item.kind == Kind::Record && twin->kind == Kind::Record) {
            // The twin may use a piece itself; once it is unfolded, the item can be matched with
            // the objects and components inside.
            if (isObject) *twin = expand(*twin);
            merge(*twin, item);
        } else
            *twin = item;
    }
}

} // namespace

// Objects whose items are still being read lie on a stack, so that the work can rest between any two of them.
struct Builder {
    struct Open {
        DataNode expanded;    // of a piece
        const DataNode* node; // as written, or the expanded one
        SceneObject* made;
        std::size_t next = 0; // of the node's items
    };
    // A deque, because growing or shrinking at its end leaves the other entries where they are:
    // `node` may point at `expanded` in the same entry, and children point into it.
    std::deque<Open> open; // an object's items point into those of its parent
    std::vector<std::function<void()>> links;
    std::vector<Component*> components;
    SceneObject* root = nullptr; // stays null in a scene
    bool isScene = false;

    // Makes the object and puts it on the stack; its items are left to readItem(). `written` must
    // live until the object is popped, since `node` points to it when there is no piece.
    SceneObject* begin(const DataNode& written, SceneObject* parent) {
        constexpr std::size_t kDeepest = 200;
        // Children are expanded one at a time, after the expand() of their parent has returned, so
        // Depth does not notice a piece that holds itself as a child; the height of this stack
        // does.
        if (open.size() >= kDeepest) written.fail("objects lie in one another without end: something here uses itself");
        Open& object = open.emplace_back();
        object.node = &written;
        if (written.find("use")) {
            object.expanded = expand(written);
            object.node = &object.expanded;
        }
        object.made = Lifecycle::bare(std::string(object.node->textOf("name")), parent);
        if (!root && !isScene) root = object.made;
        return object.made;
    }

    // One step of the work: reads one item or closes a finished object. A child goes on top of the
    // stack, so it is read to its end before its parent goes on, in the order of the items.
    void readItem() {
        Open& object = open.back();
        if (object.next == object.node->items.size()) {
            open.pop_back();
            return;
        }
        const DataNode& item = object.node->items[object.next++];
        const ReadContext context{object.made, root, &links};
        // An attribute beginning with a capital is taken for a component, as is an element that is
        // no object.
        if (item.kind == Kind::Text && isObjectField(item.name))
            setField(*object.made, item, context);
        else if (item.name == "object")
            begin(item, object.made);
        else if (item.kind == Kind::Text && !std::isupper(static_cast<unsigned char>(item.name.front())))
            item.fail("unknown field '" + item.name + "' of an object");
        else
            component(*object.made, item, context);
    }

    void setField(SceneObject& object, const DataNode& item, const ReadContext& context) {
        if (item.name == "tag")
            object.tag = item.text;
        else if (item.name == "layer") {
            int layer = Layers::index(item.text);
            if (layer < 0) item.fail("there is no layer '" + item.text + "'");
            object.setLayer(layer);
        } else if (item.name == "active") {
            bool active;
            fields::read(active, item, context);
            object.setActive(active);
        } else if (item.name == "pos" || item.name == "scale" || item.name == "rot") {
            Vec3 value;
            fields::read(value, item, context);
            if (item.name == "pos")
                object.setLocalPosition(value);
            else if (item.name == "scale")
                object.setLocalScale(value);
            else
                object.setLocalEuler(value);
        }
    }

    void component(SceneObject& object, const DataNode& item, const ReadContext& context) {
        const ComponentType* type = ComponentType::find(item.name);
        if (!type) item.fail("there is no component '" + item.name + "'");
        Component* made = Lifecycle::attach(&object, *type);
        if (const DataNode* enabled = item.find("enabled")) {
            bool on;
            fields::read(on, *enabled, context);
            made->setEnabled(on);
        }
        type->description().read(made, item, context, {"enabled"});
        components.push_back(made);
    }

    // All links run before the first fieldsSet(), so no component gets that call while links of
    // others are still open.
    void finish() {
        for (auto& link : links) link();
        for (Component* component : components) component->fieldsSet();
    }
};

// The objects stay out of the scene and asleep. A missing file is remembered as null, so its
// warning comes once for each path; one that cannot be parsed throws before anything is stored.
SceneObject* Resources::loadTemplate(const std::string& path) {
    static std::map<std::string, SceneObject*> templates; // kept: clones may ask for their original at any time
    auto known = templates.find(path);
    if (known != templates.end()) return known->second;
    auto bytes = read(path + ".xml");
    if (!bytes) {
        Log::warning("no template '" + path + "'");
        return templates[path] = nullptr;
    }
    Builder builder;
    const DataNode node = DataNode::parseXml(bytes->text(), bytes->file);
    SceneObject* root = builder.begin(node, nullptr);
    while (!builder.open.empty()) builder.readItem();
    templates[path] = root; // before the links: templates may name each other
    builder.finish();
    return root;
}

SceneBuild::SceneBuild(std::string scene) : name(std::move(scene)), builder_(std::make_unique<Builder>()) {
    builder_->isScene = true;
    auto parse = [](const ResourceBytes& bytes) { return DataNode::parseXml(bytes.text(), bytes.file); };
    auto bytes = Resources::read("Scenes/" + name + ".xml");
    if (!bytes) throw DataError("there is no scene '" + name + "'");
    node_ = parse(*bytes);
    // The objects of the base come first, and nothing is merged, even with equal names. This goes
    // one level deep: an `extends` in the base stays among its items, and advance() refuses it.
    if (const DataNode* base = node_.find("extends")) { // <scene extends="Garage">: all of that one, then its own
        auto other = Resources::read("Scenes/" + base->text + ".xml");
        if (!other) base->fail("there is no scene '" + base->text + "'");
        DataNode whole = parse(*other);
        for (DataNode& own : node_.items)
            if (own.name != "extends") whole.items.push_back(std::move(own));
        node_ = std::move(whole);
    }
}

SceneBuild::~SceneBuild() {
    // finish() empties roots_, so only a build that was not finished still has objects to end.
    for (SceneObject* root : roots_) Lifecycle::endObject(root); // given up
}

// Takes at least one step a call and looks at the time after each, so even 0 seconds brings the
// build forward, and a step once begun is not cut short. The next item of the scene is begun only
// when the stack is empty.
bool SceneBuild::advance(double seconds) {
    // Its own work counts: where others use the processor, each frame would bring next to nothing otherwise.
    auto worked = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    };
    const double start = worked();
    while (true) {
        if (!builder_->open.empty())
            builder_->readItem();
        else if (next_ == node_.items.size())
            return true;
        else {
            const DataNode& item = node_.items[next_++];
            if (item.name != "object") item.fail("a scene holds objects, not '" + item.name + "'");
            roots_.push_back(builder_->begin(item, nullptr));
        }
        if (std::isfinite(seconds) && worked() - start >= seconds) return false;
    }
}

std::vector<SceneObject*> SceneBuild::finish() {
    advance(std::numeric_limits<double>::infinity());
    // Only after advance(): if that throws, roots_ still holds the objects and the destructor ends
    // them.
    std::vector<SceneObject*> roots = std::exchange(roots_, {});
    for (SceneObject* root : roots) Lifecycle::toScene(root);
    // After toScene(), so that links and fieldsSet() run with all roots in the scene.
    builder_->finish();
    return roots;
}
