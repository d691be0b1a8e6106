// Builds a document from its file: has the data shared by all its texts, and reads the body in steps.
//
// A step may yield, and the document may be shown meanwhile. So new lines are added to the document only at
// the end of a step, all at once.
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
    // The author of a tracked change.
    word::ChangeAuthor authorOf(const PropRMark& change) const;
    word::TrackedChange changeOf(const Chp& chp, bool isDeletion) const;
    // The lines of a header, a footer or a text box, without the extra paragraph mark that ends each of them
    // in the file.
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
