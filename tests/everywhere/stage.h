// Where one case is played. The stage chooses the input, which is made around the origin, about 10 in size, and then
// brought to a place; and it measures what comes out, in the units of the origin, so that all places can be compared.
//
// Whatever an operation is given besides entities goes through `at`, `along`, `about` or `length`, which bring it to the
// same place. Every entity that has a body is also looked at for what must hold anywhere: its picture and its facets have
// its area and volume, and a refused operation leaves it as it was.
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

constexpr double kShare = 1e-4;              // by which measures may differ
constexpr double kLineShare = 10 * kShare;   // so for lines: where faces hardly part, these end somewhere around there

struct Place
{
  const char* name;
  VxGeMatrix3d matrix;
};

// The measures of all results together.
struct Measures
{
  int bodies = 0, faces = 0;
  double length = 0, area = 0, volume = 0;
  VxGeVector3d moment;   // the weight times where its middle is
  bool isSound = true;
  bool isFitted = false;   // to its borders, as near as can be: elsewhere it may lie a little otherwise between them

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
  // `chosen` are the middles of the faces and edges chosen at the origin: the same are taken here.
  Stage(Choices choices, const VxGeMatrix3d& place, std::vector<VxGePoint3d> chosen = {});
  ~Stage();
  Stage(const Stage&) = delete;
  Stage& operator=(const Stage&) = delete;

  // --- choices

  int pick(int count) { return m_choices.pick(count); }
  double number(double low, double high, double step = 0.5);   // the low one is the simplest
  double shift(int reach);                                     // to either side, by whole numbers
  VxGePoint3d point(int reach);
  VxGeVector3d direction();   // of length 1

  // --- at the place

  VxGePoint3d at(const VxGePoint3d& point) const { return m_place * point; }
  VxGeVector3d along(const VxGeVector3d& vector) const { return m_place * vector; }
  VxGeVector3d about(const VxGeVector3d& axis) const;   // with the same turns around it, also in a mirror
  double length(double length) const { return length * m_place.scale(); }
  const VxGeMatrix3d& place() const { return m_place; }
  VxGeMatrix3d there(const VxGeMatrix3d& move) const { return m_place * move * m_place.inverse(); }

  // --- input, at the place

  std::unique_ptr<VxDb3dSolid> solid();
  std::unique_ptr<VxDb3dSolid> part();   // as machines are made of, with many faces
  std::unique_ptr<VxDb3dSolid> tool();   // a single shape that reaches into a solid
  std::unique_ptr<VxDbSurface> surface();
  std::unique_ptr<VxDbSurface> skin();   // with edges between faces
  std::unique_ptr<VxDbRegion> region();
  std::unique_ptr<VxDbCurve> outline(double height = 0);   // closed and flat, around the z axis
  std::unique_ptr<VxDbCurve> path();                       // begins at the origin, along the z axis
  Parts faces(VxDbEntity& entity, int count);
  Parts flatFace(VxDbEntity& entity, bool isUpright);   // maybe none
  Parts faceBeside(VxDbEntity& entity, const VxDbSubentId& edge);
  Parts edges(VxDbEntity& entity, int count);
  Parts innerEdges(VxDbEntity& sheet, int count);    // at which two faces meet
  Parts borderEdges(VxDbEntity& sheet, int count);   // at which one ends
  Parts border(VxDbEntity& sheet);                   // once around the sheet, or around a hole in it
  using PlacedParts = std::vector<std::pair<VxGePoint3d, VxDbSubentId>>;   // by their middles
  PlacedParts allParts(VxDbEntity& entity, int type, Int64 besideEdge = 0) const;
  VxDbSubentId partAt(const VxDbObjectId& entity, int type, const VxGePoint3d& middle) const;   // null for none
  VxDbObjectId post(std::unique_ptr<VxDbEntity> entity);
  VxDbDatabase& drawing() { return m_drawing; }

  // --- what happens

  // The operation proper. When it answers a failure, the entities must be as before.
  Velt::ErrorStatus attempt(std::initializer_list<VxDbEntity*> entities,
                            const std::function<Velt::ErrorStatus()>& operation);
  // Its results, which are measured. Those of a list are deleted; null is none.
  void keep(const VxDbEntity* entity);
  void keepFitted(const VxDbEntity* entity);
  void keep(VxArray<VxDbEntity*>& entities);
  void keep(const VxDbObjectId& id);
  // Surfaces that were united may still cross each other, where the line in which they meet ends within both.
  void letFacesCross() { m_facesMayCross = true; }
  // In the units of the origin.
  void expect(const char* what, double found, double wanted, double share = kShare);
  void say(const char* format, ...) __attribute__((format(printf, 2, 3)));
  void complain(const std::string& what);   // of the first fault

  double volumeOf(const VxDbEntity& entity) const { return measured(entity).volume; }
  double areaOf(const VxDbEntity& entity) const { return measured(entity).area; }
  Measures measured(const VxDbEntity& entity) const;
  std::vector<Triangle> pictureOf(const VxDbEntity& entity);   // shaded
  Facets facetsOf(const VxDbEntity& entity);                   // the same in the units of the origin
  Facets fineFacetsOf(const VxDbEntity& entity);               // finer, for what is crossed at a small angle
  bool hasHistoryThroughRelease(const VxDbObjectId& solid, int version);   // after its drawing was saved for that one

  int status() const { return m_status; }
  const Measures& results() const { return m_results; }
  const std::string& story() const { return m_story; }
  const std::string& complaint() const { return m_complaint; }
  std::vector<int> choices() const { return m_choices.made(); }
  const std::vector<VxGePoint3d>& chosenParts() const { return m_chosen; }

private:
  template<class Entity>
  std::unique_ptr<Entity> placed(std::unique_ptr<Entity> entity) const;
  // The same input, still around the origin.
  std::unique_ptr<VxDbCurve> flatOutline(double height);
  std::unique_ptr<VxDbCurve> plainPath();
  std::unique_ptr<VxDbRegion> plainRegion();
  std::unique_ptr<VxDb3dSolid> shape();
  std::unique_ptr<VxDb3dSolid> shapeNear();
  std::unique_ptr<VxDbSurface> plainSkin();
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
  Measures m_results;
  std::string m_story, m_complaint;
};

// What is different about two measures: a word or two, and the numbers. Empty when they agree.
std::string differenceOf(const Measures& measures, const Measures& expected);

struct Operation
{
  const char* name;
  void (*play)(Stage& stage);
  bool isHereOnly = false;   // what it compares stands at one place, or takes long
};
const std::vector<Operation>& allOperations();
struct KeptCase
{
  const char* choices;   // behind the name of their operation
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
// goingOn.cpp
void goOn(Stage& stage);
void extendEdges(Stage& stage);
// takingApart.cpp
void explode(Stage& stage);
void lookThrough(Stage& stage);

// What a user does at once in a drawing, and can take back at once.
using Change = std::function<void(VxDbDatabase&)>;
void command(VxDbDatabase& drawing, const Change& change);
