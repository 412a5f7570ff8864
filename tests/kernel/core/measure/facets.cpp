// Tests for triangulated bodies: closed, within the chord tolerance of the surface, and without changes to the body.
#include "../kernelTest.h"
#include "../surf/profiles.h"

#include "boolean/booleans.h"
#include "kelDraw.h"
#include "measure/facetMesh.h"
#include "relocation.h"
#include "shape/shapes.h"
#include "solid/primitives.h"
#include "surf/splineFaces.h"

#include "geMatrix.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepPrimAPI_MakeBox.hxx>
#include <BRepPrimAPI_MakeCone.hxx>
#include <BRepPrimAPI_MakeCylinder.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRepPrimAPI_MakeSphere.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>

#include <cstring>
#include <map>

using namespace kel;
using namespace kel::test;

namespace {

double volumeOf(const FacetMesh& mesh)
{
  double sum = 0;
  for (const FacetMesh::Polygon& polygon : mesh.polygons)
    for (size_t i = 2; i < polygon.corners.size(); ++i)
    {
      const auto at = [&](size_t corner) { return mesh.points[size_t(polygon.corners[corner])].XYZ(); };
      sum += at(0).Dot(at(i - 1).Crossed(at(i))) / 6;
    }
  return sum;
}

double areaOf(const FacetMesh& mesh)
{
  double sum = 0;
  for (const FacetMesh::Polygon& polygon : mesh.polygons)
    for (size_t i = 2; i < polygon.corners.size(); ++i)
    {
      const auto at = [&](size_t corner) { return mesh.points[size_t(polygon.corners[corner])]; };
      sum += gp_Vec(at(0), at(i - 1)).CrossMagnitude(gp_Vec(at(0), at(i))) / 2;
    }
  return sum;
}

// True if every side belongs to two polygons that run along it in opposite directions.
bool isClosed(const FacetMesh& mesh)
{
  std::map<std::pair<int, int>, int> sides;
  for (const FacetMesh::Polygon& polygon : mesh.polygons)
    for (size_t i = 0; i < polygon.corners.size(); ++i)
      sides[{polygon.corners[i], polygon.corners[(i + 1) % polygon.corners.size()]}]++;
  for (const auto& [side, count] : sides)
    if (count != 1 || !sides.count({side.second, side.first}))
      return false;
  return true;
}

TopoDS_Shape rounded()
{
  const TopoDS_Shape box = BRepPrimAPI_MakeBox(10, 10, 10).Shape();
  BRepFilletAPI_MakeFillet fillet(box);
  for (TopExp_Explorer edge(box, TopAbs_EDGE); edge.More(); edge.Next())
    fillet.Add(1, TopoDS::Edge(edge.Current()));
  return fillet.Shape();
}

}   // namespace

// The steps along a spline must respect the chord tolerance, also if its sharpest bend lies within a small part of one
// span.
TEST(Facets, linesAlongSplinesStayWithinTheChord)
{
  constexpr double kChord = 0.01;
  const Handle(Geom_BSplineCurve) hairpin = spline(3, {{0, 0, 0}, {10, 0, 0}, {10, 1, 0}, {0, 3, 0}, {0, 9, 0}});
  const GeomAdaptor_Curve curve(hairpin);
  const std::vector<double> steps = dividingParametersOf(curve, {kChord, 0.35});
  EXPECT_LT(steps.size(), 40u);
  for (size_t i = 1; i < steps.size(); ++i)
  {
    const gp_Pnt from = curve.Value(steps[i - 1]), to = curve.Value(steps[i]);
    for (const double share : {0.25, 0.5, 0.75})
    {
      const gp_Vec aside(from, curve.Value(steps[i - 1] + share * (steps[i] - steps[i - 1])));
      EXPECT_LT(aside.CrossMagnitude(gp_Vec(from, to)) / from.Distance(to), 1.2 * kChord);
    }
  }
}

// Both tori are converted to spline surfaces. A notch in the second one makes its face begin between two knots.
TEST(Facets, ringsShowEachOfTheirSpans)
{
  const TopoDS_Shape ring = BRepPrimAPI_MakeTorus(5, 1).Shape();
  const TopoDS_Shape bite = BRepPrimAPI_MakeBox(gp_Pnt(5.1, -1, -9), gp_Pnt(9, 1, 9)).Shape();
  LineRules rules;
  rules.alongKnots = true;
  for (const TopoDS_Shape& shape : {ring, combine(Combine::subtract, ring, bite).shape})
  {
    const BodyPtr body = bodyFrom(convertFacesToSplines(shape).shape);
    const size_t bitten = shape.IsSame(ring) ? 0 : 1;   // the bite divides one line in two
    EXPECT_EQ(wireframeOf(*body, rules, {}).lines.size(), 3 + 3 + bitten);
  }
}

