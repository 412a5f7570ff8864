// Exported functions that project bodies onto a plane: visible and hidden edges as lines, arcs, ellipses and splines.
#include "kelDraw.h"

#include "guarded.h"
#include "measure/extents.h"
#include "measure/hiddenLines.h"
#include "shape/shapes.h"
#include "tolerances.h"

#include "dbConvert.h"
#include "geEntities.h"
#include "geOcct.h"
#include "gePlane.h"

#include <algorithm>
#include <memory>
#include <optional>

using namespace kel;

namespace VxModeler::VxApp {
namespace {

constexpr double kSameInPicture = 1e-5;   // relative to the size of all bodies: silhouettes are no more exact than this

using Curve = std::unique_ptr<VxGeCurve3d>;

// Returns the parallel projection onto the plane along the direction.
VxGeMatrix3d projection(const VxGePlane& plane, const VxGeVector3d& direction)
{
  const VxGeVector3d normal = plane.normal();
  const double slope = direction.dotProduct(normal);
  const double v[3] = {direction.x, direction.y, direction.z}, n[3] = {normal.x, normal.y, normal.z};
  const double offset = (plane.pointOnPlane() - VxGePoint3d()).dotProduct(normal);
  VxGeMatrix3d matrix;
  for (int row = 0; row < 3; ++row)
  {
    for (int column = 0; column < 3; ++column)
      matrix(row, column) -= v[row] * n[column] / slope;
    matrix(row, 3) = v[row] * offset / slope;
  }
  return matrix;
}

// True if a projected curve is straight, as a planar curve is when seen from its side.
bool isStraight(const VxGeCurve3d& curve, const VxGeInterval& range, double tolerance)
{
  constexpr int kSteps = 32;
  const VxGePoint3d start = curve.evalPoint(range.lowerBound());
  const VxGeVector3d way = curve.evalPoint(range.upperBound()) - start;
  if (way.length() <= tolerance)
    return false;
  const VxGeVector3d direction = way.normal();
  for (int i = 1; i < kSteps; ++i)
  {
    const VxGeVector3d there = curve.evalPoint(range.lowerBound() + i * range.length() / kSteps) - start;
    if ((there - direction * there.dotProduct(direction)).length() > tolerance)
      return false;
  }
  return true;
}

double sizeOfAll(const std::vector<PlacedBody>& bodies)
{
  Bnd_Box box;
  for (const PlacedBody& one : bodies)
    box.Add(boxOf(one.body->shape).Transformed(one.placement));
  return box.IsVoid() || box.IsOpen() ? 1 : std::sqrt(box.SquareExtent());
}

// Projects pieces of edges onto the plane and makes new entities of them, which belong to the caller.
class Drawing
{
public:
  Drawing(const VxGePlane& plane, const VxGeVector3d& view, const std::vector<PlacedBody>& bodies)
    : m_projection(projection(plane, view)), m_normal(plane.normal()), m_same(kSameInPicture * sizeOfAll(bodies))
  {}

