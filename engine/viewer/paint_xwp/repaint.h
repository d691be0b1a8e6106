// Repaints the page bitmap, but only the parts that have changed or were scrolled into view. RepaintXwpView
// (edit_workers.h) does this after an edit.
#pragma once

namespace kx {

class TextView;

// Loads and lays out what is in view, which may scroll it, and makes room for its picture. All repainting
// begins with this.
void PrepareXwpView(TextView& view);
// For a view that has only been scrolled since it was painted.
void RepaintScrolledView(TextView& view);

}  // namespace kx
