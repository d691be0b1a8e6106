// The streams of an edited file: its text with the changes, and all structures that name places in it.
#pragma once

#include "engine/office/doc/update/drawing_update.h"
#include "engine/office/doc/update/text_changes.h"

namespace kx::doc {

struct FileEdits {
    TextChanges text;
    ShapeEdits shapes;
    std::vector<SectionRecord> formerSections;  // as the document had them when it was read
};

// The streams are empty ones. May yield.
void WriteUpdatedFile(const DocFile& file, const FileEdits& edits, DocWriterState& present,
                      CStream& wordDocument, CStream& table, CStream& data);

}  // namespace kx::doc
