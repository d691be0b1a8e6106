// Applies the format of sections to pages: size, margins and columns, header and footer.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace kx {

class CFrame;
class CLine;
class CPage;
class CWpDocument;
struct CSectionBreak;
struct FlowState;

// To be called once for each new or changed section: sets the matching break at the end of the paragraph
// before it.
void applySectionBreak(CLine& line);

// Sets the state in which the text reaches the page. A page that has been outside of its section may have
// changed the header and footer: formatPage replaces these.
void setFlowState(CPage& page, FlowState state);

// Applies the format of the section in the page's flow state, unless the page has it. The text is moved to
// the first column, and rows that continuous sections had added are removed. True when the header or footer
// was replaced.
bool formatPage(CWpDocument& document, CPage& page, bool startsSection);

// After the size or margins of a page have changed. The height of its header and footer follows when they are
// laid out.
void placeHeaderAndFooter(CPage& page);

// Limits columns of vertical text to the area between header and footer, whose heights must be known.
void shortenVerticalColumns(CPage& page);

// The line that begins the section with this line of the document's text. Null before the first section.
CLine* findSectionStart(CLine* line);
// The format of a section for a further one, which goes on with it on a new page.
std::shared_ptr<CSectionBreak> continueSection(const CSectionBreak& section);

// Whether a section continues on this page, or in the columns from `first` on.
bool continuesOnPage(const CSectionBreak& section, const CPage& page);
bool continuesInColumns(const CSectionBreak& section, const CFrame& first);
// Ends the columns from `first` on at `y`, and adds those of a section from there to `bottom`. Returns the
// first new one.
CFrame& addColumnSet(CFrame& first, int32_t y, int32_t bottom, const CSectionBreak& section);
// Gives the room of such columns, which have no text, back to those above.
void removeColumnSet(const CFrame& first);

// The frame of its page's section that a header or footer is a copy of. Null for one of the page's own.
CFrame* findSectionFrame(const CFrame& headerOrFooter);

// Sections share the frame of a header or footer, or have frames with one text for pages of different widths:
// these have the same m_nLinkId. After the user edited a page's copy, this updates the frames with the text,
// and replaces the copies on other pages. Returns these pages, which must be laid out.
std::vector<CPage*> shareHeaderFooter(CWpDocument& document, const CFrame& edited);

}  // namespace kx
