/*
 * Reads the comments part of a sheet twice, as records and as raw XML, and pairs the two by their
 * index. `find` looks for a comment among the records and answers with the XML at the same index.
 * If either reading fails, no elements are held, and the lookups come back empty.
 */
#include "engine/ooxml/xlsx_writer/source/source_comments.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/ooxml/xlsx_reader/comments_part.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"

namespace kx::xlsx::writer {

using namespace sheet;

SourceComments::SourceComments(const SourceParts* source, const xlsSheet& sheet) {
    const SourceSheet* file = source ? source->cells().find(sheet) : nullptr;
    if (!file || sheet.comments.comments.empty()) return;
    OpcPackage& package = *source->file().package;
    const std::string part = package.findPart(file->part, {{"comments"}});
    if (!package.hasItem(part)) return;
    CellCommentReader reader(m_asRead);
    if (!package.parseItem(part, {&reader})) return;
    try {
        m_text = ReadSourcePart(package, part);
        m_elements = XmlSource::RootOf(m_text).child("commentList").children("comment");
    } catch (const DamagedData&) {
        NoteCaughtError("save");
    }
    // With different counts an index could lead to the XML of another comment, so none is used.
    if (m_elements.size() != m_asRead.comments.size()) m_elements.clear();
}

SourceComments::Entry SourceComments::find(const CellCommentRecord& comment) const {
    const auto isSame = [&](const CellCommentRecord& other) {
        return other.author == comment.author && other.runs == comment.runs;
    };
    const std::vector<CellCommentRecord>& all = m_asRead.comments;
    if (m_elements.empty()) return {};
    // If several comments read the same, that of this cell is preferred.
    auto found = std::ranges::find_if(
        all, [&](const CellCommentRecord& other) { return other.cell == comment.cell && isSame(other); });
    // A comment that has moved still gets its old XML; `cell` in the entry then differs from where
    // it is today.
    if (found == all.end()) found = std::ranges::find_if(all, isSame);
    return found == all.end() ? Entry() : Entry{m_elements[found - all.begin()], found->cell};
}

void SourceComments::addNamespaces(XmlElementNode& root) const {
    // The copied elements use the prefixes that the root of their part declares.
    if (!m_elements.empty()) AddNamespacesOf(XmlSource::RootOf(m_text), root);
}

}  // namespace kx::xlsx::writer