// A disk with a round hole that touches its outline, and a vertex at which another body once touched it.
TEST(Facets, facesThatTouchThemselves)
{
  const TopoDS_Vertex common = BRepBuilderAPI_MakeVertex(gp_Pnt(5, 0, 0));
  const auto round = [&](double radius) {
    const gp_Circ circle(gp_Ax2(gp_Pnt(5 - radius, 0, 0), gp::DZ(), gp::DX()), radius);
    return BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(circle, common, common)).Wire();
  };
  BRepBuilderAPI_MakeFace disk(gp_Pln(gp::XOY()), round(5));
  disk.Add(TopoDS::Wire(round(4).Reversed()));
  TopoDS_Face face = disk.Face();
  BRep_Builder().Add(face, BRepBuilderAPI_MakeVertex(gp_Pnt(-4, 0, 0)).Vertex().Oriented(TopAbs_INTERNAL));

  const FacetMesh mesh = meshOf(facetsOf(*bodyFrom(face), {}), {});
  double area = 0;
  for (const FacetMesh::Polygon& polygon : mesh.polygons)
    for (size_t i = 2; i < polygon.corners.size(); ++i)
    {
      const auto at = [&](size_t corner) { return mesh.points[size_t(polygon.corners[corner])]; };
      area += gp_Vec(at(0), at(i - 1)).Crossed(gp_Vec(at(0), at(i))).Z() / 2;
    }
  EXPECT_NEAR(area, 9 * M_PI, 0.5);
}

// Between a line and an arc that hardly leaves it there is no room for a triangle.
TEST(Facets, facesThinnerThanAnyChord)
{
  const gp_Pnt start(0, 0, 0), end(2, 0, 0);
  const TopoDS_Edge line = BRepBuilderAPI_MakeEdge(start, end);
  const TopoDS_Edge arc = BRepBuilderAPI_MakeEdge(GC_MakeArcOfCircle(end, gp_Pnt(1, 2e-6, 0), start).Value());
  const TopoDS_Face sliver = BRepBuilderAPI_MakeFace(gp_Pln(gp::XOY()), BRepBuilderAPI_MakeWire(line, arc).Wire());
  EXPECT_TRUE(facetsOf(*bodyFrom(sliver), {0.01, 0}).faces.at(0).triangles.empty());
}

TEST(Facets, closedAndTrueToTheSurface)
{
  // The volume of a rounded box: the inner cube, six plates, twelve quarter cylinders, and one ball.
  const double roundedVolume = 512 + 6 * 64 + 12 * 8 * M_PI / 4 + 4 * M_PI / 3;
  struct Case
  {
    const char* name;
    TopoDS_Shape shape;
    double volume, area;
  };
  const Case cases[] = {
    {"box", BRepPrimAPI_MakeBox(2, 3, 4).Shape(), 24, 52},
    {"cone", BRepPrimAPI_MakeCone(3, 0, 4).Shape(), 12 * M_PI, 24 * M_PI},
    {"ball", BRepPrimAPI_MakeSphere(2).Shape(), 32 * M_PI / 3, 16 * M_PI},
    {"ring", BRepPrimAPI_MakeTorus(5, 1).Shape(), 10 * M_PI * M_PI, 20 * M_PI * M_PI},
    {"drilled",
     engineBoolean(Combine::subtract, BRepPrimAPI_MakeBox(gp_Pnt(-3, -3, 0), gp_Pnt(3, 3, 2)).Shape(),
                   BRepPrimAPI_MakeCylinder(gp_Ax2(gp_Pnt(0, 0, -1), gp::DZ()), 1, 4).Shape())
       .shape,
     72 - 2 * M_PI, 120},
    {"rounded box", rounded(), roundedVolume, 600},
  };
  size_t allQuads = 0, allTriangles = 0;
  for (const Case& one : cases)
  {
    SCOPED_TRACE(one.name);
    const BodyPtr body = bodyFrom(one.shape);
    const double chord = 0.01;
    MeshRules rules;
    const FacetMesh quads = meshOf(facetsOf(*body, {chord, 0.3}), rules);
    rules.quads = false;
    const FacetMesh triangles = meshOf(facetsOf(*body, {chord, 0.3}), rules);
    rules.longestEdge = 0.5;
    const FacetMesh fine = meshOf(facetsOf(*body, {chord, 0.3}), rules);
    rules.longestEdge = 0;
    rules.longestToShort = 1;
    const FacetMesh compact = meshOf(facetsOf(*body, {chord, 0.3}), rules);
    EXPECT_LT(compact.polygons.size(), 30 * triangles.polygons.size());
    for (const FacetMesh* mesh : {&quads, &triangles, &fine, &compact})
    {
      EXPECT_TRUE(isClosed(*mesh));
      EXPECT_NEAR(volumeOf(*mesh), one.volume, chord * one.area);
    }
    allQuads += quads.polygons.size();
    allTriangles += triangles.polygons.size();
    for (const FacetMesh::Polygon& polygon : fine.polygons)
      for (size_t i = 0; i < 3; ++i)
        EXPECT_LE(fine.points[size_t(polygon.corners[i])].Distance(fine.points[size_t(polygon.corners[(i + 1) % 3])]),
                  0.5);
    for (const Face* face : body->faces)
    {
      TopLoc_Location location;
      // The tree's own shapes must not be changed.
      EXPECT_TRUE(BRep_Tool::Triangulation(face->shape, location).IsNull());
    }
  }
  EXPECT_LT(double(allQuads), 0.8 * double(allTriangles));
}

