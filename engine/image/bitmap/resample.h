// The scaler used by all functions that draw or copy a picture at another size: it applies a filter for each
// axis (scale_filter.h), and returns the scaled rows one by one.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/bitmap/scale_filter.h"

namespace kx {

enum class MaskUse : uint8_t {
    apart,       // colours and opacity are scaled separately, for a picture that keeps its mask
    multiplied,  // colours are premultiplied by the opacity, so that transparent pixels don't bleed into the
                 // edges: for drawing
};

// One row in separate channels: red, green, blue, opacity. A mask uses only the first.
class ChannelRow {
public:
    explicit ChannelRow(int32_t width) : m_width(width), m_values(size_t{4} * width) {}
    uint8_t* operator[](int32_t channel) { return m_values.data() + ptrdiff_t{channel} * m_width; }
    const uint8_t* operator[](int32_t channel) const {
        return m_values.data() + ptrdiff_t{channel} * m_width;
    }

private:
    int32_t m_width;
    std::vector<uint8_t> m_values;
};

class Resampler {
public:
    // Source and mask (which may be null) must outlive this. `part` is the scaled rectangle, the weights
    // determine the target size, and only the target columns from `from` to `to` - 1 are computed.
    Resampler(const PixelBlock& source, const PixelBlock* mask, MaskUse maskUse, const VxRect& part,
              AxisWeights across, AxisWeights down, int32_t from, int32_t to);

    bool hasOpacity() const { return m_channels == 4; }
    // Valid until the next call. Fastest if rows are requested in order.
    const ChannelRow& row(int32_t target);

private:
    void read(int32_t y);
    void multiplyByOpacity();
    void weighRows(const AxisWeights::Run& down);
    bool weighRows565(const AxisWeights::Run& down);
    template <int kChannels, typename Sum>
    void weighColumns(const Sum* sums, std::array<uint64_t, 2> toByte);

    const PixelBlock& m_source;
    const PixelBlock* m_mask;
    MaskUse m_maskUse;
    VxRect m_part;
    AxisWeights m_across;
    AxisWeights m_down;
    int32_t m_from;
    int32_t m_to;
    int32_t m_channels;
    int32_t m_left;  // the first source column that is needed
    int32_t m_width;
    int32_t m_readRow = -1;
    ChannelRow m_read;
    // The weighted sum of the source rows for one target row.
    std::vector<uint32_t> m_sums;
    std::vector<uint16_t> m_sums565;
    ChannelRow m_scaled;
};

}  // namespace kx
