/*
 * Lists the fields of the camera flights and turns a set's nodes into plain positions.
 */
#include "vehicle/CameraPaths.h"

#include "engine/Describe.h"

void CameraPaths::CameraPathSet::describe(Describe& d) { d.field("pathNode", &CameraPathSet::pathNode); }

// Can be called again, as it starts afresh. Unset nodes are skipped, so path may be shorter than
// pathNode.
void CameraPaths::CameraPathSet::initPath() {
    path.clear();
    for (const SceneObject* node : pathNode)
        if (node) path.push_back(node->position());
}

void CameraPaths::CameraPath::describe(Describe& d) {
    d.field("pathSet", &CameraPath::pathSet)
        .field("lookAtType", &CameraPath::lookAtType)
        .field("lookAtTarget", &CameraPath::lookAtTarget);
}