// Faces whose edges pass beside a pole or end at an apex, or touch each other.
TEST(Facets, facesHaveTheirAreaAlsoAtPoles)
{
  const auto placed = [](const TopoDS_Shape& shape, double angle, const gp_Vec& way) {
    gp_Trsf turn, move;
    turn.SetRotation(gp::OX(), angle);
    move.SetTranslation(way);
    return transformed(shape, move * turn).shape;
  };
  const TopoDS_Shape ball = placed(makeSphere({}, 2.5).shape, M_PI_2, {2, 2, 3});
  const struct
  {
    const char* name;
    TopoDS_Shape shape;
  } cases[] = {
    {"ball cut beside its pole", combine(Combine::intersect, makeFrustum(6, 2, 2, 2).shape, ball).shape},
    {"ball with a small hole",
     combine(Combine::subtract, ball, placed(makeBox(0.3, 0.2, 9).shape, 0, {2, 3, 4})).shape},
    {"tip of an oval cone", makeFrustum(6, 1.5, 4, 0).shape},
    {"tip on a column", combine(Combine::unite, makeFrustum(3, 3, 2, 0).shape,
                                placed(makeFrustum(7, 3, 3, 3).shape, M_PI_2, {3, 0, 1.503}))
                          .shape},
  };
  for (const auto& one : cases)
    for (const double chord : {0.1, 0.01, 0.0014})
    {
      SCOPED_TRACE(one.name + (" by " + std::to_string(chord)));
      const std::vector<TopoDS_Shape> faces = entitiesOf(one.shape, TopAbs_FACE);
      const ShapeMesh mesh(faces, {chord, 0.35});
      for (size_t i = 0; i < faces.size(); ++i)
      {
        double area = 0;
        for (const auto& [a, b, c] : mesh.faces[i].triangles)
        {
          const auto at = [&, i](int corner) { return mesh.points[size_t(mesh.faces[i].points[size_t(corner)])]; };
          area += gp_Vec(at(a), at(b)).CrossMagnitude(gp_Vec(at(a), at(c))) / 2;
        }
        const double exact = kel::areaOf(faces[i]);
        EXPECT_NEAR(area, exact, 0.01 * exact + 20 * chord);   // relative error of a ball: about chord / radius
      }
    }
}

// A notch beside a pole of a ball, with facets that are nearly as large as the notch. All normals must point outwards.
TEST(Facets, normalsOfCoarseBallsPointOutwards)
{
  gp_Trsf turn, move;
  turn.SetRotation(gp::OZ(), 3 * M_PI_4);
  move.SetTranslation({1, 1.5, -1.5});
  const TopoDS_Shape notch = transformed(makeBox(1.5, 3.5, 3.5).shape, move * turn).shape;
  const std::vector<TopoDS_Shape> faces =
    entitiesOf(combine(Combine::subtract, makeSphere({}, 2).shape, notch).shape, TopAbs_FACE);
  const ShapeMesh mesh(faces, {0.4, 1});
  for (size_t i = 0; i < faces.size(); ++i)
    if (BRepAdaptor_Surface(TopoDS::Face(faces[i])).GetType() == GeomAbs_Sphere)
      for (const auto& [a, b, c] : mesh.faces[i].triangles)
      {
        const auto at = [&, i](int corner) { return mesh.points[size_t(mesh.faces[i].points[size_t(corner)])].XYZ(); };
        EXPECT_GT((at(b) - at(a)).Crossed(at(c) - at(a)).Dot(at(a) + at(b) + at(c)), -1e-6);
      }
}

