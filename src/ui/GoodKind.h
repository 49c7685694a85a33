#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/Goods.h"
#include "ui/CoinsAnimation.h"

class Sprite;

// What tells one kind of good from another. The table is GoodKind::of; a kind without an entry there does not compile, nor does
// an entry that leaves out a field without a default.
struct GoodKind {
    using Good = Goods::NewGoodsData;
    template <typename Result> using Lookup = std::function<Result(const Good&)>;

    bool counted; // goods_Value_Int is an amount
    Lookup<std::shared_ptr<Sprite>> picture;
    Lookup<std::string> title;
    std::function<void(const Good&, Goods::GoodSource)> grant;
    std::optional<fly_type> flies; // these icons, into their counter; none: it stays where it is shown

    Lookup<bool> owned = {};                         // of what the player can have only once
    Lookup<std::string> detail = {};                 // beside the title of what is not counted
    std::optional<StoreEnums::UpStateCar> part = {}; // it is a single part of a car
    bool ofOneCar = false;                           // goods_Value_Str must name the car
    bool announced = false;                          // a notice says that it was unlocked

    static GoodKind of(Goods::NewGoodsType type); // a number that names no kind shows nothing and gives nothing
    static GoodKind of(const Good& good) { return of(good.newGoodsType); }
};
