// The outermost layer of the save form: content in checked blocks.
//
//   "VXKB"; UInt16 revision; blocks of
//     UInt32 length, 1 to 65,536, the top bit set on the last one
//     UInt32 CRC-32 of the length and the bytes
//     the bytes
//
// Integers begin with their lowest byte. A stream is read exactly to the end of its last block, because the owner's own
// data follows. It ends in an error at the first block that is not as it was written, also when the source delivers
// zeros past its end.
#pragma once

#include "kelSave.h"

namespace kel {

bool writeBlocks(const VxModeler::Base::WriteFunction&, const std::string& content);   // not empty
bool readBlocks(const VxModeler::Base::ReadFunction&, std::string& content);

}   // namespace kel
