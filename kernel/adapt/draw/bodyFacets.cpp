// Exported function that returns a body as a mesh, with the colours and materials of its faces.
#include "kelDraw.h"

#include "guarded.h"
#include "measure/facetMesh.h"
#include "partAppearance.h"
#include "shape/shapes.h"
#include "tree/topology.h"

#include "geOcct.h"
#include "giData.h"

#include <memory>

using namespace kel;

namespace VxModeler::Facet {
namespace {

// Every other kind of mesh may have quads.
constexpr int kTrianglesOnly = 2;

// Coarsens the facets for a limit on the number of mesh lines across a surface: they follow the body no more closely
// than a regular polygon with `limit` sides follows its circle.
FacetSize coarsened(FacetSize size, unsigned limit, double bodySize)
{
  // Fewer than three sides make no polygon, so 0, 1 and 2 set no limit.
  if (limit < 3)
    return size;
  // A limit of 6 gives sides of 60 degrees; for a body of size 10 the chord is then at least 5 *
  // (1 - cos 30°), about 0.67. A limit of 3 gives 120 degrees, of which the angle takes only 90,
  // while the chord still uses the full side: 2.5.
  const double side = 2 * M_PI / limit;
  size.angle = std::max(size.angle, std::min(side, M_PI_2));
  size.chord = std::max(size.chord, bodySize / 2 * (1 - std::cos(side / 2)));
  return size;
}

}   // namespace

// Inputs are checked and the mesh is made before any output changes. On success the caller owns
// the new face data; the edge and vertex data are not set.
Velt::ErrorStatus getBodyFacets(const BODY* entity, VxDbDatabase* database, const Settings& settings,
                                VxArray<VxGePoint3d>& points, VxArray<int>& faceList, VxGiFaceData*& faceData,
                                VxGiEdgeData*&, VxGiVertexData*&)
try
{
  const Body* body = asBody(entity);
  if (!body)
    return Velt::NullBody;
  // Zero passes; negative, infinite and NaN values would spoil the size computations.
  for (double value : {settings.chord, settings.angleDeg, settings.maxEdge, settings.aspect})
    if (!std::isfinite(value) || value < 0)
      return Velt::InvalidInput;

  const auto mesh = guarded("getBodyFacets", std::optional<FacetMesh>(), [&] {
    const double bodySize = sizeOf(body->shape);
    const FacetSize size = usableFacetSize({settings.chord, settings.angleDeg * M_PI / 180}, bodySize);
    MeshRules rules;
    rules.quads = settings.kind != kTrianglesOnly;
    rules.longestEdge = settings.maxEdge;
    rules.longestToShort = settings.aspect;
    return std::optional<FacetMesh>(meshOf(facetsOf(*body, coarsened(size, settings.limit, bodySize)), rules));
  });
  // Empty if the engine failed inside `guarded`; the caller's arrays still hold their old content
  // here.
  if (!mesh)
    return Velt::KernelFailure;

  points.removeAll();
  faceList.removeAll();
  for (const gp_Pnt& point : mesh->points)
    points.append(fromGp(point));
  for (const FacetMesh::Polygon& polygon : mesh->polygons)
  {
    // Each polygon is its number of corners followed by their indices into `points`: a triangle 4,
    // 7, 9 becomes 3, 4, 7, 9.
    faceList.append(int(polygon.corners.size()));
    for (int corner : polygon.corners)
      faceList.append(corner);
  }

  // One entry per face in the order of the body, so that polygon.face can serve as the index and a
  // face with many polygons is looked up once.
  std::vector<PartAppearance> appearances;
  bool colors = false, materials = false, mappers = false;
  for (const Face* face : body->faces)
  {
    const PartAppearance& appearance = appearances.emplace_back(appearanceOf(*face, database));
    colors |= appearance.color.has_value();
    materials |= !appearance.material.isNull();
    mappers |= appearance.mapper.has_value();
  }
  auto data = std::make_unique<VxGiFaceData>();
  for (const FacetMesh::Polygon& polygon : mesh->polygons)
  {
    const PartAppearance& appearance = appearances[size_t(polygon.face)];
    // An array is either left empty or gets one entry for each polygon. Once a single face has a
    // colour, the polygons of the others need a placeholder to keep the positions aligned.
    if (colors)
      data->trueColors.append(appearance.color.value_or(VxCmEntityColor(VxCmEntityColor::kNone)));
    if (materials)
      data->materials.append(appearance.material);
    if (mappers)
      data->mappers.append(appearance.mapper.value_or(VxGiMapper::kIdentity));
  }
  // Released last: an exception before this point still frees the data.
  faceData = data.release();
  return Velt::Ok;
}
catch (...)
{
  return reportException();
}

}   // namespace VxModeler::Facet
