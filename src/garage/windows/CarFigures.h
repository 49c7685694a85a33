#pragma once

#include "engine/Describe.h"
#include "engine/SceneObject.h"
#include "engine/ui/Graphics.h"

// A panel with a car's name, strength and four figures: what is worn is marked. Part of the showcase and of the repair dialog.
struct CarFigures {
    Ref<SceneObject> uiCarTitle;
    Ref<Image> uiTopSpdFill, uiAccFill, uiNosSpdFill, uiHandleFill;         // beside each a text "Text-Num"
    Ref<Image> uiUpTopSpdFill, uiUpAccFill, uiUpNosSpdFill, uiUpHandleFill; // better than normal; beside each "Text-Short"
    Ref<Image> uiDownTopSpdFill, uiDownAccFill, uiDownNosSpdFill, uiDownHandleFill; // worn

    void showFigures(int carIdx) const;

    template <typename Owner> static void describeFigures(Describe& d) {
        using F = CarFigures;
        d.field("uiCarTitle", static_cast<Ref<SceneObject> Owner::*>(&F::uiCarTitle));
        for (const auto& [name, bar] : {std::pair{"uiTopSpdFill", &F::uiTopSpdFill},
                                        {"uiAccFill", &F::uiAccFill},
                                        {"uiNosSpdFill", &F::uiNosSpdFill},
                                        {"uiHandleFill", &F::uiHandleFill},
                                        {"uiUpTopSpdFill", &F::uiUpTopSpdFill},
                                        {"uiUpAccFill", &F::uiUpAccFill},
                                        {"uiUpNosSpdFill", &F::uiUpNosSpdFill},
                                        {"uiUpHandleFill", &F::uiUpHandleFill},
                                        {"uiDownTopSpdFill", &F::uiDownTopSpdFill},
                                        {"uiDownAccFill", &F::uiDownAccFill},
                                        {"uiDownNosSpdFill", &F::uiDownNosSpdFill},
                                        {"uiDownHandleFill", &F::uiDownHandleFill}})
            d.field(name, static_cast<Ref<Image> Owner::*>(bar));
    }
};
