/*
 * Rewrites the text records of a shape so that what did not change in the model stays as in the
 * source. Three texts are flattened to lists of characters: the source, the engine's own text
 * before the change, and the one after it. MatchText maps each present character to one before the
 * change, and those to the source. TextPatcher starts from the source's paragraphs and characters
 * and lays the differences between before and after over them, so properties that the model does
 * not carry survive. The result is written as records again, with runs and positions counted anew.
 */
#include "engine/ppt/write/text_patch.h"

#include <array>
#include <bit>
#include <map>
#include <tuple>
#include <utility>

#include "engine/common/text/text_match.h"
#include "engine/ppt/write/text_records.h"

namespace kx::ppt {

namespace {

constexpr char16_t kParagraphEnd = u'\r';
constexpr uint16_t kNumberingBits = 0x3C00;  // of a character's style
constexpr size_t kTriggers = 2;              // a click, and the mouse passing over

Bytes BytesOf(ByteReader bytes) {
    const std::span<const uint8_t> all = bytes.bytes(bytes.left());
    return {all.begin(), all.end()};
}

Bytes WholeRecord(const art::Record& record) {
    return Capture([&](CStream& out) { CopyRecord(out, record); });
}

bool IsFieldAtom(uint16_t type) {
    return type == RT_SlideNumberMetaCharAtom || type == RT_RtfDateTimeMetaCharAtom ||
           (type >= RT_DateTimeMetaCharAtom && type <= RT_FooterMetaCharAtom);
}

// The records of a text as a list of characters. The last one is the end of the last paragraph.
struct FlatText {
    using Shared = std::shared_ptr<const Bytes>;
    struct Paragraph {
        uint16_t level = 0;
        ParagraphException format;
    };
    struct Letter {
        char16_t code = 0;
        size_t paragraph = 0;  // these two index the formats
        size_t character = 0;
        Shared specialInfo = {};                     // a TextSIException
        Shared field = {};                           // the whole atom
        std::array<Shared, kTriggers> actions = {};  // complete InteractiveInfo containers
    };

    FlatText() = default;
    explicit FlatText(ByteReader records);

    const Paragraph& paragraphOf(size_t letter) const { return paragraphs[letters[letter].paragraph]; }
    const CharacterException& characterOf(size_t letter) const {
        return characters[letters[letter].character];
    }
    std::u32string codes() const;
    void write(CStream& out) const;

