/*
 * Takes the player from garage to race and back. The UiState calls note the target scene, put a
 * DummyLoading cover over the old scene and soon load the scene "Loading". There UILoadingInit
 * keeps its UILoading alive across scene changes, and UILoading fetches content and an opponent
 * where needed before it loads the target. From then on physicsStep() follows loadingOperation: a
 * race is started through OnTap(), a garage gets its completeAction. A delayed step of
 * CoLoadLevel() finally destroys the screen.
 */
#include "app/LoadingScreen.h"

#include "content/AssetBundleTool.h"
#include "core/AudioPlayer.h"
#include "core/DelayInvoke.h"
#include "core/LocalDB.h"
#include "core/MatchKind.h"
#include "core/MsgFacade.h"
#include "core/XGlobal.h"
#include "core/helpers/LogUtil.h"
#include "core/helpers/ObjectManager.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/Memory.h"
#include "engine/World.h"
#include "engine/graphics/Graphics.h"
#include "engine/sound/Audio.h"
#include "engine/ui/Localization.h"
#include "engine/ui/Ui.h"
#include "events/CasinoStake.h"
#include "online/ParsePlayer.h"
#include "race/PlayerRecord.h"
#include "race/RaceScene.h"
#include "ui/NoticeManager.h"
#include "ui/Parts.h"
#include "ui/RewardAdStateManager.h"
#include "vehicle/XCarCamera.h"

REGISTER_COMPONENT(DummyLoading);
REGISTER_COMPONENT(UILoading);
REGISTER_COMPONENT(UILoadingInit);

namespace {

constexpr const char* kGarage = "Garage";
constexpr const char* kGarageBundle = "streaming_basic_garage";

// Cuts off instead of rounding, so 0.376 gives "37%" and "100%" does not appear before the share
// is full.
std::string percent(float share) { return std::to_string(maths::truncToInt(share * 100)) + "%"; }

// As the rows of racers name it.
std::string playerCar() { return XGameConfigs::carShowName(LocalDB::curCarIdx); }

} // namespace

// --- what both screens show

void LoadingScreen::describe(Describe& d) {
    d.field("normalPanel", &LoadingScreen::normalPanel)
        .field("eventPanel", &LoadingScreen::eventPanel)
        .field("tipsTxt", &LoadingScreen::tipsTxt)
        .field("levelTxt", &LoadingScreen::levelTxt)
        .field("sceneTxt", &LoadingScreen::sceneTxt)
        .field("typeTxt", &LoadingScreen::typeTxt)
        .field("ruleTxt", &LoadingScreen::ruleTxt)
        .field("eventDownloadingProgressTxt", &LoadingScreen::eventDownloadingProgressTxt)
        .field("progressBar", &LoadingScreen::progressBar)
        .field("matchSceneTypeImg", &LoadingScreen::matchSceneTypeImg)
        .field("loadOkTip", &LoadingScreen::loadOkTip);
}

// Must run before the scene load begins: it clears loadingOperation, which makes isPreparing()
// true, and the two flags that let completion and start happen once. The prepare methods are
// virtual, so the loading screen fills its rows of racers here, while the cover shows just the
// common texts.
void LoadingScreen::init(bool toRace) {
    loadingOperation = nullptr;
    loadingComplete = taped = false;
    if (tipsTxt) {
        tipsTxt->object()->setActive(true);
        tipsTxt->setTerm(tip());
    }
    parts::show(loadOkTip, false);
    if (progressBar) progressBar->fillAmount = 0;
    if (eventDownloadingProgressTxt) {
        eventDownloadingProgressTxt->text = "0%";
        eventDownloadingProgressTxt->object()->setActive(toRace && XGlobal::eventRacing);
    }
    if (!toRace) {
        parts::show(object(), "Loading/Title", false);
        parts::show(object(), "Loading/Player", false);
    } else if (XGlobal::eventRacing)
        prepareEvent();
    else
        prepareNormal();
}

// The cover and the loading screen that follows it show the same one.
std::string LoadingScreen::tip() {
    static std::string shown;
    // The cover draws a new tip and stores it. The loading screen takes it and leaves the store
    // empty, so a screen that comes up without a cover draws its own.
    if (dynamic_cast<DummyLoading*>(this)) return shown = XGlobal::generateTips();
    return shown.empty() ? XGlobal::generateTips() : std::exchange(shown, {});
}

