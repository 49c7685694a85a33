#pragma once
// The shape of one car as numbers: a body style (drawn once, for its own proportions) fitted to the car's proportions.
// Views are drawn in metres from the middle of the wheelbase at ground level: side (z, y), front and rear (x, y), top (x, z).

#include <map>

#include "Baker.h"
#include "CarMaterials.h"
#include "CarReshape.h"
#include "MeshShapes.h"

struct CarPlan {
    enum class View { Side, Front, Rear, Top };
    enum class Detail { Far, Race, Show }; // how much of the car is modelled

    // A shell: walls around an outline, from rail to rail, and a cap over the topmost one.
    struct Rail {
        std::vector<float> heights, insets; // one per station
        float front = 0, rear = 0;          // how far it stays behind the outline at both ends
        bool crease = false;
    };
    struct Shell {
        std::vector<Vec2> outline;       // x, z from the front middle to the rear middle
        std::vector<float> stations;     // z
        std::vector<Rail> rails;         // from the bottom up
        std::vector<Vec2> middle;        // z, y: height of the cap along the middle
        float crown = 2;                 // 1: the cap is a ridge; 4: nearly flat, with round edges
        float frontEnd = 0, rearEnd = 0; // z where the ends begin
    };
    // A region cut out of the surface, and what it is made of.
    struct Shape {
        std::string name;
        int material = 0, walls = carMaterials::Black;
        std::vector<int> on{carMaterials::Paint}; // what it is cut from
        View view = View::Side;
        shapes::Polygon outline;
        float push = 0;  // metres along the surface's normal
        float slope = 0; // metres over which it is pushed: a chamfer in place of a wall
        float until = 0; // in the front and rear view: ends at this z, where the shape wraps round the corner; 0: nowhere
        Detail from = Detail::Race;
        bool onCabin = false;
    };
    // A piece of the body that can be exchanged, and its variants; the first is the stock one.
    struct Variant {
        std::vector<Shape> shapes;
        std::vector<Description> extras;        // solids added to it
        std::vector<std::pair<int, int>> swaps; // materials replaced by others
    };
    struct Part {
        std::string name;
        View view = View::Top;
        shapes::Polygon outline; // empty: the part is only added to the body
        std::vector<Variant> variants;
    };

    std::string name;
    float length = 0, width = 0, height = 0, wheelbase = 0;
    float wheelRadius = 0, wheelWidth = 0;
    float wheelInset = 0; // outer wheel face behind the body's side
    float archGap = 0, archLip = 0;
    int archLipMaterial = carMaterials::Paint;
    float frontAxle = 0, rearAxle = 0; // z
    Shell body, cabin;
    std::vector<Shape> shapes;
    std::vector<Part> parts;
    std::vector<Description> extras;
    std::vector<std::vector<Description>> exhausts; // variants; each a list of pipes
    Vec3 plate{0};                                  // middle of the rear number plate
    CarReshape reshape;
    float hitTop = 0; // how high the cabin is to others on the road, whatever it looks like
    std::string rim;
    Color paint{1};
    bool traffic = false; // drives on the road, belongs to nobody
    std::string steering; // a piece of Pieces/steering.xml; none: as in Cars/RaceCar
    std::string engine;   // its sound: "EngineD" .. "EngineS", "EngineLorry"

    // Drawn coordinates fitted to this car.
    float scaleX = 1, scaleY = 1;
    shapes::Graph along;
    Vec2 fit(View view, Vec2 drawn) const;

    static CarPlan read(const Description& car, const Description& style);

private:
    Shell readShell(const Description& description) const;
    Shape readShape(const std::string& name, const Description& description) const;
    std::vector<Shape> readShapes(const Description& owner) const;
};
