#pragma once
// On an opaque part of the interface that fills the window. While it shows, cameras rest, and the renderer makes ready what they
// will show next: pictures, meshes and shaders, some in every frame.

#include <string>
#include <vector>

#include "engine/graphics/Graphics.h"

struct CameraView;

// What a renderer can do behind a cover.
class WorldPreparer {
public:
    virtual ~WorldPreparer() = default;
    // Instead of drawing the view, makes some of it ready. True: draw it nevertheless.
    virtual bool prepare(const CameraView& view) = 0;
    virtual bool isPrepared() const = 0; // nothing is left to make ready
};

class WorldCover : public Listed<WorldCover> {
public:
    static void describe(Describe& d);
    float calm = 0;                 // seconds at first without that work, for an entrance to run smoothly
    std::vector<std::string> ahead; // folders with materials of later scenes: their shaders are made ready as well

    static const WorldCover* current(); // null: the world shows
    static bool isWorldReady();         // the renderer has made all ready, or can't
    bool isCalm() const;
    void onEnabled() override;

private:
    bool covers() const;
    double since_ = 0;
};

// As those of a folder, and what code may make of them, with plain white pictures: all that shaders are made from.
std::vector<std::shared_ptr<Material>> materialKinds(const std::string& folder);