    std::vector<Letter> letters;
    // Both lists begin with a default format at index 0, for letters that no run covers.
    std::vector<Paragraph> paragraphs{1};
    std::vector<CharacterException> characters{1};
    Bytes ruler;  // the whole atom

private:
    // `read` reads a run's format, and returns a function that sets it for a character. The last run extends
    // to the end.
    template <typename Read>
    void readRuns(ByteReader& atom, Read read) {
        // The loop stops once the letters are covered. In the style atom this leaves the reader at
        // the character runs, which follow the paragraph runs. A count that is too large is cut at
        // the last letter.
        for (size_t first = 0; first < letters.size() && !atom.atEnd();) {
            const size_t count = atom.u32();
            const auto apply = read();
            const size_t end = atom.atEnd() ? letters.size() : std::min(first + count, letters.size());
            while (first < end) apply(letters[first++]);
        }
    }
    // Calls `write` with the start and the end of each range of characters with the same key.
    template <typename Key, typename Write>
    void forEachRun(Key key, Write write) const {
        // The keys a, a, b give the calls (0, 2) and (2, 3). Keys that are pointers compare by
        // identity, so equal contents in two objects still make two runs.
        for (uint32_t first = 0, end = 0; first < letters.size(); first = end) {
            while (end < letters.size() && key(letters[end]) == key(letters[first])) ++end;
            write(first, end);
        }
    }
    void readRecord(art::Record record, Shared& action);
    void writeStyles(CStream& out) const;
};

FlatText::FlatText(ByteReader records) {
    // Each UTF-16 unit is one letter, so positions in the records are indices of `letters`. The
    // text has to be read first, since the other records are applied to it.
    for (const char16_t unit : ReadUnits(BodyOf(records, RT_TextCharsAtom))) letters.push_back({unit});
    for (ByteReader bytes = BodyOf(records, RT_TextBytesAtom); !bytes.atEnd();)
        letters.push_back({bytes.u8()});
    letters.push_back({kParagraphEnd});
    // `action` lives across the records: a container sets it, and the range that comes after it
    // uses it.
    for (Shared action; const auto record = art::NextRecord(records);) readRecord(*record, action);
}

void FlatText::readRecord(art::Record record, Shared& action) {
    ByteReader& body = record.body;
    if (record.type == RT_StyleTextPropAtom) {
        readRuns(body, [&] {
            const uint16_t level = body.u16();
            paragraphs.push_back({level, ParagraphException::read(body)});
            return [&](Letter& letter) { letter.paragraph = paragraphs.size() - 1; };
        });
        readRuns(body, [&] {
            characters.push_back(CharacterException::read(body));
            return [&](Letter& letter) { letter.character = characters.size() - 1; };
        });
    } else if (record.type == RT_TextSpecialInfoAtom) {
        readRuns(body, [&] {
            ByteReader start = body;
            SkipSpecialInfo(body);
            const auto info = std::make_shared<Bytes>(BytesOf(start.part(start.left() - body.left())));
            return [info](Letter& letter) { letter.specialInfo = info; };
        });
    } else if (record.type == RT_TextRulerAtom) {
        ruler = WholeRecord(record);
    } else if (record.type == RT_InteractiveInfo) {
        action = std::make_shared<Bytes>(WholeRecord(record));
    } else if (record.type == RT_TextInteractiveInfoAtom) {
        // The last letter is the added end of the text, and a range is cut before it. If `first`
        // is not below `end`, nothing is set.
        const size_t first = body.u32(), end = std::min<size_t>(body.u32(), letters.size() - 1);
        for (size_t i = first; i < end; ++i) letters[i].actions[record.instance % kTriggers] = action;
    } else if (IsFieldAtom(record.type)) {
        const auto atom = std::make_shared<Bytes>(WholeRecord(record));
        if (const size_t position = body.u32(); position + 1 < letters.size()) letters[position].field = atom;
    }
}

std::u32string FlatText::codes() const {
    std::u32string text;
    // Each unit stays one code, so the indices from MatchText also fit `letters`. A line break
    // turns into a vertical tab to remain distinct from a paragraph end, which takes the newline.
    for (const Letter& letter : letters)
        text += letter.code == kParagraphEnd ? U'\n' : letter.code == u'\n' ? U'\v' : letter.code;
    return text;
}

// The counts add up to one more than the units in the text atom, because the last paragraph end
// has a format but is not written there: "ab" has two units, and runs with a total of 3.
void FlatText::writeStyles(CStream& out) const {
    forEachRun([](const Letter& letter) { return letter.paragraph; },
               [&](uint32_t first, uint32_t end) {
                   WriteParagraphException(out << end - first << paragraphOf(first).level,
                                           paragraphOf(first).format);
               });
    forEachRun([](const Letter& letter) { return letter.character; },
               [&](uint32_t first, uint32_t end) {
                   WriteCharacterException(out << end - first, characterOf(first));
               });
}

void FlatText::write(CStream& out) const {
    art::WriteRecord(out, RT_TextCharsAtom, 0, 0, [&] {
        for (size_t i = 0; i + 1 < letters.size(); ++i) out << static_cast<uint16_t>(letters[i].code);
    });
    art::WriteRecord(out, RT_StyleTextPropAtom, 0, 0, [&] { writeStyles(out); });
    for (uint32_t i = 0; i < letters.size(); ++i) {
        // The copied atom still holds the position from the text in which it was read, so its
        // first word is replaced by the present index.
        if (ByteReader atom = letters[i].field ? ByteReader(*letters[i].field) : ByteReader(); !atom.atEnd())
            CopyWithWord(out, *art::NextRecord(atom), 0, i);
    }
    if (std::ranges::any_of(letters, [](const Letter& letter) { return letter.specialInfo != nullptr; })) {
        art::WriteRecord(out, RT_TextSpecialInfoAtom, 0, 0, [&] {
            forEachRun([](const Letter& letter) { return letter.specialInfo.get(); },
                       [&](uint32_t first, uint32_t end) {
                           // These runs have a length but no start, so a stretch without info
                           // cannot be left out. It gets four zero bytes.
                           const Shared& info = letters[first].specialInfo;
                           WriteBytes(out << end - first, info ? *info : Bytes(sizeof(uint32_t)));
                       });
        });
    }
    // Ranges have a start and an end, so letters without an action are skipped. The container must
    // go before its range, as readRecord relies on that order.
    for (uint16_t trigger = 0; trigger < kTriggers; ++trigger) {
        forEachRun([&](const Letter& letter) { return letter.actions[trigger].get(); },
                   [&](uint32_t first, uint32_t end) {
                       if (!letters[first].actions[trigger]) return;
                       WriteBytes(out, *letters[first].actions[trigger]);
                       WriteAtom(out, RT_TextInteractiveInfoAtom, trigger, first, end);
                   });
    }
    WriteBytes(out, ruler);
}

// ---- Formats

template <typename T>
void Merge(T& own, const T& before, const T& after) {
    // If both sides agree, the source's value stays, even where it differs from them: a size that
    // is missing in the file stays missing while the model has 18 before and after, and becomes 24
    // once the model has 24.
    if (before != after) own = after;
}

void Merge(FlagSet& own, const FlagSet& before, const FlagSet& after) {
    // Works bit by bit, and only on bits that `after` gives. With before 0001, after 0010, given
    // 0011 and own 0100, `changed` is 0011 and own becomes 0110.
    const uint16_t changed = (before.values ^ after.values) & after.given;
    own.values = (own.values & ~changed) | (after.values & changed);
    own.given |= changed;
}

template <typename Record, typename... Field>
void MergeFields(Record& own, const Record& before, const Record& after, Field Record::*... field) {
    (Merge(own.*field, before.*field, after.*field), ...);
}

// The entries of the numbering in a text that was written by this engine.
std::vector<std::optional<BulletNumber>> NumbersOf(const ShapeText& text) {
    std::vector<std::optional<BulletNumber>> numbers;
    for (ByteReader entries(text.numbering); !entries.atEnd(); SkipSpecialInfo(entries))
        numbers.push_back(ParagraphException::readPP9(entries).autoNumber);
    return numbers;
}

class TextPatcher {
public:
    TextPatcher(ByteReader source, const TextChange& change, DocumentTables& tables)
        : m_source(source),
          m_before(ByteReader(change.before.records)),
          m_after(ByteReader(change.after.records)),
          m_change(change),
          m_tables(tables),
          m_origins(MatchText(m_before.codes(), m_after.codes())),
          m_inSource(MatchText(m_source.codes(), m_before.codes())) {}

