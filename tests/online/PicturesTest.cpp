/*
 * Checks how pictures are downloaded, kept on disk and refused. The fixture serves generated PNG
 * files from the local server, load() runs one download to its callback, and file() tells where
 * its copy must lie. Since the copy decides whether the server is asked again, the tests compare
 * request counts and file contents as well as the picture. A second server stands for a foreign
 * address that must not be contacted.
 */
#include <gmock/gmock.h>

#include <span>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Png.h"
#include "engine/io/Files.h"
#include "engine/io/Hash.h"
#include "engine/ui/Graphics.h"
#include "online/AsyncImageDownload.h"
#include "online/Online.h"

namespace {

struct Pictures : Online {
    static std::string png(int width, int height) {
        std::vector<std::uint8_t> pixels(static_cast<std::size_t>(width * height) * 4);
        // The values follow no simple pattern, 0, 7, 28, 63 and so on modulo 256, so the packed
        // file stays well above the 150 bytes it is cut to later.
        for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = static_cast<std::uint8_t>(i * i * 7);
        const auto file = encodePng(width, height, pixels);
        return {reinterpret_cast<const char*>(file.data()), file.size()};
    }
    // The picture's width; 0 for none.
    int load(const std::string& path) {
        // -1 means that the callback has not come yet, since 0 already means no picture.
        int width = -1;
        auto& pictures = AsyncImageDownload::Instance();
        pictures.run(pictures.downloadImage(server.url(path), [&](const std::string& file, std::shared_ptr<Texture> picture) {
            width = picture ? picture->width : 0;
            EXPECT_EQ(file.empty(), !picture);
        }));
        EXPECT_TRUE(wait([&] { return width >= 0; }));
        return width;
    }
    // The name is the hash of the whole address, not of the path, so the test server's port is
    // part of it.
    std::string file(const std::string& path) { return "imgcache/img/" + hash::md5(server.url(path)); }
};

TEST_F(Pictures, AreFetchedOnceAndOnlyPicturesAreKept) {
    server.on("/a", {.body = png(20, 30)});
    EXPECT_EQ(load("/a"), 20);
    EXPECT_EQ(load("/a"), 20);
    EXPECT_EQ(asked("/a"), 1);
    EXPECT_EQ(Files::persistent().read(file("/a")), png(20, 30)) << "as it came";

    // A kill in the middle of an older game's write left half a file.
    Files::persistent().write(file("/a"), png(20, 30).substr(0, 150));
    EXPECT_EQ(load("/a"), 20);
    // The broken copy exists, but it must be decoded to count. It fails, and the picture is
    // fetched a second time.
    EXPECT_EQ(asked("/a"), 2);

    const std::string page(500, 'x');
    // Bodies that are no picture, a good picture under code 404, one that is 4097 wide, and one
    // cut short on its way. A copy of such an answer would block later tries.
    const std::pair<const char*, TestServer::Reply> bad[] = {{"/page", {.body = page}},
                                                             {"/small", {.body = "x"}},
                                                             {"/missing", {.code = 404, .body = png(20, 30)}},
                                                             {"/wide", {.body = png(4097, 1)}},
                                                             {"/cut", {.body = png(20, 30), .fault = TestServer::Fault::Cuts}}};
    for (const auto& [path, reply] : bad) {
        server.on(path, reply);
        EXPECT_EQ(load(path), 0) << path;
        EXPECT_FALSE(AsyncImageDownload::imageDownloaded(server.url(path))) << path;
    }
    server.on("/page", {.body = png(8, 8)});
    EXPECT_EQ(load("/page"), 8) << "the next try works";
}

TEST_F(Pictures, TheTestPictureShowsAndIsKeptInASecondFolderWhenTheFirstCannotBeMade) {
    // A plain file of this name keeps the folder imgcache from being made, so the copy goes to
    // ImageCache.
    Files::persistent().write("imgcache", "a file in the way");
    server.on("/pictures/test.png", {.body = png(20, 30)});
    auto& pictures = AsyncImageDownload::Instance();
    pictures.myImage = SceneObject::create("Picture")->add<Image>();
    pictures.run(pictures.GetImage());
    EXPECT_TRUE(wait([&] { return pictures.myImage->sprite != nullptr; }));
    EXPECT_EQ(Files::persistent().read("ImageCache/" + hash::md5(server.url("/pictures/test.png"))), png(20, 30));
}

TEST_F(Pictures, ThoseOfOtherPlayersComeFromTheGamesServerOnly) {
    TestServer elsewhere;
    elsewhere.on("/reboot", {.body = png(20, 30)});
    server.on("/a", {.body = png(20, 30)});
    server.on("/huge", {.body = png(513, 30)});
    const std::string other = elsewhere.url("/reboot");
    auto leadsTo = [&](const std::string& path, const std::string& place) {
        // Makes the path answer with a redirect to the given place.
        server.on(path, {.code = 302, .headers = {{"Location", place}}});
        return server.url(path);
    };
    // The address with the @ begins like the game's server, but what stands before the @ is only
    // user information, and the host comes after it. /sly redirects to an address without a
    // scheme, "//host/reboot", which names another host although it begins with a slash. /huge is
    // on the right server but 513 wide.
    const std::pair<std::string, bool> cases[] = {{server.url("/a"), true},
                                                  {leadsTo("/near", "/a"), true},
                                                  {server.url("/huge"), false},
                                                  {other, false},
                                                  {server.url("@" + other.substr(7)), false},
                                                  {leadsTo("/far", other), false},
                                                  {leadsTo("/sly", other.substr(5)), false}};
    for (const auto& [url, comes] : cases) {
        std::optional<bool> came;
        auto& pictures = AsyncImageDownload::Instance();
        pictures.run(pictures.downloadPlayerImage(url, [&](const std::string&, auto picture) { came = picture != nullptr; }));
        EXPECT_TRUE(wait([&] { return came.has_value(); }));
        EXPECT_EQ(came, comes) << url;
    }
    // Refusing the picture is not enough: a redirect must be judged before it is followed, or the
    // other server would already have been asked.
    EXPECT_TRUE(elsewhere.requests().empty());
}

} // namespace
