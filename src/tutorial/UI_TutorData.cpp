/*
 * Loads the authored tours and finds them by name. GetData() loads the list and lets Init() build
 * the index over it; each tour reads its steps by looking up their kind in the registry, so the
 * kinds must be registered before the data is loaded. dataList_ and dataDic_ share the same tour
 * objects, and whatever adds, renames or removes a tour has to keep both in step. The functions at
 * the top serve the steps themselves and handle the timers and the tap relay of one run.
 */
#include "tutorial/UI_TutorData.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/io/Resources.h"
#include "tutorial/UI_TutorLayer.h"
#include "tutorial/UI_TutorManager.h"

namespace Pim {

// The timer is kept in running.timers so that stopTimers() can end it with the step. With no delay
// the action runs inside this call, before the caller's next line.
void UI_TutorAtomBaseData::after(float seconds, std::function<void()> action) {
    if (seconds <= 0) return action();
    running.timers.push_back(tween::timer(UI_TutorManager::GetInstance(), seconds, std::move(action)));
}

void UI_TutorAtomBaseData::stopTimers() {
    // The list is emptied before the first kill, so nothing that a kill sets off can change the
    // vector being walked.
    for (Tween& timer : std::exchange(running.timers, {})) timer.kill();
}

void UI_TutorAtomBaseData::removeRelay() {
    if (running.relay) running.relay->remove();
    running.relay = nullptr;
}

// --- a tour

std::unique_ptr<UI_TutorAtomData> UI_TutorAtomData::Clone(const std::string& name, const std::string& des) const {
    auto copy = std::make_unique<UI_TutorAtomData>(name, des);
    // Steps are cloned through their virtual Clone(), so each copy keeps its own kind and shares
    // nothing with the source's list.
    for (const auto& step : dataList_) copy->dataList_.push_back(step->Clone());
    return copy;
}

UI_TutorAtomBaseData* UI_TutorAtomData::GetDataByIndex(int index) const {
    return index < 0 || index >= GetDataCount() ? nullptr : dataList_[static_cast<std::size_t>(index)].get();
}

void UI_TutorAtomData::read(const DataNode& node) {
    Name = node.textOf("Name");
    Description = node.textOf("Description");
    tutorAnimatorName = node.textOf("tutorAnimatorName");
    const DataNode* steps = node.find("dataList_");
    if (!steps) return;
    const auto& kinds = UI_TutorAtomBaseDataManager::GetInstance()->GetRegistCreateTutorAtomBaseDataDic();
    for (const DataNode& entry : fields::entries(*steps)) {
        const auto kind = kinds.find(entry.textOf("step"));
        // The lines below use the kind without another check, so they count on fail() not coming
        // back.
        if (kind == kinds.end()) entry.fail("there is no step of the kind '" + std::string(entry.textOf("step")) + "'");
        auto step = kind->second();
        step->read(entry);
        // The check comes after read(), because it judges the values that the step has just taken
        // in.
        if (auto fault = step->fault()) entry.fail(*fault);
        dataList_.push_back(std::move(step));
    }
}

// --- all of them

std::shared_ptr<UI_TutorData> UI_TutorData::load(const std::string& path) {
    std::optional<DataNode> node = Resources::loadData(path);
    if (!node) return nullptr;
    auto data = std::make_shared<UI_TutorData>();
    if (const DataNode* list = node->find("dataList_"))
        for (const DataNode& entry : fields::entries(*list)) data->dataList_.emplace_back(new UI_TutorAtomData)->read(entry);
    return data;
}

std::shared_ptr<UI_TutorData> UI_TutorData::GetData() {
    auto data = Resources::load<UI_TutorData>("PIMData/UI_TutorData");
    if (data) data->Init();
    return data;
}

void UI_TutorData::Init() {
    dataDic_.clear();
    // emplace() leaves a name that is already there alone, which makes the first tour count. A
    // later one of that name stays in dataList_ but can't be found by name.
    for (const auto& tour : dataList_) dataDic_.emplace(tour->Name, tour);
}

UI_TutorAtomData* UI_TutorData::GetTutorAtomData(std::string_view name) const {
    const auto found = dataDic_.find(name);
    return found == dataDic_.end() ? nullptr : found->second.get();
}

// Spare: nothing in the game calls these.

bool UI_TutorData::AddTutorAtomData(const std::string& name, const std::string& des) {
    if (IsDataNameExist(name)) return false;
    dataDic_[name] = dataList_.emplace_back(std::make_shared<UI_TutorAtomData>(name, des));
    return true;
}

// A map key can't be changed in place, so the entry is taken out and put in again under the new
// name. The local pointer keeps the tour at hand meanwhile. Passing the same name twice is allowed
// and changes only the description.
void UI_TutorData::RenameTutorAtomData(const std::string& srcName, const std::string& newName, const std::string& des) {
    const auto found = dataDic_.find(srcName);
    if (found == dataDic_.end() || (newName != srcName && IsDataNameExist(newName))) return;
    auto tour = found->second;
    dataDic_.erase(found);
    tour->Name = newName;
    tour->Description = des;
    dataDic_[newName] = tour;
}

void UI_TutorData::CloneAndAddTutorAtomDataByName(const std::string& srcName, const std::string& desName,
                                                  const std::string& des) {
    const UI_TutorAtomData* source = GetTutorAtomData(srcName);
    if (source && !IsDataNameExist(desName)) dataDic_[desName] = dataList_.emplace_back(source->Clone(desName, des));
}

bool UI_TutorData::DeleteTutorData(const std::string& name) {
    // The index decides whether the tour exists. After Init() it holds the first tour of a name,
    // and the search below finds that same one in the list.
    if (!dataDic_.erase(name)) return false;
    dataList_.erase(std::ranges::find(dataList_, name, &UI_TutorAtomData::Name));
    return true;
}

} // namespace Pim
