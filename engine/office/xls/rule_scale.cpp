/*
 * Converts the binary description of a colour scale, data bar or icon set to a RuleScale and back.
 * Both directions walk the same layout: unused bytes, a head that depends on the kind, then
 * thresholds and colours. Formulas pass through callbacks, so token encoding stays with the
 * caller. A change to the layout on one side needs the same change on the other.
 */
#include "engine/office/xls/rule_scale.h"

namespace kx::xls {

namespace {

constexpr size_t kUnused = 3, kUnusedOfIcon = 4;
constexpr uint8_t kBarShowsValue = 0x02, kHidesValue = 0x01, kReversesIcons = 0x04;
constexpr uint8_t kClampsAndFills = 0x03;

// The lowest and highest value are found in the cells, so these kinds store no number.
bool HasValue(const RuleScale::Threshold& threshold) {
    return threshold.kind != threshold.least && threshold.kind != threshold.greatest;
}

RuleScale::Color ReadColor(ByteReader& bytes) {
    // Braced initialisers are evaluated from left to right, which makes the reads follow the order
    // of the bytes.
    return {.kind = bytes.u32(), .value = bytes.u32(), .tint = bytes.f64()};
}

void PutColor(ByteWriter& out, const RuleScale::Color& color) {
    out.u32(color.kind).u32(color.value).f64(color.tint);
}

}  // namespace

RuleScale ReadRuleScale(RuleScale::Kind kind, ByteReader bytes,
                        const std::function<RefString(std::span<const uint8_t>)>& formulaOf) {
    RuleScale scale{.kind = kind};
    const auto readThreshold = [&] {
        RuleScale::Threshold& threshold = scale.thresholds.emplace_back();
        threshold.kind = bytes.u8();
        // A size of 0 means no formula, and only then may a number follow. With a formula there is
        // none, whatever the kind.
        if (const size_t size = bytes.u16())
            threshold.formula = formulaOf(bytes.bytes(size));
        else if (HasValue(threshold))
            threshold.value = bytes.f64();
    };
    bytes.skip(kUnused);
    if (kind == RuleScale::colorScale) {
        const int thresholdCount = bytes.u8(), colorCount = bytes.u8();
        bytes.skip(1);
        // Each threshold and each colour has a position on the scale beside it. These are skipped
        // here, and WriteRuleScale calculates them again.
        for (int index = 0; index < thresholdCount; ++index) readThreshold(), bytes.skip(sizeof(double));
        for (int index = 0; index < colorCount; ++index)
            bytes.skip(sizeof(double)), scale.colors.push_back(ReadColor(bytes));
    } else if (kind == RuleScale::dataBar) {
        scale.showsValue = bytes.u8() & kBarShowsValue;
        scale.shortestBar = bytes.u8();
        scale.longestBar = bytes.u8();
        // A data bar has exactly one colour and two thresholds, without counts. The writer puts
        // out whatever the vectors hold, so they must have these sizes to be readable again.
        scale.colors.push_back(ReadColor(bytes));
        readThreshold();
        readThreshold();
    } else {
        const int count = bytes.u8();
        scale.icons = bytes.u8();
        const uint8_t options = bytes.u8();
        // The flag has the opposite sense to that of data bars: here a set bit hides the value.
        scale.showsValue = !(options & kHidesValue);
        scale.isReversed = options & kReversesIcons;
        for (int index = 0; index < count; ++index) {
            readThreshold();
            scale.thresholds.back().isReached = bytes.u8();
            bytes.skip(kUnusedOfIcon);
        }
    }
    return scale;
}

ByteWriter WriteRuleScale(const RuleScale& scale,
                          const std::function<std::vector<uint8_t>(const RefString&)>& tokensOf) {
    ByteWriter out;
    const auto putThreshold = [&](const RuleScale::Threshold& threshold) {
        const std::vector<uint8_t> tokens =
            threshold.formula.isEmpty() ? std::vector<uint8_t>() : tokensOf(threshold.formula);
        out.u8(threshold.kind).u16(tokens.size()).bytes(tokens);
        // Tests the tokens, not the formula: if tokensOf returns nothing, the size written is 0
        // and the reader expects the number.
        if (tokens.empty() && HasValue(threshold)) out.f64(threshold.value);
    };
    out.zeros(kUnused);
    if (scale.kind == RuleScale::colorScale) {
        out.u8(scale.thresholds.size()).u8(scale.colors.size()).u8(kClampsAndFills);
        const auto placeOf = [](size_t index, size_t count) {
            // Spreads the entries evenly from 0 to 1: three get 0, 0.5 and 1. The lower limit of 1
            // avoids dividing by zero for a single entry, which gets 0.
            return 1.0 * index / std::max<size_t>(count - 1, 1);
        };
        for (size_t index = 0; index < scale.thresholds.size(); ++index) {
            putThreshold(scale.thresholds[index]);
            out.f64(placeOf(index, scale.thresholds.size()));
        }
        for (size_t index = 0; index < scale.colors.size(); ++index) {
            out.f64(placeOf(index, scale.colors.size()));
            PutColor(out, scale.colors[index]);
        }
    } else if (scale.kind == RuleScale::dataBar) {
        out.u8(scale.showsValue ? kBarShowsValue : 0).u8(scale.shortestBar).u8(scale.longestBar);
        for (const RuleScale::Color& color : scale.colors) PutColor(out, color);
        for (const RuleScale::Threshold& threshold : scale.thresholds) putThreshold(threshold);
    } else {
        out.u8(scale.thresholds.size()).u8(scale.icons);
        out.u8((scale.showsValue ? 0 : kHidesValue) | (scale.isReversed ? kReversesIcons : 0));
        for (const RuleScale::Threshold& threshold : scale.thresholds) {
            putThreshold(threshold);
            out.u8(threshold.isReached).zeros(kUnusedOfIcon);
        }
    }
    return out;
}

}  // namespace kx::xls
