#pragma once

#include "core/Goods.h"
#include "core/MsgFacade.h"
#include "engine/SceneObject.h"
#include "ui/CoinsAnimation.h"
#include "ui/GoodKind.h"

// Icons of gold, diamonds or keys fly from the control that shows them into their counter. Other goods stay where they are.
inline void flyToCounter(const Goods::NewGoodsData& good, const SceneObject* from) {
    const std::optional<fly_type> icons = GoodKind::of(good).flies;
    if (from && icons) MsgFacade::sendMsg(MsgType::PlayCoinsAnimation, CoinsAnimationData{*icons, from->position(), 10, {}});
}
