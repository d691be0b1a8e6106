/*
 * Pairs the notes of a document with those of its DOCX file by hashes of their texts, and gives
 * each paired note the number it had there. NotesInModel and NotesInFile bring both sides into the
 * same form, and Match joins them in three rounds, from the surest evidence to the weakest. A
 * place in the file is given away once, so a later round fills only what the earlier ones left
 * open. Notes without a partner are absent from the result.
 */
#include "engine/ooxml/writer/docx/note_origins.h"

#include <algorithm>
#include <map>

#include "engine/xwp/export/paragraphs.h"

namespace kx::docx_writer {
namespace {

using Numbers = std::unordered_map<int32_t, int32_t>;

struct Note {
    int32_t number;
    size_t text;  // in one number
};

std::vector<Note> NotesInModel(const CWpDocument& document, const NotesByNumber& texts) {
    std::vector<Note> notes;
    for (const auto& [number, text] : texts) {
        // The hash starts at 0 and takes in the paragraphs in order, as NotesInFile does with its
        // blocks. If one of the two changed alone, equal texts would no longer match.
        Note& note = notes.emplace_back(number, 0);
        for (const Paragraph& paragraph : text)
            note.text = CombinedHash(note.text, CombinedHash(0, HashContent(document, paragraph)));
    }
    return notes;
}

std::vector<Note> NotesInFile(const SourceFilePart* part, const Numbers& ids) {
    std::unordered_map<int64_t, size_t> texts;
    if (part)
        for (const XmlSource& note : part->root().children()) {
            const size_t start = part->placeOf(note);
            size_t& text = texts[note.number("w:id")];
            for (const docx::SourceBlock* block : part->blocksWithin(start, start + note.text.size()))
                text = CombinedHash(text, block->all);
        }
    std::vector<Note> notes;
    // The copy into a map sorts the notes by number, which the search by neighbours in Match
    // needs. An id without a note in the part gets the hash 0.
    for (const auto& [number, id] : std::map<int32_t, int32_t>(ids.begin(), ids.end()))
        notes.push_back({number, texts[id]});
    return notes;
}

size_t FirstFrom(const std::vector<size_t>& places, size_t start) {
    const auto first = std::ranges::lower_bound(places, start);
    return first == places.end() ? SIZE_MAX : *first;
}

Numbers Match(const std::vector<Note>& notes, const std::vector<Note>& inFile) {
    std::unordered_map<size_t, std::vector<size_t>> byText;
    for (size_t i = 0; i < inFile.size(); ++i) byText[inFile[i].text].push_back(i);
    std::vector<bool> isFree(inFile.size(), true);
    std::unordered_map<int32_t, size_t> found;  // places in the file, by numbers
    const auto match = [&](const Note& note, size_t place) {
        // This also turns away SIZE_MAX, by which FirstFrom says that there is no such place.
        if (place >= inFile.size() || !isFree[place]) return;
        isFree[place] = false;
        found[note.number] = place;
    };
    for (const Note& note : notes)
        if (const auto alike = byText.find(note.text); alike != byText.end() && alike->second.size() == 1)
            match(note, alike->second.front());
    // First notes whose text occurs more than once, and then changed ones, are found by their neighbours.
    for (const bool mayBeChanged : {false, true}) {
        // The place behind that of the last note matched. With A, B, C in the file and A, X, C in
        // the document, A sets it to 1 and the changed X takes place 1. If X was inserted before
        // an unchanged B, that place is taken and X stays new.
        size_t next = 0;
        for (const Note& note : notes) {
            const auto alike = byText.find(note.text);
            if (!found.contains(note.number) && mayBeChanged)
                match(note, next);
            else if (!found.contains(note.number) && alike != byText.end())
                match(note, FirstFrom(alike->second, next));
            if (const auto known = found.find(note.number); known != found.end()) next = known->second + 1;
        }
    }
    Numbers former;
    for (const auto& [number, place] : found) former[number] = inFile[place].number;
    return former;
}

}  // namespace

FormerNotes FindFormerNotes(const CWpDocument& document, const DocumentText& text, SourceFile& file) {
    if (!file) return {};
    const docx::SourceText::Ids& ids = file.text().ids;
    return {
        Match(NotesInModel(document, text.footnotes),
              NotesInFile(file.findChild("footnotes"), ids.footnotes)),
        Match(NotesInModel(document, text.endnotes), NotesInFile(file.findChild("endnotes"), ids.endnotes))};
}

}  // namespace kx::docx_writer
