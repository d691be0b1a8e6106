/*
 * Saves an open document and finds what the file has lost by comparing transcripts. LossOf takes
 * one before the save, one after it to see that the open document is unchanged, and one of the
 * file that OpenForEditing has read and laid out. An empty result means no difference.
 */
#include "tests/saving/save_loss.h"

#include <fstream>

#include "engine/api/state/globals.h"
#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/saving/random_runs.h"

namespace kx {

std::unique_ptr<CWpDocument> OpenForEditing(const std::string& path, const std::string& password) {
    auto document = DocumentOpenByType(path, ClassifyDocumentPath(path), password);
    document->m_CmdEngine->m_szView = {480, 800};
    if (!document->m_bSlides) document->m_nDocKind = DocumentKind::text;
    finishLoading(*document);
    document->m_CmdEngine->updatePages();
    return document;
}

static void WriteLines(const std::string& path, const std::vector<std::string>& lines) {
    std::ofstream file(path);
    for (const std::string& line : lines) file << line << '\n';
}

std::string LossOf(CWpDocument& document, const std::string& path, Detail detail) {
    resetEditState(document);
    const std::vector<std::string> edited = TranscriptOf(document, detail);
    // Set by hand, so that a document without edits is saved as well.
    document.m_bModified = true;
    SaveAsDispatch(document, path);
    const std::string change = DifferenceOf(edited, TranscriptOf(document, detail));
    if (!change.empty()) return "the save has changed the open document\n" + change;
    document.m_Name = Utf8ToRefString(path);
    // The file is opened with the password the document itself carries.
    const std::string password = Utf16ToUtf8(document.m_LockPassword);
    const std::vector<std::string> saved = TranscriptOf(*OpenForEditing(path, password), detail);
    const std::string loss = DifferenceOf(edited, saved);
    // KX_KEEP names a folder for both full transcripts, as the result shows only the first few
    // differing lines. It must exist, since ofstream creates no folders.
    if (const std::string folder = Option("KX_KEEP", ""); !loss.empty() && !folder.empty()) {
        WriteLines(folder + "/was.txt", edited);
        WriteLines(folder + "/is.txt", saved);
    }
    return loss;
}

}  // namespace kx
