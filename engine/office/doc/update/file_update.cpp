#include "engine/office/doc/update/file_update.h"

#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/office/doc/update/updated_file.h"
#include "engine/office/doc/writer/collect_stories.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/text/style_list.h"

namespace kx::doc {

namespace {

// The document as the file has it, with the places of its text.
class FormerDocument {
public:
    explicit FormerDocument(const DocFilter& source) {
        initDocument(m_document, DocumentType::doc);
        auto filter = std::make_unique<DocFilter>(source);
        const FileNumbers& numbers = filter->numbers();
        m_document.m_pDocFilter = std::move(filter);
        while (!m_document.m_pDocFilter->load(m_document, DocumentFilter::kAllPages)) {
        }
        text.emplace(m_document, &numbers);
        collectStories(*text);
    }

private:
    CWpDocument m_document;

public:
    std::optional<DocWriterState> text;
};

// ---- What lies beside the text

// Which stories of headers and footers there are.
std::vector<bool> HeadersOf(const DocWriterState& state) {
    ByteWriter bytes;
    state.headerTexts.write(bytes, UINT32_MAX);
    const Plex plex(ByteReader(bytes.data()), 0);
    std::vector<bool> haveText;
    for (size_t story = 0; story + 1 < plex.count(); ++story)
        haveText.push_back(plex.position(story + 1) > plex.position(story));
    return haveText;
}

bool HaveSameStyles(const DocWriterState& former, const DocWriterState& present) {
    const auto styleAt = [](const DocWriterState& state, size_t istd) {
        return state.document.m_StyleList->findById(state.numbers->styles[istd]);
    };
    for (size_t istd = 0; istd < former.numbers->styles.size(); ++istd) {
        const bool isInFile = former.numbers->styles[istd] != CStyle().id;
        if (!isInFile) continue;
        const CStyle *was = styleAt(former, istd), *is = styleAt(present, istd);
        if (!was != !is || (was && !was->sameFormat(*is))) return false;
    }
    return true;
}

bool HaveSameSections(const DocFile& file, const DocWriterState& former, const DocWriterState& present) {
    const size_t count = former.sections.size();
    return count == present.sections.size() &&
           (count == file.sections.size() || std::ranges::equal(former.sections, present.sections, {},
                                                                &SectionRecord::sep, &SectionRecord::sep));
}

// Pages may be set up in another way, but not divided.
bool CanUpdate(const DocFile& file, const DocWriterState& former, const DocWriterState& present) {
    const auto hasMirroredMargins = [](const DocWriterState& state) {
        return state.text.sections.front().format.mirrorsMargins;
    };
    return HaveSameSections(file, former, present) && former.dop == present.dop &&
           hasMirroredMargins(former) == hasMirroredMargins(present) &&
           HeadersOf(former) == HeadersOf(present) &&
           former.document.m_nBackgroundColor == present.document.m_nBackgroundColor &&
           HaveSameStyles(former, present);
}

// Keeps the embedded objects of the file, except those that the user has deleted.
void KeepObjects(const DocFile& file, const DocWriterState& former, DocWriterState& present) {
    const std::set<uint32_t> known = std::exchange(present.objects, {});
    for (const uint32_t number : file.objectNumbers())
        if (known.contains(number) || !former.objects.contains(number)) present.objects.insert(number);
}

// In either text, the lists that the file lacks are numbered alike. Those of the former one that are no
// longer the same get a number that no list has.
void TellNewListsApart(size_t inFile, DocWriterState& former, const DocWriterState& present) {
    constexpr uint16_t kBeyondAll = 1 << 12;
    const std::vector<ListDefinition>&was = former.lists.tables().definitions,
          &is = present.lists.tables().definitions;
    if (was.empty()) return;
    const auto numberOf = [&](uint16_t ilfo) -> uint16_t {
        const size_t index = ilfo - inFile - 1;
        const bool isSame = index < std::min(was.size(), is.size()) && was[index].levels == is[index].levels;
        return ilfo <= inFile || isSame ? ilfo : ilfo + kBeyondAll;
    };
    for (size_t part = 0; part < kTextPartCount; ++part)
        former[static_cast<TextPart>(part)].renumberLists(numberOf);
}

}  // namespace

// In a damaged file, a part of the text may not end with a paragraph, or the last one may have no properties.
// It is sound again once it is written anew.
static bool HasWholeText(const DocFile& file) {
    const auto endsParagraph = [&](CpRange text) {
        return text.isEmpty() || file.findParagraphEnd(text.end - 1).has_value();
    };
    const CpRange whole{0, static_cast<Cp>(file.textOf({0, UINT32_MAX}).size())};
    for (size_t part = 0; part < kTextPartCount; ++part)
        if (!endsParagraph(file.rangeOf(static_cast<TextPart>(part)))) return false;
    return !whole.isEmpty() && endsParagraph(whole);
}

bool UpdateFile(const DocFilter& source, DocWriterState& present, CStream& wordDocument, CStream& table,
                CStream& data) {
    const DocFile& file = source.file();
    if (!HasWholeText(file)) return false;
    collectStories(present);
    std::optional<FileEdits> edits;
    {
        const NoYield wholly;  // the app must not meet the other document
        const ScopedValue quiet(GetWpSettings().invalidationSuppressed, true);
        const ScopedValue unrecorded(GetWpSettings().undoSuppressed, true);
        FormerDocument former(source);
        KeepObjects(file, *former.text, present);
        if (!CanUpdate(file, *former.text, present)) return false;
        TellNewListsApart(file.lists.overrides.size(), *former.text, present);
        std::optional<TextChanges> changes = FindTextChanges(file, *former.text, present);
        if (!changes) return false;
        edits.emplace(
            FileEdits{std::move(*changes), {*former.text, present}, std::move(former.text->sections)});
    }
    WriteUpdatedFile(file, *edits, present, wordDocument, table, data);
    return true;
}

}  // namespace kx::doc
