/*
 * Runs coroutines over many frames on behalf of components. Component::run passes a Task to
 * TaskState, which runs it at once up to its first wait and puts it in a shared list if it has not
 * ended. Tasks::step and Tasks::stepAfterPhysics walk that list and resume the tasks whose wait is
 * over. The root's promise points to the innermost coroutine, whose own promise holds the wait.
 * The list has no lock, so all of this belongs on one thread.
 */
#include "engine/Task.h"

#include <algorithm>
#include <vector>

#include "engine/Clock.h"
#include "engine/Component.h"
#include "engine/Engine.h"
#include "engine/Lifecycle.h"
#include "engine/Log.h"

struct TaskState {
    explicit TaskState(Task t, Component* o) : task(std::move(t)), owner(o) { task.handle_.promise().current = task.handle_; }

    Task task;
    Ref<Component> owner;
    std::int64_t lastFrame = -1;
    bool stepping = false, stopped = false, finished = false;

    bool ended() const { return stopped || finished || !owner; }

    // Asks the innermost coroutine, since that is the one suspended on a wait. The condition is
    // the caller's code and may throw; stepAll catches that and stops the task.
    bool ready(bool afterPhysics) const {
        const Wait& wait = task.handle_.promise().current.promise().wait;
        if (afterPhysics) return wait.kind == Wait::Kind::PhysicsStep;
        switch (wait.kind) {
        case Wait::Kind::Frame:
            return true;
        case Wait::Kind::PhysicsStep:
            return false;
        case Wait::Kind::Scaled:
            return Clock::time() >= wait.until;
        case Wait::Kind::Real:
            return Clock::realTime() >= wait.until;
        case Wait::Kind::Condition:
            return wait.condition();
        }
        return true;
    }

    void advance() {
        lastFrame = Clock::frame();
        stepping = true;
        auto& root = task.handle_.promise();
        while (true) {
            root.current.resume();
            if (!root.current.done()) break; // it waits, or has gone into an inner task that does
            if (root.current == task.handle_) {
                finished = true;
                break;
            }
            // Resuming the caller enters Task::await_resume, which rethrows the inner task's error
            // there. So only an error that no caller caught reaches the root and is reported
            // below.
            root.current = root.current.promise().outer; // the inner task ended: its caller goes on
            // The inner task may have stopped the whole task or lost its owner; the caller must
            // then not go on.
            if (ended()) break;
        }
        stepping = false;
        if (finished && root.error) {
            try {
                std::rethrow_exception(root.error);
            } catch (const std::exception& failure) {
                Engine::callbackFailed(failure, "task");
            } catch (...) {
                Log::error("task ended with an unknown exception");
            }
        }
    }

    static std::vector<std::shared_ptr<TaskState>>& all() {
        static std::vector<std::shared_ptr<TaskState>> tasks;
        return tasks;
    }
    static TaskHandle start(Task task, Component* owner) {
        TaskHandle handle;
        handle.state_ = std::make_shared<TaskState>(std::move(task), owner);
        handle.state_->advance();
        if (!handle.state_->ended()) all().push_back(handle.state_);
        return handle;
    }
    static void stepAll(bool afterPhysics) {
        auto& tasks = all();
        // The count is taken beforehand: a task started during the pass is appended and waits for
        // the next one. Appending may move the vector's storage, hence the index and the copied
        // pointer.
        for (std::size_t i = 0, count = tasks.size(); i < count; ++i) {
            std::shared_ptr<TaskState> state = tasks[i];
            // A task that already ran in this frame, for instance because it was just started, is
            // left for the next. The physics pass skips this test, so a task can go on after each
            // of several physics steps in a frame.
            if (state->ended() || state->stepping || (!afterPhysics && state->lastFrame == Clock::frame())) continue;
            try {
                if (!state->ready(afterPhysics)) continue;
            } catch (const std::exception& failure) {
                Engine::callbackFailed(failure, "task condition");
                state->stopped = true;
                continue;
            }
            state->advance();
        }
        std::erase_if(tasks, [](const auto& state) { return state->ended() && !state->stepping; });
    }
};

void TaskHandle::stop() {
    // Only a flag: the coroutine's frame must outlive a stop() that the task calls on itself.
    if (state_) state_->stopped = true;
}
bool TaskHandle::isRunning() const { return state_ && !state_->ended(); }

TaskHandle Component::run(Task task) {
    std::erase_if(tasks_, [](const TaskHandle& t) { return !t.isRunning(); });
    TaskHandle handle = TaskState::start(std::move(task), this);
    if (handle.isRunning()) tasks_.push_back(handle);
    return handle;
}

void Component::stopTasks() {
    for (TaskHandle& task : std::exchange(tasks_, {})) task.stop();
}

void Tasks::step() { TaskState::stepAll(false); }
void Tasks::stepAfterPhysics() { TaskState::stepAll(true); }

WaitFor nextFrame() { return {}; }
WaitFor nextPhysicsStep() { return {{Wait::Kind::PhysicsStep, 0, {}}}; }
// The moment is fixed when this is called: seconds(0.5f) at time 10 waits for 10.5.
WaitFor seconds(float scaled) { return moment(Clock::time() + scaled); }
WaitFor moment(double time) { return {{Wait::Kind::Scaled, time, {}}}; }
WaitFor realSeconds(float real) { return {{Wait::Kind::Real, Clock::realTime() + real, {}}}; }
WaitFor until(std::function<bool()> condition) { return {{Wait::Kind::Condition, 0, std::move(condition)}}; }
WaitFor finished(TaskHandle task) {
    // The copied handle keeps the state alive while waiting. An empty handle counts as ended.
    return until([task] { return !task.isRunning(); });
}
WaitFor finished(std::shared_ptr<AsyncOperation> operation) {
    return until([operation] { return !operation || operation->done; });
}
