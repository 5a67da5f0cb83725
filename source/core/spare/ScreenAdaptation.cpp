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
constexpr const char *SWITCHER_SETTINGS = "AtlasSwitcherSetting.json", *GAME_SWITCH_LIST = "UIGameSwitchList.txt";

constexpr float WIDER_THAN_TABLETS = 1.39f;
constexpr float SETTLES = 0.02f;

// What each pixel of the screen's width or height adds to the object's scale, and how far it lowers the object.
constexpr float WIDTH_OF_A_PIXEL = 0.00125f, HEIGHT_OF_A_PIXEL = 0.015f, LOWERED_BY_A_PIXEL = 0.0025f;
}  // namespace

void Adaptation::Apply() const {
    if (!object) return;
    if (position) SetPos(object, *position);
    if (scale) SetScale(object, *scale);
    if (!spriteName.empty()) ChangeSpriteName(object, spriteName);
    if (atlas) SwitchAtlas(object, atlas, atlas);
    if (hide) object->Active(false);
}

void Adaptation::ChangeSpriteName(Object* go, const std::string& newSpriteName) {
    if (auto* sprite = go->Get<UISprite>()) sprite->spriteName = newSpriteName;
}
void Adaptation::SwitchAtlas(Object* go, std::shared_ptr<UIAtlas> atlas, std::shared_ptr<UIAtlas> atlasHD) {
    if (auto* sprite = go->Get<UISprite>()) sprite->atlas = Device::ScreenHeight() == MIDDLE_HEIGHT ? atlasHD : atlas;
}

void AtlasSwitcher::OnStarted() {
    const std::vector<Adaptation>* layout = nullptr;
    if (uiRoot->manualHeight == SMALL_HEIGHT && Device::ScreenHeight() <= MIDDLE_HEIGHT)
        layout = &layout640;
    else if (uiRoot->manualHeight == Const::DESIGN_HEIGHT && Instant::aspectRatioRev() > WIDER_THAN_TABLETS)
        layout = &layout768Wide;
    else if (uiRoot->manualHeight == Const::DESIGN_HEIGHT && Instant::IsHD())
        layout = &layout768Tablet;
    else if (uiRoot->manualHeight == MIDDLE_HEIGHT)
        layout = &layout750;
    if (!layout) return;
    for (const Adaptation& adaptation : *layout) adaptation.Apply();
}

std::vector<Ref<Object>*> AtlasSwitcher::switchSprites() {
    std::vector<Ref<Object>*> objects;
    for (auto* layout : {&layout640, &layout750, &layout768Wide, &layout768Tablet})
        for (Adaptation& adaptation : *layout) objects.push_back(&adaptation.object);
    return objects;
}

bool AtlasSwitcher::SaveAtlasSwitchesSettings() {
    const std::size_t below = uiRoot->object->Path().size() + 1;
    ListContainer<std::string> paths;
    for (const Ref<Object>* each : switchSprites())
        paths.list.push_back(*each && (*each)->IsBelow(uiRoot->object) ? (*each)->Path().substr(below) : "");
    return Files::Write(SWITCHER_SETTINGS, ToJson(paths, JsonForm::Indented));
}

void AtlasSwitcher::LoadAtlasSwitchesSettings() {
    const std::optional<std::string> text = Files::Read(SWITCHER_SETTINGS);
    if (!text) return;
    auto paths = FromJson<ListContainer<std::string>>(*text);
    if (!paths) return Log::Error("{}: {}", SWITCHER_SETTINGS, paths.reason);
    const std::vector<Ref<Object>*> objects = switchSprites();
    for (std::size_t i = 0; i < std::min(objects.size(), paths->list.size()); ++i)
        *objects[i] = uiRoot->object->Child(paths->list[i]);
}

void UIGameAdaptPhone::LinkAffectedObjects() {
    const std::optional<std::string> list = Files::ReadShipped(GAME_SWITCH_LIST);
    if (!list) return Log::Info("File not exists");
    std::size_t count = 0;
    for (std::size_t from = 0, end; (end = list->find('\n', from)) != list->npos; from = end + 1) {
        if (++count > affectedObjects.size()) affectedObjects.emplace_back();
        affectedObjects[count - 1].object = Scene::Find(list->substr(from, end - from));
    }
    affectedObjects.resize(count);
}

void UIGameAdaptPhone::OnStarted() {
    const ZemHelper::PhoneType phone = ZemHelper::GetPhoneType();
    if (phone != ZemHelper::PhoneType::Phone640 && phone != ZemHelper::PhoneType::Phone750) return;
    for (const Adaptation& adaptation : affectedObjects) adaptation.Apply();
}

void ResolutionDependentLabel::OnEnabled() {
    for (const FontInfo& settings : fontSettings) {
        if (settings.respondHeight < Device::ScreenHeight()) continue;
        if (settings.font != UIFont::None) CurrentLabel()->font = settings.font;
        if (settings.fontPos != vec3(0)) object->LocalPosition(settings.fontPos);
        return object->LocalScale({settings.fontSize, settings.fontSize, 1});
    }
}

void ResolutionDependentPos::OnStarted() {
    if (useStart) Repos();
}
void ResolutionDependentPos::OnEnabled() {
    if (!useStart) CallLater(&ResolutionDependentPos::Repos, SETTLES);
}
void ResolutionDependentPos::Repos() {
    if (dragPanel) dragPanel->RestrictWithinBounds(true);
    switch (ZemHelper::GetPhoneType()) {
        case ZemHelper::PhoneType::Tablet768:
            return object->LocalPosition(pos768);
        case ZemHelper::PhoneType::Phone640:
            return object->LocalPosition(pos640);
        default:
            return object->LocalPosition(pos1080);
    }
}

void ResolutionDependentUIPanel::OnStarted() {
    const bool isMiddle = Device::ScreenHeight() == MIDDLE_HEIGHT;
    if (isMiddle)
        uiPanel->clipRange = panelClipRange750;
    else if (uiRoot->manualHeight == SMALL_HEIGHT)
        uiPanel->clipRange = panelClipRange640;
}

void ScaleBasedOnScreenWidth::OnEnabled() {
    const auto width = static_cast<float>(Device::ScreenWidth()), height = static_cast<float>(Device::ScreenHeight());
    if (!firstHeight) firstHeight = object->Position().y;
    Helper::reposLocalY(object, *firstHeight - LOWERED_BY_A_PIXEL * height);
    object->LocalScale({WIDTH_OF_A_PIXEL * width, HEIGHT_OF_A_PIXEL * height, 1});
}

void SetCameraOverrides::OnStarted() {
    constexpr float WHOLE_WIDTH = Instant::CamOrthoSizeOri * Const::DESIGN_WIDTH / Const::DESIGN_HEIGHT;
    const bool isTablet = ZemHelper::GetPhoneType() == ZemHelper::PhoneType::Tablet768;
    MainController::UpdateCamOrthoSize(isTablet ? Instant::CamOrthoSizeOri : WHOLE_WIDTH * Instant::aspectRatio());
}
