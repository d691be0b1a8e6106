// Mends faults in the list of pages at which the PDF core would end the document.
#pragma once

class XRef;

namespace kx::pdf {

// Pages that are written in the list itself become objects of their own, entries without a page go, and a
// count that is too low is corrected. Only the root of the page tree is examined: programs that make such
// faults write no other nodes, and the tree of a long document would take long to read.
void MendPageTree(XRef& table);

}  // namespace kx::pdf
