// The texts that are in parts of their own: footnotes and endnotes, headers and footers. Each part is read
// when the body first names it.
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
    std::optional<CTextChar> readNoteMark(Element element, int32_t attr, const StoryContext& context);
    // Those read so far join the document. Endnotes come behind all its text.
    void handOverFootnotes();
    void handOverEndnotes();

    // ---- Headers and footers

    std::shared_ptr<CSectionBreak> readSection(Element element, const StoryContext& context);
    // What a tv:page names: the page's own header and footer, and how notes are numbered.
    void readPageFurniture(Element element, const std::string& part, CPage& page);

private:
    struct Notes {
        const NotePart& part;
        word::NoteTexts texts;
        std::optional<PartTree> tree;
        std::map<int32_t, Element> byId;  // those that nothing has referred to yet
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
