// formatVersion.h
//
// The version of the format, which a history and every class of its steps file in front of their own data.
#pragma once

#include "dbFields.h"

#include <utility>

using FormatVersion = std::pair<UInt32, UInt32>;   // version and revision
constexpr FormatVersion kFormatVersion(33, 427);

// Returns the version of the data that are read or written.
inline FormatVersion listFormatVersion(VxDbFields& fields)
{
  return fields.versions(90, kFormatVersion.first, 91, kFormatVersion.second);
}
