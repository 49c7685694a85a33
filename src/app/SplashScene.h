#pragma once

#include "engine/Component.h"

// The program's first scene: starts the mobile services and leads to the garage.
class SplashScene : public Component {
public:
    void created() override;

private:
    Task toGarage();
};