void LoadingScreen::prepareNormal() {
    if (levelTxt) {
        // curBigLv counts from 0, so level 0 asks for the term that ends in 1.
        levelTxt->setTerm(std::string(nameOf(LanguageTerm::章节)) + std::to_string(XGlobal::curBigLv + 1));
        levelTxt->object()->setActive(XGlobal::gameType == XGlobal::GameType::Normal);
    }
    parts::show(object(), "Loading/Title", true);
    const XGameConfigs::Match* match = XGlobal::curCfgMatch;
    if (!match) return;
    if (sceneTxt) sceneTxt->setTerm(XGlobal::getSceneNameKey(*match));
    if (typeTxt) typeTxt->setTerm(match->kind().nameTerm);
    if (ruleTxt) ruleTxt->setTerm(match->kind().rulesTerm);
}

void LoadingScreen::prepareEvent() {
    if (auto* text = eventPanel ? eventPanel->get<Text>("Text") : nullptr)
        text->setTerm(std::string(nameOf(LanguageTerm::正在加载)));
    auto* track = eventPanel ? eventPanel->get<Text>("Scene") : nullptr;
    if (track && XGlobal::curCfgMatch) track->setTerm(XGlobal::getSceneNameKey(*XGlobal::curCfgMatch));
}

void LoadingScreen::showRoadPicture() {
    if (XGlobal::eventRacing || !matchSceneTypeImg) return;
    const XGameConfigs::Match* match = XGlobal::curCfgMatch;
    std::string picture = match ? XGlobal::getSceneImgByMatch(match->scene, match->roadNameSuffix) : "";
    if (picture.empty()) return;
    auto sprite = Resources::load<Sprite>("RaceFieldTextures/" + picture);
    // The new sprite is loaded before this one is let go, so the cover's picture is still held
    // when the loading screen asks for the same one.
    static std::shared_ptr<Sprite> kept; // from the cover to the loading screen, which would else read it anew
    kept = dynamic_cast<DummyLoading*>(this) ? sprite : nullptr;
    if (!sprite) return;
    matchSceneTypeImg->sprite = sprite;
    matchSceneTypeImg->object()->setActive(true);
}

// --- the cover

DummyLoading* DummyLoading::place() {
    if (instance) destroy(instance->object()); // asked for twice
    SceneObject* original = Resources::loadTemplate("UIPrefab/DummyLoading");
    SceneObject* cover = original ? clone(original) : nullptr;
    // Stays null when the template is missing. The callers then return early, and the change of
    // scenes goes on without a cover.
    instance = cover ? cover->getInChildren<DummyLoading>() : nullptr;
    return instance;
}

void DummyLoading::LoadGameLevel(const std::string& levelName) {
    LogUtil::LogStep("DummyLoading LoadGameLevel : " + levelName);
    DummyLoading* cover = place();
    if (!cover) return;
    parts::show(cover->normalPanel, !XGlobal::eventRacing);
    parts::show(cover->eventPanel, XGlobal::eventRacing);
    gotoGame = true;
    cover->init(true);
    cover->showRoadPicture();
}

void DummyLoading::LoadGarageLevel(const std::string&, const Action& action) {
    DummyLoading* cover = place();
    if (!cover) return;
    parts::show(cover->normalPanel, true);
    parts::show(cover->eventPanel, false);
    gotoGame = false;
    cover->completeAction = action;
    cover->init(false);
}

// --- from here to the scene "Loading"

namespace {

// Of several requests before the scene changes the last one counts.
void changeSceneSoon(bool ignoreTimeScale, bool logged) {
    // Shared by both directions, so a new request stops the pending one. With requests at 0 s and
    // 0.2 s the scene changes once, at 0.5 s.
    static TaskHandle waiting;
    waiting.stop();
    waiting = DelayInvoke::DelayDo(
        [logged] {
            if (logged) LogUtil::LogStep("LoadScene : Loading");
            World::load("Loading");
        },
        0.3f, ignoreTimeScale);
}

} // namespace

void UiState::LoadGameLevel(const std::string& levelName) {
    LogUtil::LogStep("XGlobal LoadGameLevel : " + levelName);
    // Target and direction are noted before the scene changes, because UILoading::started() picks
    // its work from them.
    loadingGameScene = true;
    nextLoadingSceneName = levelName;
    DummyLoading::LoadGameLevel(levelName);
    World::expect(levelName);
    changeSceneSoon(true, true);
}

void UiState::LoadGarageLevel(const std::string& levelName, const Action& action) {
    LogUtil::LogStep("XGlobal LoadGarageLevel : " + levelName);
    loadingGameScene = false;
    nextLoadingSceneName = levelName;
    DummyLoading::LoadGarageLevel(levelName, action);
    // Unlike the way to a race, this wait follows the time scale.
    changeSceneSoon(false, false);
}

