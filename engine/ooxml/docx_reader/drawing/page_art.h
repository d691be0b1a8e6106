// What stands on every page of a section below its text: the document's background, and the page borders.
#pragma once

#include <memory>
#include <vector>

namespace kx {
class CFrame;
}

namespace kx::docx {

class DocxModel;

// For the master page of the section that begins, from the back to the front. Mostly there are none.
std::vector<std::unique_ptr<CFrame>> CreatePageArt(DocxModel& model);

}  // namespace kx::docx
