// Tests for operations that must fail: they return a failure, create nothing, and leave every body unchanged and owned by the
// caller.
#include "kernelClient.h"

#include "dbColor.h"
#include "dbTypes.h"
#include "geBase.h"
#include "gePlane.h"
#include "kelEdit.h"
#include "kelMeasure.h"
#include "kelSurf.h"

#include <cmath>
#include <functional>
#include <limits>

using namespace VxModeler;
using namespace VxModeler::VxApp;
using kelclient::BodyPtr;

namespace {

// Comparisons with this value are false, so a test such as "radius <= 0" does not catch it. The
// cases use it to show that numbers are checked for being numbers at all.
constexpr double kNan = std::numeric_limits<double>::quiet_NaN();
const VxGeVector3d kUp(0, 0, 1);

// The caller owns the wire. It is closed only if the last point repeats the first.
BODY* outline(std::initializer_list<VxGePoint3d> points)
{
  VxArray<VxGePoint3d> all;
  for (const VxGePoint3d& point : points)
    all.append(point);
  return Create::wireFromPoints(all);
}

// The operands of an operation. All of them must survive its failure.
struct Operands
{
  BODY* solid = nullptr;   // 10 wide, with a vertical hole of radius 2
  BODY* ball = nullptr;    // far from it
  BODY *sheet = nullptr, *otherSheet = nullptr;
  BODY* wire = nullptr;   // two sides of a square
  BODY* result = nullptr;

  // Builds a fresh set of bodies. The sheets are squares of 10 by 10 at z = 50 and z = 80, clear
  // of the solid, so cases can rely on the distances between them.
  Operands()
  {
    BODY* drill = nullptr;
    EXPECT_EQ(box(10, 10, 10, solid), Velt::Ok);
    // The drill is 20 high and the box 10, so the hole goes right through.
    EXPECT_EQ(frustum(20, 2, 2, 2, drill), Velt::Ok);
    EXPECT_EQ(booleanBodies(2, drill, solid), Velt::Ok);
    EXPECT_EQ(sphere(VxGePoint3d(100, 0, 0), 1, ball), Velt::Ok);
    BODY* square = outline({{0, 0, 50}, {10, 0, 50}, {10, 10, 50}, {0, 10, 50}, {0, 0, 50}});
    sheet = Create::sheetFromWire(square);
    // The sheet does not take over the wire it was made from, so the wire is deleted here and not
    // counted later.
    Base::deleteEntity(square);
    otherSheet = Topo::VxKelBody(sheet).copy();
    EXPECT_TRUE(Base::transformBody(otherSheet, VxGeMatrix3d::translation({0, 0, 30})));
    wire = outline({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}});
    // Gives the faces a colour and naming ids, so that State has attributes to compare and a lost
    // one is noticed.
    for (FACE* one : faces(solid))
    {
      EXPECT_EQ(VxDbKel::setColor(one, VxCmColor::fromIndex(3)), Velt::Ok);
      setNamingIds(one, {{1, 2, 3}});
    }
  }

  // Returns the current pointers in a fixed order. The test compares them with those from before
  // the call and pairs them by index with the copies.
  std::array<BODY*, 5> all() const { return {solid, ball, sheet, otherSheet, wire}; }

  static VxArray<FACE*> faces(const BODY* body)
  {
    VxArray<FACE*> list;
    EXPECT_EQ(Query::getAllFaces(body, list, false), Velt::Ok);
    return list;
  }
  static VxArray<EDGE*> edges(const BODY* body)
  {
    VxArray<EDGE*> list;
    EXPECT_EQ(Query::getAllEdges(body, list, false), Velt::Ok);
    return list;
  }
  // Takes the face that the query lists first, so the cases that use it depend on that order.
  FACE* top() const { return faces(solid)[0]; }
  EDGE* edge() const { return edges(solid)[0]; }
};

// The entities of a body and the attributes of its faces.
struct State
{
  // Holds addresses, in the order faces, edges, vertices. An entity that was replaced by an equal
  // one therefore counts as a change.
  std::vector<const ENTITY*> parts;
  std::string attribs;

  explicit State(const BODY* body)
  {
    for (const FACE* face : Operands::faces(body))
    {
      parts.push_back(face);
      Attrib::getCustomAttributesfromEntity(face, attribs);
    }
    for (const EDGE* edge : Operands::edges(body))
      parts.push_back(edge);
    for (const Topo::VxKelVertex& vertex : Topo::VxKelBody(body).getVertices())
      parts.push_back(vertex.entity());
  }
};

