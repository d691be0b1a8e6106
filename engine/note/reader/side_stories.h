// Reads the texts that are in separate parts: footnotes and endnotes, headers and footers. Each part is read
// when the body first refers to it.
#pragma once

#include <map>
#include <memory>
#include <optional>

#include "engine/note/format/note_names.h"
#include "engine/note/reader/story.h"
#include "engine/office/word/note_marks.h"
#include "engine/xwp/model/section_break.h"

namespace kx::note {

class SideStories {
public:
    explicit SideStories(TvkDocumentReader& reader);

    // ---- Notes

    // The character for a reference to a note, or for a note's own number. Nothing for other elements, and
    // where there can be none.
    std::optional<CTextChar> readNoteMark(Element element, const CTextChar& attr,
                                          const StoryContext& context);
    // Add the notes read so far to the document. Endnotes are added after all its text.
    void handOverFootnotes();
    void handOverEndnotes();

    // ---- Headers and footers

    std::shared_ptr<CSectionBreak> readSection(Element element, const StoryContext& context);
    // Reads the page's own header and footer, and the number formats of notes, from a tv:page.
    void readPageFurniture(Element element, const std::string& part, CPage& page);

private:
    struct Notes {
        const NotePart& part;
        word::NoteTexts texts;
        std::optional<PartTree> tree;
        std::map<int32_t, Element> byId;  // the notes without a reference so far
    };

    CTextChar readReference(Notes& notes, Element reference, const CCharAttr& look,
                            const StoryContext& context);
    std::unique_ptr<CFrame> readFurniture(Element reference, const StoryContext& context);

    TvkDocumentReader& m_reader;
    Notes m_footnotes;
    Notes m_endnotes;
    std::map<std::string, std::shared_ptr<CFrame>, std::less<>> m_furniture;  // by element and relationship
};

}  // namespace kx::note
