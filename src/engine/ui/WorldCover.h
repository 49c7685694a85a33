#pragma once
// On an opaque part of the interface that fills the window. While it shows, cameras rest, and the renderer makes ready what they
// will show next: pictures, meshes and shaders, some in every frame.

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
    float calm = 0;        // seconds at first without that work, for an entrance to run smoothly
    bool thorough = false; // also what the scene shows later: hidden things and controls, particles, effects of its cameras

    static const WorldCover* current(); // null: the world shows
    static bool isWorldReady();         // the renderer has made all ready, or can't
    bool isCalm() const;
    void onEnabled() override;

private:
    bool covers() const;
    double since_ = 0;
};
