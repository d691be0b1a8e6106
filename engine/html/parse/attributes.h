// The attributes of a tag, and the values that they have in HTML.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/html/parse/colors.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::html {

class Attributes {
public:
    // `name` must be in lower case, `value` without character references. If a name is stored twice, the
    // first value counts.
    void storeAttributeValue(std::string name, std::string value) {
        m_pairs.emplace_back(std::move(name), std::move(value));
    }
    bool has(std::string_view name) const { return find(name) != nullptr; }
    // Empty when it is absent.
    std::string_view operator[](std::string_view name) const;
    const auto& pairs() const { return m_pairs; }
    friend bool operator==(const Attributes&, const Attributes&) = default;

private:
    const std::string* find(std::string_view name) const;

    std::vector<std::pair<std::string, std::string>> m_pairs;
};

constexpr int32_t kTwipsPerPixel = 15;
// The limit for all lengths of a page, so that sums cannot overflow.
constexpr int32_t kLongestLength = 1 << 20;

int32_t ClampTwips(double twips);
inline int32_t pixelsToTwips(double pixels) { return ClampTwips(pixels * kTwipsPerPixel); }
int32_t twipsToPx(int32_t twips);

// A width or a height.
struct Extent {
    enum class Kind : uint8_t { automatic, fixed, percent };  // in ascending priority

    Kind kind = Kind::automatic;
    int32_t value = 0;  // twips, or percent

    explicit operator bool() const { return kind != Kind::automatic; }
    // Returns `whole` for an automatic extent.
    int32_t of(int32_t whole) const;
    friend auto operator<=>(const Extent&, const Extent&) = default;
};

// "50%", "10mm", or pixels. An invalid number and 0 are automatic.
Extent parseHtmlLength(std::string_view text);
// The number at the start of the text.
std::optional<int32_t> ParseCount(std::string_view text);
std::optional<ParaAlign> parseAlignKeyword(std::string_view text);

}  // namespace kx::html