  // Hands the new entity to `take`, or nothing if the piece projects to a point. False if the piece cannot be
  // converted.
  template<class F>
  bool add(const DrawingPiece& piece, F&& take) const
  {
    const Curve curve(fromGeom(piece.curve.curve, piece.curve.first, piece.curve.last));
    if (!curve)
      return false;
    Curve flat(curve->affineImage(m_projection));
    if (!flat)
      return true;   // seen end on: a point
    VxGeInterval range;
    flat->getInterval(range);
    if (isStraight(*flat, range, m_same))
      flat = std::make_unique<VxGeLineSeg3d>(flat->evalPoint(range.lowerBound()), flat->evalPoint(range.upperBound()));
    VxDbCurve* entity = nullptr;
    if (vxdbConvertGelibCurveToVxDbCurve(flat.get(), entity, &m_normal) != Velt::Ok || !entity)
      return false;
    take(entity);
    return true;
  }

private:
  VxGeMatrix3d m_projection;
  VxGeVector3d m_normal;
  double m_same;
};

using Pieces = std::optional<std::vector<DrawingPiece>>;

Pieces search(const char* operation, const std::vector<PlacedBody>& bodies, const VxGeVector3d& toViewer, Drawn what)
{
  return guarded(operation, Pieces(), [&] { return Pieces(piecesDrawn(bodies, gp_Dir(toGp(toViewer)), what)); });
}

bool canProject(const VxGePlane& plane, const VxGeVector3d& view)
{
  const double length = view.length();
  return length > 0 && std::isfinite(length) && std::abs(view.dotProduct(plane.normal())) > kParallel * length;
}

}   // namespace

ES flattenAHL(VxDbDatabase*, const VxArray<const BODY*>& bodies, const VxArray<int>& counts,
              const VxArray<VxGeMatrix3d>& transforms, const VxGeVector3d& view, bool, bool, const VxGePlane& plane,
              bool, bool wantVisible, VxArray<VxDbEntity*>& visible, bool wantHidden, VxArray<VxDbEntity*>& hidden,
              std::map<VxDbEntity*, int>* sources)
{
  int placements = 0;
  for (int count : counts)
  {
    if (count < 0 || count > transforms.length() - placements)
      return Velt::InvalidInput;
    placements += count;
  }
  if (bodies.isEmpty() || counts.length() != bodies.length() || placements != transforms.length() ||
      !canProject(plane, view))
    return Velt::InvalidInput;

  std::vector<PlacedBody> placed;
  std::vector<int> indices;
  bool complete = true;
  for (int i = 0, next = 0; i < bodies.length(); ++i)
    for (int j = 0; j < counts[i]; ++j, ++next)
    {
      const Body* body = asBody(bodies[i]);
      gp_Trsf placement;
      if (body && toGp(transforms[next], placement))
      {
        placed.push_back({body, placement});
        indices.push_back(i);
      }
      else
        complete = false;
    }

  const auto searchIn = [&](const std::vector<PlacedBody>& some) {
    return search("flattenAHL", some, view, Drawn::edgesAndOutlines);
  };
  Pieces pieces = searchIn(placed);
  if (!pieces)
  {
    // Leave out the bodies that cannot be drawn even alone.
    std::vector<PlacedBody> sound;
    std::vector<int> soundIndices;
    for (size_t i = 0; i < placed.size(); ++i)
      if (searchIn({placed[i]}))
      {
        sound.push_back(placed[i]);
        soundIndices.push_back(indices[i]);
      }
    complete = false;
    indices = soundIndices;
    pieces = sound.size() < placed.size() ? searchIn(sound) : Pieces();
    if (!pieces)
      return Velt::KernelFailure;
  }

  const Drawing drawing(plane, view, placed);
  for (const DrawingPiece& piece : *pieces)
    if (piece.visible ? wantVisible : wantHidden)
      complete &= drawing.add(piece, [&](VxDbEntity* entity) {
        (piece.visible ? visible : hidden).append(entity);
        if (sources)
          (*sources)[entity] = indices[piece.body];
      });
  return complete ? Velt::Ok : Velt::Degenerate;
}

ES tangentialEdgesAHL(VxDbDatabase*, const VxArray<BODY*>& bodies, const VxGeVector3d& view, bool, bool,
                      const VxGePlane& plane, VxArray<VxDbEntity*>& edges)
{
  std::vector<PlacedBody> placed;
  Bnd_Box box;
  for (const BODY* entity : bodies)
  {
    const Body* body = asBody(entity);
    if (!body)
      return Velt::InvalidInput;
    placed.push_back({body, gp_Trsf()});
    // Exact, because a body that has been cut in half ends at the plane.
    if (const Extents exact = extentsOf(body->shape); !exact.isEmpty())
      box.Update(exact.low.X(), exact.low.Y(), exact.low.Z(), exact.high.X(), exact.high.Y(), exact.high.Z());
  }
  if (placed.empty() || box.IsVoid() || !canProject(plane, view))
    return Velt::InvalidInput;

  // The viewer and the bodies are on opposite sides of the plane, whichever sign `view` has.
  const VxGePoint3d middle = fromGp(gp_Pnt((box.CornerMin().XYZ() + box.CornerMax().XYZ()) / 2));
  const bool ahead = (middle - plane.pointOnPlane()).dotProduct(view) > 0;
  const Pieces pieces = search("tangentialEdgesAHL", placed, ahead ? -view : view, Drawn::visibleSmoothEdges);
  if (!pieces)
    return Velt::KernelFailure;
  const Drawing drawing(plane, view, placed);
  bool complete = true;
  for (const DrawingPiece& piece : *pieces)
    complete &= drawing.add(piece, [&](VxDbEntity* entity) { edges.append(entity); });
  return complete ? Velt::Ok : Velt::Degenerate;
}

ES solprofAHL(VxDbDatabase*, const VxArray<BODY*>&, const VxGeVector3d&, bool, bool, bool, bool, const VxGePlane&,
              const VxDbObjectId&, const VxDbObjectId&, VxArray<VxDbObjectId>&, VxArray<VxDbObjectId>&)
{
  return Velt::NotApplicable;
}

}   // namespace VxModeler::VxApp
