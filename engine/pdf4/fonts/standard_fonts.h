// The fonts that a document may use without embedding them: the fourteen of ISO 32000-1 9.6.2.2, whose
// outlines are those of the URW base fonts, and font files of the system. Each is opened once, when it is
// first needed.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace kx {
class Typeface;
}

namespace kx::pdf {

enum class StandardFont : uint8_t {
    courier,
    courierBold,
    courierBoldOblique,
    courierOblique,
    helvetica,
    helveticaBold,
    helveticaBoldOblique,
    helveticaOblique,
    symbol,
    timesBold,
    timesBoldItalic,
    timesItalic,
    timesRoman,
    zapfDingbats,
};

struct FontLook {
    bool isFixedWidth = false;
    bool isSerif = false;
    bool isBold = false;
    bool isItalic = false;
};

std::optional<StandardFont> StandardFontNamed(std::string_view name);
StandardFont StandardFontLike(FontLook look);

// All answer null for a font that is not installed.
class StandardFontSet {
public:
    std::shared_ptr<Typeface> getFont(StandardFont font);
    std::shared_ptr<Typeface> fontOfFile(const std::string& path, int32_t face = 0);
    // For characters that the stand-in of a font lacks: the platform's font of last resort.
    std::shared_ptr<Typeface> getDisplayFont();

private:
    std::map<std::pair<std::string, int32_t>, std::shared_ptr<Typeface>> m_typefaces;
};

}  // namespace kx::pdf
