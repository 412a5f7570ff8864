// Calls public functions with arguments that are invalid or extreme: infinite or undefined numbers, parts of other bodies, curves
// that intersect themselves, the object itself. A refused call must leave the drawing as it was, to the last byte of what would be
// saved. A call that succeeds must leave sound bodies.
#include "drawnBody.h"
#include "stage.h"

#include "assocGeomRef.h"
#include "dbDictionary.h"
#include "dbMemoryFiler.h"
#include "dbPolyline.h"
#include "dbRevision.h"
#include "dbSpline.h"
#include "dbSymbolTables.h"
#include "helix/dbHelix.h"
#include "mesh/dbSubDMesh.h"
#include "naming/dbAssocPersSubentManager.h"
#include "rxQuery.h"
#include "section/dbSection.h"
#include "section/dbSectionSettings.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/nurbs/dbNurbSurface.h"
#include "surfaces/options/dbBlendOptions.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/sweeps/dbExtrudedSurface.h"
#include "surfaces/sweeps/dbRevolvedSurface.h"
#include "surfaces/sweeps/dbSweptSurface.h"
#include "vxText.h"

#include <cmath>
#include <cwchar>
#include <limits>
#include <map>

using Velt::ErrorStatus;

namespace {

const VxGeVector3d up = VxGeVector3d::kZAxis;

// --- arguments

class RandomArguments
{
public:
  // Draws the arguments of one call and owns the entities made for them, so it has to outlive that
  // call. `object` is the entity whose function is called. It may be null if the function needs
  // the entity closed; "itself" is then null as well, and paths() must not be used, since it asks
  // the object for its id.
  RandomArguments(Stage& on, VxDbEntity* object) : m_on(on), m_object(object) {}

  bool flag() { return m_on.pick(2); }
  int pick(int count) { return m_on.pick(count); }

  double number()
  {
    // The extremes break different things: 1e300 is finite, but its square is not; the square of
    // 1e-300 is 0; and comparisons with NAN are false, so a check such as `x <= 0` lets it
    // through. The value is said before it is used, so it is known even if the call does not
    // return.
    constexpr double infinite = std::numeric_limits<double>::infinity();
    constexpr double numbers[] = {1,    0,        -1,     0.5,   3, NAN,  1e-7,      1e9,
                                  -2.5, infinite, 1e-300, 1e300, 7, M_PI, -infinite, 1e-3};
    const double number = numbers[pick(int(std::size(numbers)))];
    m_on.say("%g", number);
    return number;
  }
  int count()
  {
    // The largest int overflows when one is added, the smallest when its sign is changed. Two
    // counts of 1000 already multiply to a million.
    constexpr int counts[] = {
      1, 0, -1, 2, 3, 5, 1000, std::numeric_limits<int>::max(), std::numeric_limits<int>::min()};
    const int count = counts[pick(int(std::size(counts)))];
    m_on.say("%d", count);
    return count;
  }
  int small()   // a count that is often valid
  {
    // Gives -1 to 7, so an index just below the range and one past the end of a small array both
    // come up often.
    const int count = pick(9) - 1;
    m_on.say("%d", count);
    return count;
  }
  // Most lengths are valid, so that not every call is refused for its first number.
  double length() { return pick(3) ? m_on.number(0.5, 4) : number(); }
  VxGePoint3d point()
  {
    if (pick(3))
      return m_on.point(5);
    const double x = number(), y = number(), z = number();
    return {x, y, z};
  }
  // The difference to the origin turns a point into a vector, which may be zero or have an
  // infinite component.
  VxGeVector3d vector() { return pick(3) ? m_on.direction() : point() - VxGePoint3d(); }
  VxGePlane plane()
  {
    const VxGePoint3d at = point();
    return {at, vector()};
  }
  VxGeMatrix3d matrix()
  {
    // Cases 4 and 5 are not listed and go on to the skewed matrix after the switch.
    switch (pick(6))
    {
    case 0: return VxGeMatrix3d::translation(vector());
    case 1: return VxGeMatrix3d::rotation(number(), vector());
    case 2: return VxGeMatrix3d::scaling(number());
    case 3: return VxGeMatrix3d::mirroring(VxGePlane({}, vector()));
    }
    VxGeMatrix3d skewed;
    // Sets one of the 16 entries. One in the last row, such as (3, 0), can give a matrix that is
    // not affine, which none of the cases above is meant to produce.
    skewed(pick(4), pick(4)) = number();
    return skewed;
  }

  VxDbSubentId part()
  {
    // Type and index are drawn separately and not looked up, so the part may not exist in the
    // object.
    const int type = pick(6);
    const Int64 index = pick(4) ? pick(12) : count();
    m_on.say("part %d of type %d", int(index), type);
    return {type, index};
  }
  const VxArray<VxDbSubentId*>& parts(int type)
  {
    // The result holds pointers to ids. Each list lives on the heap until this object is
    // destroyed, so the reference stays good when m_parts grows, and two lists can be used in one
    // call.
    Parts& parts = *m_parts.emplace_back(std::make_unique<Parts>());
    // Up to 3 parts, of which about one in five has a random type. The list may be empty or name a
    // part twice.
    for (int left = pick(4); left > 0; --left)
      parts.add(pick(5) ? VxDbSubentId(type, 1 + pick(8)) : part());
    return parts;
  }
  VxArray<VxDbFullSubentPath> paths(int type)
  {
    VxArray<VxDbFullSubentPath> paths;
    // About one path in five has a null object id, so its part belongs to nothing.
    for (const VxDbSubentId* part : parts(type))
      paths.append(VxDbFullSubentPath(pick(5) ? m_object->objectId() : VxDbObjectId(), *part));
    return paths;
  }
  VxArray<double> numbers()
  {
    // The length is independent of the list of edges, so filletEdges() may get 3 edges and 1
    // radius.
    VxArray<double> numbers;
    for (int left = pick(4); left > 0; --left)
      numbers.append(length());
    return numbers;
  }
  VxArray<VxGePoint3d> points()
  {
    VxArray<VxGePoint3d> points;
    for (int left = pick(6); left > 0; --left)
      points.append(point());
    return points;
  }

