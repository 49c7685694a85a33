/*
 * Loads the named animations and finds them by name or description. The loaded list is the source,
 * and InitFindDic() derives two maps and the list of descriptions from it. Adding updates all of
 * them directly, while deleting changes the list and then rebuilds the rest.
 */
#include "tutorial/spare/GameActions.h"

#include <algorithm>

#include "engine/Describe.h"
#include "engine/Log.h"
#include "engine/io/Resources.h"

namespace Pim {

// A file that cannot be loaded gives null, one without m_Actions an empty list.
std::shared_ptr<GameActions> GameActions::load(const std::string& path) {
    std::optional<DataNode> node = Resources::loadData(path);
    if (!node) return nullptr;
    auto data = std::make_shared<GameActions>();
    if (const DataNode* list = node->find("m_Actions"))
        for (const DataNode& entry : fields::entries(*list)) {
            auto action =
                std::make_shared<GameAction>(std::string(entry.textOf("m_Name")), std::string(entry.textOf("m_Description")));
            // An entry without m_Action keeps the empty sequence made by the constructor, so the
            // pointer is never null.
            if (const DataNode* tree = entry.find("m_Action")) action->m_Action->read(*tree);
            data->m_Actions.push_back(std::move(action));
        }
    return data;
}
std::shared_ptr<GameActions> GameActions::getData() { return Resources::load<GameActions>("PIMData/GameActions"); }

GameActionManager* GameActionManager::GetInstance() {
    static auto* instance = new GameActionManager;
    return instance;
}

void GameActionManager::InitWhenGameActionRefresh() {
    m_GameActionsData = GameActions::getData();
    InitFindDic();
}

// The first entry with a key wins. If A is "open"/"Slides" and B is "open"/"Fades", the name finds
// A, yet "Fades" still finds B. Without data everything stays empty.
void GameActionManager::InitFindDic() {
    m_GameActionFindByNameDic.clear();
    m_GameActionFindByDescriptionDic.clear();
    m_GameActionsDescription.clear();
    if (!m_GameActionsData) return;
    for (const auto& action : m_GameActionsData->m_Actions) {
        if (!m_GameActionFindByNameDic.emplace(action->m_Name, action).second) Log::info("GameAction 名称重复:" + action->m_Name);
        if (m_GameActionFindByDescriptionDic.emplace(action->m_Description, action).second)
            m_GameActionsDescription.push_back(action->m_Description);
        else
            Log::info("GameAction 描述重复:" + action->m_Description);
    }
}

// Both keys are checked before anything changes, so a refused action leaves no trace. The returned
// pointer is borrowed; the list and the maps own the action.
GameAction* GameActionManager::AddGameAction(const std::string& name, const std::string& des, const ActionSequence* clone) {
    if (!m_GameActionsData || !IsActionNameNotRegisted(name) || !IsActionDescriptionNotRegisted(des)) return nullptr;
    auto action = clone ? std::make_shared<GameAction>(name, des, *clone) : std::make_shared<GameAction>(name, des);
    m_GameActionsData->m_Actions.push_back(action);
    m_GameActionFindByNameDic[name] = m_GameActionFindByDescriptionDic[des] = action;
    m_GameActionsDescription.push_back(des);
    return action.get();
}

// Of two with one name or description, the other keeps its entry.
bool GameActionManager::remove(const std::shared_ptr<GameAction>& action) {
    if (!action) return false;
    // Compares pointers, so another action with the same name stays, and the rebuild makes it
    // findable.
    std::erase(m_GameActionsData->m_Actions, action);
    InitFindDic();
    return true;
}

static std::shared_ptr<GameAction> find(const std::map<std::string, std::shared_ptr<GameAction>>& index, const std::string& key) {
    const auto found = index.find(key);
    return found == index.end() ? nullptr : found->second;
}

bool GameActionManager::DeleteGameActionByName(const std::string& name) { return remove(find(m_GameActionFindByNameDic, name)); }
bool GameActionManager::DeleteGameActionByDescription(const std::string& des) {
    return remove(find(m_GameActionFindByDescriptionDic, des));
}
// Does not load anything: before the first load this returns null.
GameAction* GameActionManager::GetActionByName(const std::string& name) const {
    return find(m_GameActionFindByNameDic, name).get();
}
GameAction* GameActionManager::GetActionByDescription(const std::string& des) const {
    return find(m_GameActionFindByDescriptionDic, des).get();
}

// An empty list counts as not loaded and is fetched again, whereas GameActionsData() loads only
// when there is no data object at all.
const std::vector<std::string>& GameActionManager::GetAllActionsDescription() {
    if (!m_GameActionsData || m_GameActionsData->m_Actions.empty()) InitWhenGameActionRefresh();
    return m_GameActionsDescription;
}
GameActions* GameActionManager::GameActionsData() {
    if (!m_GameActionsData) InitWhenGameActionRefresh();
    return m_GameActionsData.get();
}

} // namespace Pim
