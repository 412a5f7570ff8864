// solidSamples.h
//
// The host lets users choose which properties palettes show. This says whether it distinguishes kinds of solids, and makes a sample
// of each kind from which it reads the properties.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class VxDb3dSolidPropCustomizationPE : public VxDbPropertyFilterCustomizationPE
{
  QUARNET_CLASS(VxDb3dSolidPropCustomizationPE);
  bool subTypesOff() override;
  // Adds a solid with a history to the model space of the drawing. `kind` is a GUID as text in capitals. False, with nothing added,
  // for any other text.
  bool createSampleSolid(VxDbDatabase* db, void*, void*, VxDbObjectId& id, const VxString& kind) override;
};
