#include "engine/ooxml/xlsx_writer/source/source_anchors.h"

#include "engine/common/errors.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

bool SaysPlace(XmlSource element) {
    constexpr std::string_view kPlace[] = {"from", "to", "pos", "ext"};
    return std::ranges::count(kPlace, element.name()) > 0;
}

}  // namespace

SourceAnchors::SourceAnchors(SourceParts* source, const xlsSheet& sheet, const std::string& part,
                             const SourceLegacyShapes& legacyShapes)
    : m_sheet(source ? source->cells().find(sheet) : nullptr) {
    if (!m_sheet) return;
    OpcPackage& package = *source->file().package;
    const auto drawing = source->file().drawings.find(&sheet);
    const std::string own = package.findPart(m_sheet->part, {{"drawing"}});
    if (drawing == source->file().drawings.end() || !package.hasItem(own)) return;
    try {
        m_document = ReadSourcePart(package, own);
        const std::vector<XmlSource> anchors = XmlSource::RootOf(m_document).children();
        if (anchors.size() != drawing->second.anchorCount()) return;
        m_drawing = &drawing->second;
        for (size_t index = 0; index < anchors.size(); ++index) {
            if (!m_drawing->isAsRead(index, sheet, source->cells())) continue;
            if (legacyShapes.showsDeleted(anchors[index].text)) continue;
            m_texts[index] = ElementToday(anchors[index], source->cells(), *m_sheet);
            for (const xlsShapeBase* object : m_drawing->objectsOf(index)) m_anchorOf[object] = index;
        }
    } catch (const DamagedData&) {
        NoteCaughtError("save");
        source->noteLoss();
        m_texts.clear();
        m_anchorOf.clear();
        return;
    }
    source->copyLinks(own, part, [&](const OpcRelationship& link) {
        return std::ranges::any_of(m_texts, [&](const auto& anchor) {
            return anchor.second.find('"' + link.id + '"') != std::string::npos;
        });
    });
}

void SourceAnchors::addNamespaces(XmlElementNode& root) const {
    if (!isEmpty()) AddNamespacesOf(XmlSource::RootOf(m_document), root);
}

std::string SourceAnchors::takeUpTo(const xlsShapeBase& object, const std::string& place) {
    const size_t own = m_anchorOf.at(&object);
    std::string taken;
    while (!m_texts.empty() && m_texts.begin()->first < own &&
           m_drawing->objectsOf(m_texts.begin()->first).empty())
        taken += m_texts.extract(m_texts.begin()).mapped();
    auto anchor = m_texts.extract(own);
    if (anchor.empty()) return taken;
    if (!m_drawing->hasMoved(own)) return taken + anchor.mapped();
    std::string content(XmlSource{place}.content());
    for (const XmlSource& child : XmlSource{anchor.mapped()}.children())
        if (!SaysPlace(child)) content += child.text;
    return taken + XmlSource{place}.withContent(content);
}

std::string SourceAnchors::takeRest() {
    std::string taken;
    for (const auto& [number, text] : m_texts)
        if (m_drawing->objectsOf(number).empty()) taken += text;
    m_texts.clear();
    return taken;
}

}  // namespace kx::xlsx::writer
