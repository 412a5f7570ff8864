// dbImpNurbSurface.h
//
// Implementation of VxDbNurbSurface. Degrees, control points, weights and knots are those of the single face in its body;
// every edit makes a new body (dbImpNurbSurfaceEdits.cpp). The surface itself only stores whether control points are shown.
//
// While they are shown, the vertices of the surface are its control points. Their indices are always those of the surface itself,
// as for edits, even if callers get periodic surfaces clamped. Subentity ids and markers only distinguish 256 rows in each
// direction; on larger surfaces they repeat.
#pragma once

#include "dbImpFieldsObject.h"
#include "dbNurbSurface.h"
#include "dbNurbSurfaceCVGrip.h"
#include "surfaces/dbImpSurface.h"

namespace VxModeler::Geom {
struct VxNurbsSurfaceData;
}

class VxDbImpNurbSurface : public VxDbFiledByList<VxDbImpSurface>
{
public:
  using VxDbFiledByList<VxDbImpSurface>::VxDbFiledByList;
  using Points = VxDbNurbSurface::Points;
  using Numbers = VxDbNurbSurface::Numbers;
  enum Direction { U, V };

  FACE* splineFace();   // owned by the body; null if that is not a single spline face

  // --- how callers get periodic surfaces: clamped or, in the new form, as they are

  Velt::ErrorStatus usesNewPeriodicForm(bool& isNew);
  bool returnsClamped();   // true if callers get periodic surfaces clamped
  Velt::ErrorStatus markNewPeriodicForm();

  // --- control points, weights, knots and evaluation

  Velt::ErrorStatus getNurbsData(int& uDegree, int& vDegree, bool& rational, int& uCount, int& vCount, Points& points,
                                 Numbers& weights, VxGeKnotVector& uKnots, VxGeKnotVector& vKnots);
  Velt::ErrorStatus setNurbsData(int uDegree, int vDegree, bool rational, int uCount, int vCount, const Points& points,
                                 const Numbers& weights, const VxGeKnotVector& uKnots, const VxGeKnotVector& vKnots);
  Velt::ErrorStatus getControlPoints(int& uCount, int& vCount, Points& points, bool clamped);
  Velt::ErrorStatus getControlPointAt(int u, int v, VxGePoint3d& point, bool clamped);
  Velt::ErrorStatus getWeight(int u, int v, double& weight);
  Velt::ErrorStatus getKnots(Direction direction, VxGeKnotVector& knots);
  Velt::ErrorStatus evaluate(double u, double v, int order, VxGePoint3d& point, VxArray<VxGeVector3d>& derivatives);
  QUARNET_API Velt::ErrorStatus isC1ContinuousInU(bool& isSmooth);
  QUARNET_API Velt::ErrorStatus isC1ContinuousInV(bool& isSmooth);
  Velt::ErrorStatus getIsolines(Direction across, double param, VxArray<VxDbCurve*>& curves);

  // --- edits

  Velt::ErrorStatus setControlPoints(int uCount, int vCount, const Points& points);
  Velt::ErrorStatus setControlPointAt(int u, int v, const VxGePoint3d& point);
  Velt::ErrorStatus setWeight(int u, int v, double weight);
  Velt::ErrorStatus insertKnot(Direction direction, double param);
  Velt::ErrorStatus insertControlPoints(Direction direction, double param, const Points& points,
                                        const Numbers& weights);
  Velt::ErrorStatus removeControlPoints(Direction direction, int index);
  Velt::ErrorStatus rebuild(int uDegree, int vDegree, int uCount, int vCount, bool restoreFirst);
  Velt::ErrorStatus modifyPositionAndTangent(double u, double v, const VxGePoint3d& point, const VxGeVector3d* alongU,
                                             const VxGeVector3d* alongV);

  // If the body has several faces, keeps the first. The others become NURBS surfaces of their own in the same block, with
  // the properties of this surface, or of the face if it has its own. If this fails, nothing changes.
  Velt::ErrorStatus splitIntoFaces();   // dbImpSurfaceToNurbs.cpp

