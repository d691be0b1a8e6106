// Merges the changes of a text into its text body. Remaining characters keep their runs, fields and links,
// and new ones get the formats of adjacent ones, so that edited text still uses the master and theme.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/writer/xml_merge.h"
#include "engine/ppt/save/slide_frames.h"

namespace kx::pptx {

// For each paragraph of the source its present number; nothing for a deleted one.
using ParagraphMap = std::vector<std::optional<size_t>>;

struct RewrittenText {
    std::string body;
    ParagraphMap paragraphs;
    // Paragraphs on another level inherit another look. With `TextChanges::all` they name all of theirs, so
    // that it stays.
    bool hasOtherLevels = false;
};

enum class TextChanges : uint8_t { all, charactersOnly, charactersAndLevels };

// Names the scale to which the reader has shrunk a text (ppt/display/text_fit.h), so that it stays as it is
// seen.
std::string WithFontScale(XmlSource body, int32_t scale);

// For "txBody" elements. `source` may be missing.
RewrittenText RewriteText(XmlSource source, const Change& change, TextChanges carried = TextChanges::all,
                          const ppt::TextAsRead& asRead = {});

}  // namespace kx::pptx
