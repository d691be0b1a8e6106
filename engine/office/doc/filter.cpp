#include "engine/office/doc/filter.h"

#include "engine/common/stream/file.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/doc/reader/converter.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace doc {

DocFilter::DocFilter(std::shared_ptr<CStream> file) : m_file(std::make_unique<DocFile>(std::move(file))) {}

DocFilter::~DocFilter() = default;

bool DocFilter::load(CWpDocument& document, int32_t pageLimit) {
    if (m_isDone) return true;
    if (!m_converter) m_converter = std::make_unique<DocToXwpConverter>(document, *m_file, *this);
    m_isDone = m_converter->convertStep(pageLimit);
    if (m_isDone) m_converter.reset();
    return m_isDone;
}

}  // namespace doc

std::unique_ptr<DocumentFilter> DocFileOpen(CWpDocument& document, const std::string& path,
                                            const std::string& password) {
    if (!password.empty()) GetDecryptionContext().setPassword(password);
    auto filter = std::make_unique<doc::DocFilter>(std::make_shared<CFile>(path, FileMode::read));
    document.m_LockPassword = RefString(filter->file().password);
    document.m_bLocked = !document.m_LockPassword.isEmpty();
    return filter;
}

}  // namespace kx
