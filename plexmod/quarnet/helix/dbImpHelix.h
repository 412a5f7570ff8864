// dbImpHelix.h
//
// The implementation of a helix entity. It holds the parameters, and gives its base class, the spline, a new curve whenever they
// change. The curve has the parametrisation of the exact helix, from 0 at the start to 1 at the end.
//
// Of height, turns and turn height, only the last two are stored; of the radii, only the top radius. The base radius is the
// distance between axis point and start point. If a helix starts on its axis, the parameters do not tell in which direction it
// leaves the axis. It then keeps its last direction, which is recovered from the end of the curve when a drawing is read. A new
// helix takes axisVector().perpVector().
//
// A change that fails leaves the helix as it was. Parameters read from a drawing are kept even if they define no helix; the curve
// that was saved with them is then kept as well.
#pragma once

#include "dbHelix.h"
#include "dbImpSpline.h"

#include <memory>
#include <vector>

class VxGeHelix;
class VxGripHelixAppData;

struct VxDbHelixData
{
  VxGePoint3d axisPoint;
  VxGePoint3d startPoint;
  VxGeVector3d axisVector{0, 0, 1};
  double topRadius = 1.0;
  double turns = 1.0;
  double turnHeight = 1.0;
  bool twist = true;
  UInt32 constrain = VxDbHelix::kTurnHeight;
  VxGeVector3d lastDirection;   // from the axis to the start; used if the helix starts on its axis

  double height() const { return turns * turnHeight; }
  double baseRadius() const { return axisPoint.distanceTo(startPoint); }
  VxGePoint3d topCenter() const { return axisPoint + axisVector * height(); }
  VxGeVector3d startDirection() const;                               // unit vector from the axis to the start
  bool definesStartDirection() const;                                // true if lastDirection is not needed
  double angle() const { return (twist ? 2 : -2) * M_PI * turns; }   // from the start to the end, about the axis
  bool hasUsableTurns() const { return turns >= 0.0 && turns <= 500.0; }
  void moveStartToBasePlane();
  // Some older drawings contain negative turn heights. Converts them to the same helix with a positive one, by reversing the axis.
  void makeTurnHeightPositive();

  // Which value is adjusted when another one is set. If a drawing contains an unknown constraint, none is adjusted.
  bool turnsFollowHeight() const { return constrain == VxDbHelix::kTurnHeight; }
  bool turnsFollowTurnHeight() const { return constrain == VxDbHelix::kTurnHeight || constrain == VxDbHelix::kHeight; }
  bool turnHeightFollows() const { return constrain == VxDbHelix::kTurns || constrain == VxDbHelix::kHeight; }
};

class VxDbImpHelix : public VxDbImpSpline
{
public:
  explicit VxDbImpHelix(VxDbEntity* self);

  // --- parameters (dbImpHelix.cpp)

  VxGePoint3d axisPoint() const { return m_data.axisPoint; }
  Velt::ErrorStatus setAxisPoint(const VxGePoint3d& point, bool moveStartPoint);
  VxGePoint3d startPoint() const override { return m_data.startPoint; }
  Velt::ErrorStatus setStartPoint(const VxGePoint3d& point);
  VxGeVector3d axisVector() const { return m_data.axisVector; }
  Velt::ErrorStatus setAxisVector(const VxGeVector3d& vector);
  double height() const { return m_data.height(); }
  Velt::ErrorStatus setHeight(double height);
  double baseRadius() const { return m_data.baseRadius(); }
  Velt::ErrorStatus setBaseRadius(double radius);
  double topRadius() const { return m_data.topRadius; }
  Velt::ErrorStatus setTopRadius(double radius);
  double turns() const { return m_data.turns; }
  Velt::ErrorStatus setTurns(double turns);
  double turnHeight() const { return m_data.turnHeight; }
  Velt::ErrorStatus setTurnHeight(double height);
  bool twist() const { return m_data.twist; }
  Velt::ErrorStatus setTwist(bool twist);
  VxDbHelix::ConstrainType constrain() const { return VxDbHelix::ConstrainType(m_data.constrain); }
  Velt::ErrorStatus setConstrain(VxDbHelix::ConstrainType constrain);
  double turnSlope() const;
  double totalLength() const;

  // Between these two calls, changes do not make a new curve; the second call makes it once. Pairs may be nested.
  QUARNET_API void beginCreateHelixScope();
  QUARNET_API Velt::ErrorStatus endCreateHelixScope();
  Velt::ErrorStatus rebuildCurve();

