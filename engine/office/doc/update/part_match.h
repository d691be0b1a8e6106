// Which characters of an edited text are those that it had before.
#pragma once

#include <optional>
#include <vector>

#include "engine/common/text/text_match.h"
#include "engine/office/doc/writer/part_text.h"

namespace kx::doc {

class PartMatch {
public:
    PartMatch(const PartText& former, const PartText& present);

    // Whole paragraphs, without those that are the same at both ends of the texts. Empty for equal texts.
    CpRange former() const { return m_middle; }
    CpRange present() const { return {m_middle.start, m_end}; }

    // ---- Of the characters there

    // The former character that a present one is, or stands beside.
    Cp formerOf(Cp present) const;
    // Whether it is that character, and whether it looks as it did too.
    bool isKept(Cp former, Cp present) const;
    bool isSame(Cp former, Cp present) const;

    // ---- Of all characters

    bool areEqual(Cp former, Cp present) const;
    // Whether both are between the same characters, as far as these are still there.
    bool isSamePlace(Cp former, Cp present) const;
    // Whether the character has come since, or has another place in the text.
    bool isNew(Cp present) const;
    // Where one story ends, another begins.
    bool isBetweenStories(Cp present) const;
    bool startsFormerStory(Cp former) const;
    // The end of the story that ends here now; nothing where none ends.
    std::optional<Cp> formerStoryEnd(Cp present) const;

private:
    bool findMiddle();
    void matchStories();

    const PartText& m_former;
    const PartText& m_present;
    CpRange m_middle;                    // of the former text
    Cp m_end = 0;                        // of what has become of it
    std::vector<MatchedItem> m_matches;  // of the middle of the present text, in the former
};

}  // namespace kx::doc
