#pragma once

#include <string>
#include <variant>
#include <vector>

#include "content/AssetBundleTool.h"
#include "core/config/XGameConfigs.h"
#include "ui/BaseUI.h"

class CarABPreviewItem;
class Image;
class SceneABPreviewItem;
class Text;

// Fetches the cars of a class, or a track: says how much it is, shows how far it has come, and asks before it stops.
class DownloadABDlg : public BasePopupUI {
public:
    struct DownloadData {
        std::vector<std::string> rangeCarABNamesArray;                                                    // bundles to fetch
        std::variant<std::monostate, const XGameConfigs::Car*, const XGameConfigs::Match*> carConfigData; // what they are for
    };
    enum class DownloadState {
        None,
        CheckingSize,
        CheckSizeComplete,
        Downloading,
        DownloadComplete,
        LoadingPrefab,
        LoadingComplete
    };

    static void describe(Describe& d);
    Ref<SceneObject> carPanel, scenePanel, downloadBtn, progressPanel, question, mobileDataQuestion, carCell, sceneCell;
    Ref<Text> nameTxt, stateTxt, progressTxt, mobileDataTxt;
    Ref<Image> progressBar;

    DownloadState downloadState = DownloadState::None;
    int totalABSize = 0; // bytes

    void show(const Action& showCompleteEvent, const Action& hideCompleteEvent, const MsgBody& data) override;
    void hide(const Action& hideCompleteEvent) override;
    void frame() override;
    bool CanBack() override;

    void onWantDownload();
    void onStartDownload();  // also the yes to mobile data
    void onCancelDownload(); // the no
    void onCloseDlg();
    void OnCancelDownloadClick(SceneObject* pressed); // "NoBtn", "YesBtn"

private:
    bool isCar() const { return car_ != nullptr; }
    void showCells();
    void setDownloadState(DownloadState state);
    void checkSize();
    void downloaded(bool success, bool diskFull);
    void loadCars();
    void finish();
    bool showCloseTip();
    void showProgress();
    void checkCarABDownloadingState();
    std::vector<XGameConfigs::Car*> cars() const;

    const XGameConfigs::Car* car_ = nullptr;
    const XGameConfigs::Match* match_ = nullptr;
    std::vector<std::string> names_;
    std::string groupName_;
    AssetBundleTool::Group group_;
    std::vector<Ref<CarABPreviewItem>> carCells_;
    float loaded_ = 0; // share of the models
    double lastCheckTime_ = 0;
    int turn_ = 0; // answers for an earlier opening count no more
};

// One road of a track in the dialog.
class SceneABPreviewItem : public Component {
public:
    static void describe(Describe& d);
    Ref<Image> miniMap;
    void updateData(const std::string& sceneName, const std::string& roadSuffixName);
};
