#pragma once
// The switch between garage and races, and the look-ups that turn game data into pictures and texts.
// Used as XGlobal::LoadGameLevel and so on.

#include <memory>
#include <string>
#include <vector>

#include "core/Action.h"
#include "core/config/XGameConfigs.h"
#include "ui/LanguageTerm.h"
#include "ui/PictureTables.h"
#include "ui/XVariant.h"

class Sprite;

struct UiState : PictureTables, VariantTypes {
    static inline bool loadingGameScene = false;    // a race is loaded or played, not the garage
    static inline std::string nextLoadingSceneName; // what the loading scene is to load
    static void LoadGameLevel(const std::string& levelName);
    static void LoadGarageLevel(const std::string& levelName, const Action& action = {}); // the action is not used

    // --- pictures; null when there is none
    static inline const std::string EventLevelIconFolder = "TransferedPictures/Badge/";
    using Picture = std::shared_ptr<Sprite>;
    static Picture getCarRangeIcon(XGameConfigs::CarRange carRange);
    static Picture getCarImg(int carIdx);
    static int getCountryIconIdx(const std::string& countryCode); // -1 for an unknown one
    static Picture getCountryIconSprite(const std::string& countryCode);
    static Picture getEventLevelIcon(const std::string& levelType); // small; the text contains the league's name
    static Picture getEventLevelIcon_Big(XGameConfigs::EventLevelType levelType);
    static Picture getGoodSprite(const Goods::NewGoodsData& newGoodsData);
    static Picture getKey_UnlockCarSprite(XGameConfigs::PriceType priceType);

    // A track's variants. Of a scene that is listed twice the later entry counts for its pictures.
    static Picture getRoadSprite(const std::string& sceneName, const std::string& roadSuffixName); // mini-map
    static std::string getSceneImgByMatch(const std::string& sceneName, const std::string& roadSuffixName);
    static std::vector<RoadNameSprite> getRoadsBySceneName(const std::string& sceneName, bool includeReverseRoad);

    // --- avatars and brands: positions beyond the list give the first one
    static Picture getDefAvatar(int avatarIdx);
    static Picture getBrandIcon(int brandIdx);
    static Picture getBrand(int brandIdx);
    static Picture getPlayerLocalAvatar();
    static int getAvatarOrBrandIdxBySaveKey(Goods::NewGoodsType type, int saveKey);

    // --- sizes of icons, units
    static Vec2 getGoodIconSize(const Goods::NewGoodsData& newGoodsData);
    static Vec2 getChestIconSize(XGameConfigs::ChestType type);
    static Vec2 getGoodIconSize_getChest(Goods::NewGoodsType type);
    static Vec2 getGoodIconSize_BattlePassIntro(Goods::NewGoodsType type);
    static Vec2 getAvtivityMatchRewardIcon(Goods::NewGoodsType type);

    // --- texts
    static std::string getMatchLimitCarInfo(const XGameConfigs::Match& match);
    static std::string getGoodTitle(const Goods::NewGoodsData& newGoodsData);
    static std::string getNewGoodsDescription(const Goods::NewGoodsData& newGoodsData); // amount or part
    static std::string getSceneNameKey(const XGameConfigs::Match& cfgMatch);            // term; "Null" for an unknown track
    static std::string getStarRankDetail(int rank);                                     // "1st"
    static std::string generateTips();                                                  // term of a loading tip

    // Spare: nothing in the game calls these.
    static inline std::string sbStr; // for whoever puts a text together piece by piece
    static void ClearSBStr() { sbStr.clear(); }
    static std::vector<Picture> getCanUseAvatar();
    static int getAvatarOrBrandSaveKeyByIdx(Goods::NewGoodsType type, int idx);
    static Vec2 getMailRewardIcon(Goods::NewGoodsType type);
    static LanguageTerm GetMatchLanguageTerm(XGameConfigs::MatchType type);
    static std::string getStarDetailKey(const XGameConfigs::Match& cfgMatch); // term
    static bool IsNumAndEn(const std::string& input);
    static std::vector<int> getCanUseAvatarIdx(); // positions in defAvatarSpriteList
};
