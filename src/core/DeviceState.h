#pragma once
// The device and its screen. Used as XGlobal::curDeviceType and so on.

#include "engine/Names.h"
#include "engine/graphics/Graphics.h"

struct DeviceState {
    NESTED_ENUM(DeviceType, Android, iPhone, iPad)
    NESTED_ENUM(ScreenRatio, Config2_1, Config16_9, Config8_5, Config3_2, Config4_3)
    static inline DeviceType curDeviceType = DeviceType::Android;
    static inline int screenW = 0, screenH = 0; // pixels
    static inline ScreenRatio curScreenRatio = ScreenRatio::Config16_9;
    static void detectDeviceRatio();
    static RenderTexture::Kind GetSupportedRenderTextureFormat();
    static int ItemLayer(); // physics layers
    static int JumpingBoardLayer();
    static void gc(); // lets go of what no one uses
};
