/*
 * Reads the four corners of a face, solid or trace in outline order and finds where two opposite
 * sides cross.
 */
#include "flatOutline.h"

#include "dbFaces.h"
#include "geEntities.h"

bool FlatOutline::findCrossing(Crossing& crossing) const
{
  const auto& [a, b, c, d] = corners;
  VxGePoint3d x;
  // Contact at an end of the first side is no crossing. If c equals d, as in a triangle, bc and da
  // merely meet there.
  const auto cross = [&x](const VxGePoint3d& start, const VxGePoint3d& end, const VxGeLineSeg3d& other) {
    return VxGeLineSeg3d(start, end).intersectWith(other, x) && !x.isEqualTo(start) && !x.isEqualTo(end);
  };
  // Corners (0,0), (2,2), (2,0), (0,2) cross at (1,1), which gives the triangles (0,0), (1,1),
  // (0,2) and (1,1), (2,2), (2,0).
  if (cross(a, b, {c, d}))
    crossing = {x, {{{a, x, d}}, {{x, b, c}}}};
  else if (cross(b, c, {d, a}))
    crossing = {x, {{{a, b, x}}, {{x, c, d}}}};
  else
    return false;
  return true;
}

bool getFlatOutline(const VxDbEntity* entity, FlatOutline& outline)
{
  const VxDbFace* const face = VxDbFace::cast(entity);
  const VxDbSolid* const solid = VxDbSolid::cast(entity);
  const VxDbTrace* const trace = VxDbTrace::cast(entity);
  // Solids and traces number their corners across and back, so the last two are swapped.
  constexpr int kAcrossAndBack[] = {0, 1, 3, 2};
  for (int i = 0; i < 4; ++i)
    if (face)
      face->getVertexAt(i, outline.corners[i]);
    else if (solid)
      solid->getPointAt(kAcrossAndBack[i], outline.corners[i]);
    else if (trace)
      trace->getPointAt(kAcrossAndBack[i], outline.corners[i]);
  return face || solid || trace;
}
