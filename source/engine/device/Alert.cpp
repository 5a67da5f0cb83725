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
// Lengths are in units. Positions are from the box's upper left corner, y down.
constexpr const char* ATLAS = "Atlas/Common/AtlasCommon";
constexpr int ALERT_DEPTH = 1000;
constexpr Color VEIL{0.102f, 0.067f, 0.271f, 0.7f}, WORDS{0.278f, 0.196f, 0.31f, 1}, LETTERS{1, 0.973f, 0.902f, 1};
constexpr float LEAST_ALERT = 460, BELOW_MIDDLE = 94;
constexpr float TITLE = 27, TITLE_ROOM = 37, LEAST_RIBBON = 210, RIBBON_HEIGHT = 66, RIBBON_TAILS = 28,
                BESIDE_RIBBON = 170;
constexpr float MESSAGE = 22, MESSAGE_MARGIN = 45, FIRST_LINE = 72, LINE = 30;
constexpr float BUTTON = 25, BUTTON_HEIGHT = 58, BUTTON_SHADOW = 5, BUTTON_MARGIN = 44, BUTTON_GAP = 16,
                BUTTON_STEP = 70;
constexpr float ABOVE_BUTTONS = 88, BELOW_BUTTONS = 106, PANEL_SHADOW = 9;
constexpr float TITLE_MIDDLE = 1, LONGEST_TITLE = 640, RIBBON_TOP = -26, OWL_FEET = 4, OWL_FROM_RIGHT = 34;
constexpr float BUTTON_LETTERS = 25, BESIDE_LETTERS = 18;
constexpr int MOST_LINES = 10;  // a message from a server may have any length
constexpr float OPEN_TIME = 0.2f, FADE_TIME = 0.15f;

struct Waiting {
    std::string title, message;
    std::vector<Alert::Button> buttons;
};
std::deque<Waiting> waiting;  // the first one is on the screen
Ref<Object> box;
std::vector<std::string> shown;
std::function<std::string(const std::string&)> translator;

void ShowNext();
}  // namespace

/// Presses the button with its text when it is clicked.
class AlertButton : public Behaviour, public Touchable {
public:
    std::string text;
    void OnClick() override { Alert::Press(text); }
};

namespace {
/// Creates a widget of the box. z only decides which widget is in front.
template <class Widget>
Widget* Add(Object* parent, const char* name, vec2 place, float z, UISide pivot) {
    Object* object = Object::Create(name, parent);
    object->LocalPosition({place.x, -place.y, z});
    auto* widget = object->Add<Widget>();
    widget->pivot = pivot;
    return widget;
}

UISprite* AddPicture(Object* parent, const char* name, vec2 place, vec2 size, float z, UISide pivot = UISide::TopLeft) {
    auto* sprite = Add<UISprite>(parent, name, place, z, pivot);
    sprite->atlas = UIAtlas::Load(ATLAS);
    sprite->spriteName = name;
    sprite->kind = UISprite::Kind::Sliced;
    sprite->object->LocalScale({size, 1});
    return sprite;
}

UILabel* AddWords(Object* parent, const char* name, const std::string& text, vec2 place, float z, float size,
                  UISide pivot) {
    auto* label = Add<UILabel>(parent, name, place, z, pivot);
    label->text = text;
    label->markup = false;
    label->object->LocalScale({size, size, 1});
    return label;
}

void Engrave(UILabel& label) {
    label.font = UIFont::Black;
    label.color = LETTERS;
    label.outline = 0.11f;
    label.drop = 2;
}

void KeepToALine(UILabel& label, float width) {
    label.lineWidth = width;
    label.maxLines = 1;
    label.shrink = true;
}

Alert::Look LookOf(const std::vector<Alert::Button>& buttons, std::size_t index) {
    using Alert::Look;
    const std::size_t count = buttons.size();
    const Look byPlace = count > 1 && index + 1 == count ? Look::No : count > 2 ? Look::Other : Look::Yes;
    return buttons[index].look == Look::ByPlace ? byPlace : buttons[index].look;
}
const char* PictureOf(Alert::Look look) {
    using Alert::Look;
    return look == Look::Yes ? "button_leaf" : look == Look::No ? "button_berry" : "button_teal";
}

void AddButton(const Alert::Button& button, vec2 place, float width, const char* picture) {
    Object* object = Object::Create(button.text, box);
    object->LocalPosition({place.x, -place.y, -4});
    object->Add<AlertButton>()->text = button.text;
    object->Add<UIButtonSink>();
    auto* collider = object->Add<BoxCollider>();
    collider->center = {width / 2, -BUTTON_HEIGHT / 2, 0};
    collider->size = {width, BUTTON_HEIGHT, 1};
    AddPicture(object, picture, {0, 0}, {width, BUTTON_HEIGHT + BUTTON_SHADOW}, 0);
    auto* label = AddWords(object, "Label", button.text, {width / 2, BUTTON_LETTERS}, -1, BUTTON, UISide::Center);
    Engrave(*label);
    KeepToALine(*label, width - 2 * BESIDE_LETTERS);
}

/// Adds one or two buttons side by side, or more of them below each other. Returns how far the last one is below the
/// first.
float AddButtons(const std::vector<Alert::Button>& buttons, float top, float width) {
    const std::size_t count = buttons.size();
    const bool isStacked = count > 2;
    const float steps = static_cast<float>(count - 1), room = width - 2 * BUTTON_MARGIN;
    const float each = isStacked ? room : (room - BUTTON_GAP * steps) / static_cast<float>(count);
    const vec2 step = isStacked ? vec2(0, BUTTON_STEP) : vec2(each + BUTTON_GAP, 0);
    for (std::size_t i = 0; i < count; ++i)
        AddButton(buttons[i], vec2(BUTTON_MARGIN, top) + step * static_cast<float>(i), each,
                  PictureOf(LookOf(buttons, i)));
    return step.y * steps;
}

/// Creates an interface in front of all others, with a veil over them. While it exists, the others cannot be touched.
Object* CoverEverything() {
    Object* root = Object::Create("Alerts");
    root->KeepOverScenes();
    auto* interface = root->Add<UIRoot>();
    interface->order = interface->Camera()->order = ALERT_DEPTH;
    UITouch::Only(interface);

    auto* veil = Add<UISprite>(root, "Veil", {0, 0}, 10, UISide::Center);
    veil->kind = UISprite::Kind::Plain;
    veil->color = VEIL;
    veil->object->LocalScale({interface->Size() * 2.0f, 1});
    Tween::Value(veil->object, 0, VEIL.a, FADE_TIME, [veil = Ref<UISprite>(veil)](float alpha) { veil->Alpha(alpha); },
                 {.useEstimatedTime = true});
    return root;
}

void Build(const Waiting& alert) {
    Object* middle = Object::Create("Box", CoverEverything());
    box = Object::Create("Corner", middle);
    box->Add<UIQuestion>();
    auto* title = AddWords(box, "Title", alert.title, {0, 0}, -3, TITLE, UISide::Center);
    Engrave(*title);
    KeepToALine(*title, LONGEST_TITLE);
    const float ribbon = std::max(LEAST_RIBBON, title->PrintedSize().x * TITLE + TITLE_ROOM);
    const float width = std::max(LEAST_ALERT, ribbon + BESIDE_RIBBON);
    title->object->LocalPosition({width / 2, -TITLE_MIDDLE, -3});
    auto* message = AddWords(box, "Message", alert.message, {width / 2, FIRST_LINE}, -3, MESSAGE, UISide::Top);
    message->color = WORDS;
    message->lineWidth = width - 2 * MESSAGE_MARGIN;
    message->lineHeight = LINE / MESSAGE;
    message->maxLines = MOST_LINES;

    const float buttons = ABOVE_BUTTONS + LINE * static_cast<float>(message->Lines());
    const float height = buttons + BELOW_BUTTONS + AddButtons(alert.buttons, buttons, width);
    AddPicture(box, "owl", {width - OWL_FROM_RIGHT, OWL_FEET}, {1, 1}, 1, UISide::Bottom)->MakePixelPerfect();
    AddPicture(box, "panel", {0, 0}, {width, height + PANEL_SHADOW}, 0);
    AddPicture(box, "ribbon", {width / 2, RIBBON_TOP}, {ribbon + 2 * RIBBON_TAILS, RIBBON_HEIGHT}, -2, UISide::Top);

    box->LocalPosition({-width / 2, height / 2, 0});
    middle->LocalPosition({0, -BELOW_MIDDLE, 0});
    middle->LocalScale({0.8f, 0.8f, 1});
    Tween::Scale(middle, vec3(1), OPEN_TIME, {.ease = TweenType::easeOutBack, .useEstimatedTime = true});
}

void ShowNext() {
    if (waiting.empty() || box) return;
    shown.push_back(waiting.front().title + "\n" + waiting.front().message);
    Build(waiting.front());
}
}  // namespace