// --- the loading screen's holder

void UILoadingInit::describe(Describe& d) { d.handler("OnClick", &UILoadingInit::OnClick); }

// Lets one loading screen live at a time. A running one that still waits for content or an
// opponent wins, and this holder removes itself before it touches either instance. A running one
// whose scene load has begun is destroyed instead, together with its holder, since the root goes.
void UILoadingInit::created() {
    SceneObject* first = object()->child(0);
    auto* screen = first ? first->get<UILoading>() : nullptr;
    if (UILoading* running = UILoading::instance; running && running != screen) {
        if (running->isPreparing()) { // it will load its scene when it is ready
            destroy(object());
            return;
        }
        destroy(running->object()->root()); // done, or overtaken by this change of scenes
    }
    instance = this;
    UILoading::instance = screen;
    // Reached only by the holder that stays, so a rejected one is never carried into the next
    // scene.
    object()->keepAcrossScenes();
}

void UILoadingInit::OnClick(SceneObject* pressed) {
    if (pressed->name != "Btn-Test") return;
    instance = nullptr;
    World::load("SplashScene");
    XGlobal::gc();
}

// --- the loading screen

void UILoading::describe(Describe& d) {
    LoadingScreen::describe(d);
    d.field("playerList", &UILoading::playerList)
        .field("eventPlayerList", &UILoading::eventPlayerList)
        .field("loadCompleteClip", &UILoading::loadCompleteClip)
        .handler("OnTap", &UILoading::OnTapArea);
}

// Switches off the canvas and not the object, so physicsStep() and the pending tasks keep running.
void UILoading::setShown(bool shown) { // its work goes on while it is hidden
    if (auto* canvas = object()->get<Canvas>()) canvas->setEnabled(shown);
}

void UILoading::started() {
    // A screen whose holder gave way to a running one is not the instance and must not start a
    // second load.
    if (instance != this) return;
    XGlobal::gc();
    // On the way to a race the same is done later, in CoLoadLevel(), once the new scene has
    // loaded.
    if (!XGlobal::loadingGameScene) Memory::giveBack(); // nothing moves here yet
    const std::string next = XGlobal::nextLoadingSceneName;
    // Without a target the garage is the fallback, so the player does not stay on this screen.
    if (next.empty()) {
        Log::error("next loading scene name is Null, go to garage");
        LoadGarageLevel(kGarage, {});
    } else if (XGlobal::loadingGameScene)
        LoadGameLevel(next);
    else
        LoadGarageLevel(next, {});
}

void UILoading::LoadGameLevel(const std::string& levelName) {
    LogUtil::LogStep("UILoading LoadGameLevel : " + levelName);
    if (instance)
        instance->loadRace(levelName);
    else
        Log::error("UILoading is not init");
}
void UILoading::LoadGarageLevel(const std::string& levelName, const Action& action) {
    LogUtil::LogStep("UILoading LoadGarageLevel : " + levelName);
    if (instance)
        instance->loadGarage(levelName, action);
    else
        Log::error("UILoading is not init");
}

// Prepares a race in up to three stages, each started by the callback of the one before: the
// content bundle if the scene is not there yet, the opponent's run if it is an event, then the
// scene itself. A failure in the first two leads back to the garage on this same screen.
void UILoading::loadRace(const std::string& levelName) {
    XGlobal::loadingGameScene = true;
    MsgFacade::sendMsg(MsgType::UpdateQuality);
    AudioListener::volume = 1;
    parts::show(normalPanel, !XGlobal::eventRacing);
    parts::show(eventPanel, XGlobal::eventRacing);
    gotoGame = true;
    init(true);
    setShown(true);
    showRoadPicture();

    Ref<UILoading> self = this;
    // Download and opponent can take long, so the screen is held by a Ref and tested before use.
    Action load = [self, levelName] {
        if (!self) return;
        if (XGlobal::eventRacing) self->showOpponent(); // his latest run may be in another car
        self->loadScene(levelName);
    };
    // Turns this screen round to the garage. giveBack() has to run before casinoInfo is reset, so
    // that it still finds the race's data in place.
    auto leave = [](const Action& arrived) {
        LoadGarageLevel(kGarage, arrived);
        CasinoStake::giveBack();
        XGlobal::casinoInfo.reset();
    };
    Action backToGarage = [leave] { leave({}); };
    // The notice travels as the garage's completeAction, so it appears after the garage has loaded
    // and not over the loading screen.
    Action withoutOpponent = [leave] {
        leave([] { NoticeManager::SetNotice(UINoticeType::Normal, Localization::translate("Duel_NoRun")); });
    };
    // A career race loads at once. An event waits for the opponent's data, and a missing
    // PlayerRecord is treated like an opponent without a run.
    Action sceneReady = [load, withoutOpponent] {
        if (!XGlobal::eventRacing)
            load();
        else if (PlayerRecord* runs = PlayerRecord::Instance)
            runs->initOpponentData(load, withoutOpponent);
        else
            withoutOpponent();
    };
    // A scene that is already available skips the download and its time limit.
    if (World::hasScene(levelName))
        sceneReady();
    else
        loadBundle(levelName, sceneReady, backToGarage);
}

