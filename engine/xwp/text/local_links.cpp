/*
 * Replaces the whole paths in a document's links by relative ones for as long as the object lives,
 * and puts them back when it ends. The links must outlive it, since it holds plain pointers to
 * them.
 */
#include "engine/xwp/text/local_links.h"

#include "engine/common/text/utf8.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

namespace {

// Files that have only the root in common with the folder keep their path.
std::string WayFrom(std::string_view folder, std::string_view target) {
    // From "/a/b/" to "/a/c/x.png", one folder is dropped and the result is "../c/x.png". The
    // folder keeps its slash at the end, so that "/a/b/" does not match "/a/bc/x.png".
    std::string way;
    while (folder.size() > 1 && !target.starts_with(folder)) {
        folder.remove_suffix(1);
        folder = folder.substr(0, folder.rfind('/') + 1);
        way += "../";
    }
    return folder.size() > 1 ? way.append(target.substr(folder.size())) : std::string(target);
}

}  // namespace

LinksFromFolder::LinksFromFolder(const CWpDocument& document, std::string_view path) {
    const std::string_view folder = path.substr(0, path.rfind('/') + 1);
    for (const auto& field : *document.m_FieldList) {
        auto* link = dynamic_cast<CHyperlink*>(field.get());
        if (!link || link->m_nLinkType != LinkType::web || !link->m_strTarget.view().starts_with(u'/'))
            continue;
        const std::string way = WayFrom(folder, Utf16ToUtf8(link->m_strTarget));
        m_wholePaths.emplace_back(link, std::exchange(link->m_strTarget, Utf8ToRefString(way)));
    }
}

LinksFromFolder::~LinksFromFolder() {
    for (auto& [link, path] : m_wholePaths) link->m_strTarget = path;
}

}  // namespace kx
