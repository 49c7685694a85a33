#pragma once

#include "engine/Names.h"

// Who of the computer racers shall lead, stay near the player or fall behind.
NAMED_ENUM(RacerRole, None, Advanced, Middle, Lowest, Follower)
using AiType = RacerRole; // not PlayState::AiType, the strength of all opponents of a match

// What a computer racer is lent or denied to stay in the player's reach.
struct RivalReach {
    RacerRole AiType = RacerRole::None;

    // --- small steps up and down, all through the race
    float extraSpeed = 0, extraNitroAddMaxSpeed = 0, extraAcceleration = 0, extraSteerAngle = 0;
    int adjustCount = 0;
    float adjustTimer = 0, distanceSqr = 0; // seconds since the last step; to the player

    // --- another car's stats, in its early part
    float adjustAiSpeedTimer = 0;
    bool adjustAiSpeedEnd = false;
    int adjustAiSpeedDownCount = 0, adjustAiSpeedUpCount = 0;
};
