// Laying text out again after a change.
#pragma once

namespace kx {

class CLine;
class CWpDocument;

// Composes the text from a line on, into the frames and pages that follow, up to `last` or as far as anything
// changes. Answers the line where it stopped, null at the end of the text.
CLine* reflowFrom(CWpDocument& document, CLine* first, CLine* last = nullptr);

}  // namespace kx
