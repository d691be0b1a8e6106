// The spaces around words that are moved within a text: one stays where they were, and there is one on each
// side of them where they come beside other words.
#pragma once

#include <cstdint>

namespace kx {

class CCaret;
class CWpDocument;
enum class Side : uint8_t;

// Whether words are selected from their first letter to their last, with a space or nothing beside them. That
// is never so within a text that has no spaces between its words.
bool hasWholeWords(const CCaret& caret);
// Deletes the second of two spaces at the caret, or the one before the end of a paragraph, a comma or the
// like.
void deleteSpareSpace(CWpDocument& document);
// Types a space at the caret if a word there would be joined with the one on this side.
void separateWords(CWpDocument& document, Side side);

}  // namespace kx
