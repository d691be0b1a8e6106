/*
 * Turns the styles, fonts, change authors and pictures of the model into the indexes, modifiers
 * and stream positions that the written text refers to. Without `numbers` a file is built from
 * nothing; with them, what the file already has keeps its number and additions are counted on from
 * there. Styles and run modifiers are cached, and a style other than the first enters the table
 * when it is first asked for, so addNextStyles has to wait until the text is complete. Bulky data
 * go to `data`, and the position before the write becomes the reference to them.
 */
#include "engine/office/doc/writer/writer_state.h"

#include "engine/office/doc/records/dttm.h"
#include "engine/office/doc/records/form_field.h"
#include "engine/office/doc/writer/encode_props.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/styles.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/text/style_names.h"

namespace kx::doc {

// `data` is declared before `drawings`, which takes it here. The font callback of `lists` can
// reach `newFonts`, which is constructed after `lists`, so with numbers it may be called only once
// all members exist.
DocWriterState::DocWriterState(CWpDocument& source, const FileNumbers* names)
    : document(source),
      numbers(names),
      bookmarkNames(*source.m_BookmarkList),
      text(CollectDocumentText(source)),
      lists(source, numbers ? numbers->listTables : nullptr,
            [this](int32_t font) { return numbers ? ftcOf(font) : font; }),
      drawings(source, data) {
    if (!source.m_LockPassword.isEmpty())
        protection.emplace(EncryptionHeader::kBlockSize, source.m_LockPassword.view());
    if (numbers) {
        // An empty list keeps the default first author, so index 0 always names somebody.
        if (!numbers->authors.empty()) changeAuthors = numbers->authors;
        styles.follow(numbers->styles.size(), numbers->emptyStyles);
        return;
    }
    // Index 0 is the style that istdOf falls back to, so it has to be filled before any other
    // style is added.
    const CStyle* normal = source.m_StyleList->findByName(RefString(WrittenStyles::kNormal));
    if (normal && normal->styleType == CStyle::Type::paragraph) {
        addStyle(*normal);
        // addStyle records nothing under index 0, so styleAt(0) would find no style without this
        // entry.
        m_styleByIstd[0] = normal;
        return;
    }
    // No usable style has the standard name, so index 0 gets just the line spacing of the pool's
    // defaults. It stays out of m_styleByIstd, and runs are then compared with a default
    // CCharAttr.
    WriterStyle plain{std::u16string(WrittenStyles::kNormal)};
    encodeLineSpacing(document, document.m_ParaAttrPool.m_Default, document.m_CharAttrPool.m_Default,
                      plain.papx);
    styles.add(std::move(plain));
}

DocWriterState::~DocWriterState() = default;

uint16_t DocWriterState::istdOf(int32_t styleId) {
    if (styleId == CStyle().id) return 0;
    if (numbers)
        if (const auto inFile = FileNumbers::find(numbers->styles, styleId)) return *inFile;
    // The entry starts as 0 and keeps that for an id that is unknown, is no paragraph style or has
    // the standard name. Such an id is looked up once and means index 0 from then on.
    const auto [known, isNew] = m_istdByStyle.try_emplace(styleId, 0);
    const CStyle* style = isNew ? document.m_StyleList->findById(styleId) : nullptr;
    if (!style || style->styleType != CStyle::Type::paragraph || style->name.view() == WrittenStyles::kNormal)
        return known->second;
    // The same style may have come from the file beside that of the app.
    for (size_t istd = 0; numbers && istd < numbers->styles.size(); ++istd)
        if (const CStyle* inFile = document.m_StyleList->findById(numbers->styles[istd]);
            inFile && UsualStyleName(inFile->name.view()) == UsualStyleName(style->name.view()))
            return known->second = static_cast<uint16_t>(istd);
    known->second = addStyle(*style);
    // Only styles added here are queued for addNextStyles; those that the file already had keep
    // the next style they have there.
    if (known->second != 0) m_addedStyles.push_back(styleId);
    return known->second;
}

void DocWriterState::addNextStyles() {
    // Goes by index because istdOf can append to this vector. If A is followed by B and B is new,
    // B lands at the end and gets its own next style in a later round. A ring of styles ends, as
    // istdOf adds each id once.
    for (size_t i = 0; i < m_addedStyles.size(); ++i) {  // each may add another one
        const int32_t id = m_addedStyles[i];
        if (const CStyle* next = document.m_StyleList->findNext(id))
            styles.setNext(m_istdByStyle.at(id), istdOf(next->id));
    }
}

uint16_t DocWriterState::addStyle(const CStyle& style) {
    WriterStyle written{std::u16string(UsualStyleName(style.name.view()))};
    encodeParaProps(style.paraFormat.attr, written.papx);
    encodeLineSpacing(document, style.paraFormat.attr, style.charFormat.attr, written.papx);
    // Fonts are renumbered before encoding, since the modifiers hold the file's font indexes and
    // not the ids of the model.
    const CCharAttr look = inFile(style.charFormat.attr);
    encodeCharProps(look, written.chpx);
    // A file can have other fonts for text without any.
    if (numbers) written.chpx.add(sprmCRgFtc0, look.fontIdLatin).add(sprmCRgFtc1, look.fontIdFar);
    const uint16_t istd = styles.add(std::move(written));
    if (istd != 0) m_styleByIstd[istd] = &style;
    return istd;
}

const CStyle* DocWriterState::styleAt(uint16_t istd) const {
    // Styles added in this save are looked up first. Lower indexes that belong to the file lead
    // back to the model through the id stored at that place.
    if (const auto known = m_styleByIstd.find(istd); known != m_styleByIstd.end()) return known->second;
    const bool isInFile = numbers && istd < numbers->styles.size();
    return isInFile ? document.m_StyleList->findById(numbers->styles[istd]) : nullptr;
}

Grpprl DocWriterState::encodeRunChpx(int32_t attrIndex, uint16_t istd) {
    // The style is part of the key because the modifiers hold differences from it: one attribute
    // needs other modifiers in another style. Map nodes stay in place when pairs are added later,
    // so buffers handed out before are not moved.
    const auto [known, isNew] = m_chpxByAttr.try_emplace({attrIndex, istd});
    if (!isNew) return known->second.data();
    const CCharAttr attr = inFile(document.m_CharAttrPool.get(attrIndex));
    const CStyle* style = styleAt(istd);
    const CCharAttr base = style ? inFile(style->charFormat.attr) : CCharAttr();
    const word::CharacterStyle own = word::FindCharacterStyle(document, attr.styleId);
    // A character style that gets index 0 is treated as absent, and the run's properties are then
    // written as differences from the paragraph style alone.
    if (const uint16_t ofText = own.style ? istdOf(own) : 0) {
        // Comes first because modifiers apply in order, and those after it refine what the style
        // sets.
        known->second.add(sprmCIstd, ofText);
        encodeCharProps(attr, known->second, base, inFile(own.style->charFormat.attr),
                        inFile(own.plain->charFormat.attr), PropsOwner::text);
    } else {
        encodeCharProps(attr, known->second, base, {}, {}, PropsOwner::text);
    }
    return known->second.data();
}

CCharAttr DocWriterState::inFile(CCharAttr attr) {
    if (!numbers) return attr;
    attr.fontIdLatin = ftcOf(attr.fontIdLatin);
    attr.fontIdFar = ftcOf(attr.fontIdFar);
    return attr;
}

// Needs `numbers`, which callers check. If the file has 5 fonts, the first font it lacks becomes 5
// and the second 6; asking for the first again finds it in newFonts at 0 and gives 5 once more.
uint16_t DocWriterState::ftcOf(int32_t fontId) {
    if (const auto known = FileNumbers::find(numbers->fonts, fontId)) return *known;
    auto added = FileNumbers::find(newFonts, fontId);
    if (!added) {
        newFonts.push_back(fontId);
        added = static_cast<uint16_t>(newFonts.size() - 1);
    }
    return static_cast<uint16_t>(numbers->fonts.size() + *added);
}

uint16_t DocWriterState::istdOf(const word::CharacterStyle& style) {
    // The other overload adds only paragraph styles, so a character style that neither the file
    // nor the cache has gives 0, and encodeRunChpx does without it.
    if (numbers) return istdOf(style.style->id);
    const auto [known, isNew] = m_istdByStyle.try_emplace(style.style->id, 0);
    if (!isNew) return known->second;
    styles.add({std::u16string(style.plain->name.view()), StyleEntry::character});
    WriterStyle written{std::u16string(style.style->name.view()), StyleEntry::character};
    // Only what differs from the plain style is written, the same comparison that encodeRunChpx
    // makes for text with this style.
    encodeCharProps(style.style->charFormat.attr, written.chpx, style.plain->charFormat.attr);
    return known->second = styles.add(std::move(written));
}

PropRMark DocWriterState::encodeAuthor(const word::ChangeAuthor& change) {
    const auto author = std::ranges::find(changeAuthors, change.author) - changeAuthors.begin();
    // The index was taken before the author is appended, so it equals the old size, which is where
    // the new name lands. With one name in the list, a second author gets 1.
    if (author == std::ssize(changeAuthors)) changeAuthors.push_back(change.author);
    PropRMark mark;
    mark.fPropRMark = true;
    mark.ibst = static_cast<uint16_t>(author);
    mark.dttm = DttmOfDate(change.date);
    return mark;
}

PropertyBuffer DocWriterState::encodeChange(const word::TrackedChange& change) {
    // Registers the author as well, so the index in the modifiers is valid in changeAuthors by the
    // time that list is written.
    const PropRMark by = encodeAuthor(change);
    PropertyBuffer modifiers;
    if (change.isDeletion)
        modifiers.add(sprmCFRMarkDel, 1).add(sprmCIbstRMarkDel, by.ibst).add(sprmCDttmRMarkDel, by.dttm);
    else
        modifiers.add(sprmCFRMarkIns, 1).add(sprmCIbstRMark, by.ibst).add(sprmCDttmRMark, by.dttm);
    return modifiers;
}

void DocWriterState::endParagraph(TextPart part, char16_t mark, Grpprl chpx, const PropertyBuffer& papx,
                                  uint16_t istd) {
    // With numbers the modifiers stay with the paragraph whatever their size.
    if (numbers || papx.size() < FkpWriter::kLongestParagraph)
        return (*this)[part].endParagraph(mark, chpx, papx.data(), istd);
    (*this)[part].endParagraph(
        mark, chpx, PropertyBuffer().add(sprmPHugePapx, static_cast<int64_t>(data.tell())).data(), istd);
    data << static_cast<uint16_t>(papx.size());
    data.write(papx.data().data(), papx.size());
}

uint32_t DocWriterState::addFormField(const word::FormField& field, int32_t mark) {
    constexpr uint16_t kHeadSize = 68;
    if (numbers)
        if (const auto known = numbers->objects.find(mark); known != numbers->objects.end())
            return known->second;
    ByteWriter record;
    WriteFormField(field, record);
    ByteWriter head;
    // The first field counts head and record together: a record of 30 bytes gives 98. The chained
    // calls run before the argument of zeros is evaluated, so head.size() is 6 there and 62 zeros
    // fill the head.
    head.u32(kHeadSize + record.size()).u16(kHeadSize).zeros(kHeadSize - head.size());
    const auto fcData = static_cast<uint32_t>(data.tell());
    data.write(head.data().data(), head.size());
    data.write(record.data().data(), record.size());
    // New data come behind those of the file, so a position in `data` is moved on by the size of
    // the old stream.
    return fcData + (numbers ? numbers->dataSize : 0);
}

uint32_t DocWriterState::addInlinePicture(CFrame& picture) {
    // An edited picture is written again even if the file has it, since the stored data show its
    // former state.
    if (numbers && !IsEdited(picture))
        if (const auto known = numbers->objects.find(getLastingId(picture)); known != numbers->objects.end())
            return known->second;
    return drawings.addInlinePicture(picture) + (numbers ? numbers->dataSize : 0);
}

uint32_t DocWriterState::addPlaceholder(const CFrame& shape) {
    // Tells the caller that the file's own placeholder stays, so nothing is added to `data`.
    constexpr uint32_t kThatOfTheFile = 0;
    if (numbers && !IsEdited(shape) && numbers->shapes.contains(getLastingId(shape))) return kThatOfTheFile;
    return drawings.addPlaceholder(shape) + (numbers ? numbers->dataSize : 0);
}

uint32_t DocWriterState::numberOf(const CFrame& shape, TextPart part) {
    if (!numbers) return drawings.newShapeId(part);
    const auto known = numbers->shapes.find(getLastingId(shape));
    // A shape that the file lacks gets its model id marked with kNewShape, which sets it apart
    // from the numbers found in the file.
    return known == numbers->shapes.end() ? kNewShape | static_cast<uint32_t>(shape.getId()) : known->second;
}

}  // namespace kx::doc