// A spline surface that is closed in both directions, and a notched block beside it. Both have the size of a building
// in millimetres.
TEST(Facets, splineRingsAreWholeBesideABlock)
{
  const Handle(TColgp_HArray1OfPnt) points = new TColgp_HArray1OfPnt(1, 7);
  for (int i = 0; i <= 6; ++i)
  {
    const double turn = i * M_PI / 3, reach = 1000 * (std::sin(turn / 2) + 0.2);
    points->SetValue(i + 1, gp_Pnt(10000 + reach * std::cos(turn), reach / 2 * std::sin(turn), 0));
  }
  GeomAPI_Interpolate spline(points, false, 1e-7);
  spline.Perform();
  const TopoDS_Face profile =
    BRepBuilderAPI_MakeFace(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(spline.Curve()).Edge()).Wire()).Face();
  const TopoDS_Shape ring = BRepPrimAPI_MakeRevol(profile, gp::OY()).Shape();
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(gp_Pnt(-1000, 1000, -1000), gp_Pnt(5000, 9000, 1000)).Shape();
  const TopoDS_Shape notched =
    engineBoolean(Combine::subtract, block, BRepPrimAPI_MakeBox(gp_Pnt(0, 0, -1000), gp_Pnt(2000, 2000, 1000)).Shape())
      .shape;
  const double volume = kel::volumeOf(ring) + kel::volumeOf(notched);
  for (const double chord : {25.0, 31.0, 35.0})
  {
    const FacetMesh mesh = meshOf(facetsOf(*bodyFrom(compoundOf({ring, notched})), {chord, 0.2}), {});
    EXPECT_NEAR(volumeOf(mesh) / volume, 1, 0.03) << chord;
  }
}

// The side of a spring meets itself along a seam that runs along a helix.
TEST(Facets, springsAreWhole)
{
  for (const double turns : {1.0, 6.0})
    for (const double wire : {1.5, 0.5})
    {
      SCOPED_TRACE(turns * 10 + wire);
      const FacetMesh mesh = meshOf(facetsOf(*bodyFrom(spring(turns, 4, wire)), {}), {});
      EXPECT_TRUE(isClosed(mesh));
      EXPECT_NEAR(volumeOf(mesh) / (M_PI * wire * wire * turns * std::hypot(10 * M_PI, 4)), 1, 0.03);
    }
}

// The wall of a hollow ring. Its surface is closed in both directions, and only defined as the offset of another
// surface.
TEST(Facets, offsetsOfRingsAreWhole)
{
  const Handle(Geom_Curve) profile = new Geom_Ellipse(gp_Ax2({10, 0, 0}, -gp::DZ()), 1, 0.6);
  const Handle(Geom_Surface) ring = new Geom_SurfaceOfRevolution(profile, gp::OY());
  const BodyPtr wall = bodyFrom(BRepBuilderAPI_MakeFace(new Geom_OffsetSurface(ring, 0.25), 1e-7).Face());
  const FacetMesh mesh = meshOf(facetsOf(*wall, {}), {});
  EXPECT_NEAR(areaOf(mesh) / kel::areaOf(wall->shape), 1, 0.02);
}

// A torus whose hole has closed touches itself all along its only edge.
TEST(Facets, ringsWithoutAHoleAreWhole)
{
  const BodyPtr ring = bodyFrom(makeTorus({}, 1000, 3300).shape);
  const FacetMesh mesh = meshOf(facetsOf(*ring, {}), {});
  EXPECT_TRUE(isClosed(mesh));
  EXPECT_NEAR(volumeOf(mesh) / kel::volumeOf(ring->shape), 1, 0.02);
}

TEST(Facets, straightFacesGetNoNewPoints)
{
  const BodyPtr body = bodyFrom(BRepPrimAPI_MakeBox(2, 3, 4).Shape());
  MeshRules rules;
  EXPECT_EQ(meshOf(facetsOf(*body, {1e-10, 0}), rules).polygons.size(), 6u);
  rules.quads = false;
  const FacetMesh mesh = meshOf(facetsOf(*body, {1e-10, 0}), rules);
  EXPECT_EQ(mesh.points.size(), 8u);
  EXPECT_EQ(mesh.polygons.size(), 12u);
}

