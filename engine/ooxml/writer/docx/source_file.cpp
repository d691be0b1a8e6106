/*
 * Gives the writer the text of the parts a document was loaded from, so that unchanged pieces can
 * be taken over from it. SourceFile looks up a part by its frame or kind, reads it once and
 * remembers it, or the failure to read it, under a key. Each SourceFilePart ties the text to the
 * places recorded on loading, all of them offsets into that text, and answers which blocks, runs
 * and tables lie in a range. If the main part cannot be used, the lookups by frame and by kind
 * find nothing.
 */
#include "engine/ooxml/writer/docx/source_file.h"

#include <algorithm>
#include <new>

#include "engine/common/errors.h"
#include "engine/common/xml/namespaces.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"

namespace kx::docx_writer {
namespace {

constexpr std::string_view kDeclaration = "xmlns:";

// The text may refer to entities that only its document type declares, which no saved part has.
bool HasDocumentType(std::string_view text) { return text.find("<!DOCTYPE") < text.find("<w:"); }

// Each hit leads back to the start of its tag, whose attributes are then read properly. If a
// prefix is declared more than once, the first declaration in the text is kept.
std::map<std::string, std::string> NamespacesIn(std::string_view element) {
    std::map<std::string, std::string> found;
    for (size_t at = 0; (at = element.find(kDeclaration, at)) != element.npos; at += kDeclaration.size())
        for (const XmlSource::Attribute& each :
             XmlSource{element.substr(element.rfind('<', at))}.attributes())
            if (each.name.starts_with(kDeclaration)) found.emplace(each.name, each.value);
    return found;
}

}  // namespace

// Finds values without parsing. A blank before the name and an equals sign behind it are required,
// so for w:id the tag <a w:id="7" w:idx="8"> gives only 7. The search starts at 1 because the
// character before a hit is looked at. The values refer to the markup and must not outlive it.
std::vector<std::string_view> ValuesOf(std::string_view attribute, std::string_view markup) {
    constexpr std::string_view kBlanks = " \t\r\n";
    std::vector<std::string_view> values;
    for (size_t at = 1; (at = markup.find(attribute, at)) != markup.npos;) {
        const bool isName = kBlanks.find(markup[at - 1]) != kBlanks.npos;
        at += attribute.size();
        const size_t equals = markup.find_first_not_of(kBlanks, at);
        if (!isName || equals == markup.npos || markup[equals] != '=') continue;
        const size_t quote = markup.find_first_of("\"'", equals);
        if (quote == markup.npos) break;
        // Without a closing quote the value goes on to the end of the markup, and the search ends
        // there.
        at = std::min(markup.find(markup[quote], quote + 1), markup.size());
        values.push_back(markup.substr(quote + 1, at - quote - 1));
    }
    return values;
}

// m_root and m_namespaces are made from m_text, so the members must be declared in this order. The
// blocks are pointers into places, which has to outlive the part.
SourceFilePart::SourceFilePart(std::string name, std::string text, const docx::SourcePart* places)
    : m_name(std::move(name)),
      m_text(std::move(text)),
      m_root(XmlSource::RootOf(m_text)),
      m_places(places),
      m_namespaces(NamespacesIn(m_root.text)) {
    if (places)
        for (const docx::SourceBlock& block : places->blocks) m_blocks.push_back(&block);
    // The binary searches below rely on this order.
    std::ranges::stable_sort(m_blocks, {}, &docx::SourceBlock::start);
}

// Gives the outermost blocks that lie completely in the range, in order and without overlaps. With
// blocks at 10-50, 10-80, 20-30 and 80-90 in a range of 0-100, 10-80 replaces 10-50, 20-30 is
// skipped as part of it, and 80-90 is added.
std::vector<const docx::SourceBlock*> SourceFilePart::blocksWithin(size_t start, size_t end) const {
    std::vector<const docx::SourceBlock*> found;
    for (auto next = std::ranges::lower_bound(m_blocks, start, {}, &docx::SourceBlock::start);
         next != m_blocks.end() && (*next)->start < end; ++next) {
        if ((*next)->end > end) continue;  // it begins with this text, and goes on
        // If two blocks begin at the same place, the longer one holds the other.
        if (!found.empty() && (*next)->start == found.back()->start && (*next)->end > found.back()->end)
            found.back() = *next;
        else if (found.empty() || (*next)->start >= found.back()->end)
            found.push_back(*next);
    }
    return found;
}

std::vector<const docx::SourceBlock*> SourceFilePart::listItemsWithin(const docx::SourceBlock& block) const {
    std::vector<const docx::SourceBlock*> items;
    for (auto next = std::ranges::lower_bound(m_blocks, block.start, {}, &docx::SourceBlock::start);
         next != m_blocks.end() && (*next)->end <= block.end; ++next)
        if ((*next)->item.list != 0 && (*next)->look.list != 0) items.push_back(*next);
    // By their ends, an item that holds other items comes after them.
    std::ranges::stable_sort(items, {}, &docx::SourceBlock::end);
    return items;
}

std::span<const TableHash> SourceFilePart::tablesOf(const docx::SourceBlock& block) const {
    const auto found = m_places->tables.find(block.start);
    return found == m_places->tables.end() ? std::span<const TableHash>() : found->second;
}

// Three results are possible: nothing if no run of the paragraph fits, an empty element if the
// fitting run has no properties, and otherwise its properties. An offset of 0 can stand for none,
// since the text never begins with them.
std::optional<XmlSource> SourceFilePart::propertiesOfRun(XmlSource paragraph, int32_t look,
                                                         docx::LetterKinds letters, int32_t details) const {
    const size_t start = placeOf(paragraph), end = start + paragraph.text.size();
    const auto first = std::ranges::lower_bound(m_places->runs, start, {}, &docx::SourceRun::start);
    for (auto run = first; run != m_places->runs.end() && run->start < end; ++run) {
        if (run->look != look || run->details != details || !run->letters.contains(letters)) continue;
        if (run->properties == 0) return XmlSource();
        return XmlSource::RootOf(std::string_view(m_text).substr(run->properties));
    }
    return std::nullopt;
}

// Blanks between the two do not matter, but any tag does, such as a bookmark, since it would be
// lost if they were treated as adjoining.
bool SourceFilePart::areNeighbours(const docx::SourceBlock& before, const docx::SourceBlock& block) const {
    return before.end <= block.start &&
           std::string_view(m_text).substr(before.end, block.start - before.end).find('<') == m_text.npos;
}

// For an unknown id the result is the end of the text, which lies behind every real place.
size_t SourceFilePart::placeOfComment(std::string_view id) const {
    for (const XmlSource& reference : m_root.descendants("commentReference"))
        if (reference.attribute("w:id") == id) return placeOf(reference);
    return m_text.size();
}

SourceFile::SourceFile(const CWpDocument& document, OpcPackage* package)
    : m_package(package),
      m_text(package && document.m_nLoadStatus >= 0 ? docx::SourceText::of(document) : nullptr) {
    // m_main is only set together with m_text, so the other methods can test m_main alone before
    // they use either.
    if (m_text) m_main = findPart(package->mainPart());
    if (!m_text) return;
    m_lists.emplace(m_text->numbering());
    // If several blocks with the same list in their look have different lists in the file, the
    // first one decides.
    if (const docx::SourcePart* part = m_text->findPart(package->mainPart()))
        for (const docx::SourceBlock& block : part->blocks)
            if (block.item.list != 0) m_listIds.try_emplace(block.look.list, block.item.list);
}

const SourceFilePart* SourceFile::findPartOf(const CFrame* frame) {
    const docx::SourceText::FramePart* part =
        m_main && frame ? m_text->findPartOfFrame(frame->getId()) : nullptr;
    if (m_main && frame && !part)
        part = m_text->findPartOfFrame(frame->m_nLinkId);  // for pages of another format
    // The frame's id is part of the key, because two frames can come from one part and each brings
    // its own places.
    return part ? find(part->name + '#' + std::to_string(frame->getId()), part->name, &part->places)
                : nullptr;
}

const SourceFilePart* SourceFile::find(const std::string& key, const std::string& name,
                                       const docx::SourcePart* places) {
    // The entry is made before reading. A part that is missing, damaged or unsuitable leaves it
    // empty, so it is neither read nor reported again.
    const auto [known, isNew] = m_parts.try_emplace(key);
    std::optional<SourceFilePart>& part = known->second;
    if (!isNew || !m_package->hasItem(name)) return part ? &*part : nullptr;
    try {
        std::string text = ReadXmlPart(*m_package, name);
        if (!HasDocumentType(text) && XmlSource::RootOf(text).attribute("xmlns:w") == NamespaceOf("w"))
            part.emplace(name, std::move(text), places);
    } catch (const EngineError&) {
        NoteCaughtError("DOCX source");
    } catch (const std::bad_alloc&) {  // the part is written anew, which takes less memory
        NoteCaughtError("DOCX source");
    }
    return part ? &*part : nullptr;
}

const SourceFilePart* SourceFile::findChild(std::string_view kind) {
    return m_main ? findPart(m_package->findPart({{kind}})) : nullptr;
}

}  // namespace kx::docx_writer
