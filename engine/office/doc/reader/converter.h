// The build of one document from its file: what all its texts share, and the body, which is read in steps.
//
// While a step runs it may yield, and the document may be shown meanwhile. So the lines that it makes join
// the document only at its end, all at once.
#pragma once

#include "engine/office/doc/reader/attributes.h"
#include "engine/office/doc/reader/drawings.h"
#include "engine/office/doc/reader/file_numbers.h"
#include "engine/office/doc/reader/sections.h"
#include "engine/office/doc/reader/story.h"
#include "engine/office/doc/reader/text_marks.h"
#include "engine/office/word/file_marks.h"

namespace kx::doc {

class DocToXwpConverter {
public:
    // Gives the document its fonts, styles and first page. May yield.
    DocToXwpConverter(CWpDocument& target, DocFile& source, word::FileMarks& marks, FileNumbers& numbers,
                      bool marksPlaces);

    // As DocumentFilter::read.
    bool convertStep(int32_t pageLimit);

    word::Room roomOf(const StoryContext& context) const {
        return {sections.page(), context.width, context.inHeaderFooter};
    }
    // Of a tracked change.
    word::ChangeAuthor authorOf(const PropRMark& change) const;
    word::TrackedChange changeOf(const Chp& chp, bool isDeletion) const;
    // The lines of a header, a footer or a text box. The file ends each with one more paragraph mark.
    std::unique_ptr<CLineList> convertGuardedStory(CpRange range, const StoryContext& context);

    CWpDocument& document;
    DocFile& file;
    word::FileMarks& fileMarks;
    FileNumbers& numbers;
    const bool marksPlaces;  // place_marks.h
    DocAttributes attributes;
    DocDrawings drawings;
    DocSections sections;
    TextMarks marks;

private:
    Story m_body;
    CpRange m_rest;  // of the body
};

}  // namespace kx::doc
