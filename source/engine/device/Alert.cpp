#include "engine/device/Alert.h"

#include <algorithm>
#include <deque>

#include "engine/data/DescribedBehaviour.h"
#include "engine/device/Device.h"
#include "engine/interface/Interface.h"
#include "engine/interface/UITouch.h"
#include "engine/scene/Object.h"
#include "engine/time/Tween.h"

namespace {
// Lengths are in units of the interface. Most positions are measured from the upper left corner of the alert, y down.
constexpr const char* ALERT_ATLAS = "Atlas/Common/AtlasCommon";
constexpr int ALERT_DEPTH = 1000;
constexpr Color VEIL_COLOR{0.102f, 0.067f, 0.271f, 0.7f}, MESSAGE_COLOR{0.278f, 0.196f, 0.31f, 1},
    LIGHT_TEXT_COLOR{1, 0.973f, 0.902f, 1};
constexpr float MIN_ALERT_WIDTH = 460, ALERT_OFFSET_Y = 94;
constexpr float TITLE_FONT_SIZE = 27, TITLE_PADDING = 37, MIN_RIBBON_WIDTH = 210, RIBBON_HEIGHT = 66,
                RIBBON_TAIL_WIDTH = 28, RIBBON_MARGIN = 170;
constexpr float MESSAGE_FONT_SIZE = 22, MESSAGE_MARGIN = 45, MESSAGE_TOP = 72, MESSAGE_LINE_HEIGHT = 30;
constexpr float BUTTON_FONT_SIZE = 25, BUTTON_HEIGHT = 58, BUTTON_SHADOW_HEIGHT = 5, BUTTON_MARGIN = 44,
                BUTTON_GAP = 16, STACKED_BUTTON_SPACING = 70;
constexpr float SPACE_ABOVE_BUTTONS = 88, SPACE_FOR_LAST_BUTTON = 106, PANEL_SHADOW_HEIGHT = 9;
constexpr float TITLE_Y = 1, MAX_TITLE_WIDTH = 640, RIBBON_TOP = -26, OWL_Y = 4, OWL_DISTANCE_FROM_RIGHT = 34;
constexpr float BUTTON_TEXT_Y = 25, BUTTON_TEXT_PADDING = 18;
constexpr int MAX_MESSAGE_LINES = 10;  // a message from a server may have any length
constexpr float ALERT_START_SCALE = 0.8f, ALERT_OPEN_SECONDS = 0.2f, VEIL_FADE_SECONDS = 0.15f;

struct PendingAlert {
    std::string title, message;
    std::vector<Alert::Button> buttons;
};
std::deque<PendingAlert> pendingAlerts;  // the first one is on the screen
Ref<Object> openAlertBox;             // lies at the upper left corner of the alert on the screen, and holds its widgets
std::vector<std::string> shownTexts;  // title and message of each alert since the start of the game
std::function<std::string(const std::string&)> translator;

void ShowNextAlert();
}  // namespace

/// Presses the button with its text when it is clicked.
class AlertButton : public Behaviour, public Touchable {
public:
    std::string text;
    void OnClick() override { Alert::Press(text); }
};

