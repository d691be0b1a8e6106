// Files that a document embeds to show their text (w:altChunk): web pages, also as a message with pictures,
// plain text, and other documents.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace kx {
class CLineList;
}  // namespace kx

namespace kx::docx {

class DocxModel;

// The chunk as whole paragraphs of the model's document, for a column of this width. The notes of a document
// follow its text as paragraphs. Null for a chunk without text, a damaged one, and one of another kind.
std::unique_ptr<CLineList> ReadChunk(DocxModel& model, const std::string& part, int32_t width);

}  // namespace kx::docx
