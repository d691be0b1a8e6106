// The background of a run, paragraph or table cell: a pattern in a foreground colour (the ink) over a fill.
// Colours are 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {
class CFrame;
struct ParaShading;
}  // namespace kx

namespace kx::word {

// The background of a text, which determines whether its automatic colour is black or white.
enum class Backdrop : uint8_t { light, dark };

// The values of Ipat ([MS-DOC] 2.9.121) that are not patterns.
enum ShadingCode : uint16_t { ipatAuto = 0, ipatSolid = 1, ipatNil = 0xFFFF };

struct Shading {
    // An automatic colour is passed as nullopt.
    Shading(uint16_t ipat, std::optional<uint32_t> ink, std::optional<uint32_t> fill);

    bool isClear = false;            // nothing is painted
    std::optional<uint8_t> pattern;  // the model's number; without one `color` covers all
    uint32_t color = 0;
    uint32_t backColor = 0xFFFFFF;  // behind the pattern
    uint32_t shadingColour = 0;     // the average colour

    void applyShading(ParaShading& paragraph) const;
    void applyShading(CFrame& cell) const;
};

}  // namespace kx::word
