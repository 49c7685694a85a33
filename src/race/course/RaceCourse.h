#pragma once

#include <memory>

#include "core/Action.h"
#include "core/MsgFacade.h"
#include "race/course/CourseListener.h"
#include "race/course/RaceEndings.h"
#include "vehicle/DriverDisplay.h"
#include "vehicle/XCarController.h"

class RaceScene;

// The course of one race: countdown, pause, what the driver does, the end and its books. It needs no display; one that is there
// listens. Stands beside the race's controller.
class RaceCourse : public Component, public DriveGates, public DriveFeats, public MsgMediator {
public:
    static inline Ref<RaceCourse> instance; // null outside races

    RaceScene& race() const;
    CourseListener& listener() const; // one that does nothing when there is none
    void setListener(CourseListener* listener) { listener_ = listener; }

    void created() override;
    void frame() override;
    void handleMsg(MsgType msgId, const MsgBody& body, const Action&, const Action&) override;

    // --- the start
    void startCountDown(Action go); // 5.2 s until `go`
    void endCountDown();            // comes by itself after a countdown

    // --- on the way
    static void pause(float timeScale, bool pauseAudio); // above 0: slow motion
    static void resume();
    void playerLapped();
    void wearCar(float amount); // 0..100

    // --- the end
    void gameOver();  // of the player's race, once; rivals race on
    void endForAll(); // places and times stay as they are now

private:
    Task countDown(Action go);
    Task afterGo();
    Task veiled(Veil veil, Action behind);
    Task toTheResult();
    void readyCars();
    void nitroChanged(XCarController::NosState state);
    void handOver(XCarController& player);

    CourseListener* listener_ = nullptr;
    std::unique_ptr<RaceEnding> ending_;
    TaskHandle countDown_;
};