    PatchedText patch();

private:
    bool hasOtherNumbers() const;
    bool hasOtherIndents() const;
    // Then what it has inherited from its level so far must be given.
    bool hasOtherLevel(size_t letter) const {
        return m_change.carriesFormats &&
               m_before.paragraphOf(beforeOf(letter)).level != m_after.paragraphOf(letter).level;
    }
    // A font index from the model counts in the tables of the change. It has to be turned into one
    // of the document's table before it is written.
    uint16_t ownFont(uint16_t font) const { return m_tables.fontIndex(m_change.tables.fonts.at(font)); }
    bool hasNewLook(size_t letter) const;
    size_t fieldLengthAt(size_t letter) const;
    FlatText::Paragraph paragraphOf(size_t first) const;
    size_t addCharacter(size_t letter);
    FlatText::Shared linkOf(size_t letter);

    size_t beforeOf(size_t letter) const { return m_origins[letter].index; }
    size_t sourceOf(size_t letter) const { return m_inSource[beforeOf(letter)].index; }
    size_t modelOf(size_t letter) const;

    const FlatText m_source, m_before, m_after;
    const TextChange& m_change;
    DocumentTables& m_tables;
    std::vector<MatchedItem> m_origins;   // maps the present characters to those that were read
    std::vector<MatchedItem> m_inSource;  // maps those that were read to the source
    // Numbers and indents are in records of the whole text, so they are either all copied or all new.
    bool m_takesNumbers = m_change.carriesFormats && hasOtherNumbers();
    // These two flags are initialised by calls that read the texts, m_change and m_origins, so
    // those members must stay declared above them.
    bool m_takesIndents = m_change.carriesFormats && hasOtherIndents();
    FlatText m_result;
    Bytes m_lastCharacter;
    // Keeps one new container for each link of the present text, so that its letters share a
    // pointer and are written as one range.
    std::map<FlatText::Shared, FlatText::Shared> m_newLinks;
};

bool TextPatcher::hasOtherNumbers() const {
    const auto old = NumbersOf(m_change.before), now = NumbersOf(m_change.after);
    const auto numberOf = [](const auto& numbers, const CharacterException& format) {
        // The bits hold an index from 0 to 15: 0x0800 shifted down by 10 is entry 2. The entries
        // are compared and not the indices, so one that only moved in the list is no change. An
        // index behind the list counts as no number.
        const size_t index = (format.style.values & kNumberingBits) >> std::countr_zero(kNumberingBits);
        return index < numbers.size() ? numbers[index] : std::nullopt;
    };
    for (size_t letter = 0; letter < m_origins.size(); ++letter) {
        // The picture that hides the character of a bullet is among the numbers.
        const bool hasOtherBullet = m_before.paragraphOf(beforeOf(letter)).format.bulletChar !=
                                    m_after.paragraphOf(letter).format.bulletChar;
        if (hasOtherBullet || numberOf(old, m_before.characterOf(beforeOf(letter))) !=
                                  numberOf(now, m_after.characterOf(letter)))
            return true;
    }
    return false;
}

bool TextPatcher::hasOtherIndents() const {
    for (size_t letter = 0; letter < m_origins.size(); ++letter) {
        const ParagraphException &old = m_before.paragraphOf(beforeOf(letter)).format,
                                 &now = m_after.paragraphOf(letter).format;
        if (old.leftMargin != now.leftMargin || old.indent != now.indent || old.tabs != now.tabs ||
            hasOtherLevel(letter))
            return true;
    }
    return m_before.ruler != m_after.ruler;
}

bool TextPatcher::hasNewLook(size_t letter) const {
    // Compares the bytes that would be written, for the format and for the link of a click.
    const auto lookIn = [](const FlatText& text, size_t at) {
        return Capture([&](CStream& out) {
            WriteCharacterException(out, text.characterOf(at));
            if (const FlatText::Shared& link = text.letters[at].actions[0]) WriteBytes(out, *link);
        });
    };
    return lookIn(m_before, beforeOf(letter)) != lookIn(m_after, letter);
}

// In the model, a date field is the text of the date. Returns the length of such a text from here on, if it
// is complete, and was not formatted in part.
size_t TextPatcher::fieldLengthAt(size_t letter) const {
    const size_t first = beforeOf(letter), field = sourceOf(letter);
    const auto isShown = [&](size_t old) {
        return old < m_inSource.size() && m_inSource[old].index == field && !m_inSource[old].isKept;
    };
    // A start in the middle of the date gives 0. For the first letter `first - 1` wraps to the
    // largest value, which the bounds check in isShown rejects.
    if (!m_source.letters[field].field || isShown(first - 1)) return 0;
    size_t length = 0;
    // For a date shown as 2024-05-01 the length is 10 while all its letters are still there in
    // sequence. Without the second hyphen the letter after it breaks the sequence, the result is
    // 0, and patch writes the letters as the model has them.
    for (; isShown(first + length); ++length) {
        const size_t now = letter + length;
        if (now == m_origins.size() || !m_origins[now].isKept || beforeOf(now) != first + length ||
            hasNewLook(now) != hasNewLook(letter))
            return 0;
    }
    // The last letter is the end of the text, and must be left over behind the field.
    return letter + length < m_origins.size() ? length : 0;
}

// The largest text size in the paragraph with this letter.
uint16_t LargestSize(const FlatText& text, size_t letter) {
    while (letter > 0 && text.letters[letter - 1].code != kParagraphEnd) --letter;
    uint16_t largest = text.characterOf(letter).size.value_or(0);  // an empty one has that of its end
    for (; text.letters[letter].code != kParagraphEnd; ++letter)
        largest = std::max(largest, text.characterOf(letter).size.value_or(0));
    return largest;
}

bool IsEmptyParagraph(const FlatText& text, size_t letter) {
    return text.letters[letter].code == kParagraphEnd &&
           (letter == 0 || text.letters[letter - 1].code == kParagraphEnd);
}

FlatText::Paragraph TextPatcher::paragraphOf(size_t first) const {
    using Format = ParagraphException;
    size_t end = first;
    while (m_after.letters[end++].code != kParagraphEnd) {
    }
    // A paragraph may be joined from parts of others, so one letter from before the change is
    // chosen, and its paragraph is the one that is continued.
    const size_t old = ParagraphOrigin(std::span(m_origins).subspan(first, end - first));
    FlatText::Paragraph own = m_source.paragraphOf(m_inSource[old].index);
    if (!m_change.carriesFormats) return own;
    const FlatText::Paragraph &before = m_before.paragraphOf(old), &after = m_after.paragraphOf(first);
    Merge(own.level, before.level, after.level);
    // Fonts, margins, indents and tabs are not in this list. Fonts need an index of the document's
    // table, and the others are decided for the whole text.
    MergeFields(own.format, before.format, after.format, &Format::bulletFlags, &Format::bulletChar,
                &Format::bulletSize, &Format::bulletColor, &Format::alignment, &Format::lineSpacing,
                &Format::spaceBefore, &Format::spaceAfter, &Format::fontAlign, &Format::wrapFlags,
                &Format::direction);
    if (m_change.replacesAlignments) own.format.alignment = after.format.alignment;
    // The model leaves out the bullets of empty paragraphs, which are not seen.
    const bool isFilled = IsEmptyParagraph(m_before, old) && !IsEmptyParagraph(m_after, first);
    // A bullet from the source would appear as soon as the paragraph has text. So its absence is
    // stated: the flag is given, with the value 0.
    if (isFilled && !after.format.bulletFlags.has(Format::kHasBullet)) {
        own.format.bulletFlags.given |= Format::kHasBullet;
        own.format.bulletFlags.values &= static_cast<uint16_t>(~Format::kHasBullet);
    }
    // In files, the space around a paragraph may depend on the size of its text. In the model it is a length.
    if (LargestSize(m_before, old) != LargestSize(m_after, first)) {
        // Taken even if the model's length is the same as before. The merge above would then keep
        // a relative value, which yields another length with the new text size. A zero leaves the
        // file's value alone.
        for (const auto space : {&Format::spaceBefore, &Format::spaceAfter})
            if (after.format.*space != 0) own.format.*space = after.format.*space;
    }
    const bool isOtherLevel = before.level != after.level;
    // The font is also needed when the level changed and the file gives none. It is set before the
    // call of inherit below, so that by then it is an index of the document's table.
    if (after.format.bulletFont &&
        (after.format.bulletFont != before.format.bulletFont || (isOtherLevel && !own.format.bulletFont)))
        own.format.bulletFont = ownFont(*after.format.bulletFont);
    // What is new of a bullet counts only with its flag. In the model all flags are set.
    const std::pair<bool, Format::BulletFlag> news[] = {
        {after.format.bulletFont != before.format.bulletFont, Format::kBulletHasFont},
        {after.format.bulletSize != before.format.bulletSize, Format::kBulletHasSize},
        {after.format.bulletColor != before.format.bulletColor &&
             after.format.bulletColor != m_after.characterOf(first).color,
         Format::kBulletHasColor}};
    // The merge of the flags passes over those that are set both before and after, so the source
    // may still lack them. A bullet colour equal to that of the paragraph's first letter does not
    // count as new.
    for (const auto& [isNew, flag] : news) {
        if (!isNew || !after.format.bulletFlags.has(flag)) continue;
        own.format.bulletFlags.given |= flag;
        own.format.bulletFlags.values |= flag;
    }
    if (m_takesIndents)
        std::tie(own.format.leftMargin, own.format.indent, own.format.tabs) =
            std::tie(after.format.leftMargin, after.format.indent, after.format.tabs);
    if (isOtherLevel) own.format.inherit(after.format);
    return own;
}

// The character that was read from which this one has its look. In the model the end of a paragraph looks
// like the text before it, and so does what is typed behind it. In the file that end may look different.
size_t TextPatcher::modelOf(size_t letter) const {
    // If a "c" typed behind "ab" maps to the paragraph end at index 2, the result is 1, the "b".
    // An empty paragraph has no such letter, so its end serves as the model.
    const size_t old = beforeOf(letter);
    const bool isTypedAtEnd = !m_origins[letter].isKept && m_before.letters[old].code == kParagraphEnd;
    return isTypedAtEnd && !IsEmptyParagraph(m_before, old) ? old - 1 : old;
}

size_t TextPatcher::addCharacter(size_t letter) {
    using Format = CharacterException;
    const size_t model = modelOf(letter);
    Format own = m_source.characterOf(m_inSource[model].index);
    const Format &before = m_before.characterOf(model), &after = m_after.characterOf(letter);
    if (m_change.carriesFormats) {
        // Saved before the merge changes the style. These bits are an index into the numbering
        // that goes with the text, so they are taken whole from the side whose numbering is used;
        // a mix of both could point to a wrong entry.
        const FlagSet numbering = m_takesNumbers ? after.style : own.style;
        MergeFields(own, before, after, &Format::style, &Format::size, &Format::color, &Format::position);
        const bool isOtherLevel = hasOtherLevel(letter);
        for (const auto font : {&Format::font, &Format::eastAsianFont}) {
            if (after.*font && (after.*font != before.*font || (isOtherLevel && !(own.*font))))
                own.*font = ownFont(*(after.*font));
        }
        if (isOtherLevel) own.inherit(after);
        own.style.given = (own.style.given & ~kNumberingBits) | (numbering.given & kNumberingBits);
        own.style.values = (own.style.values & ~kNumberingBits) | (numbering.values & kNumberingBits);
    }
    const Bytes written = Capture([&](CStream& out) { WriteCharacterException(out, own); });
    // Neighbours with equal bytes get the same index, which lets writeStyles put them into one
    // run.
    if (std::exchange(m_lastCharacter, written) != written) m_result.characters.push_back(own);
    return m_result.characters.size() - 1;
}

FlatText::Shared TextPatcher::linkOf(size_t letter) {
    const FlatText::Shared &before = m_before.letters[beforeOf(letter)].actions[0],
                           &after = m_after.letters[letter].actions[0];
    const FlatText::Letter& source = m_source.letters[sourceOf(letter)];
    // A link may include the end of its paragraph, which is not for text that is typed there.
    const bool replacesEnd = source.code == kParagraphEnd && m_after.letters[letter].code != kParagraphEnd;
    // An unchanged link keeps the source's action with its id. If the model has no link on either
    // side, an action that only the source has stays as well, except for text that replaces a
    // paragraph end.
    if (!m_change.carriesFormats || (before && after ? *before == *after : before == after && !replacesEnd))
        return source.actions[0];
    FlatText::Shared& link = m_newLinks[after];
    if (!after || link) return link;
    // The target is found by building the action of each new hyperlink with its id in the change
    // and comparing the bytes. The match is built again with the id from the document's table.
    // Without a match the letter gets no action.
    for (const auto& [target, id] : m_change.tables.newHyperlinks) {
        const auto actionFor = [&address = target](uint32_t own) {
            return Capture([&](CStream& out) { WriteLinkAction(out, address, own); });
        };
        if (actionFor(id) == *after) link = std::make_shared<Bytes>(actionFor(m_tables.hyperlinkId(target)));
    }
    return link;
}

PatchedText TextPatcher::patch() {
    for (size_t letter = 0; letter < m_origins.size();) {
        if (letter == 0 || m_after.letters[letter - 1].code == kParagraphEnd)
            m_result.paragraphs.push_back(paragraphOf(letter));
        // Starting from the source's letter brings along its special info and its action for the
        // mouse passing over, which are not compared with the model.
        FlatText::Letter own = m_source.letters[sourceOf(letter)];
        const size_t fieldLength = fieldLengthAt(letter);
        // For a complete date field the source's single character and its atom stay, and the
        // letters of the date are skipped at the end of the loop.
        if (fieldLength == 0) {
            own.code = m_after.letters[letter].code;
            own.field = m_after.letters[letter].field;
        }
        own.paragraph = m_result.paragraphs.size() - 1;
        own.character = addCharacter(letter);
        own.actions[0] = linkOf(letter);
        // A new paragraph end is a copy of some letter of the source, whose actions must not
        // spread to it.
        if (own.code == kParagraphEnd && !m_origins[letter].isKept) own.actions = {};
        m_result.letters.push_back(std::move(own));
        letter += std::max<size_t>(fieldLength, 1);
    }
    m_result.letters.back().actions = {};
    // The ruler has to come from the same side as the margins and tabs in paragraphOf.
    m_result.ruler = (m_takesIndents ? m_after : m_source).ruler;
    // The numbering is returned only if the letters took over its index bits. Otherwise these
    // still refer to the entries of the source.
    return {Capture([&](CStream& out) { m_result.write(out); }),
            m_takesNumbers ? std::optional(m_change.after.numbering) : std::nullopt};
}

}  // namespace

PatchedText rewriteTextbox(ByteReader source, const TextChange& change, DocumentTables& tables) {
    return TextPatcher(source, change, tables).patch();
}

}  // namespace kx::ppt
