/*
 * Finds what an edited document has changed in the file it was read from, as stretches of the file
 * to replace, and gives nothing when the changes cannot be told that way. The main text and the
 * headers are compared first, since notes, comments and shapes are judged by whether their signs
 * there are gone. Stories of deleted notes and text boxes are then taken out of the former state,
 * so that what is left of those parts can be compared. The results gather in m_found, which is
 * sorted and checked for overlaps at the end.
 */
#include "engine/office/doc/update/text_changes.h"

#include <algorithm>
#include <array>

#include "engine/office/doc/reader/drawings.h"
#include "engine/office/doc/update/part_comparer.h"

namespace kx::doc {

namespace {

constexpr size_t kAtrdSize = 30;

std::vector<Cp> ReferencesOf(const NotePlexes& notes) {
    ByteWriter bytes;
    // The positions are got by writing the plex out and reading it back, with two bytes of data
    // for a reference.
    notes.references.write(bytes, 0);
    const Plex plex(ByteReader(bytes.data()), sizeof(uint16_t));
    std::vector<Cp> places;
    for (size_t index = 0; index < plex.count(); ++index) places.push_back(plex.position(index));
    return places;
}

// Framed paragraphs are not shapes in the file, which has their text where that of the page is.
bool HasMovedParagraphFrame(const DocWriterState& state) {
    const auto isMoved = [](const PlacedShape* shape) {
        // The two text flags are masked out; another edit flag on a framed paragraph makes find()
        // give up.
        return (shape->spid & kFramedText) &&
               (shape->frame->m_nEditFlags & ~(kTextEdited | kTextRestructured));
    };
    return std::ranges::any_of(state.drawings.shapesOf(TextPart::main), isMoved) ||
           std::ranges::any_of(state.drawings.shapesOf(TextPart::headers), isMoved);
}

// Collects the numbers of all shapes, including the members of groups.
void CollectNumbers(const std::vector<PlacedShape>& shapes, std::set<uint32_t>& numbers) {
    for (const PlacedShape& shape : shapes) {
        numbers.insert(shape.spid);
        CollectNumbers(shape.members, numbers);
    }
}

std::set<uint32_t> ShapesOf(const DocWriterState& state) {
    std::set<uint32_t> numbers;
    for (const TextPart part : {TextPart::main, TextPart::headers})
        for (const PlacedShape* shape : state.drawings.shapesOf(part)) CollectNumbers({*shape}, numbers);
    return numbers;
}

void CollectIds(const art::COfficeArtShape& shape, std::set<uint32_t>& ids) {
    ids.insert(shape.spid);
    for (const art::COfficeArtShape& member : shape.children) CollectIds(member, ids);
}

// In a damaged file, the texts of notes and boxes can reach into each other.
bool HasSoundPlaces(const DocFile& file) {
    constexpr std::pair<Structure, size_t> kPlexes[] = {
        {Structure::PlcffndRef, 2},          {Structure::PlcffndTxt, 0},
        {Structure::PlcfendRef, 2},          {Structure::PlcfendTxt, 0},
        {Structure::PlcfandRef, kAtrdSize},  {Structure::PlcfandTxt, 0},
        {Structure::PlcSpaMom, Fspa::kSize}, {Structure::PlcftxbxTxt, kFtxbxsSize},
        {Structure::PlcSpaHdr, Fspa::kSize}, {Structure::PlcfHdrtxbxTxt, kFtxbxsSize}};
    return std::ranges::all_of(kPlexes, [&](const auto& each) {
        const Plex plex(file.bytesOf(each.first), each.second);
        // Equal neighbours pass, as a text can be empty: 4, 9, 9 is accepted and 4, 9, 7 is not.
        for (size_t index = 1; index < plex.count(); ++index)
            if (plex.position(index) < plex.position(index - 1)) return false;
        return true;
    });
}

// Works once: find() moves m_found out and removes stories from the former state.
class ChangeFinder {
public:
    ChangeFinder(const DocFile& file, DocWriterState& former, const DocWriterState& present)
        : m_file(file), m_former(former), m_present(present) {}

