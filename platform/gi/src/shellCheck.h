// shellCheck.h
//
// What no drawable may hand to a picture, found before anybody trusts it.
#pragma once

#include "giRecorder.h"

void complainOfPoints(const std::vector<VxGePoint3d>& points, std::vector<VxString>& complaints);
void complainOfShell(const VxGiRecord& shell, std::vector<VxString>& complaints);
void complainOfBuffer(const VxGiRenderBuffer& buffer, std::vector<VxString>& complaints);
