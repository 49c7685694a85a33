#pragma once

#include "engine/Maths.h"

// How a car drives: what its template, its stats and the match's difficulty set. Metres, seconds and degrees unless said
// otherwise; the nitro gauge runs from 0 to 100.
struct CarTuning {
    float maxAcceleration = 15, emptyAcc = -3; // emptyAcc: coasting
    float topSpeedKPH = 300;
    Curve torqueCurve; // share of the acceleration, over speed / top speed
    float maxSteerAngle = 17;
    Curve steerLimitCurve; // share of the steering angle, over speed / top speed
    float brakeAcceleration = -18, driftAcceleration = -7;

    float driftSteerRate = 2.5f; // how much faster steering turns the way of a drifting car
    float driftCarAngleMax = 30;
    float driftMinSpeed = 60;     // km/h
    Curve driftAngularSpeedCurve; // share of the turn rates below, over body angle / driftCarAngleMax
    float driftAngularSpeed = 120, driftOverAngularSpeed = 40; // into a drift and out of it
    float driftOverAntiSpeed = 40;                             // of the way, against the body, on the way out
    float redriftAnglePercent = 0.5f;

    float nitroAddMaxSpeed = 20;                  // km/h
    float driftDistanceToNitro = 1;               // gauge points per metre
    float nitro1Consume = 10, nitro2Consume = 20; // gauge points per second
    float nitro1Acceleration = 5, nitro2Acceleration = 10;

    float maxFloatTime = 10;
    float engineVolume = 0.6f;
    float autoDriveSteerBrakeSpeedRatio = 0.7f; // of the top speed, up to which automatic driving does not brake into bends
    float adjustArugmentInterval = 3;           // between two steps that keep a computer racer in the player's reach
    int adjustArugmentCount = 10;               // most such steps

    // Calls field(name, member) for each that templates may set.
    template <typename Field> static void list(Field field) {
        field("maxAcceleration", &CarTuning::maxAcceleration);
        field("emptyAcc", &CarTuning::emptyAcc);
        field("topSpeedKPH", &CarTuning::topSpeedKPH);
        field("torqueCurve", &CarTuning::torqueCurve);
        field("maxSteerAngle", &CarTuning::maxSteerAngle);
        field("steerLimitCurve", &CarTuning::steerLimitCurve);
        field("brakeAcceleration", &CarTuning::brakeAcceleration);
        field("driftAcceleration", &CarTuning::driftAcceleration);
        field("driftCarAngleMax", &CarTuning::driftCarAngleMax);
        field("driftMinSpeed", &CarTuning::driftMinSpeed);
        field("driftAngularSpeedCurve", &CarTuning::driftAngularSpeedCurve);
        field("driftAngularSpeed", &CarTuning::driftAngularSpeed);
        field("driftOverAngularSpeed", &CarTuning::driftOverAngularSpeed);
        field("driftOverAntiSpeed", &CarTuning::driftOverAntiSpeed);
        field("redriftAnglePercent", &CarTuning::redriftAnglePercent);
        field("nitroAddMaxSpeed", &CarTuning::nitroAddMaxSpeed);
        field("driftDistanceToNitro", &CarTuning::driftDistanceToNitro);
        field("nitro1Consume", &CarTuning::nitro1Consume);
        field("nitro2Consume", &CarTuning::nitro2Consume);
        field("nitro1Acceleration", &CarTuning::nitro1Acceleration);
        field("nitro2Acceleration", &CarTuning::nitro2Acceleration);
        field("maxFloatTime", &CarTuning::maxFloatTime);
        field("engineVolume", &CarTuning::engineVolume);
        field("autoDriveSteerBrakeSpeedRatio", &CarTuning::autoDriveSteerBrakeSpeedRatio);
    }
};
