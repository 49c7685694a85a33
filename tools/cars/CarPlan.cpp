/*
 * Turns the description of a car and that of its style into one CarPlan in the car's own metres.
 * CarPlan::read takes the measures first and derives scaleX, scaleY and the curve `along` from
 * them, because the readers of shells, shapes and parts pass drawn points through fit, which needs
 * all three. Those readers are const methods called on the half-filled plan, so their place in the
 * sequence matters. The reshaping comes near the end, as it looks at the finished body, axles and
 * arches. Unusable values are reported through fail with the key they belong to.
 */
#include "CarPlan.h"

#include <algorithm>

namespace {

// Positions in both lists must match the enums View and Detail, since the index that choice
// returns is cast straight to them.
const std::vector<std::string> kViews{"side", "front", "rear", "top"};
const std::vector<std::string> kDetails{"far", "race", "show"};

} // namespace

// Whichever coordinate is a z goes through `along`, so that axles land on axles: the first one in
// the side view, the second one from above. Across and upwards a plain factor is enough.
Vec2 CarPlan::fit(View view, Vec2 p) const {
    switch (view) {
    case View::Side:
        return {along.at(p.x), p.y * scaleY};
    case View::Top:
        return {p.x * scaleX, along.at(p.y)};
    default:
        return {p.x * scaleX, p.y * scaleY};
    }
}

CarPlan::Shell CarPlan::readShell(const Description& d) const {
    Shell shell;
    for (Vec2 p : d.points("outline", 4)) shell.outline.push_back(fit(View::Top, p));
    std::vector<float> drawn = d.numbers("stations");
    // Read from the back, the numbers must not fall: 2.1, 0, -2 passes, and so do equal
    // neighbours. The check is on drawn values, before they are fitted.
    if (drawn.size() < 2 || !std::is_sorted(drawn.rbegin(), drawn.rend()))
        d.fail("stations", "must run from the front (large z) to the rear");
    for (float z : drawn) shell.stations.push_back(along.at(z));
    for (const Description& r : d.list("rails")) {
        Rail rail;
        rail.heights = r.numbers("y");
        rail.insets = r.numbers("in");
        for (auto* values : {&rail.heights, &rail.insets}) {
            // A single number holds for the whole length: with 5 stations, one inset of 0.1
            // becomes five of them. Any other count must match the stations, because heights and
            // insets are paired with them by index.
            if (values->size() == 1) values->resize(drawn.size(), values->front());
            if (values->size() != drawn.size())
                r.fail(values == &rail.heights ? "y" : "in",
                       "needs one number or one per station (" + std::to_string(drawn.size()) + ")");
        }
        // Only heights and insets are scaled; `front` and `rear` below stay in metres as written.
        for (float& y : rail.heights) y *= scaleY;
        for (float& x : rail.insets) x *= scaleX;
        rail.front = r.number("front", 0);
        rail.rear = r.number("rear", 0);
        rail.crease = r.flag("crease");
        shell.rails.push_back(rail);
    }
    if (shell.rails.size() < 2) d.fail("rails", "needs at least 2 rails");
    for (Vec2 p : d.points("middle", 2)) shell.middle.push_back(fit(View::Side, p));
    shell.crown = d.numberIn("crown", 1, 8, 2);
    // x is the front end and y the rear one, both drawn z values.
    Vec2 ends = d.vec2("ends");
    shell.frontEnd = along.at(ends.x);
    shell.rearEnd = along.at(ends.y);
    return shell;
}

// Reads the view before any points, since fit treats them differently in each view. Keys that are
// missing leave the defaults of Shape in place.
CarPlan::Shape CarPlan::readShape(const std::string& shapeName, const Description& d) const {
    Shape shape;
    shape.name = shapeName;
    shape.material = carMaterials::tagOf(d, "material");
    shape.walls = carMaterials::tagOf(d, "walls", shape.walls);
    if (d.has("on")) {
        // A list given here replaces the default, so paint must be named again if the shape is to
        // be cut from it too.
        shape.on.clear();
        for (const std::string& name : d.texts("on")) {
            auto found = std::find(carMaterials::names().begin(), carMaterials::names().end(), name);
            if (found == carMaterials::names().end()) d.fail("on", "no material is called \"" + name + "\"");
            // The position in names() is the material's number.
            shape.on.push_back(static_cast<int>(found - carMaterials::names().begin()));
        }
    }
    shape.view = static_cast<View>(d.choice("view", kViews));
    if (d.has("from")) shape.from = static_cast<Detail>(d.choice("from", kDetails));
    shape.push = d.numberIn("push", -0.5f, 0.5f, 0);
    shape.slope = d.numberIn("slope", 0, 0.5f, 0);
    shape.onCabin = d.flag("cabin");
    if (d.has("until")) shape.until = along.at(d.number("until"));

    // One of: an outline, a line with a width, a circle.
    int corners = shape.from == Detail::Show ? 20 : 12;
    // The first key found wins: a line before a circle, a circle before an outline. Widths and
    // radii are not scaled with the car, only the points are.
    if (d.has("line")) {
        std::vector<Vec2> line;
        for (Vec2 p : d.points("line", 2)) line.push_back(fit(shape.view, p));
        shape.outline = shapes::band(d.flag("curved") ? shapes::smoothCurve(line, 3) : line, d.numberIn("width", 0.001f, 1));
    } else if (d.has("circle")) {
        // Only the centre is fitted; the radius stays in metres, so a circle remains round on a
        // car that is stretched in one direction.
        auto circle = d.vec3("circle");
        shape.outline = shapes::circle(fit(shape.view, {circle.x, circle.y}), circle.z, corners, 0.1f);
    } else {
        for (Vec2 p : d.points("outline", 3)) shape.outline.push_back(fit(shape.view, p));
        // Rounded after fitting, so that the corners keep the same radius whatever the car's
        // proportions.
        if (float radius = d.numberIn("round", 0, 1, 0); radius > 0) shape.outline = shapes::rounded(shape.outline, radius, 2);
    }
    return shape;
}

