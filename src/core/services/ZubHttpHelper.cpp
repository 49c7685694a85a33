#include "core/services/ZubHttpHelper.h"

#include <string_view>

#include <fmt/format.h>

#include "core/helpers/LogUtil.h"
#include "core/services/ServerFacts.h"
#include "engine/Describe.h"
#include "engine/Log.h"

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
    if (url.empty() || ServerMark::serverCrashed) return callIfSet(callback, "");
    WebRequest request = WebRequest::post(url, std::move(param), std::move(binaryData));
    request.setTimeout(timeoutSecond);
    request.setLimit(longestReply);
    if (!authorization.empty()) request.setHeader("Authorization", authorization);
    run(PostRequest(std::move(request), url, std::move(callback), accept));
}

Task ZubHttpHelper::PostRequest(WebRequest request, std::string url, TextAction callback, Accept accept) {
    RequestSlot slot;
    while (!slot.take(accept == Accept::Success ? mostOthers : mostOthers - 1)) co_await nextFrame();
    LogUtil::LogStep("PostRequest, url: " + url);
    request.send();
    co_await until([&] { return request.done(); });
    co_await nextFrame();
    slot.release();
    const bool good = accept == Accept::Success ? request.ok() : !request.networkError();
    constexpr std::size_t enough = 300; // of an answer, in the log
    LogUtil::LogStep(fmt::format("PostRequest Complete, url:::{}, code:::{}, error:::{}, text:::{}", url, request.code(),
                                 request.error(), std::string_view(request.body()).substr(0, enough)));
    callIfSet(callback, good ? request.body() : "");
}

Task ZubHttpHelper::GetRequest(std::string url, WebRequest::Fields get, TextAction callback, const char* name) {
    if (url.empty()) co_return;
    WebRequest request = WebRequest::get(url, get);
    request.setTimeout(10);
    request.setLimit(longestReply);
    request.send();
    co_await until([&] { return request.done(); });
    if (request.ok())
        callIfSet(callback, request.body());
    else
        Log::error(fmt::format("{} error:::\n{}", name, request.error()));
}
