// DIV and SPAN, which become text boxes when they are positioned; and functions for all frames of a page.
#pragma once

#include <memory>

#include "engine/html/convert/converter.h"
#include "engine/xwp/frame/frame.h"

namespace kx::html {

void ConvertBox(const Node& box);
// Whether the margins of a DIV are a part of its place, and make no room in the text.
bool IsPlaced(const Node& box);
// The text box that a table with this only cell stands for.
void ConvertBoxInLine(const Node& table, const HtmlElement& cell);

// Inline, at the origin, without outline and fill.
std::unique_ptr<CFrame> CreateFrame(CWpDocument& document, FrameType type, VxPoint size);
// The same with a text, to whose height it grows.
std::unique_ptr<CFrame> CreateTextBox(CWpDocument& document, VxPoint size, std::unique_ptr<CLineList> text);
void SetOutline(CDrawObject& object, const CssBorder& border);
void SetFill(CDrawObject& object, std::optional<uint32_t> color);

// Lets the frame float at the left or right edge, with the text beside it. Does nothing for any other side.
void FloatAside(CFrame& frame, std::optional<ParaAlign> side, const CssComputedValues& css);
// The distance between the frame and the text around it. Sides without a margin are unchanged.
void KeepTextAway(CFrame& frame, const CssComputedValues& css, const Format& format);
// By "position", "left", "top", the margins and "z-index". Nothing happens for a frame in the flow.
void PlaceByStyle(CFrame& frame, const CssComputedValues& css, const Format& format);
// Whether its text stands at the top, in the middle or at the bottom. For the members of groups.
void AnchorTextByStyle(CFrame& frame, const CssComputedValues& css);
// Applies the rotation and flips to a drawing.
void TurnByStyle(CDrawObject& object, const CssComputedValues& css);

}  // namespace kx::html
