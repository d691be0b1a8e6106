// What text from elsewhere has to leave behind where it comes, and what becomes smaller there.
#pragma once

namespace kx {

class CLocation;
class CRange;
class CWpDocument;
struct TextFragment;

// Notes are possible in the document's own text, including its tables. Text that comes elsewhere loses those
// that it has.
bool losesNotes(const CWpDocument& document, const CRange& text, const CLocation& place);
// Removes notes, for text that must not have any, and page and column breaks.
void dropNotes(const CWpDocument& document, TextFragment& fragment);
// Drops what is not possible at the place: notes, breaks in a cell, and a link within another one, which the
// text joins.
void fitToPlace(const CLocation& place, TextFragment& fragment);

// Objects that are too wide for the text at the caret get narrower, but not where they were cut (isBack).
// False, and nothing is inserted, where no text can be.
bool insertFitting(CWpDocument& document, TextFragment fragment, bool isBack);

}  // namespace kx
