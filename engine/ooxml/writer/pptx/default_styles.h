// The styles of a new package, as XML (ECMA-376 19.3.1.52, 21.1.2.4.12). `face` is the font of new text, so
// that slides that are added later look like the first ones.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kx::pptx {

// The list styles of default placeholders.
enum class ListStyle : uint8_t {
    absent,
    empty,
    subtitle,
    sectionTitle,
    sectionText,
    halfContent,
    comparisonTitle,
    comparisonHeading,
    quarterContent,
    captionTitle,
    captionedContent,
    captionedPicture,
    caption,
    date,
    footer,
    slideNumber,
};

std::string ListStyleText(ListStyle style);
std::string ColourMapText();
std::string MasterTextStylesText(std::u16string_view face);
std::string NotesStyleText();
// The levels of text outside of placeholders.
std::string OtherTextLevels(std::u16string_view face);

}  // namespace kx::pptx
