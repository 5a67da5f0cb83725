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
constexpr float TITLE_BAR_HEIGHT = 20;

std::shared_ptr<Texture> fontTexture;
bool isOverlayVisible = false;
std::vector<Rect> controlAreas;

/// Prepares ImGui, the library that draws the overlay, and the texture with its letters.
void CreateImGuiContext() {
    ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    io.IniFilename = nullptr;  // saves no settings
    // The indices of these two keys in `io.KeysDown`, which `PassInput` fills.
    io.KeyMap[ImGuiKey_Backspace] = '\b';
    io.KeyMap[ImGuiKey_Enter] = '\n';
    unsigned char* pixels;
    int width, height;
    io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
    fontTexture = Texture::Blank(width, height, "Overlay");
    fontTexture->Write(0, 0, width, height, pixels);
    io.Fonts->SetTexID(fontTexture.get());
}

ImU32 Packed(const Color& color) { return ImGui::ColorConvertFloat4ToU32({color.r, color.g, color.b, color.a}); }

/// Adds a button, field or title bar, in a small ImGui window of its own. Returns the result of `drawContent`.
template <class DrawContent>
bool AddControl(const Rect& area, const std::string& id, DrawContent drawContent) {
    controlAreas.push_back(area);  // touches in this area do not reach the game
    ImGui::SetNextWindowPos({area.x, area.y});
    ImGui::SetNextWindowSize({area.width, area.height});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {0, 0});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowMinSize, {1, 1});
    ImGui::Begin(id.c_str(), nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoMove |
                     ImGuiWindowFlags_NoSavedSettings);
    const bool result = drawContent();
    ImGui::End();
    ImGui::PopStyleVar(/*count=*/2);
    return result;
}

std::string ControlId(std::string_view name, const Rect& area) {
    return fmt::format("{}##{:.0f},{:.0f}", name, area.x, area.y);
}
}  // namespace

/// Draws a box with a text. `align` is the position of the text in the box: (0, 0) is the upper left corner.
void Overlay::Box(const Rect& area, std::string_view text, const Color& background, vec2 align,
                  const Color& textColor) {
    constexpr float MARGIN = 4;
    ImDrawList* list = ImGui::GetBackgroundDrawList();
    list->AddRectFilled({area.x, area.y}, {area.x + area.width, area.y + area.height}, Packed(background));
    const float textWidth = area.width - 2 * MARGIN;
    const char *begin = text.data(), *end = begin + text.size();
    const ImVec2 size = ImGui::CalcTextSize(begin, end, /*hide_text_after_double_hash=*/false, textWidth);
    // Letters are sharp only on whole pixels.
    const ImVec2 textPosition{std::floor(area.x + MARGIN + (textWidth - size.x) * align.x),
                              std::floor(area.y + MARGIN + (area.height - 2 * MARGIN - size.y) * align.y)};
    list->AddText(ImGui::GetFont(), ImGui::GetFontSize(), textPosition, Packed(textColor), begin, end, textWidth);
}

bool Overlay::Button(const Rect& area, std::string_view text, const Color& background) {
    Box(area, text, background);
    return AddControl(area, ControlId(text, area), [&] {
        return ImGui::InvisibleButton("button", {area.width, area.height});
    });
}

bool Overlay::Field(const Rect& area, std::string& text) {
    return AddControl(area, ControlId("Field", area), [&] {
        ImGui::SetNextItemWidth(area.width);
        return ImGui::InputText("##text", &text);
    });
}

/// Draws an empty box with a title bar. `area` moves with the pointer while the title bar is dragged.
void Overlay::Window(Rect& area, std::string_view title) {
    Box(area, "");
    const Rect titleBar{area.x, area.y, area.width, TITLE_BAR_HEIGHT};
    Box(titleBar, title, BLUE);
    const bool isDragged = AddControl(titleBar, std::string(title), [&] {
        ImGui::InvisibleButton("bar", {titleBar.width, titleBar.height});
        const bool isPressed = ImGui::IsItemActive(), wasPressedNow = ImGui::IsItemActivated();
        // When the press begins, the pointer has moved to the title bar, but has not dragged it yet.
        return isPressed && !wasPressedNow;
    });
    if (!isDragged) return;
    area.x += ImGui::GetIO().MouseDelta.x;
    area.y += ImGui::GetIO().MouseDelta.y;
}

