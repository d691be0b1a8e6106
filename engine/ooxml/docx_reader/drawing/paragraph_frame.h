// The text box that framed paragraphs (w:framePr) stand in: a drop cap, a page number beside a footer, a note
// in the margin.
#pragma once

#include <memory>

namespace kx {
class CFrame;
class CLineList;
}  // namespace kx

namespace kx::docx {

class DocxModel;
struct DocxFrameProps;
struct StoryContext;

// Without a width of its own it is as wide as its longest paragraph, within the room that the story has.
std::unique_ptr<CFrame> CreateParagraphFrame(DocxModel& model, const StoryContext& context,
                                             const DocxFrameProps& props, std::unique_ptr<CLineList> lines);

}  // namespace kx::docx