namespace {
/// Creates a widget of the alert. The position is measured from its parent, y down. Widgets with a lower z are in
/// front.
template <class Widget>
Widget* AddWidget(Object* parent, const char* name, vec2 position, float z, UISide pivot) {
    Object* object = Object::Create(name, parent);
    object->LocalPosition({position.x, -position.y, z});
    auto* widget = object->Add<Widget>();
    widget->pivot = pivot;
    return widget;
}

/// Adds a picture from the alert's atlas, stretched to `size`. `name` is the name of the picture in the atlas, and also
/// becomes the name of the new object.
UISprite* AddSprite(Object* parent, const char* name, vec2 position, vec2 size, float z,
                    UISide pivot = UISide::TopLeft) {
    auto* sprite = AddWidget<UISprite>(parent, name, position, z, pivot);
    sprite->atlas = UIAtlas::Load(ALERT_ATLAS);
    sprite->spriteName = name;
    sprite->kind = UISprite::Kind::Sliced;
    sprite->object->LocalScale({size, 1});
    return sprite;
}

/// Adds a text. `pivot` is the point of the text that is placed at `position`.
UILabel* AddLabel(Object* parent, const char* name, const std::string& text, vec2 position, float z, float fontSize,
                  UISide pivot) {
    auto* label = AddWidget<UILabel>(parent, name, position, z, pivot);
    label->text = text;
    label->markup = false;                               // "[" has no special meaning in this text
    label->object->LocalScale({fontSize, fontSize, 1});  // the scale of a label is its font size
    return label;
}

void StyleLightText(UILabel& label) {
    label.font = UIFont::Black;
    label.color = LIGHT_TEXT_COLOR;
    label.outline = 0.11f;
    label.drop = 2;
}

void ShrinkToOneLine(UILabel& label, float width) {
    label.lineWidth = width;
    label.maxLines = 1;
    label.shrink = true;
}

Alert::Look LookOf(const std::vector<Alert::Button>& buttons, std::size_t index) {
    using Alert::Look;
    const std::size_t count = buttons.size();
    const Look lookByOrder = count > 1 && index + 1 == count ? Look::No : count > 2 ? Look::Other : Look::Yes;
    return buttons[index].look == Look::ByOrder ? lookByOrder : buttons[index].look;
}
const char* SpriteOf(Alert::Look look) {
    using Alert::Look;
    return look == Look::Yes ? "button_leaf" : look == Look::No ? "button_berry" : "button_teal";
}

/// Adds a button to the alert on the screen. `position` is measured from the upper left corner of the alert, y down.
void AddButton(const Alert::Button& button, vec2 position, float width, const char* spriteName) {
    Object* object = Object::Create(button.text, openAlertBox);
    object->LocalPosition({position.x, -position.y, -4});  // in front of the panel
    object->Add<AlertButton>()->text = button.text;
    object->Add<UIButtonSink>();  // makes the button look pressed while it is held
    auto* collider = object->Add<BoxCollider>();
    collider->center = {width / 2, -BUTTON_HEIGHT / 2, 0};
    collider->size = {width, BUTTON_HEIGHT, 1};
    AddSprite(object, spriteName, {0, 0}, {width, BUTTON_HEIGHT + BUTTON_SHADOW_HEIGHT}, /*z=*/0);
    auto* label =
        AddLabel(object, "Label", button.text, {width / 2, BUTTON_TEXT_Y}, /*z=*/-1, BUTTON_FONT_SIZE, UISide::Center);
    StyleLightText(*label);
    ShrinkToOneLine(*label, width - 2 * BUTTON_TEXT_PADDING);
}

/// Adds one or two buttons side by side, or more buttons below each other. Returns how much higher the alert must be
/// than with a single row of buttons.
float AddButtons(const std::vector<Alert::Button>& buttons, float top, float width) {
    const std::size_t count = buttons.size();
    const bool isStacked = count > 2;
    const float gapCount = static_cast<float>(count - 1);
    const float availableWidth = width - 2 * BUTTON_MARGIN;
    const float buttonWidth =
        isStacked ? availableWidth : (availableWidth - BUTTON_GAP * gapCount) / static_cast<float>(count);
    const vec2 offset = isStacked ? vec2(0, STACKED_BUTTON_SPACING) : vec2(buttonWidth + BUTTON_GAP, 0);
    for (std::size_t i = 0; i < count; ++i) {
        const char* coloredSprite = SpriteOf(LookOf(buttons, i));
        AddButton(buttons[i], vec2(BUTTON_MARGIN, top) + offset * static_cast<float>(i), buttonWidth, coloredSprite);
    }
    const float additionalHeight = offset.y * gapCount;
    return additionalHeight;
}

/// Creates an interface in front of all others, with a dark veil over them. While it exists, the others cannot be
/// touched.
Object* CreateModalRoot() {
    Object* root = Object::Create("Alerts");
    root->KeepOverScenes();
    auto* interface = root->Add<UIRoot>();
    interface->order = interface->Camera()->order = ALERT_DEPTH;
    UITouch::RestrictTo(interface);

    // Widgets with a high z are at the back, so the veil is behind the alert.
    auto* veil = AddWidget<UISprite>(root, "Veil", {0, 0}, /*z=*/10, UISide::Center);
    veil->kind = UISprite::Kind::Plain;
    veil->color = VEIL_COLOR;
    veil->object->LocalScale({interface->Size() * 2.0f, 1});  // larger than the window, which may be enlarged
    const TweenOptions alsoWhilePaused{.isRealTime = true};
    const auto setVeilAlpha = [veil = Ref<UISprite>(veil)](float alpha) { veil->Alpha(alpha); };
    Tween::Value(veil->object, 0, VEIL_COLOR.a, VEIL_FADE_SECONDS, setVeilAlpha, alsoWhilePaused);
    return root;
}

/// Creates the widgets of an alert and lets it pop up. The size depends on the title, the number of lines and the
/// buttons.
void BuildAlert(const PendingAlert& alert) {
    // `scaledBox` lies in the middle of the alert, which grows from there. `openAlertBox` lies at the upper left
    // corner, from which the widgets are placed.
    Object* scaledBox = Object::Create("Box", CreateModalRoot());
    openAlertBox = Object::Create("Corner", scaledBox);
    openAlertBox->Add<UIQuestion>();  // ignores touches for a moment, so that a hasty tap does not answer

    // The title decides the width of the alert.
    auto* title = AddLabel(openAlertBox, "Title", alert.title, {0, 0}, /*z=*/-3, TITLE_FONT_SIZE, UISide::Center);
    StyleLightText(*title);
    ShrinkToOneLine(*title, MAX_TITLE_WIDTH);
    const float ribbonWidth = std::max(MIN_RIBBON_WIDTH, title->TextSize().x * TITLE_FONT_SIZE + TITLE_PADDING);
    const float width = std::max(MIN_ALERT_WIDTH, ribbonWidth + RIBBON_MARGIN);
    title->object->LocalPosition({width / 2, -TITLE_Y, -3});

    auto* message = AddLabel(openAlertBox, "Message", alert.message, {width / 2, MESSAGE_TOP}, /*z=*/-3,
                             MESSAGE_FONT_SIZE, UISide::Top);
    message->color = MESSAGE_COLOR;
    message->lineWidth = width - 2 * MESSAGE_MARGIN;
    message->lineHeight = MESSAGE_LINE_HEIGHT / MESSAGE_FONT_SIZE;
    message->maxLines = MAX_MESSAGE_LINES;

    // The message and the buttons decide the height.
    const float buttonsTop = SPACE_ABOVE_BUTTONS + MESSAGE_LINE_HEIGHT * static_cast<float>(message->LineCount());
    const float height = buttonsTop + SPACE_FOR_LAST_BUTTON + AddButtons(alert.buttons, buttonsTop, width);
    AddSprite(openAlertBox, "owl", {width - OWL_DISTANCE_FROM_RIGHT, OWL_Y}, {1, 1}, /*z=*/1, UISide::Bottom)
        ->MakePixelPerfect();
    AddSprite(openAlertBox, "panel", {0, 0}, {width, height + PANEL_SHADOW_HEIGHT}, /*z=*/0);
    AddSprite(openAlertBox, "ribbon", {width / 2, RIBBON_TOP}, {ribbonWidth + 2 * RIBBON_TAIL_WIDTH, RIBBON_HEIGHT},
              /*z=*/-2, UISide::Top);

    openAlertBox->LocalPosition({-width / 2, height / 2, 0});
    scaledBox->LocalPosition({0, -ALERT_OFFSET_Y, 0});  // below the middle of the screen
    scaledBox->LocalScale({ALERT_START_SCALE, ALERT_START_SCALE, 1});
    // With `isRealTime`, the alert also opens while the game is paused.
    Tween::Scale(scaledBox, vec3(1), ALERT_OPEN_SECONDS, {.ease = TweenType::easeOutBack, .isRealTime = true});
}

void ShowNextAlert() {
    if (pendingAlerts.empty() || openAlertBox) return;
    shownTexts.push_back(pendingAlerts.front().title + "\n" + pendingAlerts.front().message);
    BuildAlert(pendingAlerts.front());
}
}  // namespace

