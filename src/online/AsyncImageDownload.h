#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/Component.h"

class Image;
class Texture;

// Pictures from the network: of players, events, offers. Each is fetched once and then kept on the device, below the picture's
// address as a digest. Only what is a picture is kept.
class AsyncImageDownload : public Component {
public:
    static AsyncImageDownload& Instance(); // made on first use, also after a scene change

    // Heard once: the picture's file and the picture; "" or null when there is none.
    using Result = std::function<void(const std::string& localPath, std::shared_ptr<Texture> picture)>;
    // The caller runs the task on a component of its own. The picture has the size that it has; a download takes at most 10 s.
    Task downloadImage(std::string url, Result completeEvent, int width = 0, int height = 0, int timeoutSecond = 10);
    // What another player names: only from the server that the game plays on, and only a small one.
    Task downloadPlayerImage(std::string url, Result completeEvent);
    Task loadLocalImage(std::string filePath, Result completeEvent); // of the game's own folders

    static const std::string& defImgPath(); // where they are kept in the persistent folder, with a "/" at its end
    static constexpr int mostAtOnce = 2;
    static constexpr int largest = 4096, largestOfPlayer = 512; // pixels a side
    static constexpr std::size_t longest = 8u << 20;            // bytes

    // Spare: nothing in the game calls these.
    static bool imageDownloaded(const std::string& url);
    Ref<Image> myImage;
    Task GetImage(); // a try of the whole way: shows the server's "/pictures/test.png" in myImage

private:
    struct Wanted {
        std::string url, onlyServer = {}; // "": any
        int largest = AsyncImageDownload::largest;
    };
    static Task fetch(Wanted wanted, Result completeEvent);  // kept or not
    Task DownloadImage(Wanted wanted, Result completeEvent); // what is not kept yet
    int downloadingCount = 0;
};
