// A floating table is never divided, so one that an edit makes higher than the text of a page goes on in the
// text, as readers place it.
#pragma once

namespace kx {

class CFrame;
class CWpDocument;

// To be called after the layout of an edit within the step of the edit: checks the table that the frame is,
// and those whose cells it is in. Null is allowed.
void keepTablesDivisible(CWpDocument& document, const CFrame* frame);

}  // namespace kx
