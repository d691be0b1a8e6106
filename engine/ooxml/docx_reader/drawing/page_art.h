// Creates the document's background, which is behind the text of every page of a section.
#pragma once

#include <memory>

namespace kx {
class CFrame;
}

namespace kx::docx {

class DocxModel;

// For the master page of the current section. Null for a document without a background.
std::unique_ptr<CFrame> CreateBackgroundFrame(DocxModel& model);

}  // namespace kx::docx
