// A conditional format that visualises values with a colour scale, data bars or icons ([MS-XLS] 2.4.43 CF12,
// its rgbCT).
#pragma once

#include <functional>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/common/text/ref_string.h"

namespace kx::xls {

struct RuleScale {
    enum Kind : uint8_t { colorScale = 3, dataBar, iconSet = 6 };

    // [MS-XLS] 2.5.38 CFVO: the start or end of the scale, or the limit for the next colour or icon.
    struct Threshold {
        enum Kind : uint8_t { least = 2, greatest = 3, percent = 4 };

        uint8_t kind = least;
        double value = 0;
        RefString formula;      // overrides the value
        bool isReached = true;  // for icons: whether a value equal to the threshold reaches it
    };
    // CFColor
    struct Color {
        enum Kind : uint8_t { automatic, indexed, rgb, theme };

        uint32_t kind = automatic;
        uint32_t value = 0;  // of `rgb`: red in the lowest byte, and the opacity in the highest
        double tint = 0;
    };

    Kind kind = colorScale;
    std::vector<Threshold> thresholds;
    std::vector<Color> colors;
    uint8_t icons = 0;  // the number of the icon set
    bool showsValue = true;
    bool isReversed = false;
    uint8_t shortestBar = 10, longestBar = 90;  // percent of the cell
};

// Throws DamagedData if there are not enough bytes.
RuleScale ReadRuleScale(RuleScale::Kind kind, ByteReader bytes,
                        const std::function<RefString(std::span<const uint8_t>)>& formulaOf);
ByteWriter WriteRuleScale(const RuleScale& scale,
                          const std::function<std::vector<uint8_t>(const RefString&)>& tokensOf);

}  // namespace kx::xls