    std::optional<TextChanges> find() {
        if (!HasSoundPlaces(m_file) || HasMovedParagraphFrame(m_present)) return {};
        if (!compare(TextPart::main) || !compare(TextPart::headers)) return {};
        // Must follow both comparisons, whose changes it reads, and come before the notes,
        // comments and shapes, which look at m_isGone.
        noteGone();
        if (!findNotes(&DocWriterState::footnotes, TextPart::footnotes, Structure::PlcffndRef,
                       Structure::PlcffndTxt, m_found.goneFootnotes) ||
            !findNotes(&DocWriterState::endnotes, TextPart::endnotes, Structure::PlcfendRef,
                       Structure::PlcfendTxt, m_found.goneEndnotes) ||
            !findComments())
            return {};
        // findTextBoxes() needs the gone shapes, and the comparisons after it need the stories
        // that it removes.
        findGoneShapes();
        for (const auto& [part, texts] : {std::pair(TextPart::textBoxes, Structure::PlcftxbxTxt),
                                          {TextPart::headerTextBoxes, Structure::PlcfHdrtxbxTxt}})
            if (!findTextBoxes(part, texts)) return {};
        for (const TextPart part :
             {TextPart::footnotes, TextPart::endnotes, TextPart::textBoxes, TextPart::headerTextBoxes})
            if (!compare(part)) return {};
        // Comes after the comparisons because a bookmark can be in one of these parts, and
        // comparerOf() needs that part compared.
        findBookmarks();

        // Several can be at one place.
        std::vector<TextChange>& changes = m_found.changes;
        // Changes with the same range keep the order in which they were found.
        std::ranges::stable_sort(
            changes, {}, [](const TextChange& change) { return std::pair(change.part, change.range); });
        // Ranges may touch but not overlap: 14 to 20 can follow 10 to 14, while 12 to 20 makes the
        // search give up.
        for (size_t index = 1; index < changes.size(); ++index)
            if (changes[index].range.start < changes[index - 1].range.end) return {};
        return std::move(m_found);
    }

private:
    bool compare(TextPart part) {
        std::optional<PartComparer>& comparer = m_comparers[static_cast<size_t>(part)];
        // The comparer stays for comparerOf() and refers to the former text, so stories have to be
        // removed before their part is compared.
        comparer.emplace(m_file, part, m_former[part], m_present[part], m_present.styles);
        return comparer->findChanges(m_found.changes);
    }
    const PartComparer& comparerOf(TextPart part) const { return *m_comparers[static_cast<size_t>(part)]; }

    // Which characters of the file are not in the text any more.
    void noteGone() {
        m_isGone.assign(m_file.textOf({0, UINT32_MAX}).size(), false);
        const auto set = [&](CpRange range, bool isGone) {
            std::fill(m_isGone.begin() + range.start, m_isGone.begin() + range.end, isGone);
        };
        for (const TextChange& change : m_found.changes) set(change.range, true);
        // A second pass, because a run can take text from a range that another change removes; in
        // a single pass, a later change would mark that text gone again.
        for (const TextChange& change : m_found.changes)
            for (const NewRun& run : change.runs) {
                if (!run.copied.isEmpty()) set(run.copied, false);
                // With an origin of 40 and a text of 3 characters, 40 to 42 are still there.
                if (run.origin) set({*run.origin, *run.origin + static_cast<Cp>(run.text.size())}, false);
            }
    }

    // The text of a note, comment or shape, and all of its part when it is the last one.
    void removeText(TextPart part, const Plex& texts, const std::set<size_t>& gone, size_t count) {
        const CpRange whole = m_file.rangeOf(part);
        // Without the second test, a document that has none of these texts, with 0 of 0 gone,
        // would get a change here.
        if (gone.size() == count && !gone.empty()) return m_found.changes.push_back({part, whole});
        for (const size_t index : gone) m_found.changes.push_back({part, texts.rangeIn(whole, index)});
    }

    // ---- Notes and comments

