// dbImpHelix.h
//
// The working half of a helix. It keeps the parameters, and gives the spline it derives from a new curve whenever they
// change. The curve runs by the exact helix's own parameter, from 0 at the start to 1 at the end.
//
// Of height, turns and turn height only the last two are stored, of the radii only the upper one: the base radius is the
// distance of the start point. A helix that begins on its axis has no parameter that says in which direction. It keeps
// the one it had, which drawings hold in the end of its curve; a new one takes axisVector().perpVector().
//
// A change that fails leaves the helix as it was. Drawings may hold any numbers; they are kept as they came, and where
// they make no helix, the curve that was filed with them stays.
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
  VxGeVector3d lastDirection;   // of the start; counts when that lies on the axis

  double height() const { return turns * turnHeight; }
  double baseRadius() const { return axisPoint.distanceTo(startPoint); }
  VxGePoint3d topCenter() const { return axisPoint + axisVector * height(); }
  VxGeVector3d startDirection() const;                               // from the axis, of length 1
  bool saysWhereItStarts() const;                                    // without that direction
  double angle() const { return (twist ? 2 : -2) * M_PI * turns; }   // from the start to the end, about the axis
  bool hasUsableTurns() const { return turns >= 0.0 && turns <= 500.0; }
  void moveStartToBasePlane();
  // Below 0 it stands in some older drawings. The same helix with a positive one hangs from a reversed axis.
  void makeTurnHeightPositive();

  // What changes along with another value. Under a constraint that is none of the three, nothing does.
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

  // Between the two, changes only note that the curve must be made anew; the end makes it, once. May be nested.
  QUARNET_API void beginCreateHelixScope();
  QUARNET_API Velt::ErrorStatus endCreateHelixScope();
  Velt::ErrorStatus rebuildCurve();

  // --- filing (dbImpHelixFiling.cpp)

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  // The parameters alone. Reading them makes the curve.
  Velt::ErrorStatus dwgOutHelixData(VxDbDwgFiler* filer) const;
  Velt::ErrorStatus dwgInHelixData(VxDbDwgFiler* filer);
  // Otherwise they need the curve beside them.
  bool parametersSayAll() const { return m_data.saysWhereItStarts(); }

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

  // What drags and typed values come to. Values that no helix has change nothing.
  void moveStartTo(const VxGePoint3d& point);               // the sides lean as before
  void setHeightFromBottom(double height);                  // the top stays
  double topDragFactor(const VxGeVector3d& offset) const;   // of the height
  double distanceFromAxis(const VxGePoint3d& point) const;
  VxGePoint3d endPoint() const;   // of the curve
  void keepDimensionRecord(VxRxObject* record) { m_dimensionRecords.emplace_back(record); }

  // --- shown and checked (dbImpHelixDisplay.cpp)

  bool worldDraw(VxGiWorldDraw* draw) override;
  void list() override;
  Velt::ErrorStatus audit(VxDbAuditInfo* info) override;

  // The helix that the curve follows as closely as a drawing needs. KernelFailure where the curve is another one.
  Velt::ErrorStatus getHelixOfCurve(VxGeHelix& helix) const;

private:
  // Every change begins with edited() and ends with apply().
  VxDbHelixData edited();
  Velt::ErrorStatus apply(const VxDbHelixData& changed);
  // Velt::KernelFailure for numbers that make no helix.
  Velt::ErrorStatus getExactHelix(VxGeHelix& helix) const;
  double curveTolerance() const;
  void takeDirectionFromCurve();   // which has been read along with the parameters

  void dragGrip(const VxGripHelixAppData& grip, const VxGeVector3d& offset, bool isSnapped);
  void dragEnd(const VxGeVector3d& offset);
  void dragTop(const VxGeVector3d& offset, const VxGePoint3d* snappedTo = nullptr);
  void dragBottom(const VxGeVector3d& offset, const VxGePoint3d* snappedTo = nullptr);
  double draggedHeight(const VxGePoint3d& from, const VxGePoint3d& to, const VxGeVector3d& offset,
                       const VxGePoint3d* snappedTo) const;

  VxDbHelixData m_data;
  double m_tolerance = 0.0;   // lengths up to it count as nothing
  int m_openScopes = 0;
  bool m_isRebuildPending = false;
  // Application data of grips and records of dimensions, also of those that were asked for before: a second session may
  // still use them. They go when the host says so.
  std::vector<std::unique_ptr<VxRxObject>> m_gripData, m_dimensionRecords;
};
