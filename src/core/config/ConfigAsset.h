#pragma once
// Configuration files below data/PIMData: JSON whose members are the described fields of one record.

#include <memory>
#include <string>

#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/io/Resources.h"

// Null when there is no such file; DataError, with file and line, for a broken one.
template <typename Asset> std::shared_ptr<Asset> readAsset(const std::string& path) {
    std::optional<DataNode> node = Resources::loadData(path);
    if (!node) return nullptr;
    auto asset = std::make_shared<Asset>();
    readRecord(*asset, *node);
    return asset;
}

// The shared copy. Without the file there is no game: `failure` as an error in the log, and a DataError.
template <typename Asset> std::shared_ptr<Asset> sharedAsset(const std::string& path, const char* failure) {
    auto asset = Resources::load<Asset>(path);
    if (!asset) {
        Log::error(failure);
        throw DataError(path + ".json: there is no such file");
    }
    return asset;
}
