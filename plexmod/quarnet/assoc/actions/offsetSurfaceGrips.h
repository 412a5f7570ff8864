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
  double distance = 0;   // distance of the surface when the grips appeared

  // The point below the grip on the surface that is offset.
  VxGePoint3d base() const { return point - direction * distance; }
  void showDistance(double dragged) const;
};

// Returns a grip for each face that has a normal in its middle.
std::vector<std::unique_ptr<OffsetSurfaceAppData>> offsetSurfaceGrips(VxDbSurface& surface, double distance,
                                                                      const VxGeVector3d& viewDir);
// Appends the grip. `own` still belongs to the caller.
void appendOffsetGrip(OffsetSurfaceAppData& own, bool withDimension, VxArray<VxDbGripData*>& grips);