  // Returns an entity of any kind, the object itself, or null.
  VxDbEntity* entity()
  {
    constexpr const char* names[] = {"nothing",          "itself",          "a block",          "an empty solid",
                                     "a region",         "an empty region", "a crossed line",   "a line without length",
                                     "an endless line",  "a circle",        "a spline",         "a surface",
                                     "an empty surface", "an open mesh",    "a point's circle", "a bow"};
    // The names follow the order of the cases. The last one, 15, has no case and is made after the
    // switch.
    const int kind = pick(int(std::size(names)));
    m_on.say("%s", names[kind]);
    switch (kind)
    {
    case 0: return nullptr;
    // The object as its own argument, as in uniting a solid with itself. It belongs to the drawing
    // and is not owned here.
    case 1: return m_object;
    case 2: {
      auto block = std::make_unique<VxDb3dSolid>();
      block->createBox(3, 4, 5);
      block->transformBy(VxGeMatrix3d::translation(m_on.point(5) - VxGePoint3d()));
      return own(std::move(block));
    }
    case 3: return own(std::make_unique<VxDb3dSolid>());
    case 4: return own(m_on.region());
    case 5: return own(std::make_unique<VxDbRegion>());
    case 6:
      // The sides from (0, 0) to (4, 4) and from (4, 0) to (0, 4) cross at (2, 2).
      return own(std::make_unique<VxDb3dPolyline>(VxDb::kSimplePoly,
                                                  pointsOf({{0, 0, 0}, {4, 4, 0}, {4, 0, 0}, {0, 4, 0}}), true));
    case 7: return own(std::make_unique<VxDbLine>(VxGePoint3d(1, 1, 0), VxGePoint3d(1, 1, 0)));
    case 8: return own(std::make_unique<VxDbRay>());
    case 9: return own(std::make_unique<VxDbCircle>(m_on.point(3), up, 2));
    // With 0 to 5 points, so some splines have too few to be a curve.
    case 10: return own(std::make_unique<VxDbSpline>(points()));
    case 11: return own(m_on.surface());
    case 12: return own(std::make_unique<VxDbSurface>());
    case 13: {
      auto mesh = std::make_unique<VxDbSubDMesh>();
      // The list of faces starts with the number of corners, 4, followed by their indices. One
      // corner is raised by 1, so the face is not flat, and with a single face the mesh encloses
      // nothing.
      mesh->setSubDMesh(pointsOf({{0, 0, 0}, {3, 0, 0}, {3, 3, 1}, {0, 3, 0}}), listOf({4, 0, 1, 2, 3}), 0);
      return own(std::move(mesh));
    }
    case 14: return own(std::make_unique<VxDbCircle>(VxGePoint3d(), up, number()));
    }
    return own(std::make_unique<VxDbArc>(VxGePoint3d(), up, 3, 0, number()));
  }
  // Null if the drawn entity is of another kind. Regions, for example, are 2 of the 16 kinds,
  // besides the object itself, so many of these calls test what happens with a null argument.
  template<class Entity>
  Entity* entityOf()
  {
    return Entity::cast(entity());
  }
  VxArray<VxDbEntity*> entities()
  {
    // May hold nulls and the object itself, even more than once. New entities stay owned by
    // m_owned, not by the array.
    VxArray<VxDbEntity*> entities;
    for (int left = pick(4); left > 0; --left)
      entities.append(entity());
    return entities;
  }

  VxDbSweepOptions sweepOptions()
  {
    VxDbSweepOptions options;
    if (flag())
      options.setDraftAngle(number());
    if (flag())
      options.setTwistAngle(number());
    if (flag())
      options.setScaleFactor(number());
    options.setAlign(VxDbSweepOptions::AlignOption(pick(4)));
    return options;
  }
  VxDbRevolveOptions revolveOptions()
  {
    VxDbRevolveOptions options;
    if (flag())
      options.setDraftAngle(number());
    if (flag())
      options.setTwistAngle(number());
    return options;
  }
  VxDbLoftOptions loftOptions()
  {
    VxDbLoftOptions options;
    options.setNormal(VxDbLoftOptions::NormalOption(pick(8)));
    if (flag())
      options.setDraftStart(number());
    if (flag())
      options.setDraftEndMag(number());
    options.setClosed(flag());
    options.setRuled(flag());
    return options;
  }

  // The tables call this whatever the status, so that a result of a refused call is freed too. The
  // object itself is left out, as it belongs to the drawing and must not be deleted from here. The
  // same result must not be taken twice, or it would be deleted twice.
  template<class Entity>
  void take(Entity* made)   // takes ownership of a result
  {
    if (made && made != m_object)
      own(std::unique_ptr<VxDbEntity>(made));
  }
  template<class Entity>
  void take(const VxArray<Entity*>& made)
  {
    for (Entity* const one : made)
      take(one);
  }
  // Holds arguments and results alike, in the order in which they were handed over.
  const std::vector<std::unique_ptr<VxDbEntity>>& owned() const { return m_owned; }

private:
  // The returned pointer stays good as m_owned grows, because only the unique_ptrs move, not the
  // entities.
  template<class Entity>
  VxDbEntity* own(std::unique_ptr<Entity> entity)
  {
    return m_owned.emplace_back(std::move(entity)).get();
  }

