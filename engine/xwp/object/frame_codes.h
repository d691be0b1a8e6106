// The codes of the app for shapes, their styles and their shadows.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

class CFrame;
struct CDrawAttr;

// ---- The palette: 101 to 103 are lines with none, one or two arrowheads, from 201 on come the presets.

constexpr int32_t kFreehandShapeCode = 13;
constexpr int32_t kFirstLineCode = 101;
// As CPresetShape::m_nKind; nothing for a code that is none of the palette's.
std::optional<int32_t> PresetOfShapeCode(int32_t code);
int32_t getShapeCode(const CFrame& frame);  // 0 for none

// ---- Line, fill and shadow together, 1 to 18

int32_t getQuickStyleIndex(const CDrawAttr& look);     // 0 for none
bool applyQuickStyle(CDrawAttr& look, int32_t index);  // false for none

// ---- 1 left, 2 right, 3 up, 4 down, 5 right down, 6 left down, 7 right up, 8 left up; 0 for none

int32_t getShadowDirection(const CDrawAttr& look);
void setShadowDirection(CDrawAttr& look, int32_t code);

}  // namespace kx
