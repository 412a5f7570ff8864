// Runs one random case at one place. The stage chooses the input around the origin, about 10 in size, and moves it to the place. It
// measures the results in the units of the origin, so that all places can be compared.
//
// An operation must bring all arguments except entities to the same place, with `at`, `along`, `about` or `length`. For every
// entity with a body, the stage also checks what must hold anywhere: its picture and its exported facets have its area and volume,
// and a refused operation leaves it as it was.
#pragma once

#include "choices.h"

#include "dbConvert.h"
#include "dbCurves.h"
#include "dbDatabase.h"
#include "dbOpen.h"
#include "facets.h"
#include "kernelTest.h"
#include "region/dbRegion.h"
#include "solid/db3dSolid.h"
#include "surfaces/dbSurface.h"

#include <functional>
#include <memory>
#include <string>

constexpr double kShare = 1e-4;              // relative tolerance for measures
constexpr double kLineShare = 10 * kShare;   // for lines: their ends are inexact if two faces meet at a tiny angle

struct Place
{
  const char* name;
  VxGeMatrix3d matrix;
};

// The sums of the measures of all results.
struct Measures
{
  int bodies = 0, faces = 0;
  double length = 0, area = 0, volume = 0;
  VxGeVector3d moment;   // weight times centroid
  bool isSound = true;
  bool isFitted = false;   // true for surfaces fitted to their boundary, whose shape in between may vary a little

  double weight() const { return volume != 0 ? volume : area; }
  void add(const Measures& other);
};

// Sub-entity ids in the form in which operations take them.
class Parts
{
public:
  void add(const VxDbSubentId& id)
  {
    m_ids.push_back(std::make_unique<VxDbSubentId>(id));
    m_pointers.append(m_ids.back().get());
  }
  operator const VxArray<VxDbSubentId*>&() const { return m_pointers; }
  VxDbSubentId first() const { return m_ids.empty() ? VxDbSubentId() : *m_ids.front(); }

private:
  std::vector<std::unique_ptr<VxDbSubentId>> m_ids;
  VxArray<VxDbSubentId*> m_pointers;
};

class Stage
{
public:
  // `chosen` holds the midpoints of the faces and edges that were chosen at the origin. The same ones are chosen here.
  Stage(Choices choices, const VxGeMatrix3d& place, std::vector<VxGePoint3d> chosen = {});
  ~Stage();
  Stage(const Stage&) = delete;
  Stage& operator=(const Stage&) = delete;

  // --- choices

  int pick(int count) { return m_choices.pick(count); }
  double number(double low, double high, double step = 0.5);   // low is the simplest value
  double shift(int reach);                                     // a whole number from -reach to reach
  VxGePoint3d point(int reach);
  VxGeVector3d direction();   // of length 1

  // --- at the place

  VxGePoint3d at(const VxGePoint3d& point) const { return m_place * point; }
  VxGeVector3d along(const VxGeVector3d& vector) const { return m_place * vector; }
  VxGeVector3d about(const VxGeVector3d& axis) const;   // turns in the same direction, also at a mirrored place
  double length(double length) const { return length * m_place.scale(); }
  const VxGeMatrix3d& place() const { return m_place; }
  VxGeMatrix3d there(const VxGeMatrix3d& move) const { return m_place * move * m_place.inverse(); }

  // --- input, at the place

  std::unique_ptr<VxDb3dSolid> solid();
  std::unique_ptr<VxDb3dSolid> part();   // a machine part with many faces
  std::unique_ptr<VxDb3dSolid> tool();   // a single shape that reaches into a solid
  std::unique_ptr<VxDbSurface> surface();
  std::unique_ptr<VxDbSurface> openShell();   // with edges between faces
  std::unique_ptr<VxDbRegion> region();
  std::unique_ptr<VxDbCurve> outline(double height = 0);   // closed and flat, around the z axis
  std::unique_ptr<VxDbCurve> path();                       // begins at the origin, along the z axis
  Parts faces(VxDbEntity& entity, int count);
  Parts flatFace(VxDbEntity& entity, bool isUpright);   // may be empty
  Parts faceBeside(VxDbEntity& entity, const VxDbSubentId& edge);
  Parts edges(VxDbEntity& entity, int count);
  Parts innerEdges(VxDbEntity& sheet, int count);    // at which two faces meet
  Parts borderEdges(VxDbEntity& sheet, int count);   // with a single face
  Parts border(VxDbEntity& sheet);                   // once around the sheet, or around a hole in it
  using PlacedParts = std::vector<std::pair<VxGePoint3d, VxDbSubentId>>;   // with their midpoints
  PlacedParts allParts(VxDbEntity& entity, int type, Int64 besideEdge = 0) const;
  VxDbSubentId partAt(const VxDbObjectId& entity, int type, const VxGePoint3d& middle) const;   // null for none
  VxDbObjectId post(std::unique_ptr<VxDbEntity> entity);
  VxDbDatabase& drawing() { return m_drawing; }

  // --- the operation and its results