/// Removes all boxes and controls, and closes ImGui.
void Overlay::Close() {
    onDraw.Clear();
    controlAreas.clear();
    isOverlayVisible = false;
    if (!fontTexture) return;
    fontTexture.reset();
    ImGui::DestroyContext();
}

bool Overlay::Covers(vec2 position) {
    const vec2 point(position.x, static_cast<float>(Screen::Height()) - position.y);
    return std::any_of(controlAreas.begin(), controlAreas.end(),
                       [&](const Rect& area) { return area.Contains(point); });
}

/// Passes the input of this frame to the controls. Backspace and enter are keys for them, all other characters are
/// text.
void Overlay::PassInput(vec2 pointer, bool isPointerDown, std::string_view typedText) {
    if (!fontTexture) return;
    ImGuiIO& io = ImGui::GetIO();
    io.MousePos = {pointer.x, static_cast<float>(Screen::Height()) - pointer.y};  // ImGui counts y from the top
    io.MouseDown[0] = isPointerDown;
    for (const char key : {'\b', '\n'}) io.KeysDown[static_cast<int>(key)] = typedText.find(key) != typedText.npos;
    std::string visibleText(typedText);
    std::erase_if(visibleText, [](char letter) { return letter == '\b' || letter == '\n'; });
    io.AddInputCharactersUTF8(visibleText.c_str());
}

/// Lets the handlers of `onDraw` add boxes and controls for this frame. `Paint` draws them later.
void Overlay::Update() {
    isOverlayVisible = World::Current().Environment().isDebugBuild && onDraw.HasHandlers();
    controlAreas.clear();
    if (!isOverlayVisible) return;
    const bool isFirstTime = !fontTexture;
    if (isFirstTime) CreateImGuiContext();
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = {static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    io.DeltaTime = std::max(Time::RealDelta(), 0.001f);  // ImGui does not accept 0
    io.FontGlobalScale = io.DisplaySize.y / Screen::DESIGN_HEIGHT;
    ImGui::NewFrame();
    onDraw();
    ImGui::Render();
}

/// Draws the overlay: passes the triangles that ImGui has prepared in `Update` to the canvas. ImGui counts y from the
/// top, the canvas from the bottom.
void Overlay::Paint(Canvas& canvas) {
    if (!isOverlayVisible) return;
    const float screenHeight = static_cast<float>(Screen::Height());
    std::vector<Vertex> vertices;
    std::vector<int> indices;
    const ImDrawData& data = *ImGui::GetDrawData();
    for (int i = 0; i < data.CmdListsCount; ++i) {
        const ImDrawList& list = *data.CmdLists[i];
        vertices.clear();
        for (const ImDrawVert& from : list.VtxBuffer)
            vertices.push_back({{from.pos.x, screenHeight - from.pos.y}, from.col, {from.uv.x, from.uv.y}});
        for (const ImDrawCmd& command : list.CmdBuffer) {
            const ImVec4& clip = command.ClipRect;  // left, top, right and bottom edge
            canvas.Clip(Rect{clip.x, screenHeight - clip.w, clip.z - clip.x, clip.w - clip.y});
            const ImDrawIdx* firstIndex = &list.IdxBuffer[static_cast<int>(command.IdxOffset)];
            indices.assign(firstIndex, firstIndex + command.ElemCount);
            canvas.DrawTriangles(static_cast<Texture*>(command.GetTexID()), vertices, indices);
        }
    }
    canvas.Clip(std::nullopt);
}