    bool findNotes(NotePlexes DocWriterState::*notes, TextPart part, Structure references, Structure texts,
                   std::set<size_t>& gone) {
        const PartComparer& text = comparerOf(TextPart::main);
        const std::vector<Cp> was = ReferencesOf(m_former.*notes), is = ReferencesOf(m_present.*notes);
        // With the same number of notes, each reference must be where it was, and no text is
        // removed.
        if (was.size() == is.size())
            return std::ranges::equal(
                was, is, [&](Cp former, Cp present) { return text.isSamePlace(former, present); });

        const Plex inFile(m_file.bytesOf(references), sizeof(uint16_t));
        // From the last to the first, so that removeStory() does not shift the stories still to be
        // looked at.
        for (size_t note = was.size(); note-- > 0;) {
            const std::optional<Cp> place = text.placeOf(was[note]);
            const std::optional<size_t> index = place ? inFile.find(*place) : std::nullopt;
            if (!index) return false;
            if (!m_isGone[*place]) continue;
            // This is the number in the file's plex, while removeStory() takes the one in the
            // former state.
            gone.insert(*index);
            m_former[part].removeStory(note);
        }
        removeText(part, Plex(m_file.bytesOf(texts), 0), gone, inFile.count());
        // The notes that are left must account for the present ones: of 5 with 2 gone, 3 are
        // expected, and a fourth makes the search give up.
        return was.size() - gone.size() == is.size();
    }

    bool findComments() {
        const std::vector<MarkedComment>& present = m_present.comments;
        // With the same number, comments are paired in order and their texts are compared as a
        // part. Otherwise the gone ones are sorted out by their references, and the texts of the
        // rest must be unchanged.
        const bool isSameNumber = m_former.comments.size() == present.size();
        const PartComparer& text = comparerOf(TextPart::main);
        const Plex references(m_file.bytesOf(Structure::PlcfandRef), kAtrdSize);
        std::vector<std::pair<std::optional<size_t>, const MarkedComment*>> left;
        for (const MarkedComment& comment : m_former.comments) {
            const std::optional<Cp> place = text.placeOf(comment.range.end);
            const std::optional<size_t> index = place ? references.find(*place) : std::nullopt;
            if (!index && !isSameNumber) return false;
            // The order of the tests matters: place is certain to have a value when the numbers
            // differ, as a missing index has returned above, but not when they are the same.
            if (isSameNumber || !m_isGone[*place])
                left.emplace_back(index, &comment);
            else
                m_found.goneComments.insert(*index);
        }
        if (left.size() != present.size()) return false;
        for (size_t comment = 0; comment < left.size(); ++comment) {
            const auto [index, was] = left[comment];
            if (!isSameNumber && was->text != present[comment].text) return false;
            // A comment that was not found in the file has no index and is passed over; for the
            // others, a start on another edge is noted with its new place.
            if (const Cp start = present[comment].range.start;
                index && !text.isSameEdge(was->range.start, start))
                m_found.movedComments[*index] = text.placeOfPresent(start, false);
        }
        if (isSameNumber) return compare(TextPart::comments);
        removeText(TextPart::comments, Plex(m_file.bytesOf(Structure::PlcfandTxt), 0), m_found.goneComments,
                   references.count());
        return true;
    }

    // ---- Shapes

    // Finds the deleted shapes: those that the document had before, and those whose signs went with other
    // text.
    void findGoneShapes() {
        const std::set<uint32_t> was = ShapesOf(m_former), is = ShapesOf(m_present);
        std::set<uint32_t>& gone = m_found.goneShapes;
        std::ranges::set_difference(was, is, std::inserter(gone, gone.end()));
        art::COfficeArtReader drawings;
        ReadDrawings(m_file.bytesOf(Structure::DggInfo), drawings);
        for (const auto& [part, structure] :
             {std::pair(TextPart::main, Structure::PlcSpaMom), {TextPart::headers, Structure::PlcSpaHdr}}) {
            const Plex anchors(m_file.bytesOf(structure), Fspa::kSize);
            for (size_t index = 0; index < anchors.count(); ++index) {
                // Anchors count from the start of their part, m_isGone from that of the file's
                // text.
                const Cp cp = m_file.rangeOf(part).start + anchors.position(index);
                const uint32_t spid = readFspa(anchors.entry(index)).spid;
                // A shape can still be in the document although its sign at the former place is
                // gone, so the present numbers are asked too.
                if (cp >= m_isGone.size() || !m_isGone[cp] || is.contains(spid)) continue;
                if (const art::COfficeArtShape* shape = drawings.findShape(spid)) CollectIds(*shape, gone);
            }
        }
    }

