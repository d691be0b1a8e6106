// The user's commands for hyperlinks and bookmarks. Each change is one step of the history.
#pragma once

#include <cstdint>

#include "engine/common/text/ref_string.h"
#include "engine/xwp/text/range.h"

namespace kx {

class CHyperlink;
class CWpDocument;

// The link at the caret or at the start of the selection, or that ends just there, and its text with both
// marks. Null without one.
CHyperlink* findHyperlinkAtCaret(const CWpDocument& document, CRange& marked);

// Changes the link at the caret, makes one of the selected text or the selected frame, or inserts the text as
// one.
bool insertHyperlink(CWpDocument& document, const RefString& address, const RefString& text);
// A frame stays; linked text goes with its link.
bool removeHyperlink(CWpDocument& document);

// Around the selection or at the caret. False for a name that is in use.
bool addBookmark(CWpDocument& document, const RefString& name);
bool deleteBookmark(CWpDocument& document, const RefString& name);

}  // namespace kx
