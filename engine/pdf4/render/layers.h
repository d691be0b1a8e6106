// Shows the layers of a document as they are meant for the screen.
#pragma once

class PDFDoc;

namespace kx::pdf {

// The core starts with the layers that the document has switched on. Those whose state depends on the use get
// the one for viewing (ISO 32000-1 8.11.4.5): a layer may be for printing only.
void SetLayersForViewing(PDFDoc& document);

}  // namespace kx::pdf
