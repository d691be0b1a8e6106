// How the floating drawings of a saved file lie on each other: "relativeHeight" in DrawingML, "z-index" in
// VML. Those that the file has keep their numbers, since most of its text is taken over word by word, and new
// ones get others between or above them.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <unordered_set>

namespace kx {
class CFrame;
class CFrameList;
class CLine;
}  // namespace kx

namespace kx::word {
class FileMarks;
}

namespace kx::docx_writer {

class DrawingStack {
public:
    // `ofFile` knows the drawings of the file. Null when all are new.
    DrawingStack(const CFrameList& frames, const word::FileMarks* ofFile);

    // The pictures of a whole page are not in the list: one lies below all others, one above them.
    int32_t heightOf(const CFrame& frame) const;
    // Returns the z-index of a frame. A drawing behind the text has a negative one.
    int32_t zIndexOf(const CFrame& frame) const;
    // Whether the number that the file has is no longer the right one.
    bool isMoved(const CFrame& frame) const { return m_moved.contains(&frame); }
    // Whether such a frame is anchored in this paragraph, or in a table or text box there.
    bool hasMovedIn(const CLine& firstLine) const { return m_paragraphs.contains(&firstLine); }

private:
    static constexpr int32_t kFirstHeight = 0xF000000;  // as Word numbers them

    bool isBehindText(const CFrame& frame) const;
    std::optional<int64_t> heightInFile(const CFrame& frame) const;
    void stack(std::span<const CFrame* const> frames);
    bool isBeforeInText(const CFrame& frame, const CFrame& other);
    void noteParagraphs(const CFrame& frame);

    const word::FileMarks* m_ofFile;
    std::unordered_map<const CFrame*, size_t> m_placesInText;  // once they are needed
    std::unordered_map<const CFrame*, int32_t> m_heights;
    int32_t m_highest = kFirstHeight;  // before the text
    std::unordered_set<const CFrame*> m_moved;
    std::unordered_set<const CLine*> m_paragraphs;  // by their first lines
};

}  // namespace kx::docx_writer