    // The texts of new shapes are not compared.
    bool findTextBoxes(TextPart part, Structure structure) {
        const TextPart anchors = part == TextPart::textBoxes ? TextPart::main : TextPart::headers;
        std::vector<uint32_t> was, is;
        for (const auto& box : m_former.drawings.textBoxesOf(anchors)) was.push_back(box.spid);
        for (const auto& box : m_present.drawings.textBoxesOf(anchors)) is.push_back(box.spid);
        // Backwards, as both removals shift what is behind.
        for (size_t box = was.size(); box-- > 0;) {
            if (!m_found.goneShapes.contains(was[box])) continue;
            // Framed text is no shape in the file, so there is no text box to remove for it.
            if (was[box] & kFramedText) return false;
            m_former[part].removeStory(box);
            was.erase(was.begin() + static_cast<ptrdiff_t>(box));
        }
        std::set<size_t> gone;
        size_t count = 0;
        const Plex texts(m_file.bytesOf(structure), kFtxbxsSize);
        for (size_t index = 0; index < texts.count(); ++index) {
            const uint32_t spid = readTextBoxShape(texts.entry(index));
            // Entries without a shape are not counted, so that the whole part can go once the
            // texts that belong to shapes are gone.
            count += spid != 0;
            if (m_found.goneShapes.contains(spid)) gone.insert(index);
        }
        removeText(part, texts, gone, count);
        // The boxes left must be the same ones in the same order, because their texts are compared
        // story by story afterwards.
        return was == is;
    }

    // ---- Bookmarks

    void findBookmarks() {
        const auto find = [](const DocWriterState& state, const std::u16string& name) {
            const auto found = std::ranges::find_if(
                state.bookmarks, [&](const auto& bookmark) { return bookmark.second.text == name; });
            return found == state.bookmarks.end() ? nullptr : &found->second;
        };
        const auto isStill = [&](const MarkedRange* was, const MarkedRange* is) {
            // Comes before comparerOf(), as a range in a new shape does not count in a compared
            // part.
            if (!was || !is || was->part != is->part || is->newShape != 0) return false;
            const PartComparer& text = comparerOf(is->part);
            return text.isSameEdge(was->range.start, is->range.start) &&
                   text.isSameEdge(was->range.end, is->range.end);
        };
        // A bookmark that has moved is entered twice, here as gone and below as new, under the
        // same name.
        for (const auto& [id, was] : m_former.bookmarks)
            if (!isStill(&was, find(m_present, was.text))) m_found.goneBookmarks.insert(was.text);
        for (const auto& [id, is] : m_present.bookmarks) {
            if (isStill(find(m_former, is.text), &is)) continue;
            if (is.newShape != 0) {
                const auto place = [&](Cp cp) {
                    return TextPlace{.part = is.part, .character = cp, .newShape = is.newShape};
                };
                m_found.newBookmarks.push_back({is.text, place(is.range.start), place(is.range.end)});
                continue;
            }
            const PartComparer& text = comparerOf(is.part);
            // The end of a stretch is placed behind its last character, while an empty bookmark
            // has both ends placed alike: 4 to 9 passes true for the end, 4 to 4 passes false.
            m_found.newBookmarks.push_back(
                {is.text, text.placeOfPresent(is.range.start, false),
                 text.placeOfPresent(is.range.end, is.range.end > is.range.start)});
        }
    }

    const DocFile& m_file;
    DocWriterState& m_former;
    const DocWriterState& m_present;
    TextChanges m_found;
    // Empty for a part until compare() has run for it.
    std::array<std::optional<PartComparer>, kTextPartCount> m_comparers;
    std::vector<bool> m_isGone;
};

}  // namespace

// former may have lost stories even when nothing is returned, so it no longer stands for the
// document as it was read.
std::optional<TextChanges> FindTextChanges(const DocFile& file, DocWriterState& former,
                                           const DocWriterState& present) {
    return ChangeFinder(file, former, present).find();
}

}  // namespace kx::doc
