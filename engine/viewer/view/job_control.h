// Cancels jobs that become useless when the view changes. Jobs are started by api/loop/jobs.h.
#pragma once

namespace kx {

// False while a search, a print or a save runs, and when there is no document to work on.
bool CanStartEngineJob();

// Cancels the job that draws the view, if another one may start, and low-priority work on pages. Must be
// called before the view moves.
void AbortRenderJobs();

// Cancels the task that reads further pages, but only if the document is complete without it: otherwise an
// incomplete document could be saved.
void EndPageTask();

}  // namespace kx
