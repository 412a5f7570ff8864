// kelTempFile.h
//
// The one temporary file through which bodies pass in text form. Whoever needs it asks for its path and finds it made;
// making a new one removes the last, so it belongs to one transfer at a time.
#pragma once

#include "quarnetApi.h"
#include "vxString.h"

int createKelTempFile();             // 0 when a new, empty file stands
const VxString& kelTempFilePath();   // made on first need; empty when it cannot be made
QUARNET_API void unlinkKelTmpFileName();
