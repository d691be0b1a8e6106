// Reads one text of a note with its objects: the body, a cell, a text box, a header or a footnote.
//
// The file has a tv:l for each line of the layout. They are joined to paragraphs here, which the layout will
// break again; only a paragraph that continues on the next page remains as two lines.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/note/format/element.h"
#include "engine/xwp/model/text_char.h"

namespace kx {
class CLine;
class CLineList;
class CPage;
}  // namespace kx

namespace kx::note {

class TvkDocumentReader;

struct StoryContext {
    std::string part;  // whose relationships it uses
    const CPage* page = nullptr;
    int depth = 0;  // of the frames around it
    bool isBody = false;
    bool allowsNotes = false;
    bool isNote = false;
    bool ignoresLines = false;

    // The context of a frame within it. Throws DamagedData when frames are nested too deeply.
    StoryContext inner() const;
};

class Story {
public:
    Story(TvkDocumentReader& reader, StoryContext context);

    // Reads the next page of the text. Objects between the lines are placed on the page.
    void readPage(std::span<const Element> elements, CPage& page, CLineList& lines);
    bool isInParagraph() const { return m_isInParagraph; }
    // Ends a paragraph that has no end in the file.
    void finish();

    // Reads the children of an element as a separate text, with at least one paragraph.
    static std::unique_ptr<CLineList> readText(TvkDocumentReader& reader, const StoryContext& context,
                                               Element holder);

private:
    void readBlocks(std::span<const Element> elements);
    void readBlock(Element element);
    void readLooseObject(Element object);
    void readTable(Element table);
    void addTableParagraph(Element table);

    void readLine(Element line);
    void readLineChild(Element child);
    void readMark(Element mark);
    void readRun(Element run);
    void readRunChild(Element child, CTextChar attr);
    void readBreak(Element element, CTextChar attr);
    bool endsParagraph() const;

    CTextChar attrOf(Element element) const;
    CLine& openLine();
    void add(CTextChar cell);
    void addCharacter(int32_t code, const CTextChar& attr);
    void appendText(std::string_view text, const CTextChar& attr);
    void placeFrame(std::unique_ptr<CFrame> frame, const CTextChar& attr);

    TvkDocumentReader& m_reader;
    StoryContext m_context;
    CPage* m_page = nullptr;  // null for a text in a frame
    CLineList* m_lines = nullptr;

    Element m_format;                      // the tv:l that is being read
    std::span<const Element> m_following;  // of the same page
    bool m_isAtEnd = false;                // in the last run of this tv:l
    CLine* m_line = nullptr;               // receives the next character; null between paragraphs and pages
    CLine* m_filled = nullptr;             // received the last character of this tv:l
    bool m_isInParagraph = false;
    bool m_marksFieldText = false;  // within a field whose text has no such mark of its own

    std::map<std::string_view, Element> m_anchoredTables;  // by id, until their anchors are read
    std::vector<Element> m_pageTables;  // in older notes: listed in tv:page, with an empty line for each
};

}  // namespace kx::note
