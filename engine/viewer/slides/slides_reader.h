// Presentations of both formats. The editor has them as pages of the word processor; while one is only shown,
// the viewer gets each slide that is as its file has it as a page of objects.
#pragma once

#include <memory>
#include <string>

#include "engine/viewer/memo/document_reader.h"

namespace kx {

class CWpDocument;
class DocumentFilter;

// By what the file holds, whatever its name says. An OpenFilter (xwp/model/document_filter.h).
std::unique_ptr<DocumentFilter> OpenPresentationFilter(CWpDocument& document, const std::string& path,
                                                       const std::string& password);

std::unique_ptr<DocumentReader> OpenSlidesReader(const DocumentFile& file, MemoObject& pages);

}  // namespace kx