  Stage& m_on;
  VxDbEntity* m_object;
  std::vector<std::unique_ptr<VxDbEntity>> m_owned;
  std::vector<std::unique_ptr<Parts>> m_parts;
};

// --- calls

template<class Object>
struct Call
{
  const char* name;
  // A plain function pointer: the lambdas in the tables capture nothing, and their `auto`
  // parameters get their types from the Object of the table.
  ErrorStatus (*make)(Object& object, RandomArguments& with);
};

constexpr int kFace = VxDb::kFaceSubentType, kEdge = VxDb::kEdgeSubentType;

// To add a function, add an entry: callOne() takes the size from the array. An entry draws its
// arguments from `w`, hands new entities to take() and returns the status of the call unchanged,
// because refuse() decides by it whether the drawing may differ. A longer table also changes what
// a given sequence of random numbers leads to.
const Call<VxDb3dSolid> ofSolids[] = {
  {"createBox", [](auto& s, auto& w) { return s.createBox(w.length(), w.length(), w.length()); }},
  {"createFrustum", [](auto& s, auto& w) { return s.createFrustum(w.length(), w.length(), w.length(), w.length()); }},
  {"createSphere", [](auto& s, auto& w) { return s.createSphere(w.number()); }},
  {"createTorus", [](auto& s, auto& w) { return s.createTorus(w.length(), w.length()); }},
  {"createPyramid", [](auto& s, auto& w) { return s.createPyramid(w.length(), w.count(), w.length(), w.length()); }},
  {"createWedge", [](auto& s, auto& w) { return s.createWedge(w.length(), w.length(), w.length()); }},
  {"extrude", [](auto& s, auto& w) { return s.extrude(w.template entityOf<VxDbRegion>(), w.length(), w.length()); }},
  {"extrudeAlongPath",
   [](auto& s, auto& w) {
     // The order in which function arguments are evaluated is not fixed by the language. A
     // statement of its own makes the region come first.
     const auto* const region = w.template entityOf<VxDbRegion>();
     // Subtracting 1 moves the usual range of 0.5 to 4 to -0.5 to 3, so tapers of both signs
     // occur.
     return s.extrudeAlongPath(region, w.template entityOf<VxDbCurve>(), w.length() - 1);
   }},
  {"revolve",
   [](auto& s, auto& w) { return s.revolve(w.template entityOf<VxDbRegion>(), w.point(), w.vector(), w.length()); }},
  {"createRevolvedSolid",
   [](auto& s, auto& w) {
     VxDbRevolveOptions options = w.revolveOptions();
     return s.createRevolvedSolid(w.entity(), w.point(), w.vector(), w.length(), w.length(), options);
   }},
  {"createRevolvedSolid of a face",
   [](auto& s, auto& w) {
     VxDbRevolveOptions options = w.revolveOptions();
     return s.createRevolvedSolid(w.entity(), w.part(), w.point(), w.vector(), w.length(), 0, options);
   }},
  {"createSweptSolid",
   [](auto& s, auto& w) {
     VxDbSweepOptions options = w.sweepOptions();
     VxDbEntity* const profile = w.entity();
     return s.createSweptSolid(profile, w.entity(), options);
   }},
  {"createExtrudedSolid",
   [](auto& s, auto& w) {
     VxDbSweepOptions options = w.sweepOptions();
     return s.createExtrudedSolid(w.entity(), w.vector(), options);
   }},
  {"createExtrudedSolid of a face",
   [](auto& s, auto& w) {
     VxDbSweepOptions options = w.sweepOptions();
     return s.createExtrudedSolid(w.entity(), w.part(), w.length(), options);
   }},
  {"createLoftedSolid",
   [](auto& s, auto& w) {
     VxDbLoftOptions options = w.loftOptions();
     // About half of the calls have no guides. Sections and guides may share the object itself,
     // and a path may come on top of guides.
     VxArray<VxDbEntity*> sections = w.entities(), guides = w.flag() ? w.entities() : VxArray<VxDbEntity*>();
     return s.createLoftedSolid(sections, guides, w.flag() ? w.entity() : nullptr, options);
   }},
  {"createFrom", [](auto& s, auto& w) { return s.createFrom(w.entity()); }},
  {"createSculptedSolid", [](auto& s, auto& w) { return s.createSculptedSolid(w.entities(), VxArray<int>()); }},
  {"setKELBody", [](auto& s, auto&) { return s.setKELBody(nullptr); }},
  {"checkInterference",
   [](auto& s, auto& w) {
     bool interferes = false;
     // Starts as null, so take() has nothing to do if no solid is made. The other entries with a
     // single result work the same way.
     VxDb3dSolid* common = nullptr;
     const ErrorStatus status = s.checkInterference(w.template entityOf<VxDb3dSolid>(), w.flag(), interferes, common);
     w.take(common);
     return status;
   }},
  {"getSection",
   [](auto& s, auto& w) {
     VxDbRegion* region = nullptr;
     const ErrorStatus status = s.getSection(w.plane(), region);
     w.take(region);
     return status;
   }},
  {"stlOut",
   [](auto& s, auto& w) {
     // About half of the calls name a file in a folder that is not there, and a quarter pass null.
     return s.stlOut(w.flag() ? L"/no/such/folder/file.stl" : w.flag() ? L"" : nullptr, w.flag(), w.number());
   }},
  {"booleanOper",
   [](auto& s, auto& w) { return s.booleanOper(VxDb::BoolOperType(w.pick(4)), w.template entityOf<VxDb3dSolid>()); }},
  {"getSlice by a surface",
   [](auto& s, auto& w) {
     VxDb3dSolid* other = nullptr;
     const ErrorStatus status = s.getSlice(w.template entityOf<VxDbSurface>(), w.flag(), other);
     w.take(other);
     return status;
   }},
  {"getSlice",
   [](auto& s, auto& w) {
     VxDb3dSolid* other = nullptr;
     const ErrorStatus status = s.getSlice(w.plane(), w.flag(), other);
     w.take(other);
     return status;
   }},
  {"copyEdge",
   [](auto& s, auto& w) {
     VxDbEntity* copy = nullptr;
     const ErrorStatus status = s.copyEdge(w.part(), copy);
     w.take(copy);
     return status;
   }},
  {"copyFace",
   [](auto& s, auto& w) {
     VxDbEntity* copy = nullptr;
     const ErrorStatus status = s.copyFace(w.part(), copy);
     w.take(copy);
     return status;
   }},
  {"extrudeFaces", [](auto& s, auto& w) { return s.extrudeFaces(w.parts(kFace), w.length(), w.length() - 1); }},
  {"extrudeFacesAlongPath",
   [](auto& s, auto& w) { return s.extrudeFacesAlongPath(w.parts(kFace), w.template entityOf<VxDbCurve>()); }},
  {"imprintEntity", [](auto& s, auto& w) { return s.imprintEntity(w.entity()); }},
  {"offsetBody", [](auto& s, auto& w) { return s.offsetBody(w.number()); }},
  {"offsetFaces", [](auto& s, auto& w) { return s.offsetFaces(w.parts(kFace), w.number()); }},
  {"removeFaces", [](auto& s, auto& w) { return s.removeFaces(w.parts(kFace)); }},
  {"separateBody",
   [](auto& s, auto& w) {
     VxArray<VxDb3dSolid*> others;
     const ErrorStatus status = s.separateBody(others);
     w.take(others);
     return status;
   }},
  {"shellBody", [](auto& s, auto& w) { return s.shellBody(w.parts(kFace), w.number()); }},
  {"taperFaces", [](auto& s, auto& w) { return s.taperFaces(w.parts(kFace), w.point(), w.vector(), w.length() / 4); }},
  {"transformFaces", [](auto& s, auto& w) { return s.transformFaces(w.parts(kFace), w.matrix()); }},
  {"setSubentColor", [](auto& s, auto& w) { return s.setSubentColor(w.part(), VxCmColor::fromIndex(3)); }},
  {"setSubentMaterial", [](auto& s, auto& w) { return s.setSubentMaterial(w.part(), s.objectId()); }},
  {"convertToBrepAtSubentPaths", [](auto& s, auto& w) { return s.convertToBrepAtSubentPaths(w.paths(0)); }},
  {"chamferEdges", [](auto& s, auto& w) { return s.chamferEdges(w.parts(kEdge), w.part(), w.length(), w.length()); }},
  {"filletEdges",
   [](auto& s, auto& w) { return s.filletEdges(w.parts(kEdge), w.numbers(), w.numbers(), w.numbers()); }},
  {"projectOnToSolid",
   [](auto& s, auto& w) {
     VxArray<VxDbEntity*> results;
     const ErrorStatus status = s.projectOnToSolid(w.entity(), w.vector(), results);
     w.take(results);
     return status;
   }},
};

template<class Change>
// For functions that either change the surface or make a new one.
ErrorStatus inPlace(RandomArguments& with, const Change& change)
{
  // Stays null if the surface was changed in place, and take() then does nothing. `change` gets it
  // by reference and passes it on as the last argument of the call.
  VxDbSurface* made = nullptr;
  const ErrorStatus status = change(made);
  with.take(made);
  return status;
}

const Call<VxDbSurface> ofSurfaces[] = {
  {"convertToRegion",
   [](auto& s, auto& w) {
     VxArray<VxDbEntity*> regions;
     const ErrorStatus status = s.convertToRegion(regions);
     w.take(regions);
     return status;
   }},
  {"thicken",
   [](auto& s, auto& w) {
     VxDb3dSolid* solid = nullptr;
     const ErrorStatus status = s.thicken(w.number(), w.flag(), solid);
     w.take(solid);
     return status;
   }},
  {"unionWith",
   [](auto& s, auto& w) {
     return inPlace(w, [&](auto*& made) { return s.unionWith(w.template entityOf<VxDbSurface>(), made); });
   }},
  {"subtractSolid",
   [](auto& s, auto& w) {
     return inPlace(w, [&](auto*& made) { return s.subtractSolid(w.template entityOf<VxDb3dSolid>(), made); });
   }},
  {"subtractSurface",
   [](auto& s, auto& w) {
     return inPlace(w, [&](auto*& made) { return s.subtractSurface(w.template entityOf<VxDbSurface>(), made); });
   }},
  {"intersectWithSolid",
   [](auto& s, auto& w) {
     VxArray<VxDbEntity*> results;
     const ErrorStatus status = s.intersectWithSolid(w.template entityOf<VxDb3dSolid>(), results);
     w.take(results);
     return status;
   }},
  {"intersectWithSurface",
   [](auto& s, auto& w) {
     VxArray<VxDbEntity*> results;
     const ErrorStatus status = s.intersectWithSurface(w.template entityOf<VxDbSurface>(), results);
     w.take(results);
     return status;
   }},
  {"imprintEntity", [](auto& s, auto& w) { return s.imprintEntity(w.entity()); }},
  {"sectionWithPlane",
   [](auto& s, auto& w) {
     VxArray<VxDbEntity*> results;
     const ErrorStatus status = s.sectionWithPlane(w.plane(), results);
     w.take(results);
     return status;
   }},
  {"splitByPlane",
   [](auto& s, auto& w) {
     // Two new surfaces are possible here: `other` and the one that inPlace() receives. Both have
     // to be taken, or they would leak.
     VxDbSurface* other = nullptr;
     const ErrorStatus status = inPlace(w, [&](auto*& made) { return s.splitByPlane(w.plane(), other, made); });
     w.take(other);
     return status;
   }},
  {"splitBySurface",
   [](auto& s, auto& w) {
     VxDbSurface* other = nullptr;
     const ErrorStatus status =
       inPlace(w, [&](auto*& made) { return s.splitBySurface(w.template entityOf<VxDbSurface>(), other, made); });
     w.take(other);
     return status;
   }},
  {"chamferEdges", [](auto& s, auto& w) { return s.chamferEdges(w.parts(kEdge), w.part(), w.length(), w.length()); }},
  {"filletEdges",
   [](auto& s, auto& w) { return s.filletEdges(w.parts(kEdge), w.numbers(), w.numbers(), w.numbers()); }},
  {"extendEdges",
   [](auto& s, auto& w) {
     VxArray<VxDbFullSubentPath> edges = w.paths(kEdge);
     return s.extendEdges(edges, w.length(), VxDbSurface::EdgeExtensionType(w.pick(4)), w.flag());
   }},
  {"convertToNurbSurface",
   [](auto& s, auto& w) {
     VxArray<VxDbNurbSurface*> surfaces;
     const ErrorStatus status = s.convertToNurbSurface(surfaces);
     w.take(surfaces);
     return status;
   }},
  {"rayTest",
   [](auto& s, auto& w) {
     VxArray<VxDbSubentId> hits;
     VxArray<double> params;
     return s.rayTest(w.point(), w.vector(), w.length(), hits, params);
   }},
  {"projectOnToSurface",
   [](auto& s, auto& w) {
     VxArray<VxDbEntity*> results;
     const ErrorStatus status = s.projectOnToSurface(w.entity(), w.vector(), results);
     w.take(results);
     return status;
   }},
  {"createOffsetSurface",
   [](auto& s, auto& w) {
     VxDbEntity* offset = nullptr;
     const ErrorStatus status = VxDbSurface::createOffsetSurface(&s, w.number(), offset);
     w.take(offset);
     return status;
   }},
  {"setKELBody", [](auto& s, auto&) { return s.setKELBody(nullptr); }},
  {"what its kind has",
   [](auto& s, auto& w) {
     // The first cast that fits decides, and its branch returns, so the kinds below it are not
     // tried. Surfaces of another kind end at NotApplicable, which counts as refused: the drawing
     // must then be unchanged.
     if (auto* const extruded = VxDbExtrudedSurface::cast(&s))
       switch (w.pick(4))
       {
       case 0: return extruded->setSweepVec(w.vector() * w.number());
       case 1: return extruded->setHeight(w.number());
       case 2: return extruded->setSweepOptions(w.sweepOptions());
       default:
         // Dereferencing gives an lvalue that may be changed, where sweepOptions() alone is a
         // temporary. The options live until the end of the statement, and so through the call.
         return extruded->createExtrudedSurface(w.entity(), w.vector(),
                                                *std::make_unique<VxDbSweepOptions>(w.sweepOptions()));
       }
     if (auto* const revolved = VxDbRevolvedSurface::cast(&s))
       switch (w.pick(4))
       {
       case 0: return revolved->setAxisPnt(w.point());
       case 1: return revolved->setAxisVec(w.vector());
       case 2: return revolved->setRevolveAngle(w.number());
       default: return revolved->setRevolveOptions(w.revolveOptions());
       }
     if (auto* const swept = VxDbSweptSurface::cast(&s))
       return swept->setSweepOptions(w.sweepOptions());
     if (auto* const lofted = VxDbLoftedSurface::cast(&s))
       switch (w.pick(3))
       {
       case 0: return lofted->setLoftOptions(w.loftOptions());
       case 1: return lofted->setStartContinuity(w.count(), w.flag());
       default: return lofted->setEndMagnitude(w.number(), w.flag());
       }
     return ErrorStatus(Velt::NotApplicable);
   }},
};

// The NURBS surface that anyObject() makes has 4 by 4 control points. small() gives 0 to 3 in 4 of
// 9 draws, so about one pair of indices in five, 16 of 81, names an existing point.
const Call<VxDbNurbSurface> ofNurbs[] = {
  {"setControlPointAt", [](auto& s, auto& w) { return s.setControlPointAt(w.small(), w.small(), w.point()); }},
  {"setControlPoints", [](auto& s, auto& w) { return s.setControlPoints(w.small(), w.small(), w.points()); }},
  {"setWeight", [](auto& s, auto& w) { return s.setWeight(w.small(), w.small(), w.number()); }},
  {"InsertKnotAtU", [](auto& s, auto& w) { return s.InsertKnotAtU(w.number()); }},
  {"InsertKnotAtV", [](auto& s, auto& w) { return s.InsertKnotAtV(w.number()); }},
  {"InsertControlPointsAtU",
   [](auto& s, auto& w) { return s.InsertControlPointsAtU(w.number(), w.points(), w.numbers()); }},
  {"RemoveControlPointsAtU", [](auto& s, auto& w) { return s.RemoveControlPointsAtU(w.small()); }},
  {"RemoveControlPointsAtV", [](auto& s, auto& w) { return s.RemoveControlPointsAtV(w.small()); }},
  {"rebuild", [](auto& s, auto& w) { return s.rebuild(w.small(), w.small(), w.small(), w.small(), w.flag()); }},
  {"rebuild with many",
   [](auto& s, auto& w) { return s.rebuild(w.count(), w.count(), w.count(), w.count(), w.flag()); }},
  {"modifyPositionAndTangent",
   [](auto& s, auto& w) {
     // Its address is passed, so it must live until the call returns.
     const VxGeVector3d along = w.vector();
     return s.modifyPositionAndTangent(w.number(), w.number(), w.point(), w.flag() ? &along : nullptr, nullptr);
   }},
  {"evaluate",
   [](auto& s, auto& w) {
     VxGePoint3d point;
     VxArray<VxGeVector3d> derivatives;
     return s.evaluate(w.number(), w.number(), w.small(), point, derivatives);
   }},
  {"getIsolineAtU",
   [](auto& s, auto& w) {
     VxArray<VxDbCurve*> curves;
     const ErrorStatus status = s.getIsolineAtU(w.number(), curves);
     w.take(curves);
     return status;
   }},
  {"set",
   [](auto& s, auto& w) {
     // A B-spline needs as many knots as control points plus degree plus 1, which is at least 4
     // even for degree 1. numbers() gives at most 3, so these vectors are too short for a surface
     // of degree 1 or more.
     VxGeKnotVector us, vs;
     for (const double knot : w.numbers())
       us.append(knot);
     for (const double knot : w.numbers())
       vs.append(knot);
     return s.set(w.small(), w.small(), w.flag(), w.small(), w.small(), w.points(), w.numbers(), us, vs);
   }},
};

const Call<VxDbRegion> ofRegions[] = {
  {"booleanOper",
   [](auto& r, auto& w) { return r.booleanOper(VxDb::BoolOperType(w.pick(4)), w.template entityOf<VxDbRegion>()); }},
  {"setKELBody", [](auto& r, auto&) { return r.setKELBody(nullptr); }},
  {"createFromCurves",
   [](auto&, auto& w) {
     VxArray<VxDbRegion*> regions;
     const ErrorStatus status = VxDbRegion::createFromCurves(w.entities(), regions);
     w.take(regions);
     return status;
   }},
  {"getAreaProp",
   [](auto& r, auto& w) {
     double perimeter, area, moments[2], product, principal[2], radii[2];
     VxGePoint2d centroid, low, high;
     VxGeVector2d axes[2];
     // The two vectors are drawn apart, so they are rarely at right angles and may even be
     // parallel or zero.
     return r.getAreaProp(w.point(), w.vector(), w.vector(), perimeter, area, centroid, moments, product, principal,
                          axes, radii, low, high);
   }},
};

// State, height and similar choices are cast from small(), so numbers from -1 to 7 are passed
// whether or not the enumeration has them.
const Call<VxDbSection> ofSections[] = {
  {"setVertex", [](auto& s, auto& w) { return s.setVertex(w.small(), w.point()); }},
  {"addVertex", [](auto& s, auto& w) { return s.addVertex(w.small(), w.point()); }},
  {"removeVertex", [](auto& s, auto& w) { return s.removeVertex(w.small()); }},
  {"setVertices", [](auto& s, auto& w) { return s.setVertices(w.points()); }},
  {"createJog", [](auto& s, auto& w) { return s.createJog(w.point()); }},
  {"setState", [](auto& s, auto& w) { return s.setState(VxDbSection::State(w.small())); }},
  {"setHeight", [](auto& s, auto& w) { return s.setHeight(VxDbSection::Height(w.small()), w.number()); }},
  {"setTopPlane", [](auto& s, auto& w) { return s.setTopPlane(w.number()); }},
  {"setBottomPlane", [](auto& s, auto& w) { return s.setBottomPlane(w.number()); }},
  {"setElevation", [](auto& s, auto& w) { return s.setElevation(w.number()); }},
  {"setSectionPlaneOffset", [](auto& s, auto& w) { return s.setSectionPlaneOffset(w.number()); }},
  {"setThicknessDepth", [](auto& s, auto& w) { return s.setThicknessDepth(w.number()); }},
  {"setVerticalDirection", [](auto& s, auto& w) { return s.setVerticalDirection(w.vector()); }},
  {"setViewingDirection", [](auto& s, auto& w) { return s.setViewingDirection(w.vector()); }},
  {"setIndicatorTransparency", [](auto& s, auto& w) { return s.setIndicatorTransparency(w.count()); }},
  {"setName", [](auto& s, auto& w) { return s.setName(w.flag() ? nullptr : L""); }},
  {"generateSectionGeometry",
   [](auto& s, auto& w) {
     VxArray<VxDbEntity*> boundary, fill, background, foreground, tangency;
     const ErrorStatus status =
       s.generateSectionGeometry(w.entities(), boundary, fill, background, foreground, tangency);
     // Five lists of new entities, which would leak if one were left out here.
     for (const auto* made : {&boundary, &fill, &background, &foreground, &tangency})
       w.take(*made);
     return status;
   }},
};

const Call<VxDbHelix> ofHelices[] = {
  {"setAxisPoint", [](auto& h, auto& w) { return h.setAxisPoint(w.point(), w.flag()); }},
  {"setStartPoint", [](auto& h, auto& w) { return h.setStartPoint(w.point()); }},
  {"setAxisVector", [](auto& h, auto& w) { return h.setAxisVector(w.vector()); }},
  {"setHeight", [](auto& h, auto& w) { return h.setHeight(w.number()); }},
  {"setBaseRadius", [](auto& h, auto& w) { return h.setBaseRadius(w.number()); }},
  {"setTopRadius", [](auto& h, auto& w) { return h.setTopRadius(w.number()); }},
  {"setTurns", [](auto& h, auto& w) { return h.setTurns(w.number()); }},
  {"setTurnHeight", [](auto& h, auto& w) { return h.setTurnHeight(w.number()); }},
  {"setConstrain", [](auto& h, auto& w) { return h.setConstrain(VxDbHelix::ConstrainType(w.small())); }},
};

const Call<VxDbSubDMesh> ofMeshes[] = {
  {"setSubDMesh",
   [](auto& m, auto& w) {
     VxArray<int> faces;
     // Up to 11 numbers from -1 to 7, read as in entity(): a count, then that many indices. A
     // first number of 7 followed by two others thus asks for indices beyond the end of the list.
     for (int left = w.pick(12); left > 0; --left)
       faces.append(w.small());
     return m.setSubDMesh(w.points(), faces, w.small());
   }},
  {"setSphere", [](auto& m, auto& w) { return m.setSphere(w.length(), w.count(), w.count(), w.small()); }},
  {"setBox",
   [](auto& m, auto& w) {
     return m.setBox(w.length(), w.length(), w.length(), w.small(), w.small(), w.small(), w.small());
   }},
  {"setTorus",
   [](auto& m, auto& w) { return m.setTorus(w.length(), w.small(), w.small(), w.length(), w.length(), w.small()); }},
  {"setCylinder by a matrix",
   [](auto& m, auto& w) { return m.setCylinder(w.matrix(), w.small(), w.small(), w.small(), w.small()); }},
  {"subdDivideUp", [](auto& m, auto&) { return m.subdDivideUp(); }},
  {"subdDivideDown", [](auto& m, auto&) { return m.subdDivideDown(); }},
  {"subdRefine", [](auto& m, auto& w) { return m.subdRefine(w.paths(kFace)); }},
  {"splitFace", [](auto& m, auto& w) { return m.splitFace(w.part(), w.part(), w.point(), w.part(), w.point()); }},
  {"extrudeFaces",
   [](auto& m, auto& w) { return m.extrudeFaces(w.paths(kFace), w.number(), w.vector(), w.length() - 1); }},
  {"extrudeFaces along a path",
   [](auto& m, auto& w) { return m.extrudeFaces(w.paths(kFace), w.points(), w.length() - 1); }},
  {"extrudeConnectedFaces",
   [](auto& m, auto& w) { return m.extrudeConnectedFaces(w.paths(kFace), w.number(), w.vector(), w.length() - 1); }},
  {"mergeFaces", [](auto& m, auto& w) { return m.mergeFaces(w.paths(kFace)); }},
  {"collapse", [](auto& m, auto& w) { return m.collapse(w.part()); }},
  {"cap", [](auto& m, auto& w) { return m.cap(w.paths(kEdge)); }},
  {"spin", [](auto& m, auto& w) { return m.spin(w.part()); }},
  {"setVertexAt", [](auto& m, auto& w) { return m.setVertexAt(w.count(), w.point()); }},
  {"setCrease", [](auto& m, auto& w) { return m.setCrease(w.paths(kEdge), w.number()); }},
  {"convertToSolid",
   [](auto& m, auto& w) {
     VxDb3dSolid* solid = nullptr;
     const ErrorStatus status = m.convertToSolid(w.flag(), w.flag(), solid);
     w.take(solid);
     return status;
   }},
  {"convertToSurface",
   [](auto& m, auto& w) {
     VxDbSurface* surface = nullptr;
     const ErrorStatus status = m.convertToSurface(w.flag(), w.part(), surface);
     w.take(surface);
     return status;
   }},
};

using Profiles = VxArray<VxDbLoftProfile*>;

// Functions that may add their result to the drawing. The surface that they use must not be open.
const Call<VxDbObjectId> ofDrawings[] = {
  {"createExtrudedSurface",
   [](auto&, auto& w) {
     // `w` has no object here, so "itself" is null. The existing surface is reached through its id
     // alone, in the entries that name it `id`.
     VxDb3dProfile profile(w.entity());
     VxDbSweepOptions options = w.sweepOptions();
     // Receives the id of a result that went into the drawing. There is nothing to take(), as the
     // drawing owns it; refuse() meets it when it walks through the drawing after a success.
     VxDbObjectId made;
     return VxDbSurface::createExtrudedSurface(&profile, w.vector() * w.number(), options, w.flag(), made);
   }},
  {"createRevolvedSurface",
   [](auto&, auto& w) {
     VxDb3dProfile profile(w.entity());
     VxDbRevolveOptions options = w.revolveOptions();
     VxDbObjectId made;
     return VxDbSurface::createRevolvedSurface(&profile, w.point(), w.vector(), w.length(), w.length(), options,
                                               w.flag(), made);
   }},
  {"createSweptSurface",
   [](auto&, auto& w) {
     VxDb3dProfile profile(w.entity()), path(w.entity());
     VxDbSweepOptions options = w.sweepOptions();
     VxDbObjectId made;
     return VxDbSurface::createSweptSurface(&profile, &path, options, w.flag(), made);
   }},
  {"createLoftedSurface",
   [](auto&, auto& w) {
     // The tip is drawn even if it is not used. The list below points to these local profiles, so
     // they must live until the call returns.
     VxDbLoftProfile first(w.entity()), last(w.entity()), tip(w.point());
     VxDbLoftOptions options = w.loftOptions();
     VxDbObjectId made;
     first.setMagnitude(w.number());
     return VxDbSurface::createLoftedSurface(listOf<VxDbLoftProfile*>({&first, w.flag() ? &tip : &last}), Profiles(),
                                             nullptr, options, w.flag(), made);
   }},
  {"createBlendSurface",
   [](auto&, auto& w) {
     VxDbLoftProfile first(w.entity()), last(w.entity());
     VxDbBlendOptions options;
     VxDbObjectId made;
     return VxDbSurface::createBlendSurface(&first, &last, &options, w.flag(), made);
   }},
  {"createNetworkSurface",
   [](auto&, auto& w) {
     VxDb3dProfile one(w.entity()), other(w.entity()), across(w.entity());
     VxDbObjectId made;
     return VxDbSurface::createNetworkSurface(listOf<VxDb3dProfile*>({&one, &other}), listOf<VxDb3dProfile*>({&across}),
                                              w.flag(), made);
   }},
  {"createPatchSurface",
   [](auto& id, auto& w) {
     VxArray<VxDbEdgeRef> edges;
     for (const VxDbSubentId* edge : w.parts(kEdge))
       edges.append(VxDbEdgeRef(VxDbFullSubentPath(id, *edge)));
     VxDbObjectId made;
     return VxDbSurface::createPatchSurface(VxDbPathRef(edges), VxArray<VxDbObjectId>(), w.small(), w.number(),
                                            w.flag(), made);
   }},
  {"createFilletSurface",
   [](auto& id, auto& w) {
     VxDbObjectId made;
     return VxDbSurface::createFilletSurface(id, w.point(), w.flag() ? id : VxDbObjectId(), w.point(), w.length(),
                                             VxDb::FilletTrimMode(w.small()), w.vector(), w.flag(), made);
   }},
  {"createOffsetSurface",
   [](auto& id, auto& w) {
     VxDbObjectId made;
     // This function takes an entity instead of an id, so it is opened here. It is closed after
     // the call has returned.
     const VxDbObjectPointer<VxDbEntity> input(id);
     return VxDbSurface::createOffsetSurface(input.object(), w.number(), w.flag(), made);
   }},
  {"createExtendSurface",
   [](auto& id, auto& w) {
     VxDbObjectId made;
     return VxDbSurface::createExtendSurface(id, listOf({w.part()}), w.length(),
                                             VxDbSurface::EdgeExtensionType(w.pick(4)), w.flag(), made);
   }},
  {"trimSurface",
   [](auto& id, auto& w) {
     // One projection for the one cutter, which is the surface itself or a null id.
     VxArray<VxGeVector3d> projections;
     projections.append(w.vector());
     return VxDbSurface::trimSurface(id, listOf({w.flag() ? id : VxDbObjectId()}), VxArray<VxDbObjectId>(), projections,
                                     w.point(), w.vector(), w.flag(), w.flag());
   }},
};

// Gives one property an extreme number. NotApplicable means that nothing was set: the member is no
// property, cannot be read or is neither double nor int. refuse() treats this as a refusal, so
// such a round checks that reading changed nothing.
ErrorStatus setAnyMember(VxDbObject& entity, RandomArguments& with, Stage& on)
{
  VxArray<VxRxMember*> members;
  VxRxMemberQueryEngine::theEngine()->list(&entity, nullptr, members);
  const auto* const member =
    members.isEmpty() ? nullptr : dynamic_cast<const VxRxProperty*>(members[with.pick(members.length())]);
  // Read first, so that `value` has the type that the property expects. The casts below point into
  // `value`, so the assignments change it in place.
  VxRxValue value;
  if (!member || member->getValue(&entity, value))
    return Velt::NotApplicable;
  on.say("%s", vxToUtf8(member->name()).c_str());
  if (double* const number = rxvalue_cast<double>(&value))
    *number = with.number();
  else if (int* const whole = rxvalue_cast<int>(&value))
    *whole = with.count();
  else
    return Velt::NotApplicable;
  return member->setValue(&entity, value);
}

const Call<VxDbEntity> ofAll[] = {
  {"transformBy", [](auto& e, auto& w) { return e.transformBy(w.matrix()); }},
  {"getTransformedCopy",
   [](auto& e, auto& w) {
     VxDbEntity* copy = nullptr;
     const ErrorStatus status = e.getTransformedCopy(w.matrix(), copy);
     w.take(copy);
     return status;
   }},
  {"transformSubentPathsBy",
   [](auto& e, auto& w) { return e.transformSubentPathsBy(w.paths(1 + w.pick(3)), w.matrix()); }},
  {"deleteSubentPaths", [](auto& e, auto& w) { return e.deleteSubentPaths(w.paths(1 + w.pick(3))); }},
  {"moveGripPointsAt",
   [](auto& e, auto& w) {
     VxArray<int> grips;
     for (int left = w.pick(3); left > 0; --left)
       grips.append(w.small());
     return e.moveGripPointsAt(grips, w.point() - VxGePoint3d());
   }},
  {"moveStretchPointsAt",
   [](auto& e, auto& w) {
     VxArray<int> points;
     for (int left = w.pick(3); left > 0; --left)
       points.append(w.small());
     return e.moveStretchPointsAt(points, w.point() - VxGePoint3d());
   }},
};

// --- checks after a call

using Records = std::map<UInt64, std::vector<UInt8>>;   // by handles

// Returns what would be saved, without tables, dictionaries and associative objects: a call may have prepared these before it was
// refused.
Records recordsOf(VxDbDatabase& drawing)
{
  Records records;
  for (VxDbHandleTableIterator walk(&drawing); !walk.done(); walk.step())
  {
    // An object that cannot be opened, for example an erased one, gets no record. If a refused
    // call has erased it, it is therefore reported as gone.
    const VxDbObjectPointer<VxDbObject> object(walk.id());
    // Skipping the records of tables does not hide an added entity, since that has a handle and a
    // record of its own.
    if (!object || VxDbSymbolTable::cast(object.object()) || VxDbSymbolTableRecord::cast(object.object()) ||
        VxDbDictionary::cast(object.object()) || std::wcsstr(object->isA()->name(), L"Assoc"))
      continue;
    VxDbMemoryDwgFiler filer(&drawing);
    object->dwgOut(&filer);
    records[walk.id().handle()] = filer.buffer().bytes();
  }
  return records;
}

std::string differenceOf(const Records& now, const Records& before, VxDbDatabase& drawing)
{
  const auto nameOf = [&](UInt64 handle) {
    VxDbObjectId id;
    drawing.getVxDbObjectId(id, false, VxDbHandle(handle));
    const VxDbObjectPointer<VxDbObject> object(id);
    return object ? vxToUtf8(object->isA()->name()) : "object";
  };
  // Reports the first difference alone, and lost or changed objects before new ones. If 1A and 1B
  // have become 1A and 1C, the text says that 1B is gone and nothing about 1C.
  for (const auto& [handle, record] : before)
    if (const auto found = now.find(handle); found == now.end())
      return nameOf(handle) + " is gone";
    else if (found->second != record)
      return nameOf(handle) + " has changed";
  for (const auto& [handle, record] : now)
    if (!before.count(handle))
      return nameOf(handle) + " is new";
  return "";
}

bool hasFiniteExtents(const VxDbEntity& entity)
{
  VxDbExtents extents;
  // A status other than Ok means that there are no extents to judge, as may be the case for an
  // empty body. That is not an error here.
  if (entity.getGeomExtents(extents))
    return true;
  const VxGePoint3d low = extents.minPoint(), high = extents.maxPoint();
  // One sum is enough: an infinity stays infinite or, with its opposite, becomes NAN, and NAN
  // remains. Six numbers of 1e300 add up to 6e300, still below the limit of about 1.8e308.
  return std::isfinite(low.x + low.y + low.z + high.x + high.y + high.z);
}

// --- objects

std::unique_ptr<VxDbEntity> anyObject(Stage& on, int kind)
{
  // Leans away from the z axis without touching it, at a distance of 3 to 5, so its revolution has
  // no point on the axis.
  const auto curve = [&] { return std::make_unique<VxDbLine>(VxGePoint3d(3, 0, 0), VxGePoint3d(5, 0, 4)); };
  switch (kind)
  {
  case 0: return on.solid();
  case 1: {
    auto solid = std::make_unique<VxDb3dSolid>();
    // Set before the first operation, so that the box and the hole are kept as steps, whose
    // properties doAnything() can change.
    solid->setRecordHistory(true);
    solid->createBox(6, 7, 8);
    VxDb3dSolid drill;
    // 20 long against a height of 8, so it goes right through.
    drill.createFrustum(20, 1, 1, 1);
    solid->booleanOper(VxDb::kBoolSubtract, &drill);
    return solid;
  }
  case 2: return std::make_unique<VxDb3dSolid>();
  case 3: return on.surface();
  case 4: {
    const auto line = curve();
    VxDb3dProfile profile(line.get());
    VxDbRevolveOptions options;
    // Stays null if the surface cannot be made; refuse() then complains.
    VxDbRevolvedSurface* surface = nullptr;
    // An angle of 4 radians, about 229 degrees, leaves the surface open.
    VxDbSurface::createRevolvedSurface(&profile, {}, up, 4, 0, options, surface);
    return std::unique_ptr<VxDbEntity>(surface);
  }
  case 5: {
    const auto line = curve();
    VxDb3dProfile profile(line.get());
    VxDbSweepOptions options;
    VxDbExtrudedSurface* surface = nullptr;
    VxDbSurface::createExtrudedSurface(&profile, {0, 5, 0}, options, surface);
    return std::unique_ptr<VxDbEntity>(surface);
  }
  case 6: {
    // Circles of radius 3 and 2, 6 apart, so the surface narrows upwards and is open at both ends.
    VxDbCircle low({}, up, 3), high({0, 0, 6}, up, 2);
    VxDbLoftProfile first(&low), last(&high);
    VxDbLoftOptions options;
    VxDbSurface* surface = nullptr;
    VxDbSurface::createLoftedSurface(listOf<VxDbLoftProfile*>({&first, &last}), VxArray<VxDbLoftProfile*>(), nullptr,
                                     options, surface);
    return std::unique_ptr<VxDbEntity>(surface);
  }
  case 7: {
    VxGePoint3dArray points;
    VxGeKnotVector knots;
    // Integer division and remainder make a grid of 4 by 4: i = 6 gives (1, 2, 0). The heights
    // repeat 0, 1, 2, so the surface is not flat.
    for (int i = 0; i < 16; ++i)
      points.append(VxGePoint3d(i / 4, i % 4, i % 3));
    // Gives 0 0 0 0 1 1 1 1, the 8 knots that 4 control points of degree 3 need: 4 + 3 + 1.
    for (int i = 0; i < 8; ++i)
      knots.append(i / 4);
    return std::make_unique<VxDbNurbSurface>(3, 3, false, 4, 4, points, VxArray<double>(), knots, knots);
  }
  case 8: return on.region();
  case 9: return std::make_unique<VxDbSection>(listOf({VxGePoint3d(-9, 0, 0), VxGePoint3d(9, 0, 0)}), up);
  case 10: {
    auto helix = std::make_unique<VxDbHelix>();
    helix->setStartPoint({3, 0, 0});
    helix->setTopRadius(3);
    helix->setTurns(3);
    helix->setHeight(6);
    // Comes last, as it builds the curve from the values set above.
    helix->createHelix();
    return helix;
  }
  }
  auto mesh = std::make_unique<VxDbSubDMesh>();
  mesh->setBox(4, 5, 6, 2, 2, 2, on.pick(2));
  return mesh;
}
// One more than the highest kind: 0 to 10 are cases and 11 is the mesh. If this is not raised
// along with a new case 11, the mesh is no longer drawn.
constexpr int kObjects = 12;

// Calls a random function of the table if the entity is of this class. Otherwise it returns false
// before drawing a number or touching `status`, so the next table can be tried. True means that a
// call was made, even if it was refused; the outcome is in `status`.
template<class Object, size_t Count>
bool callOne(const Call<Object> (&calls)[Count], VxDbEntity& entity, RandomArguments& with, Stage& on,
             ErrorStatus& status)
{
  Object* const object = Object::cast(&entity);
  if (!object)
    return false;
  const Call<Object>& call = calls[with.pick(int(Count))];
  on.say("| %s", call.name);
  status = call.make(*object, with);
  return true;
}

// Makes a random call: of a function of the open entity, of a function that needs it closed, or of a property of a step in its
// history.
ErrorStatus doAnything(Stage& on, const VxDbObjectId& id)
{
  ErrorStatus status = Velt::Ok;
  const VxArray<VxDbObjectId> steps = stepsOf(id);
  const int which = on.pick(7);
  // An object without history goes on to the functions of drawings, which are then chosen in 2 of
  // 7 rounds instead of 1.
  if (which == 6 && !steps.isEmpty())
  {
    const VxDbObjectPointer<VxDbObject> step(steps[on.pick(steps.length())], VxDb::kForWrite);
    RandomArguments with(on, nullptr);
    on.say("| step's");
    return setAnyMember(*step.object(), with, on);
  }
  if (which >= 5)
  {
    // The entity is not held open in this branch: these functions get its id, or open it for
    // themselves.
    RandomArguments with(on, nullptr);
    const Call<VxDbObjectId>& call = ofDrawings[on.pick(int(std::size(ofDrawings)))];
    on.say("| %s", call.name);
    // A copy, because Call takes its object by a reference that is not const.
    VxDbObjectId given = id;
    return call.make(given, with);
  }
  // Declared before `with`, so the arguments and results are destroyed while the entity is still
  // open.
  const VxDbObjectPointer<VxDbEntity> opened(id, VxDb::kForWrite);
  VxDbEntity& entity = *opened.object();
  RandomArguments with(on, &entity);
  // Of 7 rounds, one sets a property, one calls a function common to entities and three call one
  // of the class. There `||` stops at the first table that fits. A NURBS surface gets its own
  // functions in two rounds out of three; otherwise the search goes on to the table for surfaces
  // in general.
  if (which == 4)
    status = setAnyMember(entity, with, on);
  else if (which == 3)
    callOne(ofAll, entity, with, on, status);
  else
    (on.pick(3) && callOne(ofNurbs, entity, with, on, status)) || callOne(ofSolids, entity, with, on, status) ||
      callOne(ofSurfaces, entity, with, on, status) || callOne(ofRegions, entity, with, on, status) ||
      callOne(ofSections, entity, with, on, status) || callOne(ofHelices, entity, with, on, status) ||
      callOne(ofMeshes, entity, with, on, status);
  // Looks at arguments too, since they are in the same list. Curves are exempt, because entity()
  // makes some that are endless, such as rays.
  for (const auto& other : with.owned())
    if (!status && other && !hasFiniteExtents(*other) && !VxDbCurve::cast(other.get()))
      on.complain("a result reaches nowhere");
  return status;
}

}   // namespace

