// Opens presentations of both formats. The editor uses them as pages of the word processor; while a
// presentation is only viewed, each unchanged slide is converted directly to a page of objects.
#pragma once

#include <memory>
#include <string>

#include "engine/viewer/memo/document_reader.h"

namespace kx {

class CWpDocument;
class DocumentFilter;

// The format is detected from the content of the file, not from its name. An OpenFilter
// (xwp/model/document_filter.h).
std::unique_ptr<DocumentFilter> OpenPresentationFilter(CWpDocument& document, const std::string& path,
                                                       const std::string& password);

std::unique_ptr<DocumentReader> OpenSlidesReader(const DocumentFile& file, MemoObject& pages);

}  // namespace kx
