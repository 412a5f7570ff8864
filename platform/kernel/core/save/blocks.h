// The outermost layers of the save form: content in checked blocks, and these as text.
//
//   "VXKB"; UInt16 revision; blocks of
//     UInt32 length, 1 to 65,536, the top bit set on the last one
//     UInt32 CRC-32 of the length and the bytes
//     the bytes
//
// Integers begin with their lowest byte. A stream is read exactly to the end of its last block, because the owner's own
// data follows. It ends in an error at the first block that is not as it was written, also when the source delivers
// zeros past its end.
//
// For drawings that are text there is a first line with the version, then the blocks in base64. That holds nothing that may
// change on its way through other programs: no commas, no tabs, lines of 76 characters. Line ends and spaces count for
// nothing when reading.
#pragma once

#include "kelSave.h"

#include <cstdio>

namespace kel {

bool writeBlocks(const VxModeler::Base::WriteFunction&, const std::string& content);   // not empty
bool readBlocks(const VxModeler::Base::ReadFunction&, std::string& content);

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
