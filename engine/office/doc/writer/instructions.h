// The instructions of fields that the model has no text for.
#pragma once

#include <string>
#include <string_view>

namespace kx {
class CHyperlink;
struct CTextChar;
}  // namespace kx

namespace kx::doc {

class DocWriterState;

// The model has the address of a file in the same way as the name of a bookmark.
std::u16string HyperlinkInstruction(const DocWriterState& state, const CHyperlink& link);
std::u16string_view PageInstruction(const CTextChar& cell);

}  // namespace kx::doc
