// dbSweepOptions.h
//
// Options for extrusions, and for sweeps along a path. Copies are independent of each other.
//
// A solid that records its history returns its options together with the positions of its profile and path. For a profile
// and path in other positions, start from new options.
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
    kAlignSweepEntityToPath = 1,   // moves the profile onto the path, perpendicular to it
    kTranslateSweepEntityToPath = 2,
    kTranslatePathToSweepEntity = 3
  };
  enum MiterOption : Int32 { kStandardMiter = 2 };   // without effect: the kernel always mitres corners of the path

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

  // InvalidInput if the entity cannot be swept, or cannot be a path. `point` is the middle of the profile. `normal` is the
  // direction of a straight profile.
  Velt::ErrorStatus checkSweepCurve(VxDbEntity* profile, VxDb::Planarity& planarity, VxGePoint3d& point,
                                    VxGeVector3d& normal, bool& closed, double& approxArcLen,
                                    bool displayErrorMessages);
  Velt::ErrorStatus checkPathCurve(VxDbEntity* path, bool displayErrorMessages);

  // --- frames: the coordinate systems of profile and path. Those that are not set are determined when the sweep is made.

  // The point of the profile that is carried along the path. Once set, it stays even if another frame is set.
  VxGePoint3d basePoint() const;
  void setBasePoint(const VxGePoint3d& point);
  // The frame of the profile has its origin in the base point, and z perpendicular to the profile. False, without a change
  // of the matrix, if there is none yet.
  bool getSweepEntityTransform(VxGeMatrix3d& frame) const;
  void setSweepEntityTransform(const VxGeMatrix3d& frame);
  Velt::ErrorStatus setSweepEntityTransform(const VxArray<VxDbEntity*>& profiles, bool displayErrorMessages);
  // The frame of the path has its origin where the sweep begins, and z along the path.
  bool getPathEntityTransform(VxGeMatrix3d& frame) const;
  void setPathEntityTransform(const VxGeMatrix3d& frame);
  Velt::ErrorStatus setPathEntityTransform(VxDbEntity* path, bool displayErrorMessages);

  const VxDbImpSweepOptions& record() const { return *m_imp; }
  VxDbImpSweepOptions& record() { return *m_imp; }

private:
  std::unique_ptr<VxDbImpSweepOptions> m_imp;
};
