// kelTempFile.h
//
// The only temporary file through which bodies are passed in text form. It is created when its path is first requested.
// Creating a new file removes the previous one, so it can serve only one transfer at a time.
#pragma once

#include "quarnetApi.h"
#include "vxString.h"

int createKelTempFile();             // 0 if a new, empty file has been created
const VxString& kelTempFilePath();   // creates the file if necessary; empty if that fails
QUARNET_API void unlinkKelTmpFileName();
