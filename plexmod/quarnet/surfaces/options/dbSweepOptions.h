// dbSweepOptions.h
//
// How a profile is extruded or swept along a path, as callers set it. A value: copies share nothing. A solid that records
// its steps gives the options back with the places of profile and path. What stands elsewhere needs options of its own.
#pragma once

#include "dbEntity.h"
#include "quarnetApi.h"

#include <memory>

class VxDbImpSweepOptions;
class VxRxMemberCollectionBuilder;

class QUARNET_API VxDbSweepOptions
{
public:
  enum AlignOption : Int32 {
    kNoAlignment = 0,              // both stay where they are; the default
    kAlignSweepEntityToPath = 1,   // perpendicular to the path
    kTranslateSweepEntityToPath = 2,
    kTranslatePathToSweepEntity = 3
  };
  enum MiterOption : Int32 { kStandardMiter = 2 };   // the kernel mitres the path's corners whatever the number

  VxDbSweepOptions();
  VxDbSweepOptions(const VxDbSweepOptions& other);
  VxDbSweepOptions& operator=(const VxDbSweepOptions& other);
  ~VxDbSweepOptions();

  static void makeMembers(VxRxMemberCollectionBuilder& builder, void*);

  double draftAngle() const;
  void setDraftAngle(double angle);
  double startDraftDist() const;
  void setStartDraftDist(double distance);
  double endDraftDist() const;
  void setEndDraftDist(double distance);
  double twistAngle() const;   // over the whole path
  void setTwistAngle(double angle);
  double scaleFactor() const;   // at the end of the path
  void setScaleFactor(double factor);
  double alignAngle() const;
  void setAlignAngle(double angle);
  AlignOption align() const;
  void setAlign(AlignOption align);
  MiterOption miterOption() const;
  void setMiterOption(MiterOption miter);
  bool alignStart() const;   // false: the sweep starts at the end of the path
  void setAlignStart(bool atStart);
  bool bank() const;
  void setBank(bool bank);
  bool checkIntersections() const;
  void setCheckIntersections(bool check);
  VxGeVector3d twistRefVec() const;
  void setTwistRefVec(const VxGeVector3d& vector);

  // InvalidInput for what cannot be swept, or be a path. The point is the profile's middle; a straight one has its
  // direction as normal.
  Velt::ErrorStatus checkSweepCurve(VxDbEntity* profile, VxDb::Planarity& planarity, VxGePoint3d& point,
                                    VxGeVector3d& normal, bool& closed, double& approxArcLen,
                                    bool displayErrorMessages);
  Velt::ErrorStatus checkPathCurve(VxDbEntity* path, bool displayErrorMessages);

  // --- where profile and path stand. A frame that is not given is found when the sweep is made.

  // The point of the profile that runs along the path. Once given, it stays whatever frame follows.
  VxGePoint3d basePoint() const;
  void setBasePoint(const VxGePoint3d& point);
  // The profile's frame: its base point, and z across it. False, and the matrix untouched, when there is none yet.
  bool getSweepEntityTransform(VxGeMatrix3d& frame) const;
  void setSweepEntityTransform(const VxGeMatrix3d& frame);
  Velt::ErrorStatus setSweepEntityTransform(const VxArray<VxDbEntity*>& profiles, bool displayErrorMessages);
  // That of the path: where the sweep begins, and z along it.
  bool getPathEntityTransform(VxGeMatrix3d& frame) const;
  void setPathEntityTransform(const VxGeMatrix3d& frame);
  Velt::ErrorStatus setPathEntityTransform(VxDbEntity* path, bool displayErrorMessages);

  const VxDbImpSweepOptions& record() const { return *m_imp; }
  VxDbImpSweepOptions& record() { return *m_imp; }

private:
  std::unique_ptr<VxDbImpSweepOptions> m_imp;
};
