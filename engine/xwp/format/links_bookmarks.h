// The user's commands for hyperlinks and bookmarks. Each change is one undo step.
#pragma once

#include <cstdint>

#include "engine/common/text/ref_string.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CHyperlink;
class CWpDocument;

// The link at the caret or at the start of the selection, even if it ends just there. `marked` is set to its
// text with both marks. Null without one.
CHyperlink* findHyperlinkAtCaret(const CWpDocument& document, CRange& marked);

// Changes the link at the caret, makes the selected text or the selected frame a link, or inserts the text as
// a link. Of a link that is selected in part, only the selected words get the address, unless the text is
// that of the whole link. False, for example, within a comment.
bool insertHyperlink(CWpDocument& document, const RefString& address, const RefString& text);
// The linked text or frame stays. False for a memo.
bool removeHyperlink(CWpDocument& document);

// Around the selection or at the caret. False for a name that is in use.
bool addBookmark(CWpDocument& document, const RefString& name);
bool deleteBookmark(CWpDocument& document, const RefString& name);

}  // namespace kx
