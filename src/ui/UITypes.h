/*
 * The type of a window's enum selects its UIType in UIManager, and the member's text is the key
 * looked up there, so renaming a member cuts it off from windows registered under the old text.
 */
#pragma once
// Kinds and names of windows. A window's name is the text of its member.

#include "engine/Names.h"

// None has no stack in UIManager and is the top kind when nothing is open.
NAMED_ENUM(UIType, None, Screen, Popup, Tip)
NAMED_ENUM(UIScreen, None, MainMenu, Garage, SelectMatch, LevelDetail, EventSelect, ActivityMatch, EventBattle, EventBattlePass,
           EventRank)
NAMED_ENUM(UIPopup, None, LoginReward, Mail, Setting, Shop, Mission, DriverInfo, Activity, Inventory, Upgrade, Maintain, ModShop,
           BattlePassEnd, BattlePassLevelUp = 14, CarSale = 16)
NAMED_ENUM(UITip, None, GetCarTip, RateTip, Feedback, NoEnoughKey, ChangeName, ChangeAvatar, NoMoneyTip, QuitGame, CDKError,
           EventClose, NetworkError, ServerCrash, FBFollow, NeedCar, LicenseTip, UpdateApk, GetReward, GetChest, GetNewGoods,
           SeasonLimited, AssetBundleTip, RecommendCarTip, CDKTip, VideoMain = 25, VideoMainChest, VersionReward = 28,
           PreDownloadTip, PastRewards = 31)
