// A pointer to a line that becomes null when the line is destroyed.
#pragma once

namespace kx {

class CLine;

class LinePointer {
public:
    LinePointer(CLine* line = nullptr) { set(line); }
    LinePointer(const LinePointer& other) : LinePointer(other.m_line) {}
    LinePointer& operator=(const LinePointer& other) { return set(other.m_line), *this; }
    ~LinePointer() { set(nullptr); }

    operator CLine*() const { return m_line; }
    CLine* operator->() const { return m_line; }

private:
    friend class CLine;

    void set(CLine* line);

    CLine* m_line = nullptr;
    // The others that point at the line, and what points at this one among them.
    LinePointer* m_next = nullptr;
    LinePointer** m_link = nullptr;
};

}  // namespace kx
