// Detects web addresses, mail addresses and telephone numbers in plain text.
#pragma once

namespace kx {

class CLine;

// Stores the links of a line in CLine::m_pLinks. A word that is broken over lines is tested as a whole.
void detectLinks(CLine& line);

}  // namespace kx
