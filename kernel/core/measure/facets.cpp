/*
 * Turns a body into triangles or polylines for drawing. Both ways first derive usable tolerances
 * from the size of the body, then visit edges and faces in body order, so positions in the results
 * match those in the body. Facets take faces and edges from one shared mesh, while a wireframe
 * samples each edge curve directly and adds trimmed isoparametric curves for the faces.
 */
#include "facets.h"

#include "isoCurves.h"
#include "shape/shapes.h"
#include "spans.h"

#include <BRepAdaptor_Curve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Precision.hxx>

#include <algorithm>

namespace kel {
namespace {

constexpr double kChordShare = 5e-4, kSmallestChordShare = 1e-5;
// Angles are in radians: about 20 degrees by default, and at least about 0.6.
constexpr double kAngle = 0.35, kSmallestAngle = 0.01;

std::vector<double> parametersOf(const FacePatch& patch, bool constantU, const LineRules& rules)
{
  if (!rules.allIsoCurves && isStraightAlong(patch.surface(), constantU))
    return {};
  if (rules.alongKnots && patch.surface().GetType() == GeomAbs_BSplineSurface)
  {
    // If a closed surface has a knot at its seam, this knot needs a curve as well, but only one. So the range is
    // shifted slightly: it then contains the knot once.
    const double aside = patch.coversPeriod(constantU) ? Precision::Confusion() : 0;
    const std::vector<double> knots =
      spansOf(patch.surface(), constantU, patch.first(constantU) - aside, patch.last(constantU) - aside);
    // Drops both ends of the range. From 0, 0.3, 0.7 and 1, curves remain at 0.3 and 0.7.
    return {knots.begin() + 1, knots.end() - 1};
  }
  return isoParameters(patch, constantU, constantU ? rules.uCount : rules.vCount);
}

}   // namespace

FacetSize usableFacetSize(FacetSize size, double bodySize)
{
  // For a body of size 100, a chord of 0 becomes 0.05, and a requested 0.0001 is raised to 0.001.
  size.chord = size.chord > 0 ? std::max(size.chord, kSmallestChordShare * bodySize) : kChordShare * bodySize;
  // Keeps the chord positive even if the body has no size.
  size.chord = std::max(size.chord, Precision::Confusion());
  size.angle = size.angle > 0 ? std::clamp(size.angle, kSmallestAngle, M_PI_2) : kAngle;
  return size;
}

std::vector<gp_Pnt> polylineOf(const Adaptor3d_Curve& curve, FacetSize size)
{
  std::vector<gp_Pnt> line;
  for (const double parameter : dividingParametersOf(curve, size))
    line.push_back(curve.Value(parameter));
  return line;
}

Facets facetsOf(const Body& body, FacetSize asked)
{
  const FacetSize size = usableFacetSize(asked, sizeOf(body.shape));
  ShapeMesh mesh(shapesOf(body.faces.data(), body.faces.size()), size);
  Facets facets;
  // Must come before the points are moved out of the mesh, because the edges refer to them by
  // index.
  for (const Edge* edge : body.edges)
    facets.edges.push_back(mesh.pointsAlong(edge->shape));
  facets.points = std::move(mesh.points);
  facets.faces = std::move(mesh.faces);
  // Stores the tolerance actually used, which meshOf needs to judge whether quadrangles are flat.
  facets.chord = size.chord;
  return facets;
}

Wireframe wireframeOf(const Body& body, const LineRules& rules, FacetSize asked)
{
  const FacetSize size = usableFacetSize(asked, sizeOf(body.shape));
  Wireframe wireframe;
  for (const Edge* edge : body.edges)
    wireframe.edges.push_back(polylineOf(BRepAdaptor_Curve(edge->shape), size));
  for (size_t face = 0; face < body.faces.size(); ++face)
  {
    const FacePatch patch(body.faces[face]->shape);
    // Loops can cut one curve into several pieces. Each becomes a line of its own with the same
    // face index.
    for (bool constantU : {true, false})
      for (double parameter : parametersOf(patch, constantU, rules))
        for (const CurvePiece& piece : trimmedIsoCurve(patch, constantU, parameter))
          wireframe.lines.push_back(
            {int(face), polylineOf(GeomAdaptor_Curve(piece.curve, piece.first, piece.last), size)});
  }
  return wireframe;
}

}   // namespace kel
