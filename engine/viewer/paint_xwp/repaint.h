// Repaints the page bitmap, but only the parts that have changed or were scrolled into view. RepaintXwpView
// (edit_workers.h) does this after an edit.
#pragma once

namespace kx {

class TextView;

// For a view that has only been scrolled since it was painted.
void RepaintScrolledView(TextView& view);

}  // namespace kx
