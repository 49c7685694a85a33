/*
 * Bakes car descriptions in memory and checks the result: mesh quality, triangle budgets, named
 * parts, agreement with the shop catalogue, loading in the running game and the wording of faults.
 * The tests on a car description go through bake(), whose output maps file paths to bytes. The
 * helpers then look meshes up by path in that map and walk the baked object trees to count
 * triangles or find a part. Parts lists come from the JSON under PIMData, so a change there can
 * fail a car that was not touched.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <set>

#include "CarKind.h"
#include "DecalKind.h"
#include "engine/DataNode.h"
#include "engine/io/Resources.h"
#include "garage/showroom/CarInGarage.h"
#include "testkit/GameRun.h"
#include "testkit/Paths.h"
#include "vehicle/XCarController.h"
#include "vehicle/wheels/WheelUtil.h"

namespace fs = std::filesystem;

namespace {

// Shared by the tests below and by carNames(), which needs it before the first test runs, so it
// has to stay above them.
const fs::path kData = fs::path(dataFolder());

// The name is what faults are reported under, hence the default path that
// FaultNamesFileLineAndField expects. checkAllRead() has to follow the bake, because the bake is
// what reads the fields.
BakeOutput bake(const std::string& text, const std::string& name = "data/Cars/Test.json") {
    BakeOutput out(kData);
    Description description = Description::parse(text, name);
    carKind().bake(description, out);
    description.checkAllRead();
    return out;
}

// A file that cannot be opened gives an empty string and no error here; the parser that gets the
// text is the first to notice.
std::string textOf(const fs::path& file) {
    std::ifstream in(file);
    return {std::istreambuf_iterator<char>(in), {}};
}

// A missing mesh is recorded as a failure, yet the test goes on with an empty mesh, so one run can
// report several missing files. Triangle sums that include it come out too low.
MeshData meshOf(const BakeOutput& out, const std::string& path) {
    auto found = out.files().find(path);
    EXPECT_NE(found, out.files().end()) << path;
    return found == out.files().end() ? MeshData() : MeshData::decode(found->second);
}

// Follows one name per level: "CarBody/Wheels/Wheel" looks for "CarBody" here and hands
// "Wheels/Wheel" to the next call. The first object with a matching name decides; if the rest of
// the path is not below it, a later sibling of the same name is not tried.
const DataNode* child(const DataNode& node, std::string_view path) {
    std::string_view name = path.substr(0, path.find('/'));
    for (const DataNode& item : node.items)
        if (item.name == "object" && item.textOf("name") == name)
            return name.size() == path.size() ? &item : child(item, path.substr(name.size() + 1));
    return nullptr;
}

// Triangles of what is shown when nothing was changed on the car.
std::size_t shownTriangles(const DataNode& node, const BakeOutput& out) {
    // Returning here drops the whole subtree, so parts below an inactive object do not count
    // against the budget even if they are active themselves.
    if (node.textOf("active") == "false" || node.textOf("name") == "MapCarPoint" || node.textOf("name") == "Shadow") return 0;
    std::size_t sum = 0;
    for (const DataNode& item : node.items) {
        if (item.name == "object") sum += shownTriangles(item, out);
        // Mesh references carry no extension, while the keys of the baked files do. Three indices
        // make one triangle.
        if (item.name == "MeshRenderer") sum += meshOf(out, std::string(item.textOf("mesh")) + ".mesh").indices.size() / 3;
    }
    return sum;
}

// The ASSERT leaves just this function, so the caller still goes on to its next mesh. It has to
// come first, since both loops read normals by the index of a position.
void expectSound(const MeshData& mesh, const std::string& path) {
    ASSERT_EQ(mesh.normals.size(), mesh.positions.size()) << path;
    std::size_t bad = 0;
    for (std::size_t i = 0; i < mesh.positions.size(); ++i) {
        Vec3 p = mesh.positions[i];
        // The limit of 20 on the distance from the origin also catches vertices that are finite
        // but flung far away from the car.
        bool finite = std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z) && glm::length(p) < 20;
        if (!finite || std::abs(glm::length(mesh.normals[i]) - 1) > 0.01f) ++bad;
    }
    EXPECT_EQ(bad, 0u) << path << ": vertices that are not finite or whose normal is no unit vector";
    // Lit from the side it is seen from.
    float wrong = 0, all = 0; // m²
    for (std::size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        auto a = mesh.indices[i], b = mesh.indices[i + 1], c = mesh.indices[i + 2];
        // The cross product points to the side the triangle is wound towards, and its length is
        // twice the area. A negative dot product with the sum of the three corner normals means
        // that winding and lighting disagree.
        Vec3 face = glm::cross(mesh.positions[b] - mesh.positions[a], mesh.positions[c] - mesh.positions[a]);
        all += glm::length(face) / 2;
        if (glm::dot(face, mesh.normals[a] + mesh.normals[b] + mesh.normals[c]) < 0) wrong += glm::length(face) / 2;
    }
    // Weighed by area and not by count, so a few slivers with odd normals pass: of 10 m² of faces,
    // up to 0.1 m² may be wrong.
    EXPECT_LE(wrong, all * 0.01f) << path << ": faces whose normals look the other way";
}

// Takes the kind by value because it is rewritten into the catalogue's spelling. An unknown car or
// a missing list gives 0, which the caller compares with the number of baked shapes.
std::size_t soldParts(const std::string& car, std::string kind) {
    // Static, so the catalogue is parsed once and not again for each car and kind.
    static const DataNode catalogue = DataNode::parseJson(textOf(kData / "PIMData/CarDataConfig.json"), "CarDataConfig.json");
    kind[0] = 'm'; // "Mod_Bumpers_F" is "mod_BumpersF" there
    // The search starts at 4, just behind "Mod_", and so finds the second underscore if there is
    // one. "Mod_Spoiler" has none and merely becomes "mod_Spoiler".
    if (auto line = kind.find('_', 4); line != kind.npos) kind.erase(line, 1);
    for (const DataNode& item : catalogue.find("cars")->items)
        if (item.textOf("name") == car && item.find(kind)) return item.find(kind)->items.size();
    return 0;
}

std::vector<std::string> carNames() {
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(kData / "Cars"))
        if (entry.path().extension() == ".json") names.push_back(entry.path().stem());
    // The order of a directory listing is unspecified; sorting keeps the order of the tests the
    // same on every machine.
    std::ranges::sort(names);
    return names;
}

// The parameter is the file name of a car without its extension, as carNames() gives it.
class EveryCar : public testing::TestWithParam<std::string> {};

TEST_P(EveryCar, HasItsPartsByNameWithinItsTriangles) {
    const std::string& name = GetParam();
    BakeOutput out = bake(textOf(kData / "Cars" / (name + ".json")), "data/Cars/" + name + ".json");
    for (const auto& [path, bytes] : out.files())
        if (path.ends_with(".mesh")) expectSound(MeshData::decode(bytes), path);

    // A scene that was not baked comes back as a node without items, not as a failure. The line on
    // traffic below relies on that.
    auto xmlOf = [&](const char* kind) {
        auto found = out.files().find("Cars/" + name + "/" + kind + ".xml");
        if (found == out.files().end()) return DataNode();
        return DataNode::parseXml({reinterpret_cast<const char*>(found->second.data()), found->second.size()}, found->first);
    };
    DataNode race = xmlOf("race"), show = xmlOf("show");
    // Cars without a show scene are traffic: they have no parts to sell, so the test returns
    // before the checks on tuning parts.
    bool traffic = show.items.empty();
    for (const char* path :
         {"CarBody/Meshes/Car_Body", "CarBody/Wheels/Wheel/Wheel_FL", "CarBody/Wheels/Wheel/Wheel_BR", "CarBody/Shadow",
          "MapCarPoint", "COM", "FrontRotateCenter", "BackRotateCenter", "Suspensions/RR", "CarBody/Lights/BrakeLightL"})
        EXPECT_TRUE(child(race, path)) << path;
    EXPECT_LE(shownTriangles(race, out), 3600u);
    // The lower bound catches a car that lost much of its body, which the upper one would let
    // pass.
    EXPECT_GE(shownTriangles(race, out), 1500u);
    const MeshData far = meshOf(out, "Cars/" + name + "/race/far.mesh");
    EXPECT_LE(far.indices.size() / 3, 1100u);
    EXPECT_EQ(far.parts.size(), 1u) << "one draw for a car far away";
    if (traffic) return;

    EXPECT_LE(shownTriangles(show, out), 16000u);
    // The same parts hang at different places in the two scenes, directly under "Mod" for show and
    // inside "CarBody" for race, and both are checked.
    for (const auto& [root, path] : {std::pair(&show, std::string("Mod/")), {&race, std::string("CarBody/Mod/")}}) {
        for (const char* kind : {"Mod_Spoiler", "Mod_Hood", "Mod_Bumpers_F", "Mod_Bumpers_R", "Mod_SideSkirts"}) {
            const DataNode* holder = child(*root, path + kind);
            ASSERT_TRUE(holder) << kind;
            // Holds the bytes of the meshes themselves, so two parts with equal geometry count
            // once even under different file names. A shop entry that looks just like another one
            // thus makes the count too small.
            std::set<std::string> shapes;
            for (const DataNode& part : holder->items)
                if (part.name == "object")
                    for (const DataNode& item : part.items)
                        if (item.name == "MeshRenderer")
                            shapes.insert(std::string(
                                reinterpret_cast<const char*>(out.files().at(std::string(item.textOf("mesh")) + ".mesh").data()),
                                out.files().at(std::string(item.textOf("mesh")) + ".mesh").size()));
            EXPECT_EQ(shapes.size(), soldParts(name, kind)) << kind << ": as many different ones as the shop sells";
        }
        // Both bumpers must carry the mounting points for the plate and for the flame of exhaust
        // 02, or those would have nowhere to go after a change of bumper.
        for (const char* bumper : {"Mod_Bumpers_R/Mod_Bumpers_R_00", "Mod_Bumpers_R/Mod_Bumpers_R_02"}) {
            EXPECT_TRUE(child(*root, path + bumper + "/PlatePostion"));
            EXPECT_TRUE(child(*root, path + bumper + "/Mod_Exhaust_02/Pipes/NitroPos1"));
        }
    }
}
// The car's name becomes part of the test's name. GoogleTest takes letters, digits and underscores
// there and wants each name once, so the car files must be named accordingly.
INSTANTIATE_TEST_SUITE_P(Car, EveryCar, testing::ValuesIn(carNames()), [](const auto& car) { return car.param; });

// What the shop sells must exist.
TEST(Car, SharedPartsOfTheCatalogueExist) {
    DataNode parts = DataNode::parseJson(textOf(kData / "PIMData/NormalModDataConfig.json"), "NormalModDataConfig.json");
    auto count = [&](const char* list) { return parts.find(list)->items.size(); };
    // Entries without a decalProperty name no file and are passed over.
    for (const DataNode& decal : parts.find("normal_Decal")->items)
        if (const DataNode* property = decal.find("decalProperty")) {
            EXPECT_TRUE(fs::exists(kData / (std::string(property->textOf("decal")) + ".json"))) << property->textOf("decal");
        }
    // Effects are found by number, so a list of three needs NitroFx_0 to NitroFx_2.
    for (std::size_t i = 0; i < count("normal_NitroFx"); ++i)
        EXPECT_TRUE(fs::exists(kData / ("NitroFx/NitroFx_" + std::to_string(i) + ".xml")));

    // Plates are looked for in the output of a bake and not in the data folder, where just their
    // common description is read.
    BakeOutput plates(kData);
    plateKind().bake(Description::read(kData / "License/Plates.json"), plates);
    for (std::size_t i = 0; i < count("normal_License"); ++i)
        EXPECT_TRUE(plates.files().contains("License/License_" + std::to_string(i) + ".xml"));

    std::set<int> sets;
    // Wheels without a "set" do not belong to a numbered set and are left out of the count.
    for (const auto& entry : fs::directory_iterator(kData / "CarWheels"))
        if (Description wheel = Description::read(entry.path()); wheel.has("set")) {
            // insert() reports false for a number that is already there, so two wheels claiming
            // one set fail with the second file's path.
            EXPECT_TRUE(sets.insert(wheel.integer("set")).second) << entry.path();
        }
    EXPECT_EQ(sets.size(), count("normal_Wheel") - 1) << "the first is each car's own";
    // Together with the check for duplicates this shows that the numbers have no gap as long as
    // none is negative: the sets 0, 1, 2 have size 3 and a largest number of 2, while 0, 1, 3
    // would fail.
    EXPECT_EQ(*sets.rbegin(), static_cast<int>(sets.size()) - 1);
}

TEST(Car, AWingShowsItsOutside) {
    const MeshData wing = meshOf(bake(textOf(kData / "Cars/Golf.json"), "data/Cars/Golf.json"), "Cars/Golf/race/Spoiler_00.mesh");
    ASSERT_FALSE(wing.indices.empty());
    float volume = 0; // between its faces and the ground: those that look up add, the others take away
    for (std::size_t i = 0; i + 2 < wing.indices.size(); i += 3) {
        const Vec3 a = wing.positions[wing.indices[i]], b = wing.positions[wing.indices[i + 1]],
                   c = wing.positions[wing.indices[i + 2]];
        // The y of the cross product is twice the area seen from above, and the sum of the heights
        // is three times their mean, hence the 6. A triangle covering 0.5 m² at height 1 gives 1 *
        // 3 / 6 = 0.5. A wing turned inside out sums to a negative volume.
        volume += glm::cross(b - a, c - a).y * (a.y + b.y + c.y) / 6;
    }
    EXPECT_GT(volume, 0);
}

TEST(Car, TemplatesLoadInTheGame) {
    // The game has to run before templates are loaded; the empty scene name leaves the stage to
    // what the test loads itself.
    GameRun game({.scene = ""});
    fs::path folder = fs::path(newStore());
    BakeOutput out = bake(textOf(kData / "Cars/Camaro.json"), "data/Cars/Camaro.json");
    for (const auto& [path, bytes] : out.files()) {
        // Baked paths contain folders, and an ofstream does not create them.
        fs::create_directories((folder / path).parent_path());
        std::ofstream(folder / path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    }
    // Mounted after all files are written and before the first template is loaded from them.
    Resources::mountFolder(folder.string());

    SceneObject* show = clone(Resources::loadTemplate("Cars/Camaro/show"));
    ASSERT_TRUE(show);
    auto* garage = show->get<CarInGarage>();
    // Checked with ASSERT because the lines below go through these pointers.
    ASSERT_TRUE(garage && garage->bodyRenderer);
    const int last = garage->bodyRenderer->materialCount() - 1; // moving decals are drawn over it
    EXPECT_EQ(garage->bodyRenderer->sharedMaterial(last)->name, "Car_Body_Basic");
    EXPECT_GE(garage->colorModRenderers.size(), 5u);
    garage->updateProjectorState(true);
    EXPECT_TRUE(show->child("Shadow")->isActive());

    SceneObject* race = Resources::loadTemplate("Cars/Camaro/race");
    ASSERT_TRUE(race);
    auto* engine = race->get<XCarController>();
    ASSERT_TRUE(engine && engine->wheelRL && engine->suspensionRL && engine->COM && engine->brakeLightL);
    // The distance between the two centres is the car's wheelbase.
    EXPECT_NEAR(glm::distance(engine->frontRotateCenter->position(), engine->backRotateCenter->position()), 2.81f, 0.01f);
    EXPECT_GT(race->get<RigidBody>()->mass, 1000);
    // Every wheel set finds its place.
    auto* wheels = race->get<Pim::Car::WheelUtil>("CarBody/Wheels");
    ASSERT_TRUE(wheels);
    EXPECT_GE(wheels->localWheelStatus.size(), 4u);
    // Half of the wheelbase of 2.81 m is 1.405 m, and the minus puts this wheel behind the middle.
    EXPECT_NEAR(wheels->localWheelStatus[0].wheels[2].position.z, -1.405f, 0.01f);
}

TEST(Car, FaultNamesFileLineAndField) {
    const std::string head = R"({ "style": "Hatchback", "length": 4.1,
"width": 1.86, "height": 1.38, "wheelbase": 2.6, "wheelRadius": 0.345, "wheelWidth": 0.235,
"paint": "#d8442a", "rim": "FiveSpoke")";
    // Other exceptions are not caught and fail the test.
    auto faultOf = [&](const std::string& text) -> std::string {
        try {
            bake(text);
        } catch (const DescriptionError& error) {
            return error.what();
        }
        return "no fault";
    };
    EXPECT_EQ(faultOf(head + ",\n\"extras\": [{ \"kind\": \"mirror\", \"at\": [9, 0.9] }] }"),
              "data/Cars/Test.json:4: at: there is no body at this place");
    // The first 49 characters end after "is not on"; the rest of the message is left open.
    EXPECT_EQ(faultOf(head + ",\n\"shapes\": { \"x\": { \"view\": \"side\", \"material\": \"gold\" } } }").substr(0, 49),
              "data/Cars/Test.json:4: material: \"gold\" is not on");
    std::string wrongStyle = head;
    // The 9 is the length of "Hatchback". The style stands on the first line, hence the 1 in the
    // expected fault.
    wrongStyle.replace(wrongStyle.find("Hatchback"), 9, "Boat");
    EXPECT_EQ(faultOf(wrongStyle + "}"), "data/Cars/Test.json:1: style: there is no data/CarStyles/Boat.json");
}

} // namespace
