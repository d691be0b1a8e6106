// Mends faults in the page tree at which the PDF core would end the document, or leave it without pages.
#pragma once

class XRef;

namespace kx::pdf {

// Pages that are written in a list of pages become objects of their own, entries without a page go, and wrong
// counts are corrected. A node that is lost is made anew from the pages that name it as their parent. Reads
// the nodes of the tree, but hardly a page: a long document has to open quickly.
void MendPageTree(XRef& table);

// Removes the entries of pages for which the core would refuse these and all later ones. Reads every page, so
// it is for documents in which the core has failed to find one.
void MendPages(XRef& table);

}  // namespace kx::pdf
