// drawingPicture.h
//
// What the show leaves behind in out/: drawings, and pictures of their model space.
#pragma once

#include "giViewport.h"

#include <filesystem>

class VxDbDatabase;

std::filesystem::path outputFile(const std::string& name, const char* extension);

// Draws every entity and writes out/NAME.svg; says where it is, or what went wrong.
bool savePicture(VxDbDatabase& drawing, const VxGiViewport& view, const char* name);
