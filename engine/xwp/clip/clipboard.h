// Copy, cut, paste, and moving text. The engine keeps one clip for all documents (EngineGlobals::clip).
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace kx {

class CClipContent;
class CLocation;
class CWpDocument;
struct TextFragment;

// Copies the selected cells, frames or text. Null when nothing is selected.
std::unique_ptr<CClipContent> copyToClip(CWpDocument& document, bool isCut = false);
// Stores this as the engine's clip. False, and the old clip is kept, without a selection. The whole text of a
// note is copied with the objects beside it, but these stay there when it is cut.
bool copySelection(CWpDocument& document);
bool copyForCut(CWpDocument& document);
// The second half of a cut.
bool deleteCut(CWpDocument& document);
// What the app's clipboard holds in place of objects without text. It is no text to paste. Empty after
// another copy.
std::string& nameOfCopiedObjects();
// Whether its end is more than ten pages behind its start. The app may show a warning then.
bool isLargeSelection(const CWpDocument& document);

// ---- Each is one undo step, and replaces the selection. On a slide without a caret, text is pasted into a
// new text box.

// Paragraphs that are pasted with their mark keep their format. Notes are renumbered; outside of the
// document's own text and its tables their references are left out.
bool pasteClip(CWpDocument& document, const CClipContent& clip);
// A fragment of this document with one inline frame. A table gets its own paragraph, with the caret behind
// it. One that comes from a clip keeps its place between the margins.
bool pasteAtCaret(CWpDocument& document, TextFragment object, const CClipContent* clip = nullptr,
                  std::optional<int32_t> paraAttr = {});
// Pastes the engine's clip.
bool PasteClipboard(CWpDocument& document);
bool pastePlainText(CWpDocument& document, std::u16string_view text);
// Only the words of the clip: in a list without the labels that its items had. Where no text is written in,
// copied objects arrive as such.
bool pasteClipAsText(CWpDocument& document, const CClipContent& clip);

// The selected text, which stays selected. False for a target within it, and for one where its notes would
// be lost.
bool moveSelectionTo(CWpDocument& document, const CLocation& target);

}  // namespace kx
