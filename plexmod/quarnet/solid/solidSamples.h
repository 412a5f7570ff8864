// solidSamples.h
//
// For the choice of properties that palettes show: which kinds of solids are told apart, and a sample of each kind to read
// its properties from.
#pragma once

#include "dbExtensions.h"
#include "moduleClass.h"

class VxDb3dSolidPropCustomizationPE : public VxDbPropertyFilterCustomizationPE
{
  QUARNET_CLASS(VxDb3dSolidPropCustomizationPE);
  bool subTypesOff() override;
  // With a history, in the model space of the drawing. The kind is a GUID, as text in capitals; false, and nothing added,
  // for any other text.
  bool createSampleSolid(VxDbDatabase* db, void*, void*, VxDbObjectId& id, const VxString& kind) override;
};