  // The two rows of control points on both sides of a parameter. Each row is taken to lie at the parameter where it has most
  // effect; if one lies exactly at the given parameter, both indices are that row. In a periodic direction the indices continue
  // after the last row, where the first one follows again.
  struct RowsBeside
  {
    int low = 0, high = 0;
    double share = 0;   // position of the parameter between the rows: 0 at the low one, 1 at the high one
  };
  static RowsBeside rowsBeside(const VxGeKnotVector& knots, int degree, int count, double param);

  // --- the hull of control points

  bool isCvHullShown() const { return m_showsHull; }
  void setCvHullDisplay(bool on);
  static VxDbSubentId controlPointId(int u, int v);
  static void controlPointOf(const VxDbSubentId& id, int& u, int& v);

  // --- what the database calls

  VxDbObject* clone() override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  void connectToStub(VxDbStub* stub, bool flag) override;
  Velt::ErrorStatus copyFrom(const VxRxObject* source) override;
  Velt::ErrorStatus deepClone(VxDbObject* owner, VxDbObject*& clone, VxDbIdMapping& mapping, bool primary) override;
  Velt::ErrorStatus subErase(bool erasing) override;
  void list() override;
  bool worldDraw(VxGiWorldDraw* draw) override;
  ENTITY* kelSubentPtr(const VxDbSubentId& id) override;
  VxDbEntity* subentPtr(const VxDbFullSubentPath& path) override;

  // --- grips of control points (dbImpNurbSurfaceGrips.cpp)

  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  void gripStatus(VxDb::GripStat status) override;
  Velt::ErrorStatus getGripPointsAtSubentPath(const VxDbFullSubentPath& path, VxArray<VxDbGripData*>& grips,
                                              double viewUnit, int gripSize, const VxGeVector3d& viewDir,
                                              int flags) override;
  Velt::ErrorStatus moveGripPointsAtSubentPaths(const VxArray<VxDbFullSubentPath>& paths, const VxArray<void*>& appData,
                                                const VxGeVector3d& offset, int flags) override;
  void subentGripStatus(VxDb::GripStat status, const VxDbFullSubentPath& path) override;
  Velt::ErrorStatus transformSubentPathsBy(const VxArray<VxDbFullSubentPath>& paths,
                                           const VxGeMatrix3d& matrix) override;
  void dragStatus(VxDb::DragStat status) override;
  using VxDbFiledByList::getGripPoints;
  using VxDbFiledByList::moveGripPoints;

protected:
  void listFields(VxDbFields& fields) override;

private:
  using CvGrips = std::vector<std::unique_ptr<VxDbNurbSurfaceCVGrip>>;

  bool readNumbers(VxModeler::Geom::VxNurbsSurfaceData& data, bool clamped);   // false without a spline face
  void addCvGrip(const VxGePoint3d& point, const VxDbSubentId& id, int u, int v, int flags,
                 VxArray<VxDbGripData*>& grips);
  const VxDbNurbSurfaceCVGrip* cvGripOf(const void* appData) const;
  void moveCvGrip(const VxDbNurbSurfaceCVGrip& grip, const VxGeMatrix3d& matrix);
  void applyCvHullDisplay(bool on);
  void drawHull(VxGiWorldDraw& draw);
  FACE* editedFace();
  static Velt::ErrorStatus checkControlPointIndex(FACE* face, int u, int v);
  Velt::ErrorStatus installEdit(BODY* body);

  Int16 m_reserved = 0;
  bool m_showsHull = false;
  VxGePoint3d m_reservedPoints[4];
  std::shared_ptr<CvGrips> m_cvGrips = std::make_shared<CvGrips>();
  std::weak_ptr<CvGrips> m_gripsOfOriginal;
  bool m_isCopy = false;   // true for a copy that is not yet in a drawing
};
