// Bringing the page bitmap up to date with the document, painting no more of it than has changed or has
// scrolled into view. RepaintXwpView (edit_workers.h) is the way in after an edit.
#pragma once

namespace kx {

class TextView;

// The view may have been scrolled since it was painted, and nothing else has changed.
void RepaintScrolledView(TextView& view);

}  // namespace kx
