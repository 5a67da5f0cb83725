#include "engine/draw/Overlay.h"

#include <imgui.h>
#include <imgui_stdlib.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "engine/World.h"
#include "engine/data/Log.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Texture.h"
#include "engine/time/Time.h"

Event<> Overlay::onDraw;

namespace {
constexpr float TITLE_SIZE = 20;

std::shared_ptr<Texture> letters;
bool draws = false;  // whether the overlay is visible in this frame
std::vector<Rect> covered;

void Open() {
    ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    io.IniFilename = nullptr;
    io.KeyMap[ImGuiKey_Backspace] = '\b';
    io.KeyMap[ImGuiKey_Enter] = '\n';
    unsigned char* pixels;
    int width, height;
    io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
    letters = Texture::Blank(width, height, "Overlay");
    letters->Write(0, 0, width, height, pixels);
    io.Fonts->SetTexID(letters.get());
}

ImU32 Packed(const Color& color) { return ImGui::ColorConvertFloat4ToU32({color.r, color.g, color.b, color.a}); }

/// Every control gets a small window of its own, so that touches between the controls reach the game.
template <class Make>
bool Control(const Rect& place, const std::string& id, Make make) {
    covered.push_back(place);
    ImGui::SetNextWindowPos({place.x, place.y});
    ImGui::SetNextWindowSize({place.width, place.height});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {0, 0});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowMinSize, {1, 1});
    ImGui::Begin(id.c_str(), nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoMove |
                     ImGuiWindowFlags_NoSavedSettings);
    const bool result = make();
    ImGui::End();
    ImGui::PopStyleVar(2);
    return result;
}

std::string IdOf(std::string_view name, const Rect& place) {
    return fmt::format("{}##{:.0f},{:.0f}", name, place.x, place.y);
}
}  // namespace

void Overlay::Box(const Rect& place, std::string_view text, const Color& back, vec2 align, const Color& ink) {
    constexpr float MARGIN = 4;
    ImDrawList* list = ImGui::GetBackgroundDrawList();
    list->AddRectFilled({place.x, place.y}, {place.x + place.width, place.y + place.height}, Packed(back));
    const float wrap = place.width - 2 * MARGIN;
    const char *begin = text.data(), *end = begin + text.size();
    const ImVec2 size = ImGui::CalcTextSize(begin, end, false, wrap);
    const ImVec2 at{std::floor(place.x + MARGIN + (wrap - size.x) * align.x),
                    std::floor(place.y + MARGIN + (place.height - 2 * MARGIN - size.y) * align.y)};
    list->AddText(ImGui::GetFont(), ImGui::GetFontSize(), at, Packed(ink), begin, end, wrap);
}

bool Overlay::Button(const Rect& place, std::string_view text, const Color& back) {
    Box(place, text, back);
    return Control(place, IdOf(text, place), [&] {
        return ImGui::InvisibleButton("button", {place.width, place.height});
    });
}

bool Overlay::Field(const Rect& place, std::string& text) {
    return Control(place, IdOf("Field", place), [&] {
        ImGui::SetNextItemWidth(place.width);
        return ImGui::InputText("##text", &text);
    });
}

void Overlay::Window(Rect& place, std::string_view title) {
    Box(place, "");
    const Rect bar{place.x, place.y, place.width, TITLE_SIZE};
    Box(bar, title, BLUE);
    const bool isDragged = Control(bar, std::string(title), [&] {
        ImGui::InvisibleButton("bar", {bar.width, bar.height});
        return ImGui::IsItemActive() && !ImGui::IsItemActivated();
    });
    if (!isDragged) return;
    place.x += ImGui::GetIO().MouseDelta.x;
    place.y += ImGui::GetIO().MouseDelta.y;
}

void Overlay::Close() {
    onDraw.Clear();
    covered.clear();
    draws = false;
    if (!letters) return;
    letters.reset();
    ImGui::DestroyContext();
}

bool Overlay::Covers(vec2 position) {
    const vec2 point(position.x, static_cast<float>(Screen::Height()) - position.y);
    return std::any_of(covered.begin(), covered.end(), [&](const Rect& place) { return place.Contains(point); });
}

void Overlay::TakeInput(vec2 pointer, bool isDown, std::string_view typed) {
    if (!letters) return;
    ImGuiIO& io = ImGui::GetIO();
    io.MousePos = {pointer.x, static_cast<float>(Screen::Height()) - pointer.y};
    io.MouseDown[0] = isDown;
    for (const char key : {'\b', '\n'}) io.KeysDown[static_cast<int>(key)] = typed.find(key) != typed.npos;
    std::string words(typed);
    std::erase_if(words, [](char letter) { return letter == '\b' || letter == '\n'; });
    io.AddInputCharactersUTF8(words.c_str());
}

void Overlay::Update() {
    draws = World::Current().Around().debugBuild && onDraw.HasHandlers();
    covered.clear();
    if (!draws) return;
    if (!letters) Open();
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = {static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    io.DeltaTime = std::max(Time::RealDelta(), 0.001f);
    io.FontGlobalScale = io.DisplaySize.y / Screen::DESIGN_HEIGHT;
    ImGui::NewFrame();
    onDraw();
    ImGui::Render();
}

void Overlay::Paint(Canvas& canvas) {
    if (!draws) return;
    const float height = static_cast<float>(Screen::Height());
    std::vector<Vertex> vertices;
    std::vector<int> indices;
    const ImDrawData& data = *ImGui::GetDrawData();
    for (int i = 0; i < data.CmdListsCount; ++i) {
        const ImDrawList& list = *data.CmdLists[i];
        vertices.clear();
        for (const ImDrawVert& from : list.VtxBuffer)
            vertices.push_back({{from.pos.x, height - from.pos.y}, from.col, {from.uv.x, from.uv.y}});
        for (const ImDrawCmd& command : list.CmdBuffer) {
            const ImVec4& clip = command.ClipRect;
            canvas.Clip(Rect{clip.x, height - clip.w, clip.z - clip.x, clip.w - clip.y});
            const ImDrawIdx* first = &list.IdxBuffer[static_cast<int>(command.IdxOffset)];
            indices.assign(first, first + command.ElemCount);
            canvas.Triangles(static_cast<Texture*>(command.GetTexID()), vertices, indices);
        }
    }
    canvas.Clip(std::nullopt);
}
