// A single picture as a document of one page, as large as the picture is at 96 pixels per inch.
#pragma once

#include <optional>

#include "engine/image/codec/image_detect.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenPictureReader(const DocumentFile& file, MemoObject& document);

// What the open picture is; nothing when the document is none.
std::optional<ImageInfo> GetImageDocumentInfo(const PageView& view);

}  // namespace kx
