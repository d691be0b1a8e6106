// Lines that stay together where a column ends: widows and orphans, and paragraphs that are kept whole or
// with the next.
#pragma once

namespace kx {

class CLine;
class CWpDocument;

// Given the first line that does not fit its frame, composed, answers the first that goes on to the next. The
// frame's first line always stays, and a rule that would move it does not apply.
CLine& applyKeepRules(const CWpDocument& document, CLine& overflow);

}  // namespace kx
