/*
 * Posts requests to the game's servers as coroutines and hands the reply body to a callback.
 * MakeRequest builds the request and starts PostRequest, which waits frame by frame for a
 * RequestSlot, sends, waits for the end and gives its place back before it calls. lookUp is a
 * separate path for GETs: it takes no slot and does not ask whether the backend is down.
 */
#include "core/services/ZubHttpHelper.h"

#include <limits>
#include <string_view>
#include <vector>

#include <fmt/format.h>

#include "core/helpers/LogUtil.h"
#include "core/services/ServerFacts.h"
#include "engine/Describe.h"

REGISTER_COMPONENT(ZubHttpHelper);

ZubHttpHelper* ZubHttpHelper::Instance() {
    static Ref<ZubHttpHelper> instance;
    if (!instance) {
        SceneObject* object = SceneObject::create("ZubHttpHelper");
        object->keepAcrossScenes();
        instance = object->add<ZubHttpHelper>();
    }
    return instance;
}

void ZubHttpHelper::MakeRequest(const std::string& url, TextAction callback, WebRequest::Fields param,
                                std::optional<std::string> binaryData, int timeoutSecond, Accept accept,
                                const std::string& authorization) {
    // Answers before it returns, so the callback may run inside MakeRequest and not some frames
    // later.
    if (url.empty() || ServerMark::serverCrashed) return callIfSet(callback, "");
    WebRequest request = WebRequest::post(url, std::move(param), std::move(binaryData));
    request.setTimeout(timeoutSecond);
    request.setLimit(longestReply);
    if (!authorization.empty()) request.setHeader("Authorization", authorization);
    run(PostRequest(std::move(request), url, std::move(callback), accept));
}

Task ZubHttpHelper::PostRequest(WebRequest request, std::string url, TextAction callback, Accept accept) {
    // With three other requests in flight an Accept::Success request still starts; an
    // Accept::AnyCode one waits until two are left.
    RequestSlot slot;
    while (!slot.take(accept == Accept::Success ? mostOthers : mostOthers - 1)) co_await nextFrame();
    LogUtil::LogStep("PostRequest, url: " + url);
    request.send();
    co_await until([&] { return request.done(); });
    co_await nextFrame();
    slot.release();
    // A 404 with a text gives "" under Success but its body under AnyCode, where just a network
    // error counts as failure.
    const bool good = accept == Accept::Success ? request.ok() : !request.networkError();
    LogUtil::LogStep(fmt::format("PostRequest Complete, url:::{}, code:::{}, error:::{}, text:::{}", url, request.code(),
                                 request.error(), std::string_view(request.body()).substr(0, longestLogged)));
    callIfSet(callback, good ? request.body() : "");
}

// `outcome` is written to across several frames, so the caller must keep it alive until this task
// ends.
Task ZubHttpHelper::lookUp(std::string url, WebRequest& outcome, WebRequest::Fields query) {
    outcome = WebRequest::get(std::move(url), query);
    outcome.setTimeout(10);
    outcome.setLimit(longestReply);
    outcome.send();
    co_await until([&] { return outcome.done(); });
}

// Spare: nothing in the game calls these.

Task ZubHttpHelper::GetRequest(std::string url, WebRequest::Fields get, TextAction callback) {
    WebRequest request;
    co_await lookUp(std::move(url), request, std::move(get));
    callIfSet(callback, request.ok() ? request.body() : "");
}

static std::vector<RequestSlot> slotsUsedByHand;

int ZubHttpHelper::GetCurTotalRequestCount() { return RequestSlot::inFlight(); }
// The highest limit lets the slot be taken at once, however many requests run.
void ZubHttpHelper::UseRequestCount() { slotsUsedByHand.emplace_back().take(std::numeric_limits<int>::max()); }
void ZubHttpHelper::RecycleRequestCount() {
    if (!slotsUsedByHand.empty()) slotsUsedByHand.pop_back();
}