void Alert::Show(std::string title, std::string message, std::vector<Button> buttons) {
    if (buttons.empty()) buttons.push_back({"OK"});  // otherwise the alert could not be closed
    pendingAlerts.push_back({std::move(title), std::move(message), std::move(buttons)});
    ShowNextAlert();
}

void Alert::ShowMessage(const std::string& title, const std::string& message) {
    const auto translated = [](const std::string& text) { return translator ? translator(text) : text; };
    Show(translated(title), translated(message), {{translated("OK")}});
}
void Alert::SetTranslator(std::function<std::string(const std::string&)> translate) {
    translator = std::move(translate);
}

bool Alert::IsOpen() { return !pendingAlerts.empty(); }

/// Returns the texts of all alerts that still wait for an answer. The first one is on the screen.
std::vector<Alert::Content> Alert::Unanswered() {
    std::vector<Content> contents;
    for (const PendingAlert& alert : pendingAlerts) {
        Content& content = contents.emplace_back(Content{alert.title, alert.message, {}});
        for (const Button& button : alert.buttons) content.buttons.push_back(button.text);
    }
    return contents;
}

/// Presses a button of the alert on the screen: closes this alert and shows the next one. The button's callback runs
/// in a later frame. Returns false if there is no such button.
bool Alert::Press(std::string_view buttonText) {
    if (pendingAlerts.empty()) return false;
    std::vector<Button>& buttons = pendingAlerts.front().buttons;
    const auto found = std::find_if(buttons.begin(), buttons.end(),
                                    [&](const Button& candidate) { return candidate.text == buttonText; });
    if (found == buttons.end()) return false;
    if (found->onPressed) Device::RunOnMainThread(std::move(found->onPressed));
    pendingAlerts.pop_front();
    UITouch::RestrictTo(/*root=*/nullptr);  // all interfaces receive touches again, until the next alert opens
    Object* scaledBox = openAlertBox->Parent();
    Object* modalRoot = scaledBox->Parent();
    modalRoot->Destroy();  // removes the alert and the veil behind it
    openAlertBox = nullptr;
    ShowNextAlert();
    return true;
}

void Alert::Decline() {
    if (pendingAlerts.empty()) return;
    const std::vector<Button>& buttons = pendingAlerts.front().buttons;
    std::size_t index = 0;
    while (index + 1 < buttons.size() && LookOf(buttons, index) != Look::No) ++index;
    Press(buttons[index].text);
}

void Alert::Close() {
    pendingAlerts.clear();
    shownTexts.clear();
    openAlertBox = nullptr;
    translator = nullptr;
}

std::size_t Alert::ShownCount() { return shownTexts.size(); }

/// Whether an alert with this text has been shown. If `sinceCount` is an earlier result of `ShownCount`, only newer
/// alerts count.
bool Alert::WasShown(std::string_view text, std::size_t sinceCount) {
    return sinceCount < shownTexts.size() &&
           std::any_of(shownTexts.begin() + static_cast<std::ptrdiff_t>(sinceCount), shownTexts.end(),
                       [text](const std::string& alert) { return alert.find(text) != std::string::npos; });
}
