#pragma once

#include <string>
#include <variant>
#include <vector>

#include "core/XGameConfigs.h"

// Fetches the cars of a class, or a track. NOT BUILT YET: the window itself.
struct DownloadABDlg {
    struct DownloadData {
        std::vector<std::string> rangeCarABNamesArray;                                                    // bundles to fetch
        std::variant<std::monostate, const XGameConfigs::Car*, const XGameConfigs::Match*> carConfigData; // what they are for
    };
};
