// The common state of all frames during one run of the layout.
#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/task/task.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/compose/line_composer.h"
#include "engine/xwp/model/document.h"

namespace kx {

class LayoutPass {
public:
    explicit LayoutPass(CWpDocument& document, bool recomposesAll = false)
        : document(document), recomposesAll(recomposesAll), m_metrics(document) {
        // Nobody else can reach a document that is being opened, so the app need not wait for its first
        // pages.
        const bool isOpening = document.m_pDocFilter && document.m_nLaidOutPages == 0;
        if (!isOpening) m_noYield.emplace();
        if (document.m_bModified) m_wholeLayout.emplace();
    }

    CWpDocument& document;
    const bool recomposesAll;  // clean lines too

    // Marks a frame as being laid out while it lives. In a damaged file frames may be anchored in each other:
    // then it is false, and the frame must not be laid out.
    class Entered {
    public:
        Entered(LayoutPass& pass, CFrame& frame);
        ~Entered() { m_pass.m_open.pop_back(); }
        Entered(const Entered&) = delete;
        Entered& operator=(const Entered&) = delete;
        explicit operator bool() const { return m_isAllowed; }

    private:
        LayoutPass& m_pass;
        bool m_isAllowed;
    };
    // Whether so many of them are open that no work should be done twice.
    bool isDeep() const { return m_open.size() > kDeep; }

    // Whether the content of a frame was laid out for the place that it has, while these frames were open.
    // Text is measured far ahead of its line, and some is tried in several widths: without this, each level
    // of boxes within boxes would double the work.
    bool isLaidOut(const CFrame& frame) const;
    void noteLaidOut(const CFrame& frame);

    // The composer for the innermost of these frames.
    CLineComposer& getComposer();

    void noteChange(CPage* page, const VxRect& rect);
    void forgetPage(const CPage& page);
    // Notifies the document's observer.
    void reportChanges();

private:
    static constexpr size_t kDeep = 6;  // three tables in each other

    // What the layout of a frame's content depends on, besides the content.
    struct Setting {
        const CPage* page = nullptr;
        VxRect rect;       // at the page's corner if the content moves with the frame
        int32_t room = 0;  // in the text around it, if the frame is as wide as its own text
    };
    Setting settingOf(const CFrame& frame) const;
    void sizeInlineFrame(CFrame& frame);

    std::optional<NoYield> m_noYield;
    std::optional<CeilingLifted> m_wholeLayout;  // new text on its way to another page would be lost
    CharMetrics m_metrics;
    std::vector<CFrame*> m_open;
    std::unordered_map<const CFrame*, Setting> m_laidOut;
    std::deque<CLineComposer> m_composers;
    std::vector<std::pair<CPage*, VxRect>> m_changes;
};

}  // namespace kx
