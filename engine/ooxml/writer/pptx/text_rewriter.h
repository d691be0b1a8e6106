// Carries the changes of a text into its text body. The characters that are left keep their runs, fields and
// links, and new ones are like their neighbours: so edited text goes on following its master and theme.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/writer/xml_merge.h"

namespace kx::pptx {

// For each paragraph of the source its number now; none for one that is gone.
using ParagraphMap = std::vector<std::optional<size_t>>;

struct RewrittenText {
    std::string body;
    ParagraphMap paragraphs;
};

enum class TextChanges : uint8_t { all, charactersOnly };

// Of "txBody" elements. `source` may be missing.
RewrittenText RewriteText(XmlSource source, const Change& change, TextChanges carried = TextChanges::all);

}  // namespace kx::pptx
