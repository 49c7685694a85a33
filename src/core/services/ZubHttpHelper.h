#pragma once
// Sends the requests to the game's servers. At most four run at once, downloads of content counted too; the others wait.
// While the backend is marked down (XGlobal::serverCrashed) and without an address the answer is "" at once.

#include <optional>
#include <string>

#include "core/Action.h"
#include "engine/Component.h"
#include "engine/io/Http.h"

class ZubHttpHelper : public Component {
public:
    static ZubHttpHelper* Instance(); // made on first use; survives scene changes

    enum class Accept { Success, AnyCode }; // which answers count: those with code 200, or all
    // The callback hears the body, or "" when there is no good answer; once, within the time-out after the request has begun.
    void MakeRequest(const std::string& url, TextAction callback, WebRequest::Fields param,
                     std::optional<std::string> binaryData = {}, int timeoutSecond = 10, Accept accept = Accept::Success,
                     const std::string& authorization = {}); // the header of that name

    // A GET outside the game's own servers: counts for nothing and takes no notice of a backend that is down.
    static Task lookUp(std::string url, WebRequest& outcome, WebRequest::Fields query = {});

    static constexpr int mostOthers = 3; // requests in flight beside a new one; statistics leave one place more
    static constexpr std::size_t longestReply = 1u << 20, longestLogged = 300; // bytes

    // Spare: nothing in the game calls these.
    static Task GetRequest(std::string url, WebRequest::Fields get, TextAction callback); // a look-up; "" without a good answer
    static int GetCurTotalRequestCount();                                                 // in flight, downloads too
    static void UseRequestCount();                                                        // for a request that goes another way
    static void RecycleRequestCount(); // only what was used so: a running request keeps its place

private:
    static Task PostRequest(WebRequest request, std::string url, TextAction callback, Accept accept);
};
