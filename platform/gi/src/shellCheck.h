// shellCheck.h
//
// Check what drawables pass to a recorder, and append errors to `complaints`.
#pragma once

#include "giRecorder.h"

void complainOfPoints(const std::vector<VxGePoint3d>& points, std::vector<VxString>& complaints);
void complainOfShell(const VxGiRecord& shell, std::vector<VxString>& complaints);
void complainOfBuffer(const VxGiRenderBuffer& buffer, std::vector<VxString>& complaints);
