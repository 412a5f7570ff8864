// sdPatches.h
//
// The surface that endless smoothing of a mesh would give, as spline patches: what a modeling kernel can work with. The
// level at which the mesh is shown makes no difference.
//
// A face with four corners gives one patch, any other face one for each corner. Patches that meet have the same curve
// there, whatever their other sides look like, so they can be joined without gaps.
#pragma once

#include "sdPolygonMesh.h"

#include <vector>

struct ZqSdPatch
{
  int face = 0;                  // of the mesh
  int count = 0;                 // control points in each direction; those along the second direction lie together
  VxArray<VxGePoint3d> points;   // seen from outside, the second direction is to the left of the first
  VxArray<double> knots;         // of both directions; cubic, with full ends
  bool isFlat = false;           // and has straight sides
};

// Degenerate when a vertex inside the mesh has two edges only: no surface passes there. SizeOutOfRange for too large a
// mesh.
Velt::ErrorStatus ZqSdConvertToPatches(const ZqSdPolygonMesh& mesh, std::vector<ZqSdPatch>& patches);
