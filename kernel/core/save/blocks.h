// The outermost layers of the format of saved bodies: blocks with check sums, and the same as text.
//
//   "VXKB"; UInt16 revision; blocks of
//     UInt32 length, 1 to 65,536, the top bit set on the last one
//     UInt32 CRC-32 of the length and the bytes
//     the bytes
//
// Integers are little-endian. A stream is read exactly to the end of its last block, because other data of its owner follows.
// Reading fails at the first damaged block, also if the source delivers zeros past its end.
//
// In text files a line with the version comes first, then the blocks in base64, in lines of 76 characters. Such text passes through
// other programs unchanged, because it has no commas or tabs. Line ends and spaces are ignored when reading.
#pragma once

#include "kelSave.h"

#include <cstdio>

namespace kel {

bool writeBlocks(const VxModeler::Base::WriteFunction&, const std::string& content);   // the content must not be empty
bool readBlocks(const VxModeler::Base::ReadFunction&, std::string& content);

// `version` as major * 100 + minor.
bool writeText(std::FILE*, int version, const std::string& bytes);

// Decodes a text in this form bit by bit. Reading fails at a character that does not belong there, and at the end of the file.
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
