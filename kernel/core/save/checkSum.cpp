// Check sums of entities, which tell whether one has changed or only moved. The text of a check sum holds the counts of
// parts and kinds of surfaces, then values that a movement does not change (area, length, principal moments of both),
// then points that move with the entity.
#include "guarded.h"
#include "kelSave.h"
#include "shape/shapes.h"
#include "tree/topology.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepGProp_Cinert.hxx>
#include <BRepGProp_Domain.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepGProp_Sinert.hxx>
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <GProp_GProps.hxx>
#include <GProp_PrincipalProps.hxx>
#include <TopoDS.hxx>

#include <algorithm>
#include <array>
#include <iomanip>
#include <locale>
#include <sstream>

namespace kel {
namespace {

constexpr int kPoints = 3;

struct CheckSum
{
  std::array<double, 3 + GeomAbs_OtherSurface + 1> counts{};   // faces, edges, vertices, faces of each kind
  std::array<double, 8> fixed{};
  std::array<gp_Pnt, kPoints> points;

  // Calls `f` for all values, in the order of the text.
  template<class F>
  void forEach(F&& f)
  {
    for (double& count : counts)
      f(count);
    for (double& value : fixed)
      f(value);
    for (gp_Pnt& point : points)
      for (int i = 1; i <= 3; ++i)
        f(point.ChangeCoord().ChangeCoord(i));
  }
};

// Returns points that a rotation moves even if the shape looks the same afterwards. They lie on the first face, or else
// on the first and last edge.
std::array<gp_Pnt, kPoints> pointsOn(const std::vector<TopoDS_Shape>& faces, const std::vector<TopoDS_Shape>& edges,
                                     const std::vector<TopoDS_Shape>& vertices)
{
  constexpr double kPlaces[kPoints][2] = {{0.2, 0.3}, {0.7, 0.4}, {0.4, 0.8}};
  std::array<gp_Pnt, kPoints> points;
  if (!faces.empty())
  {
    const TopoDS_Face& face = TopoDS::Face(faces.front());
    double u1, u2, v1, v2;
    BRepTools::UVBounds(face, u1, u2, v1, v2);
    const BRepAdaptor_Surface surface(face, false);
    for (int i = 0; i < kPoints; ++i)
      points[i] = surface.Value(u1 + kPlaces[i][0] * (u2 - u1), v1 + kPlaces[i][1] * (v2 - v1));
  }
  else if (!edges.empty())
  {
    for (int i = 0; i < kPoints; ++i)
    {
      const BRepAdaptor_Curve curve(TopoDS::Edge(i == 1 ? edges.back() : edges.front()));
      points[i] =
        curve.Value(curve.FirstParameter() + kPlaces[i][1] * (curve.LastParameter() - curve.FirstParameter()));
    }
  }
  else if (!vertices.empty())
    points.fill(BRep_Tool::Pnt(TopoDS::Vertex(vertices.front())));
  return points;
}

CheckSum checkSumOf(const TopoDS_Shape& shape)
{
  const std::vector<TopoDS_Shape> faces = entitiesOf(shape, TopAbs_FACE), edges = entitiesOf(shape, TopAbs_EDGE),
                                  vertices = entitiesOf(shape, TopAbs_VERTEX);
  CheckSum sum;
  sum.counts = {double(faces.size()), double(edges.size()), double(vertices.size())};
  for (const TopoDS_Shape& face : faces)
    ++sum.counts[3 + BRepAdaptor_Surface(TopoDS::Face(face), false).GetType()];
  sum.points = pointsOn(faces, edges, vertices);

  // Moments refer to a point nearby, because those of a distant shape would lose digits.
  GProp_GProps area(sum.points[0]), length(sum.points[0]);
  for (const TopoDS_Shape& face : faces)
  {
    BRepGProp_Face surface(TopoDS::Face(face));
    BRepGProp_Domain domain(TopoDS::Face(face));
    area.Add(BRepGProp_Sinert(surface, domain, sum.points[0]));
  }
  for (const TopoDS_Shape& edge : edges)
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge)))
      length.Add(BRepGProp_Cinert(BRepAdaptor_Curve(TopoDS::Edge(edge)), sum.points[0]));
  double* fixed = sum.fixed.data();
  for (const GProp_GProps* props : {&area, &length})
  {
    *fixed++ = props->Mass();
    if (props->Mass() != 0)
      props->PrincipalProperties().Moments(fixed[0], fixed[1], fixed[2]);
    std::sort(fixed, fixed + 3);
    fixed += 3;
  }
  return sum;
}

std::string textOf(CheckSum sum)
{
  std::ostringstream text;
  text.imbue(std::locale::classic());
  text << std::setprecision(17);
  sum.forEach([&](double value) { text << value << ' '; });
  std::string result = text.str();
  result.pop_back();
  return result;
}

bool read(const std::string& from, CheckSum& sum)
{
  std::istringstream text(from);
  text.imbue(std::locale::classic());
  sum.forEach([&](double& value) { text >> value; });
  return !text.fail();
}

VxModeler::Debug::EntityDiffType compare(const CheckSum& one, const CheckSum& other)
{
  using Diff = VxModeler::Debug::EntityDiffType;
  constexpr double kSumShare = 1e-6;
  if (one.counts != other.counts)
    return Diff::changed;
  for (int first : {0, 4})
  {
    if (std::abs(one.fixed[first] - other.fixed[first]) > kSumShare * one.fixed[first])
      return Diff::changed;
    for (int i = first + 1; i < first + 4; ++i)
      if (std::abs(one.fixed[i] - other.fixed[i]) > kSumShare * one.fixed[first + 3])
        return Diff::changed;
  }
  const double size = std::max(one.fixed[4], 1.0);   // the length of all edges
  for (int i = 0; i < kPoints; ++i)
    if (one.points[i].Distance(other.points[i]) > kSumShare * size)
      return Diff::moved;
  return Diff::same;
}

}   // namespace
}   // namespace kel

using namespace kel;

namespace VxModeler::Debug {

std::string getEntityCheckSum(ENTITY& entity, bool)
{
  const TopoDS_Shape shape = shapeOf(&entity);
  return shape.IsNull() ? std::string()
                        : guarded("getEntityCheckSum", std::string(), [&] { return textOf(checkSumOf(shape)); });
}

// True if the entity is unchanged; `difference` tells what has changed. False also if there is nothing to compare.
bool areSameEntities(ENTITY& entity, const std::string& checkSum, EntityDiffType& difference)
{
  difference = EntityDiffType::changed;
  const TopoDS_Shape shape = shapeOf(&entity);
  if (shape.IsNull())
    return false;
  return guarded("areSameEntities", false, [&] {
    CheckSum before;
    if (!read(checkSum, before))
      return false;
    difference = compare(before, checkSumOf(shape));
    return difference == EntityDiffType::same;
  });
}

}   // namespace VxModeler::Debug
