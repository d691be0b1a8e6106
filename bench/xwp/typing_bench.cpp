// A keystroke in the middle of a document of 300 pages, against one in a document of 3.

#include "bench/ratio.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/frame/page_frames.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {
namespace {

class TypedDocument {
public:
    explicit TypedDocument(int32_t pages) {
        initDocument(m_document, DocumentType::docx, PageDefaults::always);
        m_document.m_nDocKind = DocumentKind::text;
        rebuildPageBodyFrames(*m_document.m_Pages.getPage(1));
        layoutDocument(m_document);
        m_document.m_CmdEngine->m_szView = {1080, 1920};
        m_document.m_CmdEngine->updatePages();
        std::u16string text;
        for (int i = 0; i < 10; ++i)
            text +=
                u"A paragraph has words of many lengths, which run on over more than one line of the page, "
                u"as those of a report do.\n";
        while (m_document.m_Pages.getCount() < pages) insertText(m_document, text);
        editTextAt(m_document, {m_document.m_Pages.getPage((pages + 1) / 2)->getFirstLine(), 0});
    }

    // Leaves the text as it was.
    void typeAndDelete() {
        g_pCurrentDocument = &m_document;
        typeChar(m_document, 'x');
        deleteChar(m_document, Side::before);
    }

private:
    CWpDocument m_document;
};

void Keystroke(benchmark::State& state) {
    TypedDocument large(300), small(3);
    CompareTimes(
        state, [&] { large.typeAndDelete(); }, [&] { small.typeAndDelete(); });
}
BENCHMARK(Keystroke)->UseManualTime();

}  // namespace
}  // namespace kx
