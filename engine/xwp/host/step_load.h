// Reads and lays out a document in steps of a few pages: the first pages when it is opened, further ones when
// the user goes there, and the rest while the engine is idle.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;

// Whether the document is completely read and laid out.
bool isLayoutFinished(const CWpDocument& document);
// The number of pages that are laid out; at least 1.
int32_t getLaidOutPageCount(CWpDocument& document);

// Whether the memory suffices for more text. What was read must still be laid out and shown, and there a
// small request that fails closes the document.
bool hasRoomForText();

// Reads and lays out until this page is done, or the document ends. An error of the reader is thrown once;
// the document ends there from then on, and m_nLoadStatus keeps the code.
void loadMorePages(CWpDocument& document, int32_t page);
// The same for the continuous view, down to a height in twips.
void loadLongPageTo(CWpDocument& document, int32_t bottom);
// Reads and lays out some more pages. False when there was nothing left to do.
bool stepLayout(CWpDocument& document);
void finishLoading(CWpDocument& document);
// Reads the rest of the text. On the endless page its lines are laid out when they are needed: they take as
// much memory as the text.
void finishReading(CWpDocument& document);

}  // namespace kx