// The type must be spelled out where an item is a bare nullptr, as in list<EDGE*>({o.edge(),
// nullptr}), since it cannot be deduced from such a mix.
template<class T>
VxArray<T> list(std::initializer_list<T> items)
{
  VxArray<T> result;
  for (const T& item : items)
    result.append(item);
  return result;
}

// For functions that only report success. The status made here says nothing about the cause, so
// cases that use it expect kAny.
ES of(bool succeeded)
{
  return succeeded ? Velt::Ok : Velt::KernelFailure;
}

// The one list of setbacks serves for both ends of the edges.
ES fillet(const VxArray<EDGE*>& edges, const VxArray<double>& radii,
          const VxArray<double>& setbacks = VxArray<double>())
{
  FilletEdges fillet;
  bool changed = false;
  const ES status = fillet.compute(edges, radii, setbacks, setbacks, {}, {}, {}, {}, nullptr, &changed);
  // Besides the status, the flag must tell the truth: it is set exactly when the fillet succeeded.
  EXPECT_EQ(changed, status == Velt::Ok);
  return status;
}

// Uses the same distance on both sides of the edge. Either pointer may be null, as a case may want
// just that.
ES chamfer(FACE* base, EDGE* edge, double distance)
{
  VxGeChamferParam param;
  param.baseFace = base;
  param.edges.append(edge);
  param.baseDist = param.otherDist = distance;
  bool changed = false;
  return ChamferEdges().compute(list({param}), {}, {}, {}, {}, &changed);
}

ES tweak(ENTITY* entity, const VxGeMatrix3d& move)
{
  VxDbKel::BodySubentityTweakData data;
  data.entity = entity;
  data.transform = move;
  return tweakBodySubentities(&data, 1, 0);
}

// Lofts through the profiles in the order given.
ES loft(BODY*& result, std::initializer_list<ENTITY*> profiles)
{
  std::vector<LoftSection> sections;
  for (ENTITY* profile : profiles)
  {
    sections.emplace_back();
    sections.back().entity = profile;
  }
  VxArray<LoftSection*> all;
  // The addresses are taken in a second loop, once the vector has stopped growing. Growing moves
  // its elements and would leave earlier pointers dangling.
  for (LoftSection& section : sections)
    all.append(&section);
  LoftParams params;
  return loftProfiles(result, all, VxArray<LoftSection*>(), true, params);
}

