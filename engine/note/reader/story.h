// A text of a note and what is in it: the body, a cell, a text box, a header, a footnote.
//
// The file has a tv:l for each line as it was laid out. They are joined into paragraphs here, for the layout
// to break them anew; only a paragraph that goes on on the next page stays in two lines.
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

    // Of a frame within it. Throws DamagedData when that is too deep.
    StoryContext inner() const;
};

class Story {
public:
    Story(TvkDocumentReader& reader, StoryContext context);

    // The next page of the text. Objects between its lines float on the page.
    void readPage(std::span<const Element> elements, CPage& page, CLineList& lines);
    bool isInParagraph() const { return m_isInParagraph; }
    // Ends a paragraph that the file has left open.
    void finish();

    // The children of an element as a text of its own, which has one paragraph at least.
    static std::unique_ptr<CLineList> readText(TvkDocumentReader& reader, const StoryContext& context,
                                               Element holder);

private:
    void readBlocks(std::span<const Element> elements);
    void readLooseObject(Element object);
    void readTable(Element table);
    void addTableParagraph(Element table);

    void readLine(Element line);
    void readMark(Element mark);
    void readRun(Element run);
    void readRunChild(Element child, int32_t attr, bool isBeforeText);
    void readBreak(Element element, int32_t attr, bool isBeforeText);

    int32_t attrOf(Element element) const;
    CLine& openLine();
    void add(CTextChar cell);
    void addCharacter(int32_t code, int32_t attr);
    void appendText(std::string_view text, int32_t attr);
    void placeFrame(std::unique_ptr<CFrame> frame, int32_t attr);

    TvkDocumentReader& m_reader;
    StoryContext m_context;
    CPage* m_page = nullptr;  // null for a text in a frame
    CLineList* m_lines = nullptr;

    Element m_format;           // the tv:l that is being read
    CLine* m_line = nullptr;    // that takes the next character; null between paragraphs and pages
    CLine* m_filled = nullptr;  // that took the last character of this tv:l
    bool m_isInParagraph = false;
    bool m_marksFieldText = false;  // within a field whose text does not say so itself

    std::map<std::string_view, Element> m_anchoredTables;  // by id, until their anchors come
    std::vector<Element> m_pageTables;  // older notes list them in tv:page, and have an empty line for each
};

}  // namespace kx::note
