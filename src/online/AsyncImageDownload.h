#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/Task.h"

class Texture;

// Pictures from the network, kept on the device. NOT BUILT YET: no picture ever comes.
class AsyncImageDownload {
public:
    static AsyncImageDownload& Instance() {
        static AsyncImageDownload download;
        return download;
    }
    using Result = std::function<void(const std::string& localPath, std::shared_ptr<Texture> picture)>; // "" and null: none
    // The caller runs the task on a component of its own.
    Task downloadImage(std::string url, Result completeEvent, int width, int height, int timeoutSecond);
};
