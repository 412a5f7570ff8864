// offsetSurfaceGrips.h
//
// The grips of an offset surface: an arrow on each face, with a dimension for the distance while it is dragged.
#pragma once

#include "grips/solidGripData.h"

class VxDbSurface;

class OffsetSurfaceAppData : public ShPrimitiveAppData
{
  QUARNET_CLASS(OffsetSurfaceAppData);

public:
  double distance = 0;   // when the grips appeared

  VxGePoint3d base() const { return point - direction * distance; }   // on the surface that it was made from
  void showDistance(double dragged) const;
};

// One for each face that has a normal in its middle.
std::vector<std::unique_ptr<OffsetSurfaceAppData>> offsetSurfaceGrips(VxDbSurface& surface, double distance,
                                                                      const VxGeVector3d& viewDir);
// Appends the grip; the data stay the caller's.
void appendOffsetGrip(OffsetSurfaceAppData& own, bool withDimension, VxArray<VxDbGripData*>& grips);
