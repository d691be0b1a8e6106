// Loads pages of the open document, to show them or in the background. Pages come from the page store if they
// are cached there, else from the document's reader.
//
// A page that cannot be read is replaced with an empty one of its size, and Status().error has the error
// code.
#pragma once

#include <cstdint>
#include <memory>

namespace kx {

struct EngineContext;
class MemoPage;

// Loads a page for drawing or searching without showing it. Returns null beyond the last page.
std::shared_ptr<MemoPage> FetchPage(EngineContext& context, int32_t page);
// Makes a page loaded by FetchPage the current one.
void ShowFetchedPage(EngineContext& context, std::shared_ptr<MemoPage> page, int32_t number);
// Continues reading until all pages are known, and returns their number.
int32_t CountPages(EngineContext& context);

// Loads a page into the page store in advance. Returns false if it cannot be stored, or if memory is low.
bool LoadPageOnDemand(EngineContext& context, int32_t page);

// ---- Progressive loading
int32_t LoadNextPage(int32_t page);
void EndPageLoading();
bool IsDocumentFullyLoaded();
// Returns DocumentDriver::kStillLoading while the number is not known.
int32_t GetDocumentPageCount(const EngineContext& context);
int32_t GetLoadedPageCount();
// Continues reading until the page is known. Returns its number, or that of the last page if the document is
// shorter.
int32_t ReadUpTo(EngineContext& context, int32_t number);
// Returns false if there is no page to show.
bool LoadDocumentPage(EngineContext& context, int32_t page);

}  // namespace kx
