// Opens DOCX files into the word processor's model (ECMA-376 17, WordprocessingML).
//
//   parts/     the records of the package's parts, each the handler of its own element
//   reader.h   has them all
//   model.h    what the build of one document shares; it reads the body in steps
//   story.h    a text of paragraphs and tables: the body, a cell, a header, a note, a text box
//   drawing/   pictures, shapes and text boxes, of DrawingML and of VML
//
// The reader only appends lines. Pages, and the positions of tables and notes, are determined by the layout.
#pragma once

#include <memory>
#include <string>

#include "engine/xwp/model/document_filter.h"

namespace kx {

class OpcPackage;

// An OpenFilter. The filter keeps the package open, since pictures are read from it when they are shown.
std::unique_ptr<DocumentFilter> DocxFileOpen(CWpDocument& document, const std::string& path,
                                             const std::string& password);
// The same for a package that is open.
std::unique_ptr<DocumentFilter> OpenDocxPackage(CWpDocument& document, std::unique_ptr<OpcPackage> package);

}  // namespace kx