  // Runs the operation that the case is about. If it fails, the entities must be as before.
  Velt::ErrorStatus attempt(std::initializer_list<VxDbEntity*> entities,
                            const std::function<Velt::ErrorStatus()>& operation);
  // Measures a result and adds it to the others. Null is ignored. The entities of a list are deleted.
  void keep(const VxDbEntity* entity);
  void keepFitted(const VxDbEntity* entity);
  void keep(VxArray<VxDbEntity*>& entities);
  void keep(const VxDbObjectId& id);
  // Accepts results whose faces cross each other. United surfaces do so if the line in which they meet ends within both.
  void letFacesCross() { m_facesMayCross = true; }
  // Complains if a value differs from the expected one. Both are in the units of the origin.
  void expect(const char* what, double found, double wanted, double share = kShare);
  void say(const char* format, ...) __attribute__((format(printf, 2, 3)));
  void complain(const std::string& what);   // keeps only the first complaint

  double volumeOf(const VxDbEntity& entity) const { return measured(entity).volume; }
  double areaOf(const VxDbEntity& entity) const { return measured(entity).area; }
  Measures measured(const VxDbEntity& entity) const;
  std::vector<Triangle> pictureOf(const VxDbEntity& entity);   // the facets of its shaded picture
  Facets facetsOf(const VxDbEntity& entity);                   // the same in the units of the origin
  Facets fineFacetsOf(const VxDbEntity& entity);               // finer, for intersections at a small angle
  // True if the solid still has its history after the drawing was saved for this release and read again.
  bool hasHistoryThroughRelease(const VxDbObjectId& solid, int version);

  // The area and length of all results or, if there are none, of the input and the entities in the drawing.
  double size();
  int status() const { return m_status; }
  const Measures& results() const { return m_results; }
  const std::string& story() const { return m_story; }
  const std::string& complaint() const { return m_complaint; }
  std::vector<int> choices() const { return m_choices.made(); }
  const std::vector<VxGePoint3d>& chosenParts() const { return m_chosen; }

private:
  template<class Entity>
  std::unique_ptr<Entity> placed(std::unique_ptr<Entity> entity) const;
  // The same input as above, but at the origin.
  std::unique_ptr<VxDbCurve> flatOutline(double height);
  std::unique_ptr<VxDbCurve> plainPath();
  std::unique_ptr<VxDbRegion> plainRegion();
  std::unique_ptr<VxDb3dSolid> shape();
  std::unique_ptr<VxDb3dSolid> shapeNear();
  std::unique_ptr<VxDbSurface> plainShell();
  PlacedParts edgesBetween(VxDbEntity& sheet, size_t faces) const;
  Parts choose(PlacedParts from, int count);
  void examine(const VxDbEntity& entity, const Measures& measures);

  Choices m_choices;
  VxGeMatrix3d m_place;
  std::vector<VxGePoint3d> m_wanted, m_chosen;
  VxDbDatabase m_drawing;
  VxDbDatabase* m_drawingBefore;
  int m_status = 0;
  bool m_facesMayCross = false;
  Measures m_given, m_results;
  std::string m_story, m_complaint;
};

// Returns the name and both values of the first measure that differs. Empty if all agree.
std::string differenceOf(const Measures& measures, const Measures& expected);

struct Operation
{
  const char* name;
  void (*play)(Stage& stage);
  bool isHereOnly = false;   // runs at the origin only, because it takes long or compares objects there
};
const std::vector<Operation>& allOperations();
struct KeptCase
{
  double size;           // `Stage::size` at the origin, by which a case is recognised
  const char* choices;   // the name of the operation, then its choices
  bool isRefused = false;
};
const std::vector<KeptCase>& keptCases();
void build(Stage& stage);   // parts.cpp
void carve(Stage& stage);
void live(Stage& stage);      // lives.cpp
void redraw(Stage& stage);    // redraws.cpp
void redrill(Stage& stage);   // holes.cpp
void refer(Stage& stage);     // refers.cpp
void refuse(Stage& stage);    // refusals.cpp
void resize(Stage& stage);    // sizes.cpp
void rework(Stage& stage);    // reworks.cpp
void spin(Stage& stage);      // spins.cpp
void travel(Stage& stage);    // travels.cpp
// formulas.cpp
void prism(Stage& stage);
void turning(Stage& stage);
void tube(Stage& stage);
void tower(Stage& stage);
void barrel(Stage& stage);
// drawings.cpp
void hiddenLines(Stage& stage);
void views(Stage& stage);
void sections(Stage& stage);
// puttingTogether.cpp
void sculpt(Stage& stage);
void convert(Stage& stage);
void alongPath(Stage& stage);
void modelMesh(Stage& stage);
void roundSheets(Stage& stage);
// joinedSurfaces.cpp
void joinRims(Stage& stage);
void extendEdges(Stage& stage);
// takingApart.cpp
void explode(Stage& stage);
void castRays(Stage& stage);

// What a user does in one command, and can undo in one step.
using Change = std::function<void(VxDbDatabase&)>;
void command(VxDbDatabase& drawing, const Change& change);
