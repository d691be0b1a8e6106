// Ending the work that a change of the view makes useless. Starting it is the business of api/loop/jobs.h.
#pragma once

namespace kx {

// False while a search, a print or a save runs, and when there is no document to work on.
bool CanStartEngineJob();

// Ends the job that draws the view, where another may start, and work on pages that can wait. To be called
// before the view moves.
void AbortRenderJobs();

// What reads further pages is ended only when the document is complete without them: half of it would be
// saved.
void EndPageTask();

}  // namespace kx
