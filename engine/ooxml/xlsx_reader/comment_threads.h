// What was said and answered about a cell ([MS-XLSX] 2.6.203 CT_ThreadedComment). The comment of the cell
// sums it up for programs that know no threads, unless whoever wrote the file has left it empty: then this
// does.
#pragma once

#include <map>

#include "engine/common/xml/element_handler.h"
#include "engine/sheet/model/comments.h"

namespace kx::xlsx {

// The author of a comment that sums up a thread, by the id of its first entry.
inline RefString AuthorOfThread(const RefString& id) { return "tc=" + id; }

class CommentThreadReader : public ElementHandler {
public:
    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

    void sumUpIn(sheet::CellCommentList& comments) const;

private:
    struct Thread {
        RefString id;
        RefString text;
    };
    std::map<sheet::CellPosition, Thread> m_threads;
    Thread* m_current = nullptr;
};

}  // namespace kx::xlsx