// Success, failure, an exception or 30 s without an answer: whichever comes first decides.
void UILoading::loadBundle(const std::string& levelName, const Action& sceneReady, const Action& backToGarage) {
    // Shared by the callbacks, which outlive this call. exchange() returns the old value: the
    // first to answer sees false and acts, later ones see true and return.
    auto answered = std::make_shared<bool>(false);
    try {
        const std::string* bundle = XGameConfigs::instance ? XGameConfigs::instance->getSceneABName(levelName) : nullptr;
        loadAbSceneName = bundle ? *bundle : "";
        // Without a bundle name there is nothing to wait for, so this turns back before the timer
        // is set.
        if (loadAbSceneName.empty()) {
            backToGarage();
            return;
        }
        // The timer is not stopped when the download answers. It still fires after 30 s of real
        // time, finds the flag set and does nothing.
        DelayInvoke::DelayDo(
            [answered, backToGarage, levelName, name = loadAbSceneName] {
                if (std::exchange(*answered, true)) return;
                backToGarage();
                Log::error("AssetBundleTool Load Scene error, levelName:::" + levelName + ", sceneABName:::" + name);
            },
            30, true);
        if (!AssetBundleTool::Instance) throw std::runtime_error("there is no content manager");
        AssetBundleTool::Instance->fetch(
            {loadAbSceneName}, loadAbSceneName, {},
            [answered, sceneReady, backToGarage](bool loaded) {
                if (std::exchange(*answered, true)) return;
                if (loaded)
                    sceneReady();
                else
                    backToGarage();
            },
            true, 30);
    } catch (const std::exception& failure) {
        // Setting the flag keeps the timer and a late answer from acting as well. fetch() may have
        // called back before the exception came, so a load that has begun is left to finish.
        Log::error(std::string("UILoaidng Catched Exception:::\n") + failure.what());
        *answered = true;
        if (isPreparing()) backToGarage(); // else a scene is on its way
    }
}

void UILoading::loadGarage(const std::string& levelName, const Action& action) {
    XGlobal::loadingGameScene = false;
    MsgFacade::sendMsg(MsgType::UpdateQuality);
    // Remembers what kind of race has just ended, because physicsStep() hides the screen later
    // after an event.
    eventRacing = XGlobal::eventRacing;
    XGlobal::requestMailData({});
    XGlobal::requestNoticeData({});
    // Each way back to the garage checks the milestones of the first days.
    XGlobal::ExpDoting();
    // GameLoader::DelayInit() turns the volume up again.
    AudioListener::volume = 0; // until the garage has come up
    parts::show(normalPanel, true);
    parts::show(eventPanel, false);
    gotoGame = false;
    // Has to be in place before the load starts, since physicsStep() takes it when the scene is
    // complete.
    completeAction = action;
    init(false);
    setShown(true);

    if (World::hasScene(kGarage)) {
        loadScene(levelName);
        return;
    }
    if (AssetBundleTool::Instance)
        AssetBundleTool::Instance->fetch(
            {kGarageBundle}, kGarageBundle, {},
            [self = Ref<UILoading>(this), levelName](bool loaded) {
                if (self && loaded) self->loadScene(levelName);
            },
            true, 15);
}

void UILoading::loadScene(const std::string& levelName) { run(CoLoadLevel(levelName)); }

