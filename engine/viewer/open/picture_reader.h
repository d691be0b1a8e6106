// Opens a single picture as a document of one page, with the size of the picture at 96 pixels per inch.
#pragma once

#include <optional>

#include "engine/image/codec/image_detect.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenPictureReader(const DocumentFile& file, MemoObject& document);

// The properties of the open picture; empty if the document is not a picture.
std::optional<ImageInfo> GetImageDocumentInfo(const PageView& view);

}  // namespace kx
