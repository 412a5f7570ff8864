/*
 * Lists what became of a body's parts after a boolean operation, rebuilds bodies with exchanged
 * faces, and measures how far two shapes may differ. The functions keep no state and change none
 * of their inputs.
 */
#include "pieces.h"

#include "../tolerances.h"
#include "shapes.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>

#include <algorithm>

namespace kel {

// The engine must have run already. A part without an entry in its images counts as unchanged and
// stands for itself. A piece shared by two parts is listed twice.
std::vector<TopoDS_Shape> piecesOf(const TopoDS_Shape& body, TopAbs_ShapeEnum kind, const BOPAlgo_Builder& engine)
{
  std::vector<TopoDS_Shape> pieces;
  for (const TopoDS_Shape& whole : entitiesOf(body, kind))
    if (const TopTools_ListOfShape* parts = engine.Images().Seek(whole))
      pieces.insert(pieces.end(), parts->begin(), parts->end());
    else
      pieces.push_back(whole);
  return pieces;
}

// Descends through compounds, solids and shells down to the faces. An empty list of successors
// drops the face.
TopoDS_Shape withReplacedFaces(const TopoDS_Shape& body,
                               const std::function<std::vector<TopoDS_Shape>(const TopoDS_Shape& face)>& successorsOf)
{
  const BRep_Builder builder;
  TopoDS_Shape holder = body.EmptyCopied();
  // The iterator applies the body's placement and orientation to each part, and `Add` takes them
  // off again. So successors must lie where the face passed in lies.
  for (TopoDS_Iterator part(body); part.More(); part.Next())
    if (part.Value().ShapeType() == TopAbs_FACE)
      for (const TopoDS_Shape& face : successorsOf(part.Value()))
        builder.Add(holder, face);
    else
      builder.Add(holder, part.Value().ShapeType() < TopAbs_FACE ? withReplacedFaces(part.Value(), successorsOf)
                                                                 : part.Value());
  // The empty copy loses this flag. It is taken over unchecked, so successors must leave no gaps
  // in a closed shell.
  holder.Closed(body.Closed());
  return holder;
}

double allowedDifference(const TopoDS_Shape& one, const TopoDS_Shape& other)
{
  const double size = std::min(sizeOf(one), sizeOf(other));
  const bool solid = hasEntities(one, TopAbs_SOLID) && hasEntities(other, TopAbs_SOLID);
  // With box volumes of 10 and 1000, solids may differ by 10 * kJoinGap. Otherwise the result is
  // an area: sizes 5 and 20 give 25 * kJoinGap.
  return kJoinGap * (solid ? std::min(boxVolumeOf(one), boxVolumeOf(other)) : size * size);
}

bool keepsVolume(const TopoDS_Shape& whole, const TopoDS_Shape& pieces, double slack)
{
  constexpr double kRounded = 1e-13;   // relative to the volume of the bounding box
  // Edges that are new within a former face add nothing: the integrals along both of their sides cancel out, even if
  // they are rough.
  if (std::abs(roughVolumeChange(whole, pieces)) < slack)
    return true;
  const double change = std::abs(volumeChange(whole, pieces));
  // Rounding grows with the volume, so a box of 1e9 passes with a change below 1e-4, even if
  // `slack` is smaller.
  return change < slack || change < kRounded * boxVolumeOf(whole);
}

double areaErrorAlong(const std::vector<TopoDS_Shape>& edges)
{
  double area = 0;
  for (const TopoDS_Shape& edge : edges)
  {
    double miss = 0;
    for (const TopoDS_Shape& end : entitiesOf(edge, TopAbs_VERTEX))
      miss = std::max(miss, BRep_Tool::Tolerance(TopoDS::Vertex(end)));
    // The larger tolerance of the end vertices serves as the width of a strip: 0.01 and 0.03 on an
    // edge of size 50 add 1.5. An edge without vertices adds nothing.
    area += miss * sizeOf(edge);
  }
  return area;
}

}   // namespace kel
