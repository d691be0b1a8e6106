// Readers join a paragraph whose end is hidden with the next one, except in front of a table and at the end
// of a text or section.
#pragma once

#include <cstdint>
#include <span>

#include "engine/xwp/export/paragraphs.h"

namespace kx {
class CWpDocument;
}

namespace kx::word {

struct FileMark;

// The attribute that a writer gives the end of a paragraph. It is not hidden where readers would join what
// the document shows apart.
int32_t EndAttributeInFile(CWpDocument& document, std::span<const CTextChar> paragraph,
                           std::span<const Paragraph> following);

// The same for an item of a list, given with its label, whose end it may be. Readers take the look of the
// label from there, but for its font and what is drawn around its letters. An end behind a line break keeps
// its size, which is the height of that line.
int32_t EndAttributeOfItem(CWpDocument& document, int32_t end, std::span<const CTextChar> item);

// Whether the next paragraph begins a page by itself. With a break in front of it, too, a file has an empty
// page there, the document none.
bool IsPageBegunBy(const CWpDocument& document, std::span<const Paragraph> following);

// The same for a table: a page break before its first paragraph applies to all of it.
bool IsPageBegunByTable(const CWpDocument& document, const CFrame& table);

// Whether the deleted end of a paragraph, behind which the file had no text to join, has some now.
bool WouldJoinNow(const CWpDocument& document, const FileMark& end, std::span<const Paragraph> following);

// Whether an inline table is the first thing there.
bool BeginsWithTable(const CWpDocument& document, std::span<const CTextChar> text);

}  // namespace kx::word