// The name is taken by value because the coroutine goes on after its caller has returned, when a
// reference could dangle. Old objects and ads are cleared before the load, and loadingOperation is
// set here, which ends isPreparing() and gives physicsStep() something to follow.
Task UILoading::CoLoadLevel(std::string levelName) {
    LogUtil::LogStep("UILoading CoLoadLevel " + levelName);
    MsgFacade::CleanEmptyMediator();
    if (RewardAdStateManager::instance) RewardAdStateManager::instance->clear();
    ObjectManager::Instance()->clearAll();
    loadingOperation = World::loadAsync(levelName);
    co_await finished(loadingOperation);
    co_await realSeconds(0.5f);
    if (gotoGame) Memory::giveBack(); // what the race has not used again of the garage's; nothing moves here yet
    if (!loadAbSceneName.empty()) {
        // The bundle's name is kept during the race, so that the way back to the garage can unload
        // it with both flags true. Only then is it forgotten.
        bool leavesRace = !gotoGame;
        if (AssetBundleTool* content = AssetBundleTool::Instance)
            content->UnloadSceneAb(loadAbSceneName, loadAbSceneName, leavesRace, leavesRace);
        if (leavesRace) loadAbSceneName.clear();
    }
    co_await nextFrame();
    // Runs 1.5 s of real time later, which leaves completeRace() or the garage's action time to
    // finish first. The screen may have been replaced by then, hence the Ref.
    DelayInvoke::DelayDo(
        [self = Ref<UILoading>(this)] {
            XGlobal::gc();
            if (!self) return;
            // Harmless if the race has begun, because taped lets OnTap() through once.
            if (gotoGame) self->OnTap(true); // in case that nothing has started the race so far
            // The root is the holder that was kept across scenes, so the screen goes along with
            // it. A newer screen's instance is left untouched.
            destroy(self->object()->root());
            if (instance == self) instance = nullptr;
            LogUtil::LogStep("Destroy UILoading");
        },
        1.5f, true);
}

// --- progress

void UILoading::physicsStep() {
    // While an event prepares, the text follows the opponent's data: the download if there is one,
    // else the reading of a local run.
    if (gotoGame && XGlobal::eventRacing && eventDownloadingProgressTxt && !loadingComplete)
        if (const PlayerRecord* runs = PlayerRecord::Instance) {
            if (runs->downloadingProgress)
                eventDownloadingProgressTxt->text = percent(runs->downloadingProgress->progress);
            else if (runs->loadingLocalProgress)
                eventDownloadingProgressTxt->text = percent(runs->loadingLocalProgress->progress);
        }
    if (!loadingOperation || loadingComplete) return;
    if (progressBar) progressBar->fillAmount = loadingOperation->progress;
    // Anything above 0.99 counts as loaded, so the end does not depend on reaching exactly 1. The
    // flag set next makes the steps below run once, although this method is called again and
    // again.
    if (loadingOperation->progress <= 0.99f) return;
    loadingComplete = true;
    Ref<UILoading> self = this;
    if (gotoGame) {
        DelayInvoke::DelayDo(
            [self] {
                if (self) self->completeRace();
            },
            0.1f, true);
        return;
    }
    DelayInvoke::DelayDo(
        [self] {
            // The action is taken out before it is called, so it cannot run twice.
            if (self) callIfSet(std::exchange(self->completeAction, {}));
        },
        0.2f, true);
    // The action above waits in real time, but this hiding follows the time scale: 0.5 s after an
    // event, 0.25 s otherwise.
    DelayInvoke::DelayDo(
        [self] {
            if (self) self->setShown(false);
        },
        eventRacing ? 0.5f : 0.25f);
}

// Shows the finished state, plays the sound and starts the race half a second later. The opponent
// is marked ready here; the player's own row has been so since prepareEvent().
void UILoading::completeRace() {
    if (!XGlobal::eventRacing) {
        if (progressBar) progressBar->fillAmount = 1;
    } else {
        if (eventDownloadingProgressTxt) eventDownloadingProgressTxt->text = "100%";
        if (auto* text = eventPanel ? eventPanel->get<Text>("Text") : nullptr)
            text->setTerm(std::string(nameOf(LanguageTerm::加载完成)));
        if (!eventPlayerList.empty()) showReady(eventPlayerList[0], true);
    }
    AudioPlayer* sounds = AudioPlayer::Instance();
    // The sound hangs on the race's camera, not on this screen, so it can outlast it. Its source
    // is removed after the clip's length, or after 2 s if the length is 0.
    if (sounds && XCarCamera::instance && loadCompleteClip)
        if (AudioSource* sound = sounds->createSoundSource(XCarCamera::instance->object(), 10, 1, loadCompleteClip, false, true))
            destroyAfter(sound->object(), loadCompleteClip->length > 0 ? loadCompleteClip->length : 2);
    // A tap by the player may come earlier and start the race; this one then finds taped set.
    DelayInvoke::DelayDo(
        [self = Ref<UILoading>(this)] {
            if (self) self->OnTap(true);
        },
        0.5f);
}

