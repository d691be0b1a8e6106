// Makes pages of the open document current, and reads those that nobody looks at yet. Pages come from the
// store when they are kept there, else from the document's reader.
//
// A page that cannot be read costs that page only: an empty one of its size takes its place, and
// Status().error says why.
#pragma once

#include <cstdint>
#include <memory>

namespace kx {

struct EngineContext;
class MemoPage;

// One page by itself, for those who draw or search it; the view stays as it is. Null beyond the last page.
std::shared_ptr<MemoPage> FetchPage(EngineContext& context, int32_t page);
// Makes such a page the current one.
void ShowFetchedPage(EngineContext& context, std::shared_ptr<MemoPage> page, int32_t number);
// Reads on until all pages are known.
int32_t CountPages(EngineContext& context);

// One page before it is shown. False when it cannot be kept, or not now because memory is low.
bool LoadPageOnDemand(EngineContext& context, int32_t page);

// ---- Read on
int32_t LoadNextPage(int32_t page);
void EndPageLoading();
bool IsDocumentFullyLoaded();
// DocumentDriver::kStillLoading while it is not known.
int32_t GetDocumentPageCount(const EngineContext& context);
int32_t GetLoadedPageCount();
// Answers that number, or the last page's when the document ends before it.
int32_t ReadUpTo(EngineContext& context, int32_t number);
// False when there is no page to show.
bool LoadDocumentPage(EngineContext& context, int32_t page);

}  // namespace kx
