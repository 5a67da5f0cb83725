/*
 * Checks the tools for developers: hidden switches, the debug console, the display of the version
 * and an experimental arc movement. Most tests write a small template into a temporary
 * `ContentFolder`, open a `World` on it and copy the template into the scene. The element names in
 * the XML select the components, and attributes such as `target` name the child objects they work
 * on. The tests then tap or let time pass, and look at the state of these children.
 */
#include <gtest/gtest.h>

#include "ContentFolder.h"
#include "core/BuildInfo.h"
#include "core/ZemHelper.h"
#include "developer/DebugConsole.h"
#include "developer/Experiments.h"
#include "developer/Reports.h"
#include "developer/TapSwitches.h"
#include "engine/World.h"
#include "engine/draw/Sprite.h"
#include "engine/input/Input.h"
#include "engine/interface/UILabel.h"
#include "engine/scene/Templates.h"

TEST(Developer, AHiddenSwitchReactsToThe21stTap) {
    for (const auto& [name, opensOnEachLaterTap] :
         {std::pair{"TriggerBugReporter", false}, {"UnlockDebugButton", true}}) {
        ContentFolder content;
        content.Write("Place.xml",
                      fmt::format(R"(<Object><{} target="Form"/><Object name="Form" active="false"/></Object>)", name));
        World world({.contentFolder = content.path});
        const Object* switchObject = Templates::Load("Place")->Copy();
        // 43 taps go just beyond the second multiple of 21. The bug reporter must open at taps 21
        // and 42 but not at 43, the debug button at every tap from 21 on.
        for (int tap = 1; tap <= 43; ++tap) {
            // The form is closed before each tap, so that its state shows the effect of this tap
            // alone.
            switchObject->Child("Form")->Active(false);
            switchObject->Get<TapSwitch>()->OnClick();
            EXPECT_EQ(switchObject->Child("Form")->Active(), opensOnEachLaterTap ? tap >= 21 : tap % 21 == 0)
                << name << ", tap " << tap;
        }
    }
}

TEST(Developer, OnlyDebugBuildsHaveAConsole) {
    for (const bool isDebugBuild : {false, true}) {
        World world({.isDebugBuild = isDebugBuild});
        // This flag is static and outlives the world, so each pass must reset it.
        ZemHelper::unlockEndless = false;
        DebugConsole::Open();
        world.Frames(2);
        const vec2 unlockButton{100, 768 - 60};  // the first button of the console unlocks the endless level
        Input::Press(unlockButton);
        world.Frames(2);
        Input::Release();
        world.Frames(2);
        EXPECT_EQ(ZemHelper::unlockEndless, isDebugBuild);
        DebugConsole::Close();
    }
}

TEST(Developer, TheVersionIsShownIfThereIsOne) {
    for (const char* version : {"", "1.2.0"}) {
        ContentFolder content;
        const bool hasVersion = *version != '\0';
        if (hasVersion) {
            // This world ends with the block. The version is thus on disk before the world that
            // shows it is opened.
            World savingWorld({.contentFolder = content.path});
            BuildInfo{version, "2025-01-31"}.Save();
        }
        content.Write("Credits.xml", R"(<Object><BuildInfoPopulator buildVersion="Version"/>
            <Object name="Version"><UILabel text="?"/></Object></Object>)");
        World world({.contentFolder = content.path});
        Log::Quiet(true);
        const Object* credits = Templates::Load("Credits")->Copy();
        world.Frames(2);
        // Without a version, the label must become empty instead of keeping the "?" of the
        // template.
        EXPECT_EQ(credits->Child("Version")->Get<UILabel>()->text, version);
    }
}

TEST(Developer, AnArcRisesAndLands) {
    ContentFolder content;
    content.Write("Arc.xml", R"(<Object><TestScript2 body="Body" moveToTransform="Target"/>
        <Object name="Body"><Sprite/></Object><Object name="Target" position="40 0 0"/></Object>)");
    World world({.contentFolder = content.path});
    Log::Quiet(true);
    const Object* arc = Templates::Load("Arc")->Copy();
    arc->Get<TestScript2>()->MoveTargetToPoint2(/*start=*/{0, 0, 0}, /*end=*/{40, 0, 0}, /*widthPerc=*/0.25f,
                                                /*height=*/20, /*time=*/1);
    // Half of the flight time has passed, so the object should be near the top of the arc, which
    // is 20 high.
    world.Run(0.5f);
    EXPECT_GT(arc->Position().z, 10);
    EXPECT_TRUE(arc->Child("Body")->Get<Sprite>()->Visible());
    // 1.5 seconds have passed in total, which is more than the flight time of 1.
    world.Run(1);
    EXPECT_NEAR(arc->Position().x, 40, 0.1f);
    EXPECT_FALSE(arc->Child("Body")->Get<Sprite>()->Visible()) << "the sprite must be hidden after the landing";
}
