// The save form as text, for drawings that are text: a first line with the version, then the blocks in base64. It holds
// nothing that may change on its way through other programs: no commas, no tabs, lines of 76 characters. Line ends and
// spaces count for nothing when reading.
#pragma once

#include "kelSave.h"

#include <cstdio>

namespace kel {

// `version` as major * 100 + minor.
bool writeText(std::FILE*, int version, const std::string& bytes);

// Delivers the bytes behind a text as they are asked for. An error for a character that does not belong there, and
// at the end.
class TextSource
{
public:
  explicit TextSource(std::FILE*);
  Velt::ErrorStatus read(void* buffer, int count);

private:
  std::FILE* m_file;
  unsigned m_bits = 0;
  int m_bitCount = 0;
};

}   // namespace kel
