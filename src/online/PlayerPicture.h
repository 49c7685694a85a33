#pragma once

#include <string>

#include "engine/Object.h"

class Component;
class Image;

// Shows a player's picture: the built-in one first, then the one at `address`, when there is one and it arrives.
//
// `lastAddress` is a field of `owner`: the address asked for last. A picture that comes after another was asked for is dropped.
// Only the player himself may have a picture on this device or anywhere in the web; what others name comes from the game's
// server or not at all.
void showPlayerPicture(Component& owner, std::string& lastAddress, Image* image, const std::string& address, int builtIn,
                       bool isMe);

// The player's own picture from the social network; "" when he wears a built-in one.
std::string ownPictureAddress();