// Reads an owner's shapes, with copies in a row where "repeat" asks for them. The copies share one
// name, so a car's shape of that name later replaces the whole row.
std::vector<CarPlan::Shape> CarPlan::readShapes(const Description& owner) const {
    std::vector<Shape> result;
    if (!owner.has("shapes")) return result;
    for (const auto& [name, d] : owner.part("shapes").members()) {
        Shape shape = readShape(name, d);
        int times = d.has("repeat") ? d.integer("repeat") : 1;
        Vec2 step = d.vec2("step", Vec2(0));
        for (int i = 0; i < times; ++i) {
            result.push_back(shape);
            // Moved after the push, so the first copy stays where it was drawn: 3 times with a
            // step of 0.1 gives offsets 0, 0.1 and 0.2. The step is in the car's metres, not in
            // drawn ones.
            for (Vec2& p : shape.outline) p += step;
        }
    }
    return result;
}

CarPlan CarPlan::read(const Description& car, const Description& style) {
    CarPlan plan;
    plan.name = car.name();
    plan.length = car.numberIn("length", 2, 14);
    plan.width = car.numberIn("width", 1, 3);
    plan.height = car.numberIn("height", 0.8f, 4.5f);
    plan.wheelbase = car.numberIn("wheelbase", 1.5f, 9);
    plan.wheelRadius = car.numberIn("wheelRadius", 0.2f, 0.7f);
    plan.wheelWidth = car.numberIn("wheelWidth", 0.1f, 0.6f);
    // Both overhangs together need 2.5 wheel radii: with a radius of 0.32 the length must exceed
    // the wheelbase by at least 0.8.
    if (plan.length - plan.wheelbase < 2.5f * plan.wheelRadius) car.fail("wheelbase", "leaves the wheels no room in the length");
    plan.paint = car.color("paint");
    plan.traffic = car.has("class") && car.choice("class", {"racer", "traffic"}) == 1;
    plan.engine = "Engine" + car.text("engine", "D");
    plan.steering = car.text("steering", "");

    Description drawn = style.part("drawn");
    float wheelbase = drawn.number("wheelbase"), frontEnd = drawn.number("frontEnd"), rearEnd = drawn.number("rearEnd");
    plan.scaleX = plan.width / drawn.number("width");
    plan.scaleY = plan.height / drawn.number("height");
    // Real overhang per drawn overhang. Drawn with ends at 2 and -2.2 and a wheelbase of 2.2, the
    // overhangs are 2 together; a car 4 long with a wheelbase of 2.5 has 1.5, so the factor is
    // 0.75.
    float overhang = (plan.length - plan.wheelbase) / (frontEnd - rearEnd - wheelbase); // shares it as drawn
    plan.frontAxle = plan.wheelbase / 2;
    plan.rearAxle = -plan.frontAxle;
    // The outer points lie a metre beyond the drawn ends, so that details sticking out are still
    // covered. In the example above, drawn 3 goes to 1.25 + 1.9 * 0.75 = 2.675.
    plan.along = shapes::Graph({{rearEnd - 1, plan.rearAxle + (rearEnd + wheelbase / 2 - 1) * overhang},
                                {-wheelbase / 2, plan.rearAxle},
                                {wheelbase / 2, plan.frontAxle},
                                {frontEnd + 1, plan.frontAxle + (frontEnd - wheelbase / 2 + 1) * overhang}});

    // What a car says itself comes before its style.
    auto own = [&](const char* key) { return car.has(key) ? car.part(key) : style.part(key); };
    // A block is taken whole from the car or from the style, never mixed key by key.
    plan.body = plan.readShell(own("body"));
    plan.cabin = plan.readShell(own("cabin"));
    Description arches = own("arches");
    plan.archGap = arches.numberIn("gap", 0.01f, 0.3f);
    plan.archLip = arches.numberIn("lip", 0, 0.1f);
    plan.archLipMaterial = carMaterials::tagOf(arches, "material", carMaterials::Paint);
    plan.wheelInset = arches.numberIn("wheelInset", -0.1f, 0.3f, 0.02f);
    plan.rim = car.text("rim");

    // The style must come first, so that the car's shapes can push out those of the same name.
    // Extras are not replaced but add up.
    for (const Description& owner : {style, car}) {
        std::vector<Shape> shapesHere = plan.readShapes(owner);
        // A car's own shape stands in the place of its style's shape of that name.
        std::erase_if(plan.shapes, [&](const Shape& s) {
            return std::any_of(shapesHere.begin(), shapesHere.end(), [&](const Shape& o) { return o.name == s.name; });
        });
        for (const Shape& shape : shapesHere) {
            plan.shapes.push_back(shape);
        }
        for (const Description& extra : owner.list("extras")) plan.extras.push_back(extra);
    }
    // Every car has them, low at the outer ends of its rear bumper.
    Shape reflector;
    reflector.name = "reflector";
    reflector.material = carMaterials::TailGlow;
    reflector.on = {carMaterials::Paint, carMaterials::Plastic, carMaterials::Black};
    reflector.view = View::Rear;
    // Already in the car's metres, hence no fit: on a car 1.8 wide it spans x 0.594 to 0.774.
    reflector.outline = shapes::rectangle({plan.width * 0.33f, 0.36f}, {plan.width * 0.43f, 0.395f});
    // Traffic goes without, and a shape named "reflector" from the style or the car takes
    // precedence.
    if (!plan.traffic &&
        std::none_of(plan.shapes.begin(), plan.shapes.end(), [](const Shape& s) { return s.name == "reflector"; }))
        plan.shapes.push_back(reflector);
    if (car.has("parts") || style.has("parts"))
        for (const auto& [name, d] : own("parts").members()) {
            Part part;
            part.name = name;
            if (d.has("view")) part.view = static_cast<View>(d.choice("view", kViews));
            if (d.has("outline"))
                for (Vec2 p : d.points("outline", 3)) part.outline.push_back(plan.fit(part.view, p));
            for (const Description& v : d.list("variants")) {
                Variant variant{plan.readShapes(v), v.list("extras"), {}};
                // The copy replaces the whole variant, including shapes and extras just read.
                // "like" counts from 0 and can only point backwards, so no variant refers to
                // itself.
                if (v.has("like")) { // an earlier one in other materials
                    int like = v.integer("like");
                    if (like < 0 || like >= static_cast<int>(part.variants.size()))
                        v.fail("like", "must be the number of an earlier variant");
                    variant = part.variants[static_cast<std::size_t>(like)];
                    Description swap = v.part("swap");
                    // The loop runs over the stored names themselves, so the distance from the
                    // first one is the material's number.
                    for (const std::string& from : carMaterials::names())
                        if (swap.has(from))
                            variant.swaps.emplace_back(static_cast<int>(&from - carMaterials::names().data()),
                                                       carMaterials::tagOf(swap, from));
                }
                part.variants.push_back(variant);
            }
            if (part.variants.empty()) d.fail("variants", "needs at least the stock variant");
            // The shop sells five looks. A style may leave the last two out: the second and third in the car's paint.
            for (auto [like, dark] : {std::pair<std::size_t, int>{1, carMaterials::Black}, {2, carMaterials::Carbon}})
                if (part.variants.size() == like + 2) {
                    // With three variants the first round adds a painted copy of number 1, which
                    // makes four, and the second round then adds one of number 2. With four only
                    // the second round applies; with any other count neither does.
                    Variant painted = part.variants[like];
                    painted.swaps.emplace_back(dark, carMaterials::Paint);
                    part.variants.push_back(std::move(painted));
                }
            plan.parts.push_back(part);
        }
    if (car.has("exhausts") || style.has("exhausts"))
        for (const Description& exhaust : (car.has("exhausts") ? car : style).list("exhausts"))
            plan.exhausts.push_back(exhaust.list("pipes"));
    // Needs the body, the axles, the height and the arch gap, so it cannot move further up.
    plan.reshape = CarReshape::read(car, plan);
    plan.hitTop = car.numberIn("hitTop", 0.8f, 4.5f, plan.height);
    Vec3 plate = (car.has("plate") ? car : style).vec3("plate", Vec3(0, 0.6f, -2));
    // The plate is bent like the bodywork, so that it stays with a tail that was moved.
    plan.plate = plan.reshape.at({0, plate.y * plan.scaleY, plan.along.at(plate.z)});
    return plan;
}
