// What a section makes of the pages that it reaches: their size, margins and columns, header and footer.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;
struct CSectionBreak;

// Once for each section, or change of one: the paragraph before it gets the break that leads there.
void applySectionBreak(CLine& line);

// Gives a page the format of the section in its flow state, unless it has that. Its text is gathered in the
// first column, and the rows that continuous sections had added go. True when its header or footer is another
// now, in which anything may look different.
bool formatPage(CWpDocument& document, CPage& page, bool startsSection);

// Vertical lines begin below the header and end above the footer, once these have their heights.
void shortenVerticalColumns(CPage& page);

// Whether a section goes on on this page, and whether in the columns from `first` on.
bool continuesOnPage(const CSectionBreak& section, const CPage& page);
bool continuesInColumns(const CSectionBreak& section, const CFrame& first);
// Ends the columns from `first` on at a height, and adds those of a section from there down to `bottom`.
// Answers the first new one.
CFrame& addColumnSet(CFrame& first, int32_t y, int32_t bottom, const CSectionBreak& section);

// After the user edited a header or footer that is a copy of its section's: that takes the new text, and new
// copies of it replace the others. Answers the pages of those, which need layout.
std::vector<CPage*> shareHeaderFooter(CWpDocument& document, const CFrame& edited);

}  // namespace kx
