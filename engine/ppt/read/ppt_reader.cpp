/*
 * Assembles slides, masters, layouts and footers from the records that m_document lists. For a
 * slide, the master is found first, since its styles and colours go into the context with which
 * ShapeReader reads the shapes. Masters are cached by slide id, and keyOf numbers each pair of
 * master and colours; the methods that take a master key therefore work only with keys handed out
 * earlier by loadSlide, loadMaster or layouts. Neither the cache nor the list of keys shrinks, so
 * keys and pointers to masters stay valid.
 */
#include "engine/ppt/read/ppt_reader.h"

#include <algorithm>

#include "engine/ppt/read/ppt_records.h"
#include "engine/ppt/read/references.h"
#include "engine/ppt/read/show_info.h"
#include "engine/ppt/read/text_block.h"

namespace kx::ppt {

const PptReader::Master* PptReader::findMaster(uint32_t slideId, bool mayBeTitleMaster) {
    // A cached null is returned as well, so a damaged master is read and noted only once.
    if (const auto known = m_masters.find(slideId); known != m_masters.end()) return known->second.get();
    const auto entry = std::ranges::find(m_document.masters, slideId, &SlidePersistEntry::slideId);
    if (entry == m_document.masters.end()) return nullptr;

    std::unique_ptr<Master> master;
    try {
        master = std::make_unique<Master>(SlideEntry(m_document, *entry));
    } catch (const DamagedData&) {
        NoteCaughtError("master");
        return (m_masters[slideId] = nullptr).get();
    }
    const SlideEntry& container = master->container;
    if (container.records.type != RT_MainMaster) {
        // Not cached, because the same id is still valid when a slide asks for it as a title
        // master.
        if (!mayBeTitleMaster) return nullptr;
        // With false, the inner call returns before it looks for a further main master, so title
        // masters that name each other cannot recurse without end.
        master->main = findMaster(container.masterId, false);
    }
    const Master* main = master->main;
    // A title master shares the styles of its main master; only one without a main master reads
    // them from its own container.
    master->styles =
        main ? main->styles
             : std::make_shared<MasterTextStyles>(container.records.body(), m_document.environment);
    // A title master also takes the main master's colours when it has none of its own, whatever
    // its flag says.
    const bool takesScheme = main && (container.follows(container.kMasterScheme) || !container.scheme);
    master->scheme = takesScheme ? main->scheme : container.scheme.value_or(ColorScheme());
    return (m_masters[slideId] = std::move(master)).get();
}

int32_t PptReader::keyOf(const Master& master, const ColorScheme& scheme) {
    const ColoredMaster wanted{&master, scheme};
    // The index is the key, and equals the old size if the pair is new. A master gets key 0 with
    // its first colours, 1 with others, and 0 again when the first return.
    const auto key = std::ranges::find(m_keys, wanted) - m_keys.begin();
    if (key == std::ssize(m_keys)) m_keys.push_back(wanted);
    return static_cast<int32_t>(key);
}

std::optional<SlideShape> PptReader::readNotesOf(const SlideEntry& slide, const SlideContext& context) const
    try {
    const auto entry = std::ranges::find(m_document.notes, slide.notesId, &SlidePersistEntry::slideId);
    // An id of 0 means that the slide has no notes, even if an entry with that id is listed.
    if (slide.notesId == 0 || entry == m_document.notes.end()) return {};
    const SlideEntry notes(m_document, *entry);
    // Notes keep the styles and number of their slide, but not its colours: without a scheme of
    // their own they get the default one.
    const SlideContext own{
        m_document, *entry, context.styles, notes.scheme.value_or(ColorScheme()), {}, context.slideNumber};
    SlideRecord page;
    ShapeReader(own, {}).readShapes(notes, false, page);
    for (SlideShape& shape : page.shapes) {
        if (shape.placeholder && shape.placeholder->type == PlaceholderType::notesBody)
            return std::move(shape);
    }
    return {};
} catch (const DamagedData&) {
    NoteCaughtError("notes");
    return {};
}

SlideRecord PptReader::loadSlide(int32_t number) {
    if (number < 1 || number > slideCount()) throw DamagedData("there is no such slide");
    const SlideEntry slide(m_document, m_document.slides[number - 1]);
    const Master* master = findMaster(slide.masterId);
    // A slide whose master is missing or damaged is shown with the first listed one. That may fail
    // too, so master can still be null below.
    if (!master && !m_document.masters.empty()) master = findMaster(m_document.masters[0].slideId);

    const bool takesScheme = master && (slide.follows(slide.kMasterScheme) || !slide.scheme);
    const std::optional<ByteReader> footers = FindRecord(slide.records.body(), RT_HeadersFooters);
    // The slide's own footer settings replace those of the document as a whole. The number shown
    // counts from the first slide number: if that is 5, the third slide has 5 + 3 - 1 = 7.
    const SlideContext context{m_document,
                               slide.entry,
                               master ? *master->styles : m_plainStyles,
                               takesScheme ? master->scheme : slide.scheme.value_or(ColorScheme()),
                               footers ? HeaderFooterInfo::read(*footers) : m_document.footers,
                               firstSlideNumber() + number - 1};
    SlideRecord record{.id = static_cast<int32_t>(slide.entry.slideId),
                       .masterKey = master ? keyOf(*master, context.scheme) : kNoMaster,
                       .showsMasterShapes = slide.follows(slide.kMasterObjects),
                       .followsMasterScheme = takesScheme,
                       .layout = slide.layout,
                       .notesId = slide.notesId != 0 ? static_cast<int32_t>(slide.notesId) : -1,
                       .notes = readNotesOf(slide, context)};
    if (const auto show =
            ReadSlideShowSlideInfoAtom(BodyOf(slide.records.body(), RT_SlideShowSlideInfoAtom))) {
        record.transition = show->transition;
        record.isHidden = show->isHidden;
    }

    std::vector<const SlideEntry*> under;
    // From the nearest master to the farthest: a title master comes before its main master.
    for (const Master* each = master; each; each = each->main) under.push_back(&each->container);
    ShapeReader reader(context, under);
    reader.readShapes(slide, false, record);
    // Footers that the slide sets itself are shown even if the document omits them on title
    // slides.
    const bool omitsFooters =
        slide.layout == SlideLayoutType::titleSlide && m_document.omitsFootersOnTitles && !footers;
    if (master && record.showsMasterShapes && !omitsFooters) reader.readFooters(master->container, record);
    return record;
}

// Stands for the one that was deleted from a master, whose style still applies to the texts of its slides.
static SlideShape UsualBody(const SlideContext& context, VxPoint slide) {
    // Fractions of the slide's size, with equal margins left and right. A slide of 10000 by 7500
    // gets a body at 500, 1751.25 that is 9000 wide and 4950 high.
    constexpr double kLeft = 0.05, kTop = 0.2335, kWidth = 0.9, kHeight = 0.66;
    SlideShape body{.pose = ShapePose::fromDrawingMl(kLeft * slide.x, kTop * slide.y, kWidth * slide.x,
                                                     kHeight * slide.y)};
    body.placeholder = Placeholder{.type = PlaceholderType::body};
    body.text.emplace().paragraphs = makeEmptyText(TextType::body, context).paragraphs;
    return body;
}

Contents PptReader::contentsOfSlide(int32_t slide, const std::set<uint32_t>& deletedShapes) {
    const PersistObject records = m_document.readPage(m_document.slides.at(static_cast<size_t>(slide - 1)));
    References references;
    references.add(records.body(), deletedShapes);
    const bool isCommented = FindRecord(FindExtension(records.body(), kPP10Tag), RT_Comment10).has_value();
    // Those of transitions, animations and buttons.
    const bool hasSounds =
        std::ranges::any_of(RecordsOf(BodyOf(m_document.container.body(), RT_SoundCollection), RT_Sound),
                            [&](const art::Record& sound) {
                                const std::optional<uint32_t> id = idOfSound(sound);
                                // A sound whose id cannot be read counts as used, so the slide is
                                // reported to have media rather than not.
                                return !id || references.sounds.contains(*id);
                            });
    return m_document.externals.contentsOf(references.objects) | (isCommented ? kSlideComments : 0) |
           (hasSounds ? kMedia : 0);
}

SlideRecord PptReader::loadMaster(int32_t masterKey) {
    if (masterKey < 0 || masterKey >= std::ssize(m_keys)) throw DamagedData("there is no such master");
    // A copy and not a reference, because keyOf below may add to m_keys and so move its elements.
    const auto [master, scheme] = m_keys[masterKey];
    const SlideEntry& container = master->container;
    SlideRecord record{.id = static_cast<int32_t>(container.entry.slideId),
                       .showsMasterShapes = false,
                       .layout = container.layout,
                       .colors = scheme.colors};
    std::vector<const SlideEntry*> under;
    if (master->main) {
        // Keyed with the colours of this key and not the main master's own, so that the shapes of
        // both masters match the slide.
        record.masterKey = keyOf(*master->main, scheme);
        under.push_back(&master->main->container);
    }
    const SlideContext context{m_document, container.entry, *master->styles, scheme, m_document.footers};
    ShapeReader(context, under).readShapes(container, true, record);
    const TextBlock usualText = makeEmptyText(TextType::other, context);
    record.textFace = usualText.paragraphs.at(0).runs.at(0).format.faceName;
    const auto isBody = [](const SlideShape& shape) {
        return shape.placeholder && shape.placeholder->type == PlaceholderType::body;
    };
    // Only a main master gets the substitute; a title master may lack a body.
    if (!master->main && std::ranges::none_of(record.shapes, isBody))
        record.shapes.push_back(UsualBody(context, slideSize()));
    record.buildSteps.clear();
    return record;
}

std::vector<SlideShape> PptReader::newFooters(int32_t masterKey, SlideLayoutType layout) {
    const auto isTitle = [](SlideLayoutType type) { return type == SlideLayoutType::titleSlide; };
    // The footers of the first readable slide with the same master serve as the pattern. Masters
    // are compared and not keys, so a slide with other colours matches too, but title slides match
    // only title slides.
    for (int32_t number = 1; number <= slideCount(); ++number) try {
            SlideRecord slide = loadSlide(number);
            if (slide.masterKey != kNoMaster &&
                m_keys[slide.masterKey].master == m_keys.at(masterKey).master &&
                isTitle(slide.layout) == isTitle(layout))
                return shownFootersOf(std::move(slide));
        } catch (const DamagedData&) {
            NoteCaughtError("footers of a new slide");
        }
    if (isTitle(layout) && m_document.omitsFootersOnTitles) return {};
    // Bound only after the loop, since loadSlide can add keys, which would leave an earlier
    // reference dangling.
    const auto& [master, scheme] = m_keys.at(masterKey);
    const SlideContext context{m_document, master->container.entry, *master->styles, scheme,
                               m_document.footers};
    SlideRecord slide;
    ShapeReader(context, {&master->container}).readFooters(master->container, slide);
    return std::move(slide.shapes);
}

static TextType TextTypeOf(PlaceholderType placeholder) {
    switch (placeholder) {
        case PlaceholderType::title:
        case PlaceholderType::verticalTitle:
            return TextType::title;
        case PlaceholderType::centredTitle:
            return TextType::centreTitle;
        case PlaceholderType::subtitle:
            return TextType::centreBody;
        default:
            // Depends on the order of the enumerators: those from title onwards that have no case
            // above hold body text, and those before it other text.
            return placeholder >= PlaceholderType::title ? TextType::body : TextType::other;
    }
}

std::optional<TextParagraph> PptReader::sampleOfLevel(int32_t masterKey, const Placeholder& placeholder,
                                                      int32_t level) {
    const auto& [master, scheme] = m_keys.at(masterKey);
    const SlideContext context{m_document, master->container.entry, *master->styles, scheme, {}};
    TextParagraph sample = makeEmptyText(TextTypeOf(placeholder.type), context, level).paragraphs.at(0);
    // The text made above is empty; one letter gives the run something that carries the format.
    sample.runs.at(0).text.assign(1, u'x');
    return sample;
}

std::vector<LayoutEntry> PptReader::layouts() {
    std::vector<LayoutEntry> entries;
    // The try is inside the loop, so a damaged master costs only its own layout.
    for (const SlidePersistEntry& listed : m_document.masters) try {
            const Master* master = findMaster(listed.slideId);
            if (!master) continue;
            // Uses the master's own colours, as no slide is involved. A title master is known by
            // its main master, so one whose main master was not found is listed as titleBody.
            LayoutEntry entry{keyOf(*master, master->scheme),
                              master->main ? SlideLayoutType::titleSlide : SlideLayoutType::titleBody};
            // Goes through loadMaster so that the substitute for a deleted body is listed among
            // the placeholders too.
            for (const SlideShape& shape : loadMaster(entry.masterKey).shapes) {
                if (shape.placeholder) entry.placeholders.push_back(shape.placeholder->type);
            }
            entries.push_back(std::move(entry));
        } catch (const DamagedData&) {
            NoteCaughtError("master");
        }
    return entries;
}

}  // namespace kx::ppt
