// Drawing objects that were copied in a workbook, for a text or slide.
#pragma once

namespace kx {

class CWpDocument;
namespace sheet {
class SheetClipboard;
}

// Charts and pictures arrive as such, pictures with their own files and their look. Other shapes are drawn,
// on a clear ground. Several lie as they did there. One by itself is placed on a slide like a new one, and
// stands in the text of a letter, which it would hide. False when there is none, or it cannot be pasted
// there.
bool PasteSheetObjects(CWpDocument& document, const sheet::SheetClipboard& copied);

}  // namespace kx
