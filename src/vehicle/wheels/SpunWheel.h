#pragma once

#include <memory>

class Mesh;

// The wheel as the eye sees it while it spins: its spokes smeared to a disc. Made once for each wheel.
std::shared_ptr<Mesh> spunWheel(const std::shared_ptr<Mesh>& wheel);
