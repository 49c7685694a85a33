#pragma once
// `./play --serve PORT`: the server alone, for players whose games are started with its address.

#include <string>

struct ServeOptions {
    int port = 0;
    std::string data = "data"; // authored files
    std::string store;         // folder of the records; "" the user's own
    std::string bundles;       // folder of content that the games can load; "" none
};

// Until somebody ends it with Ctrl+C or a signal. Throws when it cannot start.
void serve(const ServeOptions& options);