  // --- filing (dbImpHelixFiling.cpp)

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  // Write and read the parameters only. Reading them also makes the curve.
  Velt::ErrorStatus dwgOutHelixData(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgInHelixData(VxDbDwgFiler* filer);
  // True if the parameters define the curve. Otherwise the curve has to be saved together with them.
  bool parametersDefineCurve() const { return m_data.definesStartDirection(); }

  // --- as a curve (dbImpHelixCurve.cpp)

  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus explode(VxDbVoidPtrArray& entities) override;   // into one plain spline
  Velt::ErrorStatus getSplitCurves(const VxArray<double>& params, VxDbVoidPtrArray& curves) override;
  Velt::ErrorStatus getSplitCurves(const VxGePoint3dArray& points, VxDbVoidPtrArray& curves) override;
  Velt::ErrorStatus reverseCurve() override;
  using VxDbImpSpline::intersectWith;
  Velt::ErrorStatus intersectWith(const VxDbEntity* other, VxDb::Intersect type, VxGePoint3dArray& points,
                                  const VxGePlane* projectionPlane, Int64 thisMarker, Int64 otherMarker) override;
  Velt::ErrorStatus getOsnapPoints(int mode, Int64 marker, const VxGePoint3d& pick, const VxGePoint3d& last,
                                   const VxGeMatrix3d& view, VxGePoint3dArray& points, VxArray<int>& geomIds,
                                   const VxGeMatrix3d& insertion) override;

  // --- grips (dbImpHelixGrips.cpp)

  Velt::ErrorStatus getGripPoints(VxArray<VxDbGripData*>& grips, double viewUnit, int gripSize,
                                  const VxGeVector3d& viewDir, int flags) override;
  Velt::ErrorStatus getGripPoints(VxGePoint3dArray& points, VxArray<int>& snapModes, VxArray<int>& geomIds) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<void*>& appData, const VxGeVector3d& offset, int flags) override;
  Velt::ErrorStatus moveGripPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  Velt::ErrorStatus getStretchPoints(VxGePoint3dArray& points) override;
  Velt::ErrorStatus moveStretchPoints(const VxArray<int>& indices, const VxGeVector3d& offset) override;
  void gripStatus(VxDb::GripStat status) override;

  // Changes by drags and typed values. Values that no helix can have change nothing.
  void moveStartTo(const VxGePoint3d& point);               // keeps the ratio of the radii
  void setHeightFromBottom(double height);                  // the top stays in place
  double topDragFactor(const VxGeVector3d& offset) const;   // new height relative to the present one
  double distanceFromAxis(const VxGePoint3d& point) const;
  VxGePoint3d endPoint() const;   // read from the curve
  void keepDimensionRecord(VxRxObject* record) { m_dimensionRecords.emplace_back(record); }

  // --- shown and checked (dbImpHelixDisplay.cpp)

  bool worldDraw(VxGiWorldDraw* draw) override;
  void list() override;
  Velt::ErrorStatus audit(VxDbAuditInfo* info) override;

  // Returns the exact helix if the curve follows it within curveTolerance(), otherwise KernelFailure.
  Velt::ErrorStatus getHelixOfCurve(VxGeHelix& helix) const;

private:
  // Every change begins with edited() and ends with apply().
  VxDbHelixData edited();
  Velt::ErrorStatus apply(const VxDbHelixData& changed);
  // Velt::KernelFailure if the parameters define no helix.
  Velt::ErrorStatus getExactHelix(VxGeHelix& helix) const;
  double curveTolerance() const;
  void takeDirectionFromCurve();   // sets lastDirection after reading

  void dragGrip(const VxGripHelixAppData& grip, const VxGeVector3d& offset, bool isSnapped);
  void dragEnd(const VxGeVector3d& offset);
  void dragTop(const VxGeVector3d& offset, const VxGePoint3d* snappedTo = nullptr);
  void dragBottom(const VxGeVector3d& offset, const VxGePoint3d* snappedTo = nullptr);
  double draggedHeight(const VxGePoint3d& from, const VxGePoint3d& to, const VxGeVector3d& offset,
                       const VxGePoint3d* snappedTo) const;

  VxDbHelixData m_data;
  double m_tolerance = 0.0;   // lengths up to this are treated as zero
  int m_openScopes = 0;
  bool m_isRebuildPending = false;
  // Application data of grips, and records of dimensions. Those of earlier requests are kept as well, because a second grip session
  // may still use them. gripStatus deletes them when the host asks for it.
  std::vector<std::unique_ptr<VxRxObject>> m_gripData, m_dimensionRecords;
};
