#pragma once
// Work over several frames, written as one function:
//   Task Door::open() { play("creak"); co_await seconds(0.3f); setOpen(true); }
//   run(open());                       // from a component that owns it
// Write tasks as member or free functions. A lambda's captures die with the lambda: hand it parameters instead.

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

class Component;

struct Wait {
    enum class Kind { Frame, PhysicsStep, Scaled, Real, Condition } kind = Kind::Frame;
    double until = 0; // Scaled, Real: moment of its clock
    std::function<bool()> condition;
};

class Task {
public:
    struct promise_type {
        Wait wait;
        std::coroutine_handle<> inner; // the task this one waits for
        std::coroutine_handle<promise_type> outer;
        promise_type* root = this;                   // keeps `current`
        std::coroutine_handle<promise_type> current; // root only: the innermost running task
        std::exception_ptr error;

        Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
    };
    using Handle = std::coroutine_handle<promise_type>;

    Task(Task&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Task() {
        if (handle_) handle_.destroy();
    }

    // co_await another task: it runs as part of this one.
    bool await_ready() const { return !handle_ || handle_.done(); }
    bool await_suspend(Handle outer) {
        handle_.promise().outer = outer;
        handle_.promise().root = outer.promise().root;
        outer.promise().root->current = handle_;
        handle_.resume();
        if (!handle_.done()) return true;
        outer.promise().root->current = outer;
        return false;
    }
    void await_resume() {
        if (handle_ && handle_.promise().error) std::rethrow_exception(handle_.promise().error);
    }

private:
    friend struct TaskState;
    explicit Task(Handle handle) : handle_(handle) {}
    Handle handle_;
};

struct TaskState;

// Harmless after the task's end.
class TaskHandle {
public:
    TaskHandle() = default;
    void stop(); // no completion, no further step
    bool isRunning() const;

private:
    friend struct TaskState;
    friend class Component;
    std::shared_ptr<TaskState> state_;
};

struct WaitFor {
    Wait wait;
    bool await_ready() const { return false; }
    void await_suspend(Task::Handle handle) { handle.promise().wait = std::move(wait); }
    void await_resume() {}
};

WaitFor nextFrame();
WaitFor nextPhysicsStep();
WaitFor seconds(float scaled);
WaitFor moment(double time); // of Clock::time(): steps that follow one another don't drift apart
WaitFor realSeconds(float real);
WaitFor until(std::function<bool()> condition); // looked at once per frame, first in the next one
WaitFor finished(TaskHandle task);              // a task that runs by itself

// Something that goes on in the background: a loading scene, a download.
struct AsyncOperation {
    float progress = 0; // 0..1
    bool done = false;
    std::function<void()> completed; // called once, on the main thread
};
WaitFor finished(std::shared_ptr<AsyncOperation> operation);
