#pragma once

#include <functional>
#include <string>

#include "engine/Task.h"

// Pictures from the network, kept on the device. NOT BUILT YET: no picture ever comes.
class AsyncImageDownload {
public:
    static AsyncImageDownload& Instance() {
        static AsyncImageDownload download;
        return download;
    }
    // `completeEvent` gets the file's path, "" when there is no picture. The caller runs the task on a component of its own.
    Task downloadImage(std::string url, std::function<void(const std::string& localPath)> completeEvent, int width, int height,
                       int timeoutSecond);
};