void UILoading::OnTap(bool go) {
    // Taps before the scene is complete are ignored and leave taped false, so a later one still
    // works. In the garage there is no race to start.
    if (!go || taped || !loadingComplete || World::sceneName() == kGarage) return;
    taped = true;
    if (!RaceScene::instance) RaceScene::instance = World::first<RaceScene>();
    CasinoStake::settle(); // it has its race now
    if (RaceScene::instance) RaceScene::instance->StartRacing();
    // The screen stays visible for one more second while the race already starts.
    run(DelayInvoke::Run([this] { setShown(false); }, 1));
}

// --- who races

void UILoading::fillRow(const Ref<SceneObject>& row, const std::string& carPath, const std::string& car,
                        const std::string& namePath, const std::string& name) {
    parts::show(row, true);
    parts::write(row, carPath, car);
    parts::write(row, namePath, name);
}

// Fills the rows from the top with the match's racers, then one with the player, and hides the
// rest. With 3 racers and 5 rows, rows 0 to 2 show racers, row 3 the player, and row 4 stays
// hidden. If the racers take up all the rows, the player gets none.
void UILoading::prepareNormal() {
    LoadingScreen::prepareNormal();
    parts::show(object(), "Loading/Player", true);
    std::vector<XGameConfigs::Racer> none;
    // A reference, so the names drawn below are stored in the match itself and not just shown.
    auto& racers = XGlobal::curCfgMatch ? XGlobal::curCfgMatch->racers : none;
    for (std::size_t i = playerList.size(); i-- > 0;) {
        if (i < racers.size()) {
            // A count of 1 means that the name is the racer's own alone. Names left from an
            // earlier draw count as well. After 20 draws the last name stays even if it is a
            // double, so the loop always ends.
            for (int draws = 0; draws < 20; ++draws) { // no two of one name
                racers[i].name = XGlobal::generateAIRacerName();
                if (std::ranges::count(racers, racers[i].name, &XGameConfigs::Racer::name) == 1) break;
            }
            fillRow(playerList[i], "CarBg/Car", XGameConfigs::carShowName(racers[i].carName), "NameBg/Name", racers[i].name);
        } else
            parts::show(playerList[i], false);
    }
    if (racers.size() < playerList.size())
        fillRow(playerList[racers.size()], "CarBg/Car", playerCar(), "NameBg/Name", translate(LanguageTerm::你));
    LocalDB::updateLastPlaySubLv(XGlobal::curBigLv, XGlobal::curSubLv);
    LocalDB::updateLastPlayBigLv(XGlobal::curBigLv);
}

// Sets both pairs of marks, so a row can be switched in either direction.
void UILoading::showReady(const Ref<SceneObject>& eventRow, bool ready) {
    if (!eventRow) return;
    for (const char* mark : {"TextWaiting", "IconWaiting"}) parts::show(eventRow, mark, !ready);
    for (const char* mark : {"TextReady", "IconReady"}) parts::show(eventRow, mark, ready);
}

void UILoading::prepareEvent() {
    LoadingScreen::prepareEvent();
    // Row 0 belongs to the opponent and row 1 to the player. With fewer rows only the common texts
    // are set.
    if (eventPlayerList.size() < 2) return;
    auto flag = [](const Ref<SceneObject>& row, const std::shared_ptr<ParsePlayer>& player) {
        if (auto* image = row ? row->get<Image>("IconCountry") : nullptr)
            image->sprite = XGlobal::getCountryIconSprite(player ? player->user().country : "");
    };
    showOpponent();
    fillRow(eventPlayerList[1], "Car", playerCar(), "Name", translate(LanguageTerm::你));
    showReady(eventPlayerList[0], false);
    showReady(eventPlayerList[1], true);
    flag(eventPlayerList[0], XGlobal::opponentPlayer);
    flag(eventPlayerList[1], XGlobal::myselfPlayer);
}

// Called when the screen is prepared and again just before the scene loads. Without an opponent
// the row is shown with empty texts.
void UILoading::showOpponent() {
    const auto& opponent = XGlobal::opponentPlayer;
    if (eventPlayerList.empty()) return;
    fillRow(eventPlayerList[0], "Car", opponent ? XGameConfigs::carShowName(opponent->event().carName) : "", "Name",
            opponent ? opponent->user().name : "");
}