// Builds a mesh of one face over three points. The corners start with their number and continue
// with indices from 0 to 2. So {3, 0, 1, 9} names a point that does not exist, and {4, 0, 1, 2}
// promises four corners but has three.
ES mesh(BODY*& result, std::initializer_list<int> corners)
{
  IndexMesh mesh;
  mesh.points = list<VxGePoint3d>({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
  mesh.faceList = list(corners);
  mesh.faceStarts.append(0);
  VxArray<FACE*> faces;
  return bodyFromMesh(mesh, result, faces);
}

constexpr auto kAny = Velt::ErrorStatus(-1);   // any failure

// One call that must fail. It works on operands made just for it and returns the status; a body it
// creates goes into the result field, which must stay null.
struct Case
{
  const char* name;
  Velt::ErrorStatus status;
  std::function<ES(Operands&)> run;
};

// A case names its status where the input can be refused outright, and mostly takes kAny where the
// geometry has to be tried first. To add a case, choose input that fails for one reason only, or
// the case may pass for another.
const Case kCases[] = {
  {"box without number", Velt::InvalidInput, [](Operands& o) { return box(kNan, 1, 1, o.result); }},
  {"wedge without width", Velt::InvalidInput, [](Operands& o) { return wedge(1, 0, 1, o.result); }},
  {"frustum upside down", Velt::InvalidInput, [](Operands& o) { return frustum(-1, 1, 1, 1, o.result); }},
  {"sphere without radius", Velt::InvalidInput,
   [](Operands& o) {
     return sphere({0, 0, 0}, 0, o.result);
   }},
  {"torus without radius", Velt::InvalidInput,
   [](Operands& o) {
     return torus({0, 0, 0}, 1, HUGE_VAL, o.result);
   }},
  {"pyramid of two sides", Velt::InvalidInput, [](Operands& o) { return pyramid(1, 1, 1, 0, 2, o.result); }},

  {"boolean of no kind", Velt::InvalidInput, [](Operands& o) { return booleanBodies(7, o.ball, o.solid); }},
  {"boolean with itself", Velt::InvalidInput,
   [](Operands& o) {
     // The same body reaches the function through a second pointer variable.
     BODY* same = o.solid;
     return booleanBodies(0, same, o.solid);
   }},
  {"sheet cut out of a solid", Velt::NotApplicable, [](Operands& o) { return booleanBodies(2, o.sheet, o.solid); }},
  {"union with nothing", kAny, [](Operands& o) { return of(Boolean::unite(o.solid, nullptr)); }},
  {"regions in two planes", kAny, [](Operands& o) { return booleanRegions(1, o.sheet, o.otherSheet); }},
  {"sheets stitched that lie apart", Velt::NotApplicable,
   [](Operands& o) { return boolStitch(o.sheet, o.otherSheet); }},
  {"slice by a wire", kAny,
   [](Operands& o) {
     // This output is not compared itself, but a body left in it would raise the number of live
     // entities.
     BODY* two = nullptr;
     return sliceBodyBySheet(o.wire, o.solid, o.result, two);
   }},
  {"open sheet as solid", kAny, [](Operands& o) { return of(Topo::convertSheetToSolid(o.sheet)); }},
  {"open sheets stitched to a solid", kAny,
   [](Operands& o) {
     // Two parallel squares 30 apart enclose nothing.
     BODY* sheets[] = {o.sheet, o.otherSheet};
     return stitchToSolid(o.result, sheets, 2);
   }},
  {"sculpting with a sheet that is not there", Velt::InvalidInput,
   [](Operands& o) {
     return sculptWithSheets(nullptr, false, false, 0, list<void*>({o.sheet, nullptr}), VxArray<int>(), o.result);
   }},
  {"mesh with a corner that is not there", Velt::InvalidInput,
   [](Operands& o) {
     return mesh(o.result, {3, 0, 1, 9});
   }},
  {"mesh that ends too early", Velt::InvalidInput,
   [](Operands& o) {
     return mesh(o.result, {4, 0, 1, 2});
   }},
  {"body of a null face", Velt::InvalidInput,
   [](Operands& o) {
     FACE* face = nullptr;
     return createBodyFromFaces(o.result, &face, 1);
   }},
  {"imprint of nothing", Velt::InvalidInput, [](Operands& o) { return imprint(nullptr, o.solid); }},
  {"cleaning nothing", Velt::InvalidInput, [](Operands&) { return cleanEntity(nullptr); }},

  {"fillet too large", kAny, [](Operands& o) { return fillet(list({o.edge()}), list({50.0})); }},
  {"fillet without number", Velt::InvalidInput, [](Operands& o) { return fillet(list({o.edge()}), list({kNan})); }},
  {"fillet of a null edge", Velt::InvalidInput,
   [](Operands& o) {
     return fillet(list<EDGE*>({o.edge(), nullptr}), list({1.0}));
   }},
  {"fillet with radii for others", Velt::InvalidInput,
   [](Operands& o) {
     // Three radii for one edge match neither one for all nor one for each.
     return fillet(list({o.edge()}), list({1.0, 1.0, 1.0}));
   }},
  {"fillet over two bodies", Velt::InvalidInput,
   [](Operands& o) {
     // The second edge belongs to the sheet, while one fillet must stay on one body.
     return fillet(list({o.edge(), Operands::edges(o.sheet)[0]}), list({1.0}));
   }},
  {"chamfer too wide", kAny, [](Operands& o) { return chamfer(o.top(), o.edge(), 50); }},
  {"chamfer on another face", Velt::InvalidInput,
   [](Operands& o) {
     // A sphere has no edges, so the edge comes from the sheet, and it does not border the face of
     // the solid.
     return chamfer(o.top(), Operands::edges(o.ball).isEmpty() ? Operands::edges(o.sheet)[0] : nullptr, 1);
   }},
  {"offset inward beyond the middle", kAny, [](Operands& o) { return offsetBody(o.solid, -20); }},
  {"offset without number", Velt::InvalidInput, [](Operands& o) { return offsetBody(o.solid, kNan); }},
  {"face pushed through the body", kAny,
   [](Operands& o) {
     // The box is 10 wide, so moving a face inward by 20 takes it out through the opposite side.
     FACE* face = o.top();
     return offsetFaces(&face, 1, -20);
   }},
  {"face moved nowhere", kAny,
   [](Operands& o) {
     FACE* face = o.top();
     return moveFaces(&face, 1, VxGeMatrix3d::translation({0, 0, kNan}));
   }},
  {"faces tapered flat", kAny,
   [](Operands& o) {
     // A taper of a right angle would lay the side flat across the direction it is tapered along.
     FACE* face = Operands::faces(o.solid)[1];
     return taperFaces(&face, 1, kUp, {0, 0, 0}, M_PI_2);
   }},
  {"face that its neighbours cannot close", kAny,
   [](Operands& o) {
     // The neighbours of one side of a box are parallel in pairs, so extending them never closes
     // the gap.
     FACE* face = o.top();
     return removeFaces(&face, 1);
   }},
  {"every face removed", Velt::InvalidInput,
   [](Operands& o) {
     const VxArray<FACE*> all = Operands::faces(o.solid);
     return removeFaces(all.asArrayPtr(), all.length());
   }},
  {"shell thicker than the body", kAny,
   [](Operands& o) {
     FACE* face = o.top();
     return shellBody(o.solid, &face, 1, -20);
   }},
  {"shell open at another body", Velt::InvalidInput,
   [](Operands& o) {
     // The face to leave open belongs to the sheet and not to the solid being hollowed.
     FACE* face = Operands::faces(o.sheet)[0];
     return shellBody(o.solid, &face, 1, 1);
   }},
  {"face tweaked through the body", kAny,
   [](Operands& o) {
     return tweak(o.top(), VxGeMatrix3d::translation({0, 0, -50}));
   }},
  {"tweak of nothing", Velt::InvalidInput, [](Operands&) { return tweak(nullptr, {}); }},
  {"border inside that has no room", kAny,
   [](Operands& o) {
     // The square is 10 wide, so a border moved inward vanishes beyond 5, and 20 is far past that.
     ENTITY* made = nullptr;
     return offsetFaceEdges(Operands::faces(o.sheet)[0], -20, GapClosureType::round, made);
   }},
  {"wire without distance", Velt::InvalidInput,
   [](Operands& o) {
     ENTITY* made = nullptr;
     return offsetWireBody(o.wire, kNan, kUp, made);
   }},
  {"sheet without thickness", Velt::InvalidInput, [](Operands& o) { return thickenSheet(o.sheet, 0); }},
  {"offset sheet without number", Velt::InvalidInput, [](Operands& o) { return offsetSheet(o.sheet, kNan, o.result); }},

  {"extrusion to nowhere", Velt::InvalidInput,
   [](Operands& o) { return extrudeEntity(o.sheet, SweepParams(), VxGeVector3d(), true, o.result); }},
  {"extrusion that tapers to less than nothing", kAny,
   [](Operands& o) {
     // At an angle of 1.2 radians over a height of 50 the sides would move inward by about 128,
     // while the square has only 5 to each side of its middle.
     SweepParams params;
     params.draftAngle = 1.2;
     return extrudeEntity(o.sheet, params, kUp * 50, true, o.result);
   }},
  {"sweep nearly within the profile", kAny,
   [](Operands& o) {
     // The path starts within the plane of the sheet and then climbs by just 1 over a length of
     // 10. Its BodyPtr deletes it before the live entities are counted.
     const BodyPtr path(outline({{0, 0, 50}, {10, 0, 50}, {10, 10, 51}}));
     return of(Create::VxSweeper().perpendicularSweep(o.sheet, path.get(), 0));
   }},
  {"sweep of a line along itself", Velt::InvalidInput,
   [](Operands& o) {
     SweepRail rail;
     return sweepEntity(nullptr, nullptr, SweepParams(), kUp, false, rail, o.result, false, false, o.wire, o.wire);
   }},
  {"revolution across the profile", kAny,
   [](Operands& o) {
     // The axis runs along y at x = 5, through the middle of the square, so material lies on both
     // sides of it.
     return revolveEntity(o.sheet, {5, 0, 50}, {0, 1, 0}, 0, true, o.result);
   }},
  {"revolution about no axis", Velt::InvalidInput,
   [](Operands& o) {
     return revolveEntity(o.sheet, {-5, 0, 50}, {}, 1, true, o.result);
   }},
  {"sheet revolved about no axis", Velt::InvalidInput,
   [](Operands& o) {
     return revolveEntity(o.sheet, {kNan, 0, 50}, {0, 1, 0}, 1, true, o.result);
   }},
  {"sheet revolved through itself", kAny,
   [](Operands& o) {
     bool crossing = false;
     return revolveSheet(o.sheet, {5, 0, 50}, {0, 1, 0}, 2, crossing);
   }},
  {"loft of one section", kAny, [](Operands& o) { return loft(o.result, {o.sheet}); }},
  {"loft of a solid", kAny,
   [](Operands& o) {
     return loft(o.result, {o.sheet, o.solid});
   }},
  {"patch without boundary", Velt::InvalidInput,
   [](Operands& o) { return patchSurface(o.result, VxArray<PatchGroup*>(), VxArray<PatchGroup*>()); }},
  {"blend without edges", Velt::InvalidInput,
   [](Operands& o) { return blendSurface(o.result, VxArray<LoftSection*>(), BlendParams()); }},
  {"fillet of surfaces that lie too far apart", kAny,
   [](Operands& o) {
     // The sheets are 30 apart, and the picked points lie in the middle of each one.
     BODY *one = o.sheet, *two = o.otherSheet;
     return filletSurfaces(one, {5, 5, 50}, two, {5, 5, 80}, 1, 3, kUp, o.result);
   }},
  {"surfaces picked nowhere", kAny,
   [](Operands& o) {
     BODY *one = o.ball, *two = o.sheet;
     return filletSurfaces(one, {0, kNan, 0}, two, {5, 5, 50}, 1, 3, kUp, o.result);
   }},
  {"extension without length", Velt::InvalidInput,
   [](Operands& o) { return extendSurface(o.sheet, list({Operands::edges(o.sheet)[0]}), kNan, 0, o.result); }},
  {"spline surface without points", kAny,
   [](Operands&) {
     // The arrays of points, numbers and knots are all empty, although the sizes before them are
     // not zero.
     FACE* face = nullptr;
     const VxGeKnotVector none;
     return createNurbsSurface(3, 3, false, 4, 4, VxArray<VxGePoint3d>(), VxArray<double>(), none, none, face);
   }},
  {"wire made longer by no number", Velt::InvalidInput,
   [](Operands& o) { return extendSplineByLength(o.wire, kNan, 0, CurveUtils::ExtensionType::line); }},
  {"uneven scale", kAny,
   [](Operands& o) {
     // Stretches z by 3 and leaves x and y alone. The solid must be refused as a whole and not be
     // left partly changed.
     VxGeMatrix3d uneven;
     uneven.entry[2][2] = 3;
     return of(Base::transformBody(o.solid, uneven));
   }},
};

}   // namespace

// Runs each case on new operands and then compares everything a failed call might have altered:
// the output, the number of live entities, the operand pointers, and the parts, attributes and
// shape of each body.
TEST(KernelFailures, ChangeNothing)
{
  outputErrorString(false);
  for (const Case& c : kCases)
  {
    SCOPED_TRACE(c.name);
    Operands operands;
    // Remembers the pointers by value, since a call may overwrite the fields of the operands.
    const std::array<BODY*, 5> bodies = operands.all();
    std::vector<State> before;
    std::vector<BodyPtr> copies;
    for (const BODY* body : bodies)
    {
      before.emplace_back(body);
      // An untouched copy keeps the old geometry for comparison. State alone would miss a face
      // that kept its address but changed its shape.
      copies.emplace_back(Topo::VxKelBody(body).copy());
    }
    // Counted after the copies are made, so they do not disturb the comparison. Afterwards a
    // higher number means something was left behind, a lower one that an operand lost a part.
    const size_t alive = liveEntities();

    const ES status = c.run(operands);

    EXPECT_NE(status, Velt::Ok);
    if (c.status != kAny)
    {
      EXPECT_EQ(int(status), c.status);
    }
    EXPECT_EQ(operands.result, nullptr);
    EXPECT_EQ(liveEntities(), alive);
    // Stops the test when an operand was replaced or set to null, because the loop below reads
    // through the old pointers.
    ASSERT_EQ(operands.all(), bodies);
    for (size_t i = 0; i < bodies.size(); ++i)
    {
      const State after(bodies[i]);
      EXPECT_EQ(after.parts, before[i].parts) << i;
      EXPECT_EQ(after.attribs, before[i].attribs) << i;
      EXPECT_TRUE(areIdenticalBodies(bodies[i], copies[i].get())) << i;
      // The operands do not delete their bodies, so it is done here; the copies go with their
      // BodyPtr.
      Base::deleteEntity(bodies[i]);
    }
  }
  outputErrorString(true);
}
