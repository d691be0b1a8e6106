// What is on every page of a section below its text: the document's background.
#pragma once

#include <memory>

namespace kx {
class CFrame;
}

namespace kx::docx {

class DocxModel;

// For the master page of the section that begins. Mostly null.
std::unique_ptr<CFrame> CreateBackgroundFrame(DocxModel& model);

}  // namespace kx::docx