// Vertices on one line, with a notch between them. The notch must not be filled.
TEST(Facets, notchesStayOpen)
{
  const TopoDS_Shape block = BRepPrimAPI_MakeBox(7, 7, 2).Shape();
  const TopoDS_Shape notch = BRepPrimAPI_MakeBox(gp_Pnt(1, 5, 0), gp_Pnt(5, 7, 2)).Shape();
  const BodyPtr body = bodyFrom(BRepAlgoAPI_Cut(block, notch).Shape());
  const FacetMesh mesh = meshOf(facetsOf(*body, {0.01, 0}), {});
  double area = 0;
  for (const FacetMesh::Polygon& polygon : mesh.polygons)
    for (size_t i = 2; i < polygon.corners.size(); ++i)
    {
      const auto way = [&](size_t corner) {
        return mesh.points[size_t(polygon.corners[corner])].XYZ() - mesh.points[size_t(polygon.corners[0])].XYZ();
      };
      area += way(i - 1).Crossed(way(i)).Modulus() / 2;
    }
  EXPECT_NEAR(area, 2 * 41 + 2 * 32, 1e-6);
}

TEST(Facets, stlFilesHoldTheBody)
{
  using namespace VxModeler;
  const BodyPtr body = bodyFrom(BRepPrimAPI_MakeBox(2, 3, 4).Shape());
  int error = 0;
  for (const auto& [stretch, away] : {std::pair(2., 0.), std::pair(-2., 0.), std::pair(2., 3e6)})
  {
    SCOPED_TRACE(std::to_string(stretch) + ' ' + std::to_string(away));
    VxGeMatrix3d matrix;
    matrix(0, 0) = stretch;
    matrix(1, 3) = away;
    FILE* file = std::tmpfile();
    ASSERT_EQ(Facet::writeStlFile(body.get(), matrix, file, false, 0.01, error), Velt::Ok);
    std::rewind(file);
    std::string bytes(84 + 12 * 50 + 1, '\0');
    ASSERT_EQ(std::fread(bytes.data(), 1, bytes.size(), file), 84u + 12 * 50);
    std::fclose(file);
    uint32_t count;
    std::memcpy(&count, &bytes[80], 4);
    ASSERT_EQ(count, 12u);
    double volume = 0;
    for (uint32_t i = 0; i < count; ++i)
    {
      float v[12];
      std::memcpy(v, &bytes[84 + 50 * i], sizeof v);
      const gp_XYZ normal(v[0], v[1], v[2]), a(v[3], v[4], v[5]), b(v[6], v[7], v[8]), c(v[9], v[10], v[11]);
      EXPECT_NEAR((b - a).Crossed(c - a).Normalized().Dot(normal), 1, 1e-6);
      EXPECT_NEAR(a.Y(), away + 1.5, 1.5);
      volume += a.Dot(b.Crossed(c)) / 6;
    }
    EXPECT_NEAR(volume, 48, 1e-4);
  }

  FILE* file = std::tmpfile();
  ASSERT_EQ(Facet::writeStlFile(body.get(), VxGeMatrix3d(), file, true, 0.01, error), Velt::Ok);
  std::rewind(file);
  char line[200];
  int facets = 0, corners = 0;
  while (std::fgets(line, sizeof line, file))
  {
    facets += std::strstr(line, "facet normal") != nullptr;
    double x, y, z;
    corners += std::sscanf(line, " vertex %lf %lf %lf", &x, &y, &z) == 3;
  }
  std::fclose(file);
  EXPECT_EQ(facets, 12);
  EXPECT_EQ(corners, 36);

  // So far from the origin, the single-precision numbers of the binary form cannot tell vertices apart. The ten digits
  // of the text form can.
  for (const bool isText : {false, true})
  {
    file = std::tmpfile();
    EXPECT_EQ(Facet::writeStlFile(body.get(), VxGeMatrix3d::translation({0, 1e8, 0}), file, isText, 0.01, error),
              isText ? Velt::Ok : Velt::KernelFailure);
    std::fclose(file);
  }

  // Writing to a full disk must be reported as a failure.
  if (FILE* full = std::fopen("/dev/full", "wb"))
  {
    EXPECT_EQ(Facet::writeStlFile(body.get(), VxGeMatrix3d(), full, false, 0.01, error), Velt::CannotWriteFile);
    std::fclose(full);
  }
  EXPECT_EQ(Facet::writeStlFile(nullptr, VxGeMatrix3d(), nullptr, false, 0.01, error), Velt::NullBody);
}
