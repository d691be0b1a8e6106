// Markup of the file that goes back into a save (office/word/file_marks.h).
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kx {
class XmlElementNode;
struct XmlSource;
}  // namespace kx

namespace kx::word {
struct FileDrawing;
struct FileMark;
struct FormField;
}  // namespace kx::word

namespace kx::docx_writer {

class PartWriter;
enum class Vocabularies : uint8_t;

// The elements of a text. Those that our parts do not declare are the caller's to declare.
std::vector<std::unique_ptr<XmlElementNode>> ParseMarkup(std::string_view markup, Vocabularies wanted);

// The same with the declarations that our part lacks. Nothing when one is not to be had.
std::vector<std::unique_ptr<XmlElementNode>> AdoptMarkup(PartWriter& part, std::string_view markup);
// Those children of an element of the file that have these names, in this order. False when it has none of
// them.
bool CopyChildren(XmlElementNode& parent, XmlSource source, std::initializer_list<std::string_view> names);
// The effect of which a kept element of "w:rPr" says more than the model knows; 0 for none.
uint16_t ToldEffect(const XmlElementNode& element);
// Where the content of a kept element goes.
XmlElementNode& InnermostOf(XmlElementNode& element);

// A content control that would take what the user has typed for its prompt, or replace it by the data that it
// is bound to, does neither afterwards.
std::string AsPlainControl(std::string markup);

// What goes back in the place of a mark. One from a DOC file has no markup of its own.
std::string MarkupOf(int32_t id, const word::FileMark& mark);
// The first character of a field of a form (ECMA-376 17.16.17), for one from a DOC file.
std::string MarkupOf(const word::FormField& form);

// A text of that part of the file, with the ids of our own relationships and the parts that it leads to
// copied. Nothing when a relationship leads nowhere.
std::optional<std::string> WithOwnLinks(PartWriter& part, std::string text, const std::string& sourcePart);
// The same for a drawing, which gets an id of ours.
std::optional<std::string> WithOwnIds(PartWriter& part, const word::FileDrawing& drawing);

}  // namespace kx::docx_writer
