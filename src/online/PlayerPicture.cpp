/*
 * Puts the built-in avatar on an image at once and swaps in the downloaded or local picture when
 * the loader delivers it. The wanted address lies in a field of the caller, and a late answer is
 * compared with it before it may touch the image.
 */
#include "online/PlayerPicture.h"

#include "core/LocalDB.h"
#include "engine/Component.h"
#include "engine/graphics/Graphics.h"
#include "engine/ui/Graphics.h"
#include "online/AsyncImageDownload.h"
#include "online/OnlineState.h"
#include "online/ParsePlayer.h"
#include "ui/UiState.h"

void showPlayerPicture(Component& owner, std::string& lastAddress, Image* image, const std::string& address, int builtIn,
                       bool isMe) {
    lastAddress = address;
    if (!image) return;
    image->sprite = UiState::getDefAvatar(builtIn);
    // `lastAddress` is held by reference and lies in the owner, so the test for a living owner
    // must stay ahead of the comparison.
    auto show = [owner = Ref<Component>(&owner), &lastAddress, image = Ref<Image>(image),
                 address](const std::string&, std::shared_ptr<Texture> picture) {
        if (owner && image && picture && lastAddress == address) image->sprite = Sprite::create(std::move(picture), Vec2(0));
    };
    AsyncImageDownload& loader = AsyncImageDownload::Instance();
    if (address.starts_with("http://") || address.starts_with("https://"))
        loader.run(isMe ? loader.downloadImage(address, show, 128, 128, 10) : loader.downloadPlayerImage(address, show));
    else if (isMe && !address.empty())
        loader.run(loader.loadLocalImage(address, show));
}

std::string ownPictureAddress() {
    const bool worn = OnlineState::myselfPlayer && LocalDB::useFBAvatar && OnlineState::fbLoginState;
    return worn ? OnlineState::myselfPlayer->user().avatarUrl : "";
}
