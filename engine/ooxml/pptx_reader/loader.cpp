/*
 * Turns the slides, layouts and masters of a presentation into slide records. A slide goes by its
 * number, from 1, which partOfSlide makes into a part name; the part is parsed, and convertSlide
 * finds its template and adds what only slides have, such as build steps and notes. Layouts and
 * masters go by their key in the store, through loadMaster. Both ways meet in ConvertPart, which
 * needs a SlideContext set up for the part. The methods share the store, and those that go through
 * a slide's links let the package forget them at the end.
 */
#include "engine/ooxml/pptx_reader/loader.h"

#include <algorithm>
#include <tuple>

#include "engine/common/errors.h"
#include "engine/common/stream/stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/task/task.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/crypto/package_decryptor.h"
#include "engine/ooxml/package/whole_package.h"
#include "engine/ooxml/pptx_reader/shape_links.h"
#include "engine/ooxml/pptx_reader/shapes.h"
#include "engine/ooxml/pptx_reader/slide_looks.h"
#include "engine/ooxml/writer/document_properties.h"
#include "engine/viewer/memo/document_reader.h"

namespace kx::pptx {

namespace {

// Converts what slides, layouts and masters have in common; the callers add the rest. The
// background is asked of the context rather than of the part. A part without a color map of its
// own follows the scheme of its master.
ppt::SlideRecord ConvertPart(const SlidePartHandler& part, const SlideTemplate* base, SlideContext& context) {
    ppt::SlideRecord record;
    if (base) record.masterKey = base->key;
    record.showsMasterShapes = part.showMasterSp;
    record.followsMasterScheme = !part.colorMap;
    if (const BackgroundHandler* background = context.background())
        record.background = convertFill(
            dml::ResolveFill(background->bgPr.fill.get(), dml::OrNull(background->bgRef), context.theme()),
            context);
    record.shapes = convertShapeTree(part.shapeTree, context);
    return record;
}

// Empty for the whole shape.
std::vector<int32_t> ParagraphsOf(const TargetElement& target) {
    // The numbers come from the file, so a range with a huge end stops here instead of filling the
    // memory. A range from 2 to 4 gives 2, 3 and 4, and a negative start counts as 0.
    constexpr int32_t kMost = 1000;
    std::vector<int32_t> paragraphs;
    if (target.paragraphs)
        for (int32_t each = std::max(target.paragraphs->start, 0);
             each <= std::min(target.paragraphs->end, kMost); ++each)
            paragraphs.push_back(each);
    return paragraphs;
}

// Adds the target to the latest step of the same shape. A step without paragraphs has the whole
// shape already, so nothing can be added to it. In turn, a target that is the whole shape empties
// the list: {0} and then {1} gives {0, 1}, and then the whole shape gives {}.
void JoinLastStep(std::vector<BuildStep>& steps, const TargetElement& target) {
    const auto last = std::find_if(steps.rbegin(), steps.rend(),
                                   [&](const BuildStep& each) { return each.objectId == target.shapeId; });
    if (last == steps.rend() || last->paragraphs.empty()) return;
    const std::vector<int32_t> more = ParagraphsOf(target);
    if (more.empty()) last->paragraphs.clear();
    for (const int32_t each : more)
        if (!std::ranges::count(last->paragraphs, each)) last->paragraphs.push_back(each);
}

// If the paragraphs of a text are animated separately, all of these are animated with the first one.
std::vector<BuildStep> BuildStepsOf(const TimingRoot& timing) {
    using PresetClass = CommonTimeNode::PresetClass;
    std::vector<BuildStep> steps;
    std::map<int32_t, BuildStep::Effect> lastEffects;
    for (const AnimatedShape& shape : timing.animatedShapes()) {
        const PresetClass kind = shape.effect->presetClass;
        if (kind != PresetClass::entrance && kind != PresetClass::exit) continue;
        const auto effect = kind == PresetClass::exit ? BuildStep::Effect::vanish : BuildStep::Effect::appear;
        // The exchange notes the new effect and compares it with the one before. If paragraph 0 of
        // a shape appears and then paragraph 1, the second joins the first; if the shape vanishes
        // later, that is a step of its own. The effect is noted even where the step is not above 0
        // and nothing is added.
        if (std::exchange(lastEffects[shape.target->shapeId], effect) == effect)
            JoinLastStep(steps, *shape.target);
        else if (shape.step > 0)
            steps.push_back({shape.target->shapeId, effect, ParagraphsOf(*shape.target)});
    }
    return steps;
}

// The slide's own transition comes first, then that of its layout. A template without a master is
// a master itself, and its transition is not used.
std::optional<SlideTransition> TransitionOf(const SlidePartHandler& slide, const SlideTemplate* base) {
    if (slide.transition) return slide.transition->transition;
    return base && base->master && base->part.transition ? std::optional(base->part.transition->transition)
                                                         : std::nullopt;
}

// The result of the parsing is not tested: if no text placeholder was read, there are no notes.
// The template of the notes is looked up just when there is a text to convert.
std::optional<ppt::SlideShape> ReadNotes(SlideStore& store, const std::string& slidePart) {
    SlidePartHandler notes;
    const std::string part = store.package().findPart(slidePart, {{"notesSlide"}});
    store.package().parseItem(part, {&notes});
    const dml::PlaceholderProps body;
    const dml::ShapeTreeElementHandler* text = notes.findPlaceholder(body, dml::PlaceholderMatch::loose);
    SlideContext context(store, notes, text ? store.masterOfNotes(part) : nullptr);
    std::optional<ppt::SlideShape> shape = text ? createSlideShape(*text, context) : std::nullopt;
    if (shape) shape->placeholder->type = PlaceholderType::notesBody;
    return shape;
}

// The text of another slide's footer, in the look that this one has.
void TakeText(const ppt::ShapeTextFormat& other, ppt::SlideShape& footer) {
    // Without a first run there is no look to keep, so the other text is taken with its own.
    if (!footer.text || footer.text->paragraphs.empty() || footer.text->paragraphs[0].runs.empty()) {
        footer.text = other;
        return;
    }
    // Moved out before the paragraphs are cleared, as each new one starts as a copy of it. The
    // runs of the other text then all get the format of its first run, so a bold word among plain
    // ones loses its difference.
    const ppt::TextParagraph look = std::move(footer.text->paragraphs[0]);
    footer.text->paragraphs.clear();
    for (const ppt::TextParagraph& source : other.paragraphs) {
        ppt::TextParagraph& own = footer.text->paragraphs.emplace_back(look);
        own.runs = source.runs;
        for (ppt::TextRun& run : own.runs) run.format = look.runs[0].format;
    }
}

ppt::SchemeColors SchemeColorsOf(const dml::ThemeContext& context) {
    constexpr std::string_view kNames[] = {"bg1",     "tx1",     "bg2",   "tx2",
                                           "accent1", "accent2", "hlink", "folHlink"};
    // The names are in the order of the slots. A color that cannot be resolved leaves its slot as
    // it starts, which is white for "bg1".
    ppt::SchemeColors colors{0xFFFFFF};
    for (size_t i = 0; i < colors.size(); ++i)
        if (const auto color = context.theme.colorScheme.resolveSchemeColor(kNames[i], context.map))
            colors[i] = color->color;
    return colors;
}

}  // namespace

std::unique_ptr<OpcPackage> PptxPackageOpen(const DocumentFile& file) {
    // The password has to be in the context before the package is opened, since the call below
    // gets no more than the path.
    if (!file.password.empty()) GetDecryptionContext().setPassword(file.password);
    return OpenOfficePackage(file.path);
}

PptxLoader::PptxLoader(const DocumentFile& file) : PptxLoader(PptxPackageOpen(file)) {}

PptxLoader::PptxLoader(std::unique_ptr<OpcPackage> package)
    : m_store(std::make_unique<SlideStore>(std::move(package))) {}

PptxLoader::~PptxLoader() = default;

int32_t PptxLoader::slideCount() const {
    return static_cast<int32_t>(m_store->getList(SlideStore::List::slides).size());
}

VxPoint PptxLoader::slideSize() const { return m_store->slideSize(); }

int32_t PptxLoader::firstSlideNumber() const { return m_store->firstSlideNumber(); }

std::u16string PptxLoader::password() const { return m_store->package().protection(); }

bool PptxLoader::isModifyProtected() const { return m_store->isModifyProtected(); }

// Slide 1 is entry 0 of the list. The range is tested here for all methods that take a slide
// number; convertSlide relies on it and indexes the list without a test.
std::string PptxLoader::partOfSlide(int32_t slide) const {
    if (slide < 1 || slide > slideCount()) throw DamagedData("no such slide");
    return m_store->partOf(m_store->getList(SlideStore::List::slides)[static_cast<size_t>(slide - 1)]);
}

ppt::SlideRecord PptxLoader::loadSlide(int32_t slide) {
    const std::string partName = partOfSlide(slide);
    SlidePartHandler part;
    const bool isWhole = m_store->package().parseItem(partName, {&part});
    // A part that breaks off after some shapes is still shown, with isCut set. Just one that gave
    // no shapes at all is an error.
    if (!isWhole && part.shapeTree.children.empty())
        throw DamagedData("slide " + std::to_string(slide) + " cannot be read");
    YieldToNextTask();
    ppt::SlideRecord record = convertSlide(slide, partName, part);
    record.isCut = !isWhole;
    return record;
}

// Takes the slide's XML from the given text instead of the package, but under the same part name,
// so its template and notes are still found. Here a part that breaks off is an error, even if some
// shapes were read.
ppt::SlideRecord PptxLoader::loadSlide(int32_t slide, const std::string& content) {
    const std::string partName = partOfSlide(slide);
    SlidePartHandler part;
    CMemStream stream(AsBytes(content));
    if (!SaxParseStream(stream, {&part}, partName)) throw DamagedData("the changed slide cannot be read");
    return convertSlide(slide, partName, part);
}

ppt::SlideRecord PptxLoader::convertSlide(int32_t slide, const std::string& partName,
                                          SlidePartHandler& part) {
    const SlidePartEntry& entry = m_store->getList(SlideStore::List::slides)[static_cast<size_t>(slide - 1)];
    const SlideTemplate* base = m_store->templateOfSlide(partName);
    // The formulas and the slide's own theme have to be ready before the shapes are converted in
    // ConvertPart.
    part.shapeTree.restoreFormulas();
    m_store->readOwnTheme(partName, base, part);
    SlideContext context(*m_store, part, base);
    // If the numbers start at 5, the third slide has the number 7.
    context.slideNumber = firstSlideNumber() + slide - 1;
    ppt::SlideRecord record = ConvertPart(part, base, context);
    record.id = static_cast<int32_t>(entry.id);
    if (base) std::tie(record.layout, record.layoutName) = std::pair(base->part.layoutType, base->partName);
    record.isHidden = !part.isShown;
    record.transition = TransitionOf(part, base);
    record.buildSteps = BuildStepsOf(part.timing);
    record.notes = ReadNotes(*m_store, partName);
    // Comes last, because ReadNotes still finds the notes by the links of this part.
    m_store->package().forgetRelationships(partName);
    return record;
}

// The key may be that of a layout or of a master. A layout is converted on top of its master; a
// master has nothing below it, so it is given to the context as the master itself.
ppt::SlideRecord PptxLoader::loadMaster(int32_t masterKey) {
    const SlideTemplate& own = m_store->templateAt(masterKey);
    SlideContext context(*m_store, own.part, own.master, own.master ? nullptr : &own);
    ppt::SlideRecord record = ConvertPart(own.part, own.master, context);
    record.layout = own.master ? own.part.layoutType : SlideLayoutType::titleBody;
    record.layoutName = own.partName;
    if (own.master && own.part.transition) record.transition = own.part.transition->transition;
    record.colors = SchemeColorsOf(context.theme());
    constexpr std::u16string_view kBodyFont = u"+mn-lt";
    record.textFace = context.theme().theme.resolveThemeFontRef(std::u16string(kBodyFont));
    // A reference that comes back unchanged was not resolved, and must not pass for the name of a
    // font.
    if (record.textFace == kBodyFont) record.textFace.clear();
    return record;
}

std::vector<ppt::LayoutEntry> PptxLoader::layouts() {
    std::vector<ppt::LayoutEntry> entries;
    // Masters are in the same list and are passed over, but the keys still count them: with a
    // master at 0 and layouts at 1 and 2, the entries have the keys 1 and 2.
    for (int32_t key = 0; key < m_store->templateCount(); ++key) {
        const SlideTemplate& layout = m_store->templateAt(key);
        if (!layout.master) continue;
        ppt::LayoutEntry& entry = entries.emplace_back(key, layout.part.layoutType);
        for (const auto& shape : layout.part.shapeTree.children) {
            if (shape->hasPlaceholder())
                entry.placeholders.push_back(MapPptxPlaceholderType(*shape->nonVisual.placeholder).type);
        }
    }
    return entries;
}

int32_t PptxLoader::keyOfLayout(int32_t slide) {
    const std::string partName = partOfSlide(slide);
    const SlideTemplate* layout = m_store->templateOfSlide(partName);
    m_store->package().forgetRelationships(partName);
    return layout ? layout->key : ppt::kNoMaster;
}

// Finds the footers for a new slide by the example of the existing ones. The first slide with the
// same layout gives its footers as they are. Otherwise the first slide that is not a title slide
// tells which kinds are shown and with what text, while the layout gives their place and look. If
// that fails with an EngineError, the new slide has no footers.
std::vector<ppt::SlideShape> PptxLoader::newFooters(int32_t masterKey, SlideLayoutType layout) try {
    // Loading a slide yields, which must not happen in the middle of this search.
    const NoYield noYield;
    int32_t usual = 0;  // the first slide that is no title slide
    for (int32_t slide = 1; slide <= slideCount(); ++slide) {
        const int32_t key = keyOfLayout(slide);
        if (key == masterKey) return ppt::shownFootersOf(loadSlide(slide));
        if (usual == 0 && key != ppt::kNoMaster &&
            m_store->templateAt(key).part.layoutType != SlideLayoutType::titleSlide)
            usual = slide;
    }
    if (usual == 0 || layout == SlideLayoutType::titleSlide) return {};
    // On this layout they have other places.
    const std::vector<ppt::SlideShape> shown = ppt::shownFootersOf(loadSlide(usual));
    std::vector<ppt::SlideShape> footers = ppt::footersOf(loadMaster(masterKey));
    // The predicate also does the work: a footer that has its like on the other slide takes over
    // the text while it is tested, and the others are erased.
    std::erase_if(footers, [&](ppt::SlideShape& footer) {
        const auto other = std::ranges::find_if(shown, [&](const ppt::SlideShape& each) {
            return each.placeholder->type == footer.placeholder->type;
        });
        if (other != shown.end()) TakeText(*other->text, footer);
        return other == shown.end();
    });
    return footers;
} catch (const EngineError&) {
    NoteCaughtError("footers of a new slide");
    return {};
}

// Tells how text looks at a level of a placeholder by converting a made-up shape on an empty slide
// with this template. Its paragraph thus goes through the same conversion as real text and takes
// over the same formats.
std::optional<ppt::TextParagraph> PptxLoader::sampleOfLevel(int32_t masterKey,
                                                            const ppt::Placeholder& placeholder,
                                                            int32_t level) {
    const auto sample = std::make_unique<dml::ShapeHandler>();
    if (placeholder.type != PlaceholderType::none) {
        dml::PlaceholderProps& wanted = sample->nonVisual.placeholder.emplace();
        wanted.type = static_cast<dml::PlaceholderKind>(placeholder.kind);
        // A negative index means that the placeholder has none, so idx stays unset.
        if (placeholder.index >= 0) wanted.idx = placeholder.index;
    }
    dml::TextParagraph& paragraph = sample->txBody.emplace().paragraphs.emplace_back();
    paragraph.pPr = std::make_shared<dml::DmlParagraphProperties>();
    paragraph.pPr->level = level;
    // One letter, so that the paragraph has a run to carry the character format.
    paragraph.runs.emplace_back().text.assign(1, u'x');

    const SlidePartHandler slide;
    SlideContext context(*m_store, slide, &m_store->templateAt(masterKey));
    const std::optional<ppt::SlideShape> shape = createSlideShape(*sample, context);
    return shape && shape->text ? std::optional(shape->text->paragraphs[0]) : std::nullopt;
}

// The older comments and those in threads have relationships of different makers.
Contents PptxLoader::contentsOfSlide(int32_t slide, const std::set<uint32_t>& deletedShapes) {
    static constexpr std::pair<std::string_view, Contents> kKinds[] = {
        {"/comments", kSlideComments}, {"/audio", kMedia},       {"/video", kMedia},    {"/media", kMedia},
        {"/chart", kChartNumbers},     {"/oleObject", kObjects}, {"/package", kObjects}};
    const std::string part = partOfSlide(slide);
    std::set<std::string> deleted;
    // The links in this set are passed over below, so the chart of a deleted shape no longer
    // counts. Without deleted shapes the search for them is spared.
    if (!deletedShapes.empty()) deleted = findLinksOnlyOf(m_store->package(), part, deletedShapes);
    Contents found = 0;
    // Just the end of a type is compared, so the address before it may differ. The kinds found are
    // joined as bits, and 0 means none.
    for (const OpcRelationship& link : m_store->package().relationshipsOf(part).all())
        for (const auto& [kind, content] : kKinds)
            if (link.type.ends_with(kind) && !deleted.contains(link.id)) found |= content;
    m_store->package().forgetRelationships(part);
    return found;
}

bool PptxLoader::isWhole() const { return IsWhole(m_store->package()); }

DocumentProperties PptxLoader::properties() { return ReadDocumentProperties(m_store->package()); }

}  // namespace kx::pptx
