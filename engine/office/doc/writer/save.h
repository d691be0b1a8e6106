// Saves a word-processor document as a DOC file.
//
//   writer_state.h      what one save collects: the parts of the text with their properties, and what these
//                       refer to
//   collect_stories.h   fills that; stories.h writes each text, and tables, lists, sections and drawings have
//                       a file each
//   streams.h           lays it all into the three streams
//
// The file has the styles that paragraphs name, and the document's password.
#pragma once

#include <string>

namespace kx {

class CStream;
class CWpDocument;

// A WriteDocument. A DOC file that has not changed is copied.
void DocFileSave(CWpDocument& document, const std::string& path);

namespace doc {

// The whole compound file. Throws EngineError. May yield.
void WriteDocFile(CWpDocument& document, CStream& out);

}  // namespace doc

}  // namespace kx
