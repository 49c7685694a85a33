#pragma once

#include <vector>

#include "engine/graphics/Graphics.h"

// All skid marks of a race: a ring of sections, drawn as one mesh. Marks are numbered through; number k lies in slot k %
// maxMarks.
class XSkidmarks : public Listed<XSkidmarks> {
public:
    struct markSection {
        Vec3 pos{0}, normal{0, 1, 0};
        Vec4 tangent{0};
        Vec3 posl{0}, posr{0}; // left and right edge
        float intensity = 0;   // 0..1
        int lastIndex = -1;    // number of the section before; -1 starts a strip
    };

    int maxMarks = 1024;
    float markWidth = 0.275f, groundOffset = 0.02f; // metres
    float minDistance = 0.1f;
    int numMarks = 0; // so far
    std::vector<markSection> skidmarks;
    bool updated = false;

    static void describe(Describe& d);
    void created() override;
    void started() override;
    void lateFrame() override;
    int AddSkidMark(Vec3 pos, Vec3 normal, float intensity, int lastIndex); // the new number; -1 when none was added

private:
    markSection& section(int number) { return skidmarks[static_cast<std::size_t>(number % maxMarks)]; }
};
