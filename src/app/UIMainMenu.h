#pragma once

#include "core/MsgFacade.h"
#include "ui/BaseUI.h"

class Image;
class RectTransform;
class Slider;
class Text;

// The title screen: waits for the services, loads the cars that are on the device, and opens the garage or the first race.
class UIMainMenu : public BaseUI, public MsgMediator {
public:
    static void describe(Describe& d);

    bool loginFBSucceess = false; // the login with the social network is over
    bool autoEnter = true;        // into the game after it, without a further press
    int totalLoadedCount = 0;     // cars
    Ref<Slider> loadingSlider;    // optional
    Ref<SceneObject> maskBtn;     // waiting; left out: "WaitMask" beside this screen
    Ref<SceneObject> touristBtn, facebookBtn, progressPanel;
    Ref<RectTransform> progressBar; // as wide as the progress
    float progressBarMaxWidth = 100;
    Ref<Text> progressTxt;
    bool localCarABLoading = false;
    bool autoLoginAndLoadingABCompleted = false;
    static inline bool localCarABLoadCompleted = false; // in this run of the program

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void onBack() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action& action1, const Action& action2) override;
    void created() override;
    void destroyed() override;

    void updateWaitMaskState(bool state);
    void updateLoadingProgress(float progressValue);                           // 0..1
    void updateLoadingProgress(int addLoadedCount, const std::string& abName); // cars that are done
    void loadLocalCarAB();
    void onTouristLogin();
    void onStart();

    // Spare: nothing in the game calls these.
    void TouristAutoLogin() { onTouristLogin(); }
    void fbUserAutoLogin();
    static bool GetCarABLoadCompletedState() { return localCarABLoadCompleted; }
    void onFBLogin();
    void loginFBCallback();

private:
    void loadCars();
    Task endWaiting();
    Task enter();
    void restart(const char* picture, bool shown);
};
