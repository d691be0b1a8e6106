// Which notes of the file the notes of a document are. All get other numbers when one is added or removed, so
// they are told by their texts.
#pragma once

#include "engine/ooxml/writer/docx/source_file.h"
#include "engine/xwp/export/content_hash.h"
#include "engine/xwp/export/sections.h"

namespace kx::docx_writer {

// Empty for a file that cannot be taken over. No two notes have had the same number.
FormerNotes FindFormerNotes(const CWpDocument& document, const DocumentText& text, SourceFile& file);

}  // namespace kx::docx_writer
