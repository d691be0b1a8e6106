// A document is read and laid out a few pages at a time: the first ones when it is opened, those that the
// user goes to at once, and the rest while the engine is idle.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;

// Read and laid out to its end.
bool isLayoutFinished(const CWpDocument& document);
// The pages that are laid out by now; at least 1.
int32_t getLaidOutPageCount(CWpDocument& document);

// Reads and lays out until this page is done, or the document ends. An error of the reader is thrown once;
// the document ends there from then on, and m_nLoadStatus keeps the code.
void loadMorePages(CWpDocument& document, int32_t page);
// The same for the continuous view, down to a height in twips.
void loadLongPageTo(CWpDocument& document, int32_t bottom);
// Some pages more than there are. False when nothing was left.
bool stepLayout(CWpDocument& document);
void finishLoading(CWpDocument& document);

}  // namespace kx
