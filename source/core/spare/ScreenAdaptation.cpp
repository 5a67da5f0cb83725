#include "core/spare/ScreenAdaptation.h"

#include "core/Const.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/ListContainer.h"
#include "core/MainController.h"
#include "core/ScreenAdaptation.h"
#include "core/ZemHelper.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/Log.h"
#include "engine/device/Device.h"
#include "engine/interface/UIDraggablePanel.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UIRoot.h"
#include "engine/interface/UISprite.h"
#include "engine/scene/Scene.h"

DESCRIBED_BEHAVIOUR(AtlasSwitcher);
DESCRIBED_BEHAVIOUR(UIGameAdaptPhone);
DESCRIBED_BEHAVIOUR(ResolutionDependentLabel);
DESCRIBED_BEHAVIOUR(ResolutionDependentPos);
DESCRIBED_BEHAVIOUR(ResolutionDependentUIPanel);
DESCRIBED_BEHAVIOUR(ScaleBasedOnScreenWidth);
DESCRIBED_BEHAVIOUR(SetCameraOverrides);

namespace {
constexpr const char *ADAPTED_OBJECTS_FILE = "AtlasSwitcherSetting.json",
                     *ADAPTED_CONTROLS_FILE = "UIGameSwitchList.txt";

constexpr float MIN_WIDE_ASPECT_RATIO = 1.39f;
constexpr float REPOSITION_DELAY_SECONDS = 0.02f;

// What each pixel of the screen's size adds to the object's scale, and how far each pixel of its height lowers the
// object.
constexpr float SCALE_PER_PIXEL_OF_WIDTH = 0.00125f, SCALE_PER_PIXEL_OF_HEIGHT = 0.015f,
                DROP_PER_PIXEL_OF_HEIGHT = 0.0025f;
}  // namespace

/// Changes the object. Members of this record that have no value change nothing.
void Adaptation::Apply() const {
    if (!object) return;
    if (position) SetPos(object, *position);
    if (scale) SetScale(object, *scale);
    if (!spriteName.empty()) ChangeSpriteName(object, spriteName);
    if (atlas) SwitchAtlas(object, atlas, /*mediumPhoneAtlas=*/atlas);  // the same atlas on every screen
    if (hide) object->Active(false);
}

void Adaptation::ChangeSpriteName(Object* target, const std::string& newSpriteName) {
    if (auto* sprite = target->Get<UISprite>()) sprite->spriteName = newSpriteName;
}
void Adaptation::SwitchAtlas(Object* target, std::shared_ptr<UIAtlas> atlas,
                             std::shared_ptr<UIAtlas> mediumPhoneAtlas) {
    if (auto* sprite = target->Get<UISprite>())
        sprite->atlas = Device::ScreenHeight() == MEDIUM_PHONE_HEIGHT ? mediumPhoneAtlas : atlas;
}

/// Adapts the interface to the screen: chooses the list of changes for this kind of screen, and makes them. The kind
/// depends on the height of the interface in its own units, and on the screen's pixels or shape.
void AtlasSwitcher::OnStarted() {
    const int heightInUnits = uiRoot->manualHeight;
    const int heightInPixels = Device::ScreenHeight();
    const bool hasFewPixels = heightInPixels <= MEDIUM_PHONE_HEIGHT;
    const bool isWideScreen = Instant::aspectRatioRev() > MIN_WIDE_ASPECT_RATIO;

    const std::vector<Adaptation>* changes = nullptr;
    if (heightInUnits == SMALL_PHONE_HEIGHT && hasFewPixels)
        changes = &layout640;
    else if (heightInUnits == Const::DESIGN_HEIGHT && isWideScreen)
        changes = &layout768Wide;
    else if (heightInUnits == Const::DESIGN_HEIGHT && Instant::IsHD())
        changes = &layout768Tablet;
    else if (heightInUnits == MEDIUM_PHONE_HEIGHT)
        changes = &layout750;

    if (!changes) return;
    for (const Adaptation& change : *changes) change.Apply();
}

/// Returns the objects that this behaviour changes on any kind of screen, as pointers to the members `object` of all
/// changes, so that the caller can replace them.
std::vector<Ref<Object>*> AtlasSwitcher::switchSprites() {
    std::vector<Ref<Object>*> objects;
    for (auto* layout : {&layout640, &layout750, &layout768Wide, &layout768Tablet})
        for (Adaptation& adaptation : *layout) objects.push_back(&adaptation.object);
    return objects;
}

/// Saves which objects this behaviour changes, as paths below the root of the interface.
bool AtlasSwitcher::SaveAtlasSwitchesSettings() {
    const std::size_t rootPathLength = uiRoot->object->Path().size() + 1;  // with the slash behind it
    const std::vector<Ref<Object>*> adaptedObjects = switchSprites();      // despite its name, changes nothing
    ListContainer<std::string> paths;
    // Objects that are not below the root get an empty path, so that each path keeps its position in the list.
    for (const Ref<Object>* adaptedObject : adaptedObjects) {
        const bool isBelowRoot = *adaptedObject && (*adaptedObject)->IsBelow(uiRoot->object);
        paths.list.push_back(isBelowRoot ? (*adaptedObject)->Path().substr(rootPathLength) : "");
    }
    return Files::Write(ADAPTED_OBJECTS_FILE, ToJson(paths, JsonForm::Indented));
}

