// Lines that stay together where a column ends: widows and orphans, and paragraphs that are kept whole or
// with the next.
#pragma once

namespace kx {

class CLine;
class CWpDocument;

// `overflow` is the first line that does not fit into its frame. Returns the first line that must move to the
// next frame. A rule that would move the frame's first line does not apply.
CLine& applyKeepRules(const CWpDocument& document, CLine& overflow);

// The first of the lines above a section that must stay with its first one, although this begins in other
// columns. Null if there are none, or if they begin the page.
CLine* findHeadingOf(const CWpDocument& document, const CLine& section);

}  // namespace kx