void Alert::Show(std::string title, std::string message, std::vector<Button> buttons) {
    if (buttons.empty()) buttons.push_back({"OK"});  // otherwise the alert could not be closed
    waiting.push_back({std::move(title), std::move(message), std::move(buttons)});
    ShowNext();
}

void Alert::Notice(const std::string& title, const std::string& message) {
    const auto translated = [](const std::string& text) { return translator ? translator(text) : text; };
    Show(translated(title), translated(message), {{translated("OK")}});
}
void Alert::Translator(std::function<std::string(const std::string&)> translate) { translator = std::move(translate); }

bool Alert::IsUp() { return !waiting.empty(); }

std::vector<Alert::Question> Alert::Open() {
    std::vector<Question> questions;
    for (const Waiting& alert : waiting) {
        Question& question = questions.emplace_back(Question{alert.title, alert.message, {}});
        for (const Button& button : alert.buttons) question.buttons.push_back(button.text);
    }
    return questions;
}

bool Alert::Press(std::string_view button) {
    if (waiting.empty()) return false;
    std::vector<Button>& buttons = waiting.front().buttons;
    const auto pressed =
        std::find_if(buttons.begin(), buttons.end(), [&](const Button& it) { return it.text == button; });
    if (pressed == buttons.end()) return false;
    if (pressed->pressed) Device::Tell(std::move(pressed->pressed));
    waiting.pop_front();
    UITouch::Only(nullptr);
    box->Parent()->Parent()->Destroy();
    box = nullptr;
    ShowNext();
    return true;
}

void Alert::Decline() {
    if (waiting.empty()) return;
    const std::vector<Button>& buttons = waiting.front().buttons;
    std::size_t no = 0;
    while (no + 1 < buttons.size() && LookOf(buttons, no) != Look::No) ++no;
    Press(buttons[no].text);
}

void Alert::Close() {
    waiting.clear();
    shown.clear();
    box = nullptr;
    translator = nullptr;
}

std::size_t Alert::Shown() { return shown.size(); }

bool Alert::WasShown(std::string_view text, std::size_t since) {
    return since < shown.size() &&
           std::any_of(shown.begin() + static_cast<std::ptrdiff_t>(since), shown.end(),
                       [text](const std::string& alert) { return alert.find(text) != std::string::npos; });
}
