// The fonts that a document may use without embedding them: the fourteen standard fonts of ISO 32000-1
// 9.6.2.2, and font files of the system. Each is opened once, on first use.
//
// All fourteen are built into the engine, with a resolution of 1/250 em and italics that are slanted upright
// fonts. If the URW base fonts are installed, they provide true italics, curves for large text, and more
// characters.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/pdf4/fonts/builtin_font.h"

namespace kx {
class Typeface;
}

namespace kx::pdf {

enum class StandardFontName : uint8_t {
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

// With what the name of a font says: the flags of its descriptor are often empty, and one without any is
// taken for a font with serifs.
FontLook LookOfFont(std::string_view name, FontLook flags);

std::optional<StandardFontName> StandardFontNamed(std::string_view name);
StandardFontName StandardFontLike(FontLook look);

class StandardFontSet {
public:
    static constexpr const char* kUrwFolder = "/usr/share/fonts/opentype/urw-base35/";

    explicit StandardFontSet(std::string urwFolder = kUrwFolder) : m_urwFolder(std::move(urwFolder)) {}

    StandardFont getFont(StandardFontName font);

    // ---- Null for a font that is not installed
    std::shared_ptr<Typeface> installedFont(StandardFontName font);
    std::shared_ptr<Typeface> fontOfFile(const std::string& path, int32_t face = 0);

private:
    const std::shared_ptr<const StandardFontPackage>& getPackage(int32_t number);

    std::string m_urwFolder;
    std::array<std::shared_ptr<const StandardFontPackage>, kFontPackageCount> m_packages;
    std::map<std::pair<std::string, int32_t>, std::shared_ptr<Typeface>> m_typefaces;
};

}  // namespace kx::pdf
