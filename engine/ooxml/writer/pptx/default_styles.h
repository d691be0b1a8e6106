// The styles that are the same in every new package, as XML (ECMA-376 19.3.1.52, 21.1.2.4.12).
#pragma once

#include <cstdint>
#include <string>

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
std::string MasterTextStylesText();
std::string NotesStyleText();
// The levels of text outside of placeholders.
std::string OtherTextLevels();

}  // namespace kx::pptx
