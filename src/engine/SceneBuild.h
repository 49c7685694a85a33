#pragma once
// Inside the engine: a scene on its way. Its objects stand apart, asleep, until finish() puts them into the world.

#include <memory>
#include <string>
#include <vector>

#include "engine/DataNode.h"

class SceneObject;
struct Builder;

class SceneBuild {
public:
    explicit SceneBuild(std::string scene); // throws DataError, as the others do
    ~SceneBuild();
    SceneBuild(const SceneBuild&) = delete;
    SceneBuild& operator=(const SceneBuild&) = delete;

    const std::string name;
    bool advance(double seconds);       // works about that long; true when all objects are made
    std::vector<SceneObject*> finish(); // the rest; not awake yet

private:
    DataNode node_;
    std::unique_ptr<Builder> builder_;
    std::vector<SceneObject*> roots_;
    std::size_t next_ = 0; // of the scene's items
};
