// sdPatches.h
//
// Converts a mesh to spline patches, with which a modelling kernel can work. They follow the limit surface of
// subdivision, whatever the level at which the mesh is shown.
//
// A face with four corners gives one patch, any other face one for each corner. Adjacent patches have the same curve
// along their common side, whatever their other sides look like, so they can be joined without gaps. Except at creases,
// and near vertices with more than six faces, they are also almost tangent to each other there.
#pragma once

#include "sdPolygonMesh.h"

#include <vector>

struct ZqSdPatch
{
  int face = 0;                  // index in the mesh
  int count = 0;                 // control points in each direction; the second direction changes fastest in `points`
  VxArray<VxGePoint3d> points;   // seen from outside, the second direction points to the left of the first
  VxArray<double> knots;         // the same in both directions; cubic and clamped
  bool isFlat = false;           // plane, with straight sides
};

// Fails with Degenerate if a vertex inside the mesh has only two edges, because there is no limit surface there, and
// with SizeOutOfRange if the mesh is too large.
Velt::ErrorStatus ZqSdConvertToPatches(const ZqSdPolygonMesh& mesh, std::vector<ZqSdPatch>& patches);
