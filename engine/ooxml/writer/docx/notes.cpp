// Footnotes, endnotes (ECMA-376 17.11) and comments (17.13.4).
#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/common/text/characters.h"
#include "engine/office/common/line_heights.h"
#include "engine/office/storage/document_properties.h"
#include "engine/office/word/file_marks.h"
#include "engine/ooxml/docx_reader/parts/comments.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"

namespace kx::docx_writer {
namespace {

// The lines between text and notes. Those of the file are not numbered with the notes.
void WriteSeparators(PartWriter& part, const std::string& kind) {
    // A note without w:type is a normal one. Those are left out here, because WriteNotePart writes
    // them from the references.
    if (const SourceFilePart* file = part.source()) {
        for (const XmlSource& note : file->root().children(kind))
            if (note.attribute("w:type").value_or("normal") != "normal") AddSource(part.root(), note.text);
        return;
    }
    // The separator gets the id -1 and the continuation separator 0, so neither takes a positive
    // id from a note.
    int32_t id = -1;
    for (const std::string separator : {"separator", "continuationSeparator"}) {
        XmlElementNode& paragraph = part.root()
                                        .addChildElement("w:" + kind)
                                        .addAttribute("w:type", separator)
                                        .addIntAttribute("w:id", id++)
                                        .addChildElement("w:p");
        paragraph.addChildElement("w:pPr")
            .addChildElement("w:spacing")
            .addIntAttribute("w:before", 0)
            .addIntAttribute("w:after", 0)
            .addIntAttribute("w:line", kSingleLineSpacing)
            .addAttribute("w:lineRule", "auto");
        paragraph.addChildElement("w:r").addChildElement("w:" + separator);
    }
}

// `references` is a copy: the text of a damaged note may refer to notes itself. The settings of a file name
// the separators, even when no note is left. A note of deleted text is in the file alone.
void WriteNotePart(DocxWriter& save, const std::string& kind, std::vector<int32_t> references,
                   const NotesByNumber& texts, FileIds& ids) {
    const SourceFilePart* file = save.file.findChild(kind + 's');
    if (references.empty() && !file) return;
    const std::string name = "word/" + kind + "s.xml";
    save.pkg.relate(kMainPart, OfficeRelationshipType(kind + 's'), name);
    PartWriter part(save, name, kind + 's', "w:" + kind + 's', file);
    WriteSeparators(part, kind);
    // The keys differ: `inFile` has the ids of the original part, `inModel` those that are written
    // now. ids.inFile() leads from the second kind to the first.
    std::map<int64_t, XmlSource> inFile;
    if (file)
        for (const XmlSource& note : file->root().children(kind)) inFile[note.number("w:id")] = note;
    std::map<int32_t, const std::vector<Paragraph>*> inModel;
    for (const auto& [number, text] : texts) inModel.try_emplace(ids.find(number), &text);
    std::set<int32_t> written;
    // The lists in the notes of a file are counted from fresh counters, not from where the text
    // before them stopped.
    std::optional<ScopedValue<word::ListCounters>> ownLists;
    if (file) ownLists.emplace(save.file.lists().counters(), word::ListCounters());
    for (const int32_t id : references) {
        // Several references may name the same note, but its id may occur only once in the part.
        if (!written.insert(id).second) continue;
        // For an id that the file lacks, the map gives an empty source, which counts as false in
        // the tests below.
        const XmlSource former = inFile[ids.inFile(id)];
        // The text of the model has priority, and the former markup is only handed to its writer.
        // A note that just the file has is adopted under its new id, and one of deleted text is
        // taken from hiddenNotes. For an id found in none of them nothing is written.
        if (const auto text = inModel.find(id); text != inModel.end()) {
            XmlElementNode& note = part.root().addChildElement("w:" + kind).addIntAttribute("w:id", id);
            StoryWriter(part, note, former).writeText(*text->second);
        } else if (former) {
            for (std::unique_ptr<XmlElementNode>& note : AdoptMarkup(part, former.withNumber("w:id", id)))
                part.root().appendChild(std::move(note));
        } else if (const auto hidden = save.hiddenNotes.find({kind == "footnote", id});
                   hidden != save.hiddenNotes.end()) {
            XmlElementNode& note = part.root().addChildElement("w:" + kind).addIntAttribute("w:id", id);
            StoryWriter(part, note).writeText(CollectParagraphs(hidden->second->getFirst()));
        }
        part.flush(part.root());
        YieldToNextTask();
    }
    part.finish();
}

// Strict readers reject the file if a date has another format.
bool IsDateAndTime(std::u16string_view text) {
    // A 0 in the form stands for any digit, and the other characters must be the same. Text
    // shorter than the form fails, as "2024-05-01" does, while what follows the 19 characters is
    // not looked at, so that "2024-05-01T10:00:00Z" passes.
    constexpr std::u16string_view kForm = u"0000-00-00T00:00:00";
    const auto fits = [](char16_t code, char16_t form) {
        return form == u'0' ? IsAsciiDigit(code) : code == form;
    };
    return std::ranges::equal(text.substr(0, kForm.size()), kForm, fits);
}

// Only comments from a file have an author and a date of their own.
void WriteCommentOrigin(XmlElementNode& comment, const CHyperlink& memo) {
    // An empty author marks a comment made in the model, which gets general values and the time of
    // saving.
    if (memo.m_strAuthor.isEmpty()) {
        comment.addAttribute("w:author", "User")
            .addAttribute("w:date", CurrentTimeText())
            .addAttribute("w:initials", "U");
        return;
    }
    comment.addAttribute("w:author", memo.m_strAuthor);
    // The schema requires only the author, so a date in another form can be left out without harm
    // to the comment.
    if (IsDateAndTime(memo.m_strDate.view())) comment.addAttribute("w:date", memo.m_strDate);
    if (!memo.m_strInitials.isEmpty()) comment.addAttribute("w:initials", memo.m_strInitials);
}

// Writes a paragraph for each line. `comment` must have no children yet, since the first paragraph
// is told by their count. "a\n\nb" gives three paragraphs, the second with empty text, while a
// line break at the very end adds none.
void WriteCommentText(const DocxWriter& save, XmlElementNode& comment, std::u16string_view text) {
    // Text of nothing but line breaks becomes empty here. The loop tests at its end, so even then
    // the comment gets one paragraph.
    text.remove_prefix(std::min(text.find_first_not_of(u'\n'), text.size()));
    do {
        const std::u16string_view line = text.substr(0, text.find(u'\n'));
        XmlElementNode& paragraph = comment.addChildElement("w:p");
        save.addStyle(paragraph.addChildElement("w:pPr"), "w:pStyle", kCommentTextStyle);
        // Only the first paragraph has the mark that refers back to the commented text.
        if (comment.children().size() == 1) {
            XmlElementNode& mark = paragraph.addChildElement("w:r");
            save.addStyle(mark.addChildElement("w:rPr"), "w:rStyle", kCommentReferenceStyle);
            mark.addChildElement("w:annotationRef");
        }
        paragraph.addChildElement("w:r")
            .addChildElement("w:t")
            .addAttribute("xml:space", "preserve")
            .addText(line);
        // Takes away the line and its break. The last line has no break, hence the limit to what
        // is left.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
    } while (!text.empty());
}

}  // namespace

// The lists of references must be complete by now, as WriteNotePart goes through copies made at
// the call.
void WriteNotes(DocxWriter& save) {
    WriteNotePart(save, "footnote", save.footnotes, save.text.footnotes, save.footnoteIds);
    WriteNotePart(save, "endnote", save.endnotes, save.text.endnotes, save.endnoteIds);
}

// A comment whose text is still that of the file is copied with its markup. One whose text has
// changed is written anew from the model as plain paragraphs, because the model's text has no
// formatting to write.
void writeComments(DocxWriter& save) {
    if (save.comments.empty()) return;
    const SourceFilePart* file = save.file.findChild("comments");
    std::map<int64_t, XmlSource> inFile;
    docx::DocxCommentList texts;
    if (file) {
        for (const XmlSource& comment : file->root().children("comment"))
            inFile[comment.number("w:id")] = comment;
        save.source->parseItem(file->name(), {&texts});
    }
    save.pkg.relate(kMainPart, OfficeRelationshipType("comments"), "word/comments.xml");
    PartWriter part(save, "word/comments.xml", "comments", "w:comments", file);
    for (const auto& [id, memo] : save.comments) {
        // Without a memo there is nothing to compare, and the comment of the file is taken as it
        // is.
        const std::optional<docx::DocxComment> text = texts.take(id);
        if (text && (!memo || memo->m_strTarget.view() == text->text)) {
            if (const auto own = WithOwnLinks(part, std::string(inFile[id].text), file->name()))
                AddSource(part.root(), *own);
            continue;
        }
        // Neither the file nor the model has a text for this id.
        if (!memo) continue;
        XmlElementNode& comment = part.root().addChildElement("w:comment").addIntAttribute("w:id", id);
        WriteCommentOrigin(comment, *memo);
        WriteCommentText(save, comment, memo->m_strTarget.view());
    }
    part.finish();
}

}  // namespace kx::docx_writer
