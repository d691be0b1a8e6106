// Web addresses, mail addresses and telephone numbers that are in the text as plain words.
#pragma once

namespace kx {

class CLine;

// Notes those of a line in CLine::m_pLinks. A word that is broken over lines is tested as a whole.
void detectLinks(CLine& line);

}  // namespace kx
