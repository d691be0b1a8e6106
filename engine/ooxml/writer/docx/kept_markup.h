// Functions for writing markup of the original file again (office/word/file_marks.h).
#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx {
struct CTextChar;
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

// The same, with the missing declarations added. Empty when one is unknown.
std::vector<std::unique_ptr<XmlElementNode>> AdoptMarkup(PartWriter& part, std::string_view markup);
// Copies the children with these names from an element of the file, in this order. Returns false when there
// are none.
bool CopyChildren(XmlElementNode& parent, XmlSource source, std::initializer_list<std::string_view> names);
// The character effect that a kept element of "w:rPr" defines in more detail than the model; 0 for none.
uint16_t ToldEffect(const XmlElementNode& element);
// The innermost element of a kept one, to which its content is added.
XmlElementNode& InnermostOf(XmlElementNode& element);

// Removes properties of a content control with which other programs would treat the user's text as a
// placeholder, or replace it with bound data. A check box is ticked if the sign in it says so; `text` is that
// of a control that is still empty. Other elements stay as they are.
std::string AsPlainControl(std::string_view element, std::span<const CTextChar> text = {});

// Adds a run without properties, whose text is in elements of this name. Tabs and line feeds have their own.
void AddPlainRun(XmlElementNode& parent, const std::string& element, std::u16string_view text);

// The markup for a mark. For a mark from a DOC file, it is generated.
std::string MarkupOf(int32_t id, const word::FileMark& mark);
// The first character of a form field (ECMA-376 17.16.17), for one from a DOC file.
std::string MarkupOf(const word::FormField& form);

// A text of that part of the file, with the ids of our own relationships and the parts that it leads to
// copied. Nothing when a relationship leads nowhere.
std::optional<std::string> WithOwnLinks(PartWriter& part, std::string text, const std::string& sourcePart);
// The same for a drawing, which gets an id of ours.
std::optional<std::string> WithOwnIds(PartWriter& part, const word::FileDrawing& drawing);

}  // namespace kx::docx_writer
