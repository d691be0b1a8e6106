// Footnotes, endnotes (ECMA-376 17.11) and comments (17.13.4).
#include "engine/common/task.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/values.h"

namespace kx::docx_writer {
namespace {

// `numbers` is a copy: the text of a damaged note may refer to notes itself.
void WriteNotePart(SaveState& save, const std::string& kind, std::vector<int32_t> numbers,
                   const NotesByNumber& texts) {
    if (numbers.empty()) return;
    const std::string name = "word/" + kind + "s.xml";
    save.package.relate(kMainPart, OfficeRelationshipType(kind + 's'), name);
    PartWriter part(save, name, kind + 's', "w:" + kind + 's');
    int32_t id = -1;
    for (const std::string separator : {"separator", "continuationSeparator"})
        part.root()
            .addChildElement("w:" + kind)
            .addAttribute("w:type", separator)
            .addIntAttribute("w:id", id++)
            .addChildElement("w:p")
            .addChildElement("w:r")
            .addChildElement("w:" + separator);
    for (int32_t number : numbers) {
        StoryWriter(part, part.root().addChildElement("w:" + kind).addIntAttribute("w:id", id++))
            .writeText(texts.at(number));
        part.flush(part.root());
        YieldToNextTask();
    }
    part.finish();
}

void WriteCommentText(XmlElementNode& comment, std::u16string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(u'\n'), text.size()));
    do {
        const std::u16string_view line = text.substr(0, text.find(u'\n'));
        XmlElementNode& paragraph = comment.addChildElement("w:p");
        AddValue(paragraph.addChildElement("w:pPr"), "w:pStyle", "a5");
        if (comment.children().size() == 1) {
            XmlElementNode& mark = paragraph.addChildElement("w:r");
            AddValue(mark.addChildElement("w:rPr"), "w:rStyle", "a4");
            mark.addChildElement("w:annotationRef");
        }
        paragraph.addChildElement("w:r")
            .addChildElement("w:t")
            .addAttribute("xml:space", "preserve")
            .addText(line);
        text.remove_prefix(std::min(line.size() + 1, text.size()));
    } while (!text.empty());
}

}  // namespace

void WriteNotes(SaveState& save) {
    WriteNotePart(save, "footnote", save.footnotes, save.text.footnotes);
    WriteNotePart(save, "endnote", save.endnotes, save.text.endnotes);
}

// The model keeps neither who wrote a comment nor when.
void WriteComments(SaveState& save) {
    if (save.comments.empty()) return;
    XmlWriter xml(save.openPart("comments"), "w:comments");
    xml.root().addNamespace("xmlns:w");
    for (int32_t id = 0; const RefString& text : save.comments) {
        XmlElementNode& comment = xml.root().addChildElement("w:comment").addIntAttribute("w:id", id++);
        comment.addAttribute("w:author", "User")
            .addAttribute("w:date", "2011-10-13T09:27:00Z")
            .addAttribute("w:initials", "U");
        WriteCommentText(comment, text.view());
    }
    xml.write();
}

}  // namespace kx::docx_writer
