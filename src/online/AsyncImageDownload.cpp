/*
 * Turns a picture's address into a decoded texture, going to the network when the device has no
 * usable copy. downloadImage and downloadPlayerImage both end in fetch, which tries the kept file
 * first and otherwise starts DownloadImage on the shared instance, whose downloadingCount bounds
 * the requests under way. Decoding happens on a thread of its own while the task looks in once a
 * frame. An address that is refused or too short still reaches the listener, with "" and null.
 */
#include "online/AsyncImageDownload.h"

#include <future>
#include <span>

#include "core/Action.h"
#include "core/services/Servers.h"
#include "core/services/VornSdk.h"
#include "engine/Beside.h"
#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"
#include "engine/ui/Graphics.h"

REGISTER_COMPONENT(AsyncImageDownload);

namespace {

using Picture = std::shared_ptr<Texture>;

constexpr std::size_t kShortestAddress = 5, kSmallestPicture = 101; // bytes

std::string fileOf(const std::string& url) { return AsyncImageDownload::defImgPath() + VornSdk::CalculateMD5Hash(url); }

Picture decode(const std::string& bytes, int largest) {
    if (bytes.size() < kSmallestPicture) return nullptr;
    return Texture::decode(std::as_bytes(std::span(bytes)), largest);
}

// A large picture takes longer than a frame.
Task decodeBeside(std::string bytes, int largest, Picture& picture) {
    // The thread owns the bytes, which are moved into it, but the result goes through a reference:
    // the caller's picture must outlive this task, as it does when the caller awaits it. If the
    // task is destroyed early, the future's destructor waits for the thread.
    std::future<Picture> decoding =
        std::async(std::launch::async, [bytes = std::move(bytes), largest] { return decode(bytes, largest); });
    co_await until([&] { return Beside::isDone(decoding); });
    picture = decoding.get();
}

} // namespace

AsyncImageDownload& AsyncImageDownload::Instance() {
    static Ref<AsyncImageDownload> instance;
    if (!instance) instance = SceneObject::create("AsyncImageDownload")->add<AsyncImageDownload>();
    return *instance;
}

const std::string& AsyncImageDownload::defImgPath() {
    // Settled on the first call and then fixed for the run, so that one address leads to the same
    // file each time.
    static const std::string folder = [] {
        std::string path = "imgcache/img/";
        if (!Files::persistent().createFolder(path)) {
            Log::warning("AsyncImageDownload init error:::\n" + path + " cannot be made");
            path = "ImageCache/";
        }
        Log::info("AsyncImageDownload.defImgPath ::: " + path);
        return path;
    }();
    return folder;
}

Task AsyncImageDownload::downloadImage(std::string url, Result completeEvent, int, int, int) {
    return fetch({.url = std::move(url)}, std::move(completeEvent));
}

Task AsyncImageDownload::downloadPlayerImage(std::string url, Result completeEvent) {
    const std::string server = Servers::url(Servers::Server::backend);
    // The slash closes the host's name. With the server "abc", the address "abcd/x.png" starts
    // with "abc" but not with "abc/", so it is emptied and fetch answers that there is no picture.
    if (server.empty() || !url.starts_with(server + '/')) url.clear();
    return fetch({std::move(url), server, largestOfPlayer}, std::move(completeEvent));
}

Task AsyncImageDownload::fetch(Wanted wanted, Result completeEvent) {
    if (wanted.url.size() < kShortestAddress) {
        callIfSet(completeEvent, "", nullptr);
        co_return;
    }
    const std::string file = fileOf(wanted.url);
    if (auto bytes = Files::persistent().read(file)) {
        Picture picture;
        co_await decodeBeside(std::move(*bytes), wanted.largest, picture);
        if (picture) {
            callIfSet(completeEvent, (Files::persistent().root() / file).string(), picture);
            co_return;
        }
        Files::persistent().remove(file); // damaged: it is fetched anew
    }
    // On the downloader's own time: what has begun is kept, although nobody waits for it any more.
    co_await finished(Instance().run(Instance().DownloadImage(std::move(wanted), std::move(completeEvent))));
}

Task AsyncImageDownload::DownloadImage(Wanted wanted, Result completeEvent) {
    const std::string file = fileOf(wanted.url);
    while (downloadingCount >= mostAtOnce) co_await nextFrame();
    WebRequest request = WebRequest::get(wanted.url);
    request.stayAt(wanted.onlyServer);
    request.setTimeout(10);
    request.setLimit(longest);
    // No wait lies between the loop's last look at the count and this step, so two waiting tasks
    // cannot take the same free place. The place is given back before decoding, which therefore
    // holds up no other download.
    ++downloadingCount;
    request.send();
    co_await until([&] { return request.done(); });
    --downloadingCount;
    Picture picture;
    if (request.ok()) co_await decodeBeside(request.body(), wanted.largest, picture);
    // Decoding comes before writing, so an answer that is no picture never reaches the folder.
    // When the write fails, the listener still gets the picture, but with "" as its path.
    const bool kept = picture && Files::persistent().write(file, request.body());
    if (picture && !kept) Log::error("Write Img File Error::::\n" + file);
    callIfSet(completeEvent, kept ? (Files::persistent().root() / file).string() : "", picture);
}

Task AsyncImageDownload::loadLocalImage(std::string filePath, Result completeEvent) {
    const Folder& own = Files::persistent();
    // One folder is chosen, not tried in turn: a file that cannot be read from the own folder is
    // not looked for among the shipped ones.
    const auto bytes = own.contains(filePath) ? own.read(filePath) : Files::shipped().read(filePath);
    Picture picture;
    if (bytes) co_await decodeBeside(*bytes, largest, picture);
    callIfSet(completeEvent, picture ? filePath : "", picture);
}

// Spare: nothing in the game calls these.

bool AsyncImageDownload::imageDownloaded(const std::string& url) { return Files::persistent().length(fileOf(url)) >= 0; }

Task AsyncImageDownload::GetImage() {
    const std::string server = Servers::url(Servers::Server::backend);
    auto show = [image = myImage](const std::string&, Picture picture) {
        if (image && picture) image->sprite = Sprite::create(std::move(picture), Vec2(0));
    };
    return downloadImage(server.empty() ? "" : server + "/pictures/test.png", show);
}
