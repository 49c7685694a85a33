#pragma once
// The kinds of good by name, for whoever names one; no header that many include does. What each is like: ui/GoodKind.cpp.
// Their numbers are in players' stores and on servers: new ones go to the end.

#include "core/Goods.h"

NAMED_ENUM(Goods::NewGoodsType, None, Gold, Diamond, Car, Color, Wheel, WholeMod, ModTail, ModHood, ModBumpersF, ModBumpersR,
           ModExhaust, ModSideSkirts, Decal, NitroFx, License, Avatar, Brand, DKey, CKey, BKey, AKey, SKey, HotPoint)
