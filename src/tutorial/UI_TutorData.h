#pragma once
// The tours through garage and menus as they are authored: data/PIMData/UI_TutorData.json.

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/DataNode.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"

class UI_TutorClick;

namespace Pim {

class UI_TutorLayer;

// One step of a tour. It asks the runner itself to go on, when what it waits for has come.
class UI_TutorAtomBaseData {
public:
    virtual ~UI_TutorAtomBaseData() = default;
    virtual void OnBeginTutor(UI_TutorLayer*, Animator*) {} // each null when missing
    virtual void OnEndTutor(UI_TutorLayer*) {}
    virtual std::unique_ptr<UI_TutorAtomBaseData> Clone() const { return std::make_unique<UI_TutorAtomBaseData>(*this); }
    static const char* GetShowInMenuName() { return "UI_TutorAtomBaseData"; }
    static std::unique_ptr<UI_TutorAtomBaseData> Create() { return std::make_unique<UI_TutorAtomBaseData>(); }

    virtual void read(const DataNode&) {}
    virtual std::optional<std::string> fault() const { return {}; } // what an author must mend
    virtual bool canGoOn() const { return true; }                   // false: what the step waits for cannot come now
    void stopTimers();

protected:
    // What belongs to one run: a copied step starts without it.
    struct Running {
        Running() = default;
        Running(const Running&) {}
        Running& operator=(const Running&) { return *this; }
        std::vector<Tween> timers;
        Ref<UI_TutorClick> relay; // for the tap that the step waits for
    } running;
    void after(float seconds, std::function<void()> action); // at once for 0 and less
    void removeRelay();
};

class UI_TutorAtomData {
public:
    UI_TutorAtomData() = default;
    UI_TutorAtomData(std::string name, std::string des) : Name(std::move(name)), Description(std::move(des)) {}
    std::string Name, Description;
    std::string tutorAnimatorName; // presenter, below the window manager's root for them; "" none
    std::vector<std::unique_ptr<UI_TutorAtomBaseData>> dataList_;
    Ref<Animator> tutorAnimator; // found by the runner

    std::unique_ptr<UI_TutorAtomData> Clone(const std::string& name, const std::string& des) const; // without presenter
    int GetDataCount() const { return static_cast<int>(dataList_.size()); }
    UI_TutorAtomBaseData* GetDataByIndex(int index) const; // null outside
    void read(const DataNode& node);
};

class UI_TutorData {
public:
    static constexpr const char* DataFilePath = "Resources/PIMData";
    static constexpr const char* DataFileName = "UI_TutorData.asset";
    std::vector<std::shared_ptr<UI_TutorAtomData>> dataList_;
    std::map<std::string, std::shared_ptr<UI_TutorAtomData>, std::less<>> dataDic_; // by name

    static std::shared_ptr<UI_TutorData> load(const std::string& path); // null when absent
    static std::shared_ptr<UI_TutorData> GetData();
    void Init(); // of two with one name the first counts
    UI_TutorAtomData* GetTutorAtomData(std::string_view name) const;

    // Spare: nothing in the game calls these.
    bool IsDataNameExist(std::string_view name) const { return dataDic_.contains(name); }
    // Names stay unique: a name that is taken changes nothing.
    bool AddTutorAtomData(const std::string& name, const std::string& des);
    void RenameTutorAtomData(const std::string& srcName, const std::string& newName, const std::string& des);
    void CloneAndAddTutorAtomDataByName(const std::string& srcName, const std::string& desName, const std::string& des);
    bool DeleteTutorData(const std::string& name);
};

// The kinds of steps by name.
class UI_TutorAtomBaseDataManager {
public:
    using CreateTutorAtomBaseDataDelegate = std::function<std::unique_ptr<UI_TutorAtomBaseData>()>;
    using Kinds = std::map<std::string, CreateTutorAtomBaseDataDelegate, std::less<>>;
    static UI_TutorAtomBaseDataManager* GetInstance();
    void RegistTutorAtomBaseData(const std::string& DataName, CreateTutorAtomBaseDataDelegate delegateFunc) {
        RegistCreateTutorAtomBaseDataDic_[DataName] = std::move(delegateFunc);
    }
    const Kinds& GetRegistCreateTutorAtomBaseDataDic() const { return RegistCreateTutorAtomBaseDataDic_; }

private:
    Kinds RegistCreateTutorAtomBaseDataDic_;
};

} // namespace Pim