void refuse(Stage& on)
{
  const VxDbRevisionGuidDisabler disabler(true);   // a new revision only says that something may have changed
  on.letFacesCross();
  std::unique_ptr<VxDbEntity> made = anyObject(on, on.pick(kObjects));
  if (!made)
    return on.complain("no object");
  // Has to come before post(), which takes the object away from `made`.
  on.say("%s", vxToUtf8(made->isA()->name()).c_str());
  const VxDbObjectId id = on.post(std::move(made));
  // Give the object its number for persistent names now, because a call that is refused later may need it.
  VxDbAssocPersSubentManager::getStepIdForObject(VxDbObjectPointer<VxDbObject>(id, VxDb::kForWrite).object(), true,
                                                 true);
  // Later calls start from what the earlier ones have left. A complaint ends the run, as what
  // follows could be a mere consequence of it.
  for (int left = 1 + on.pick(5); left > 0 && on.complaint().empty(); --left)
  {
    // Taken anew for each call, since a successful one may change the drawing.
    const Records before = recordsOf(on.drawing());
    const ErrorStatus status = doAnything(on, id);
    on.say("-> %d", int(status));
    // With a status other than Ok, nothing may have been changed, added or lost. The checks for
    // soundness are skipped, as an unchanged drawing has nothing new to check.
    if (status)
    {
      if (const std::string difference = differenceOf(recordsOf(on.drawing()), before, on.drawing());
          !difference.empty())
        on.complain("refused, but " + difference);
      continue;
    }
    // Checks the whole drawing, not just `id`, as a call may have added surfaces or changed other
    // bodies.
    for (VxDbHandleTableIterator walk(&on.drawing()); !walk.done(); walk.step())
      if (const VxDbObjectPointer<VxDbEntity> entity(walk.id()); entity)
      {
        if (!hasFiniteExtents(*entity.object()))
          on.complain("reaches nowhere");
        // Curves and empty bodies have no faces and so nothing that could be unsound.
        if (const Measures measures = on.measured(*entity.object()); measures.faces > 0 && !measures.isSound)
          on.complain("not sound");
      }
  }
}
