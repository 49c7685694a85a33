/*
 * Holds the list of named animations and the manager that searches it. List and maps share
 * ownership of each action, so they must change together: use the manager's add and delete
 * methods, or call InitFindDic() after editing m_Actions directly. Lookups by name or description
 * find nothing until the data has been loaded.
 */
#pragma once
// Named animations: data/PIMData/GameActions.json.

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "tutorial/spare/TweenActions.h"

namespace Pim {

// Cannot be copied, because it owns its sequence through a unique_ptr. Each constructor makes a
// sequence, so m_Action starts out non-null.
struct GameAction {
    GameAction() : GameAction("", "") {}
    GameAction(std::string name, std::string des)
        : m_Name(std::move(name)), m_Description(std::move(des)), m_Action(std::make_unique<ActionSequence>(false)) {}
    // Copies the sequence with all its child actions, so later edits to one do not show in the
    // other.
    GameAction(std::string name, std::string des, const ActionSequence& clone)
        : m_Name(std::move(name)), m_Description(std::move(des)), m_Action(std::make_unique<ActionSequence>(clone)) {}
    std::string m_Name, m_Description; // each unique
    std::unique_ptr<ActionSequence> m_Action;
};

class GameActions {
public:
    static constexpr const char* DataFilePath = "Resources/PIMData";
    static constexpr const char* DataFileName = "GameActions.asset";
    std::vector<std::shared_ptr<GameAction>> m_Actions;
    static std::shared_ptr<GameActions> load(const std::string& path);
    static std::shared_ptr<GameActions> getData(); // null when there is no such file
};

// Finds them by name or by description.
class GameActionManager {
public:
    static GameActionManager* GetInstance();
    static void InitWhenEngineStart() { GetInstance()->InitWhenGameActionRefresh(); }
    void InitWhenGameActionRefresh(); // loads them anew
    void InitFindDic();

    // True means the name is free. Before loading every name looks free, yet AddGameAction() still
    // refuses without data.
    bool IsActionNameNotRegisted(const std::string& name) const { return !m_GameActionFindByNameDic.contains(name); }
    bool IsActionDescriptionNotRegisted(const std::string& description) const {
        return !m_GameActionFindByDescriptionDic.contains(description);
    }
    GameAction* AddGameAction(const std::string& name, const std::string& des, const ActionSequence* clone = nullptr);
    bool DeleteGameActionByName(const std::string& name);
    bool DeleteGameActionByDescription(const std::string& des);
    GameAction* GetActionByName(const std::string& name) const;
    GameAction* GetActionByDescription(const std::string& des) const;
    // Refers to the manager's own list, which changes with the next add, delete or reload; copy it
    // to keep it.
    const std::vector<std::string>& GetAllActionsDescription();
    GameActions* GameActionsData();

    std::shared_ptr<GameActions> m_GameActionsData;

private:
    using Index = std::map<std::string, std::shared_ptr<GameAction>>;
    // Callers pass a pointer of their own, not an element of m_Actions, because erasing shifts the
    // elements.
    bool remove(const std::shared_ptr<GameAction>& action);
    Index m_GameActionFindByNameDic, m_GameActionFindByDescriptionDic;
    std::vector<std::string> m_GameActionsDescription;
};

// Whether registering a kind of action is logged: never in the game.
struct GlobleConfig {
    static constexpr bool DEFAULT_SHOW_GAME_PROTOTYPEACTION_INIT_LOG = false;
    static inline std::string show_Game_ProtoTypeAction_Init_Log_Key = "SHOW_GAME_PROTOTYPEACTION_INIT_LOG";
    static inline bool show_Game_ProtoTypeAction_Init_Log = false;
    static bool IsShowGameProtoTypeActionInitLog() { return false; }
};

} // namespace Pim
