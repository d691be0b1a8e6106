// The text that pages need: a page without any has an empty paragraph where somebody may write, and each but
// the last ends with a page break where its text is to stay on it. All of this is recorded for undo.
#pragma once

#include <cstdint>

namespace kx {

class CLine;
class CPage;
class CWpDocument;

// Endnotes follow the text of the last page, and are no text of their pages.
bool HasText(const CPage& page);
CLine* BeforeEndnotes(CLine* line);

// Gives a page with columns an empty paragraph.
void GiveText(CWpDocument& document, const CPage& page);
// The first page from this one on before which another can be put: not where a table is divided.
int32_t findPageBoundary(CWpDocument& document, int32_t number);
// Ends the text of a page with a page break, unless it is the last page. False if a table continues on the
// next page. A break for a page that is inserted there remembers that.
enum class Seal : uint8_t { lasting, forInsertedPage };
bool SealPage(CWpDocument& document, int32_t number, Seal seal = Seal::lasting);
// Takes such a break away again, once that page has gone, and joins the paragraph that it has cut.
void UnsealPage(CWpDocument& document, int32_t number);
// Before another page follows the last one, which alone may be without text.
bool SealLastPage(CWpDocument& document);

// A page whose text was deleted stays for its drawings. In a note it gets an empty paragraph, or nobody could
// write there.
void keepPagesWritable(CWpDocument& document);

}  // namespace kx
