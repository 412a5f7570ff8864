// sectionStyles.h
//
// The visual styles in which a drawing shows its live section, and the switch that turns all sections off.
#pragma once

#include "dbTypes.h"
#include "quarnetApi.h"

constexpr wchar_t kLiveForegroundStyle[] = L"VxLiveSectionForeground";   // for everything in front of the section
constexpr wchar_t kLivePreviewStyle[] = L"VxLiveSectionPreview";
constexpr wchar_t kLiveFillStyle[] = L"VxLiveSectionFill";   // the cut faces

constexpr int kUnchangedTransparency = -50;   // used instead of a transparency to leave it as it is

// Returns the visual style of the drawing with this name, or null.
VxDbObjectId findSectionVisualStyle(const VxDbDatabase* drawing, const wchar_t* name);
// Sets the transparencies of such a style, in percent, and creates it if it does not exist.
VxDbObjectId setSectionVisualStyle(VxDbDatabase* drawing, const wchar_t* name, int faceTransparency,
                                   int edgeTransparency);

// True if a setting of the profile or the product turns sections off. It is read only once in a process.
QUARNET_API bool vxdbIsVeltSectionDisabled();
