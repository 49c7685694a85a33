#pragma once

#include <string>
#include <vector>

#include "core/config/XGameConfigs.h"
#include "engine/Component.h"

class Image;
class Text;

// In the garage: whether the shown car's models are on this device, and the offer to fetch them.
class CarABPanel : public Component {
public:
    static void describe(Describe& d);
    Ref<SceneObject> needDownloadPanel, downloadBtn;
    Ref<Text> carNameTxt;
    Ref<Image> carRangeImg, carImg;

    XGameConfigs::Car* curCarCfgData = nullptr; // asked about last
    std::vector<std::string> abNameStrs;        // bundles of its class

    // Models that are here but not loaded yet are loaded; the showcase shows the car then.
    bool isCarABDownloaded(XGameConfigs::Car* curCarData);
    void onStartDownloadClick();
    static std::vector<std::string> offerDownload(const XGameConfigs::Car& car); // all cars of its class; returns their bundles

    // Spare: nothing in the game calls these.
    bool isCarRangeABAllDownloaded(XGameConfigs::Car* curCarData);

private:
    bool offer(bool missing);
};

// One car in the list of the download dialog.
class CarABPreviewItem : public Component {
public:
    NESTED_ENUM(DownloadState, None, NotDownloaded, Downloading, Downloaded)
    static void describe(Describe& d);
    Ref<Text> carNameTxt;
    Ref<Image> carImg;
    Ref<SceneObject> notDownloadedTip, DownloadingTip, downloadedTip, newVersionTipObj;

    void updateData(const XGameConfigs::Car* carData);
    void setDownloadState(DownloadState downloadState);
    void setNewVersionTip(bool hasOldVersion);
};
