/*
 * Builds, for a type of good, the set of small functions that show it, title it, hand it to the
 * player and, for some kinds, tell whether it is owned. GoodKind::of goes to one switch whose
 * cases call builders; the narrower builders start from a more general entry and replace some of
 * its fields. Building an entry loads, translates and changes nothing: that happens when a caller
 * invokes one of its functions with the good at hand. Balances and unlocks live in LocalDB, and
 * the grants of counted goods send their messages after the change there.
 */
#include "ui/GoodKind.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/GoodsTypes.h"
#include "core/LocalDB.h"
#include "core/XGlobal.h"
#include "engine/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Resources.h"

namespace goodKinds {

using Good = GoodKind::Good;
using Part = StoreEnums::UpStateCar;
using Range = XGameConfigs::CarRange;
using Source = Goods::GoodSource;
using Type = Goods::NewGoodsType;

static auto picture(const std::string& path) {
    // The path is copied into the lookup, which may outlive the caller's string. An empty path
    // means no picture and is answered with null before Resources is asked.
    return [path](const Good&) { return path.empty() ? nullptr : Resources::load<Sprite>(path); };
}
static auto term(std::string_view key) {
    // Only the view is kept, so the characters behind the key must live as long as the entry; the
    // callers pass string literals. Translating on each call lets an entry follow the current
    // language.
    return [key](const Good&) { return Localization::translate(key); };
}
static std::string noText(const Good&) { return ""; }

// --- balances

static GoodKind money(const std::string& sprite, std::string_view title, fly_type flies, void (*add)(float, bool),
                      void (*report)(const std::string&, int)) {
    // The balance changes first, so that whoever handles UpdateNums reads the new amount. The
    // function pointers and the sprite path are held by value, so the entry needs nothing from
    // this call afterwards.
    auto grant = [=](const Good& good, Source source) {
        add(static_cast<float>(good.goods_Value_Int), false);
        MsgFacade::sendMsg(MsgType::UpdateNums);
        report(std::string(nameOf(source)), good.goods_Value_Int);
    };
    return {.counted = true, .picture = picture(sprite), .title = term(title), .grant = grant, .flies = flies};
}

static GoodKind carKeys(Range range, const std::string& sprite, fly_type flies, void (*add)(float, bool)) {
    // The range travels with the garage message, since one builder serves all five kinds of key.
    // Unlike money, keys report no earnings, so the source is unused.
    auto grant = [=](const Good& good, Source) {
        add(static_cast<float>(good.goods_Value_Int), false);
        MsgFacade::sendMsg(MsgType::SwitchGarageUIKeyState, range);
        MsgFacade::sendMsg(MsgType::UpdateNums);
    };
    return {.counted = true, .picture = picture(sprite), .title = term("钥匙"), .grant = grant, .flies = flies};
}

static void grantPoints(const Good& good, Source source) {
    using List = MissionTypes::ContentType;
    // DayTask counts towards the Task list; every other source, not only the weekly tasks, goes to
    // WeekTask.
    LocalDB::UpdateMissionHotPointScore(source == Source::DayTask ? List::Task : List::WeekTask, good.goods_Value_Int);
    MsgFacade::sendMsg(MsgType::OnHotPointValueChange);
}

// --- cars and their parts

static int carOf(const Good& good) { return XGlobal::getCarIdxByName(good.goods_Value_Str, 0); }
static UiState::Picture carPicture(const Good& good) { return UiState::getCarImg(carOf(good)); }
static std::string carTitle(const Good& good) { return XGameConfigs::carShowName(good.goods_Value_Str); }
static void grantCar(const Good& good, Source source) {
    // The save is updated before the event goes out. The event's name ends in the source, as in
    // "Unlock_DayTask".
    LocalDB::updateCarUnlocked(carOf(good), good.goods_Value_Str, true);
    XGlobal::TrackEvent_Car(carOf(good), good.goods_Value_Str, "Unlock_" + std::string(nameOf(source)), 1);
}

static const XGameConfigs::ModConfig* partOf(const Good& good) {
    // Null when no part matches the type, string and number together; partTitle and partPicture
    // both test for it.
    return XGlobal::getModConfgByGood(good.newGoodsType, good.goods_Value_Str, good.goods_Value_Int);
}
static int placeOf(const Good& good, Part kind) {
    return XGlobal::getModIdxBySaveKey(kind, good.goods_Value_Str, good.goods_Value_Int);
}
static std::string partTitle(const Good& good) {
    // An unknown part gives an empty title without a log entry; partPicture is the one that
    // reports it.
    const XGameConfigs::ModConfig* part = partOf(good);
    return part ? part->modName : "";
}
static UiState::Picture partPicture(const Good& good) {
    // picture() makes a lookup for this part's path, and the second pair of brackets calls it at
    // once.
    if (const XGameConfigs::ModConfig* part = partOf(good)) return picture(part->sprite)(good);
    Log::error(fmt::format("there is no such part: GoodDataError:{}_{}_{}", nameOrNumber(good.newGoodsType), good.goods_Value_Str,
                           good.goods_Value_Int));
    return nullptr;
}

// Parts that come together, all with the same save key.
static GoodKind partsOfKinds(const std::vector<Part>& kinds) {
    // The list must be captured by copy: sharedPart and bodyKit pass a temporary, which is gone by
    // the time the grant runs.
    auto grant = [kinds](const Good& good, Source) {
        for (Part kind : kinds) LocalDB::updateCarStateUnlocked(good.goods_Value_Str, good.goods_Value_Int, true, kind, false);
    };
    auto owned = [kinds](const Good& good) {
        // Owned means every kind is unlocked. With five of the six parts of a body kit unlocked
        // the kit is still not owned, and granting it unlocks the sixth and sets the others again.
        return std::ranges::all_of(
            kinds, [&](Part kind) { return LocalDB::isCarStateUnlocked(good.goods_Value_Str, good.goods_Value_Int, kind); });
    };
    // Designators must stand in the order of the fields in the struct. The part is named only when
    // there is exactly one kind: a body kit leaves it empty, so code that reads it must expect
    // none.
    return {.counted = false,
            .picture = partPicture,
            .title = partTitle,
            .grant = grant,
            .flies = {},
            .owned = owned,
            .part = kinds.size() == 1 ? std::optional(kinds.front()) : std::nullopt,
            .announced = true};
}
static GoodKind sharedPart(Part kind) { return partsOfKinds({kind}); }

static GoodKind bodyPart(Part kind) {
    // Picture, grant, ownership and notice stay those of a shared part. The car's name takes the
    // title, so the part's own name moves to the detail.
    GoodKind part = sharedPart(kind);
    part.title = carTitle;
    part.detail = partTitle;
    part.ofOneCar = true;
    return part;
}

static GoodKind bodyKit() {
    // All six parts are looked up by the good's one save key, so the place of the front bumper can
    // stand for the whole kit. Places count from 0 and the label from 1: place 0 reads "Mod_01",
    // place 11 "Mod_12".
    GoodKind kit = partsOfKinds({Part::BumpersF, Part::BumpersR, Part::Exhaust, Part::Hood, Part::SideSkirts, Part::TAIL});
    kit.picture = carPicture;
    kit.title = carTitle;
    kit.detail = [](const Good& good) { return fmt::format("Mod_{:02}", placeOf(good, Part::BumpersF) + 1); };
    kit.ofOneCar = true;
    return kit;
}

static GoodKind paint() { // in no list of parts
    // The part lookups would find nothing for a colour, and partPicture would log an error each
    // time, so picture and title are replaced. Grant and ownership ask LocalDB only and still
    // work.
    GoodKind paint = sharedPart(Part::COLOR);
    paint.picture = picture("");
    paint.title = noText;
    return paint;
}

static GoodKind decal() { // shared, or one car's own
    GoodKind decal = sharedPart(Part::Decal);
    // An empty goods_Value_Str marks a decal that belongs to no single car, so there is no car
    // name to show. For the same reason ofOneCar keeps its default, false.
    decal.title = [](const Good& good) { return good.goods_Value_Str.empty() ? partTitle(good) : carTitle(good); };
    decal.detail = [](const Good& good) {
        // The normal decals hold the first places. With 10 of them, place 9 gets no detail and
        // place 10 gets its part name.
        return placeOf(good, Part::Decal) < XGameConfigs::getNormalDecalCount() ? "" : partTitle(good);
    };
    return decal;
}

// --- the driver's looks

template <typename List>
static GoodKind look(const List& list, UiState::Picture (*pictureAt)(int), void (*unlock)(int, bool), bool (*isUnlocked)(int)) {
    // The list is held by reference, so it must outlive the entry; the callers pass lists of
    // UiState. goods_Value_Int is a save key here and has to be turned into a position. An unknown
    // key gives position 0, hence the first name, and the test for an empty list keeps that
    // position from reading past the end.
    auto title = [&list](const Good& good) {
        const int place = UiState::getAvatarOrBrandIdxBySaveKey(good.newGoodsType, good.goods_Value_Int);
        return list.empty() ? "" : list[static_cast<std::size_t>(place)].name;
    };
    return {.counted = false,
            .picture = [=](const Good& good) { return pictureAt(good.goods_Value_Int); },
            .title = title,
            .grant = [=](const Good& good, Source) { unlock(good.goods_Value_Int, true); },
            .flies = {},
            .owned = [=](const Good& good) { return isUnlocked(good.goods_Value_Int); }};
}

static GoodKind nothing() {
    // The grant is a function that does nothing, not an empty one, because calling an empty
    // std::function throws. Callers can therefore use picture, title and grant of any entry
    // untested, but must test owned and detail.
    return {.counted = false, .picture = picture(""), .title = noText, .grant = [](const Good&, Source) {}, .flies = {}};
}

static GoodKind closedChest() { // gives nothing until it is opened
    GoodKind chest = nothing();
    chest.picture = [](const Good& good) {
        // The type of the good is None for a chest, so chestType alone picks the icon. A chest
        // type that is not in the list gives no picture.
        const auto found = std::ranges::find(UiState::chestIcon, good.chestType, &UiState::ChestIcon::chestType);
        return found == UiState::chestIcon.end() ? nullptr : picture(found->sprite)(good);
    };
    return chest;
}

// --- the table: no default, so that the compiler asks for every kind

static GoodKind entryOf(Type type) {
    // Each case returns, so a new kind needs a case here and, if no builder fits, a builder above.
    // A default label would take away the compiler's warning about a forgotten one.
    switch (type) {
    case Type::None:
        return closedChest();
    case Type::Gold:
        return money(UiState::goodIcon.gold, "Btn_Text_Gold", fly_type::Coin, LocalDB::updateGold, XGlobal::TrackEvent_Earn_Gold);
    case Type::Diamond:
        return money(UiState::goodIcon.diamond, "Btn_Text_Diamond", fly_type::Gem, LocalDB::updateDiamond,
                     XGlobal::TrackEvent_Earn_Diamonds);
    case Type::Car:
        return {.counted = false,
                .picture = carPicture,
                .title = carTitle,
                .grant = grantCar,
                .flies = {},
                .owned = [](const Good& good) { return LocalDB::isCarUnlocked(carOf(good), good.goods_Value_Str); },
                .ofOneCar = true,
                .announced = true};
    case Type::Color:
        return paint();
    case Type::Wheel:
        return sharedPart(Part::WHEEL);
    case Type::WholeMod:
        return bodyKit();
    case Type::ModTail:
        return bodyPart(Part::TAIL);
    case Type::ModHood:
        return bodyPart(Part::Hood);
    case Type::ModBumpersF:
        return bodyPart(Part::BumpersF);
    case Type::ModBumpersR:
        return bodyPart(Part::BumpersR);
    case Type::ModExhaust:
        return bodyPart(Part::Exhaust);
    case Type::ModSideSkirts:
        return bodyPart(Part::SideSkirts);
    case Type::Decal:
        return decal();
    case Type::NitroFx:
        return sharedPart(Part::NitroFx);
    case Type::License:
        return sharedPart(Part::License);
    case Type::Avatar:
        return look(UiState::defAvatarSpriteList, UiState::getDefAvatar, LocalDB::updateAvatarUnlockedState,
                    LocalDB::isAvatarUnlocked);
    case Type::Brand:
        return look(UiState::brandList, UiState::getBrandIcon, LocalDB::updateBrandUnlockedState, LocalDB::isBrandUnlocked);
    case Type::DKey:
        return carKeys(Range::D, UiState::keyIcon.dKey, fly_type::dKey, LocalDB::updateDKey);
    case Type::CKey:
        return carKeys(Range::C, UiState::keyIcon.cKey, fly_type::cKey, LocalDB::updateCKey);
    case Type::BKey:
        return carKeys(Range::B, UiState::keyIcon.bKey, fly_type::bKey, LocalDB::updateBKey);
    case Type::AKey:
        return carKeys(Range::A, UiState::keyIcon.aKey, fly_type::aKey, LocalDB::updateAKey);
    case Type::SKey:
        return carKeys(Range::S, UiState::keyIcon.sKey, fly_type::sKey, LocalDB::updateSKey);
    case Type::HotPoint: // only tasks show it, with a picture of their own
        return {.counted = true, .picture = picture(""), .title = noText, .grant = grantPoints, .flies = {}};
    }
    // Reached only with a number that is no enumerator, for instance one cast from stored data.
    return nothing();
}

} // namespace goodKinds

// Each call builds a fresh entry and returns it by value, so a caller can keep or alter it without
// touching other users.
GoodKind GoodKind::of(Goods::NewGoodsType type) { return goodKinds::entryOf(type); }
