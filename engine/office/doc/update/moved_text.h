// Where the characters of a file are in the text that is written, which has lost some and got others.
#pragma once

#include <vector>

#include "engine/office/doc/records/fib.h"

namespace kx::doc {

class MovedText {
public:
    // Both come in the order of the two texts.

    void addKept(CpRange source, Cp target) { m_kept.push_back({source, target}); }
    // What has come for a stretch of the source. For an empty one, it tells whether that belongs to what is
    // before it.
    void addChange(CpRange source, CpRange target, bool isBehind) {
        m_changes.push_back({source, target, isBehind || !source.isEmpty()});
    }

    bool isKept(Cp source) const;
    // Returns the new place of the first character from `source` on that is still there; the end of the text
    // if there is none.
    Cp find(Cp source) const;
    // Where a story or section has its start that begins here.
    Cp findStart(Cp source) const;

private:
    struct Kept {
        CpRange source;
        Cp target;
    };
    struct Change {
        CpRange source;
        CpRange target;
        bool endsStory;  // before a start at its end
    };
    // The first that does not end before this character.
    std::vector<Kept>::const_iterator keptFrom(Cp source) const;

    std::vector<Kept> m_kept;
    std::vector<Change> m_changes;
};

}  // namespace kx::doc
