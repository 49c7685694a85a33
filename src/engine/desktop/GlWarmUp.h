#pragma once
// Drivers make a shader ready when it first draws, which can take a tenth of a second. So all that will be drawn draws a
// triangle without an area before it is seen: behind a WorldCover, some in every frame.

#include <array>
#include <chrono>
#include <functional>
#include <memory>
#include <set>
#include <vector>

#include "engine/desktop/GlInterface.h"
#include "engine/desktop/GlSky.h"
#include "engine/desktop/GlSurfaces.h"
#include "engine/desktop/GlWorldImage.h"
#include "engine/ui/WorldCover.h"

namespace gl {

// The parts of the renderer that draw.
struct Parts {
    Context context;
    Lighting lighting{context};
    Sky sky{context};
    Surfaces surfaces{context, lighting};
    WorldImage image{context};
    Interface interface { context };
};

class WarmUp {
public:
    explicit WarmUp(Parts& parts) : gl_(parts) {}
    void beginFrame();
    bool prepare(const CameraView& view); // as WorldPreparer's
    void loadedMaterials(bool all);       // into the bound target; else those for which the frame has time
    void endFrame();
    bool isDone() const { return !behind_; }
    bool rehearses() const { return rehearses_ && WorldCover::current(); }

private:
    // For one more piece of work, which may take 15 ms. Every frame does one, however slow the machine is.
    bool hasTime() const { return !worked_ || std::chrono::steady_clock::now() - frameStart_ < std::chrono::milliseconds(7); }
    bool hasTimeAfterPicturesOf(const Material& material);
    void warmUp(const std::shared_ptr<const Material>& material, const MeshRenderer* renderer = nullptr);
    void noteWhatComesLater();
    void noteControl(const std::shared_ptr<Material>& material, const std::shared_ptr<Texture>& picture);

    Parts& gl_;
    std::vector<std::shared_ptr<Material>> cold_; // loaded, no shader made yet
    std::vector<std::weak_ptr<Material>> warm_;
    std::array<bool, 2> warmLight_{};

    // What is still to do for a thorough cover. When it goes, the first frame without it does the rest.
    std::vector<std::function<void()>> chores_;
    std::set<std::pair<const Shader*, unsigned>> controlKinds_; // that have been noted
    bool laterIsDue_ = false;

    // While the world is covered: what was made ready, and how far that is.
    std::set<std::array<const void*, 3>> readied_; // renderer, mesh, material
    std::chrono::steady_clock::time_point frameStart_;
    bool worked_ = false; // in this frame
    bool covered_ = false, behind_ = false, fresh_ = false;
    bool rehearses_ = false, rehearsesNext_ = false; // a whole frame is drawn unseen
};

} // namespace gl