/// Reads which objects this behaviour changes from the file that `SaveAtlasSwitchesSettings` has written.
void AtlasSwitcher::LoadAtlasSwitchesSettings() {
    const std::optional<std::string> text = Files::Read(ADAPTED_OBJECTS_FILE);
    if (!text) return;
    auto paths = FromJson<ListContainer<std::string>>(*text);
    if (!paths) return Log::Error("{}: {}", ADAPTED_OBJECTS_FILE, paths.reason);
    // Despite its name, `switchSprites` only returns pointers to the members that the loop fills.
    const std::vector<Ref<Object>*> adaptedObjects = switchSprites();
    for (std::size_t i = 0; i < std::min(adaptedObjects.size(), paths->list.size()); ++i)
        *adaptedObjects[i] = uiRoot->object->Child(paths->list[i]);
}

/// Each entry of `affectedObjects` describes a change to one object. This function reads from a file which objects
/// these are: the first line has the name or the path of the object for the first entry, and so on.
void UIGameAdaptPhone::LinkAffectedObjects() {
    const std::optional<std::string> paths = Files::ReadShipped(ADAPTED_CONTROLS_FILE);
    if (!paths) return Log::Info("File not exists");
    std::size_t lineCount = 0, lineStart = 0;
    for (;;) {
        const std::size_t lineEnd = paths->find('\n', lineStart);
        if (lineEnd == paths->npos) break;
        if (++lineCount > affectedObjects.size()) affectedObjects.emplace_back();
        // Only the object of the entry is replaced. The entry still describes the same changes.
        affectedObjects[lineCount - 1].object = Scene::Find(paths->substr(lineStart, lineEnd - lineStart));
        lineStart = lineEnd + 1;
    }
    affectedObjects.resize(lineCount);
}

void UIGameAdaptPhone::OnStarted() {
    const ZemHelper::PhoneType phone = ZemHelper::GetPhoneType();
    if (phone != ZemHelper::PhoneType::Phone640 && phone != ZemHelper::PhoneType::Phone750) return;
    for (const Adaptation& adaptation : affectedObjects) adaptation.Apply();
}

/// Gives the label the first of the font settings that are meant for a screen as high as this one.
void ResolutionDependentLabel::OnEnabled() {
    for (const FontInfo& settings : fontSettings) {
        const int maxScreenHeight = settings.respondHeight;
        if (Device::ScreenHeight() > maxScreenHeight) continue;
        if (settings.font != UIFont::None) CurrentLabel()->font = settings.font;
        if (settings.fontPos != vec3(0)) object->LocalPosition(settings.fontPos);
        return object->LocalScale({settings.fontSize, settings.fontSize, 1});
    }
}

void ResolutionDependentPos::OnStarted() {
    if (useStart) Repos();
}
void ResolutionDependentPos::OnEnabled() {
    if (!useStart) CallLater(&ResolutionDependentPos::Repos, REPOSITION_DELAY_SECONDS);
}
/// Moves the object to the position that its layout gives for this kind of screen. If the list `dragPanel` is scrolled
/// too far, also scrolls this list back to its end.
void ResolutionDependentPos::Repos() {
    if (dragPanel) dragPanel->RestrictWithinBounds(/*isInstant=*/true);

    switch (ZemHelper::GetPhoneType()) {
        case ZemHelper::PhoneType::Tablet768:
            return object->LocalPosition(pos768);
        case ZemHelper::PhoneType::Phone640:  // a wide screen that is up to 768 pixels high
            return object->LocalPosition(pos640);
        default:  // a wide screen with more pixels
            return object->LocalPosition(pos1080);
    }
}

void ResolutionDependentUIPanel::OnStarted() {
    const bool isMediumPhone = Device::ScreenHeight() == MEDIUM_PHONE_HEIGHT;
    if (isMediumPhone)
        uiPanel->clipRange = panelClipRange750;
    else if (uiRoot->manualHeight == SMALL_PHONE_HEIGHT)
        uiPanel->clipRange = panelClipRange640;
}

void ScaleBasedOnScreenWidth::OnEnabled() {
    const auto width = static_cast<float>(Device::ScreenWidth()), height = static_cast<float>(Device::ScreenHeight());
    if (!firstY) firstY = object->Position().y;
    Helper::reposLocalY(object, *firstY - DROP_PER_PIXEL_OF_HEIGHT * height);
    object->LocalScale({SCALE_PER_PIXEL_OF_WIDTH * width, SCALE_PER_PIXEL_OF_HEIGHT * height, 1});
}

void SetCameraOverrides::OnStarted() {
    constexpr float DESIGN_HALF_WIDTH = Instant::CamOrthoSizeOri * Const::DESIGN_WIDTH / Const::DESIGN_HEIGHT;
    const bool isTablet = ZemHelper::GetPhoneType() == ZemHelper::PhoneType::Tablet768;
    MainController::UpdateCamOrthoSize(isTablet ? Instant::CamOrthoSizeOri
                                                : DESIGN_HALF_WIDTH * Instant::aspectRatio());
}
