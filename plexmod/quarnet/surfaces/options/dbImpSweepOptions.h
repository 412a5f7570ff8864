// dbImpSweepOptions.h
//
// The data of VxDbSweepOptions: the user's settings, the coordinate systems (frames) of profile and path, and what the
// checks of the input find out for the following sweep.
//
// A frame is determined when its entity is first prepared, and then stays in the options. The frame of the profile has its
// origin in the base point of the profile and z perpendicular to the profile; a straight profile runs along x. The frame of
// the path has its origin where the sweep begins, and z along the path.
#pragma once

#include "dbSweepOptions.h"
#include "gePlane.h"

class VxDbCurve;
class VxDbFields;
class VxDbSweepEntitiesData;
class VxGeCurve3d;

// What the check of a profile finds.
struct SweepProfileShape
{
  VxDb::Planarity planarity = VxDb::kNonPlanar;
  VxGePoint3d point;     // middle of the profile
  VxGeVector3d normal;   // direction of the line if the profile is straight
  bool isClosed = false;
  double length = 0;   // approximate
};

class VxDbImpSweepOptions
{
public:
  double draftAngle = 0, startDraftDist = 0, endDraftDist = 0;
  double twistAngle = 0;    // over the whole path
  double scaleFactor = 1;   // at the end of the path
  double alignAngle = 0;
  bool solid = false;
  bool alignStart = true;   // false: the sweep starts at the end of the path
  bool bank = false;
  bool basePointSet = false;
  bool checkIntersections = true;
  VxDbSweepOptions::AlignOption align = VxDbSweepOptions::kNoAlignment;
  VxDbSweepOptions::MiterOption miterOption = VxDbSweepOptions::kStandardMiter;
  VxGeVector3d twistRefVec;

  VxGeMatrix3d sweepEntityTransform, pathEntityTransform;
  bool sweepEntityTransformSet = false, pathEntityTransformSet = false;

  // Determined by the checks.
  VxDb::Planarity sweepEntityPlanarity = VxDb::kNonPlanar, pathPlanarity = VxDb::kNonPlanar;
  VxGePlane sweepEntityPlane, pathPlane;

  // --- checks. InvalidInput if the entity cannot be swept, or cannot be a path. If displayErrorMessages is set, they also
  // show a message.

  Velt::ErrorStatus checkSweepCurve(const VxDbEntity* profile, SweepProfileShape& shape,
                                    bool displayErrorMessages) const;
  QUARNET_API Velt::ErrorStatus checkSweepCurve(const VxDbEntity* profile, VxDb::Planarity& planarity,
                                                VxGePoint3d& point, VxGeVector3d& normal, bool& closed,
                                                double& approxArcLen, bool displayErrorMessages) const;
  // Also stores whether the path is straight or planar, and its plane.
  QUARNET_API Velt::ErrorStatus checkPathCurve(const VxDbEntity* path, bool displayErrorMessages);
  // KernelFailure, with a message, if the path starts within the plane of the profile or along a straight profile.
  Velt::ErrorStatus checkStartVector(const VxDbEntity* profile, const VxDbEntity* path) const;
  static Velt::ErrorStatus checkStartVector(const VxDbEntity& profile, const VxGeVector3d& along);

  // --- frames of profiles (dbImpSweepOptionsProfiles.cpp)

  VxGePoint3d basePoint() const { return VxGePoint3d::kOrigin + sweepEntityTransform.translation(); }
  QUARNET_API void setBasePoint(const VxGePoint3d& point);   // stays the origin of frames that are set later
  void setSweepEntityTransform(const VxGeMatrix3d& frame);
  Velt::ErrorStatus setSweepEntityTransform(const VxDbEntity* profile, bool displayErrorMessages);
  // Determines the common frame of profiles that are swept together. Ignores those that cannot be swept; InvalidInput if
  // none is left.
  QUARNET_API Velt::ErrorStatus setSweepEntityTransform(const VxArray<VxDbEntity*>& profiles,
                                                        bool displayErrorMessages);
  // Returns whether the profiles lie on one line, in one plane or neither, their common frame, and in sweepData how each of
  // them is swept. The data is appended. It refers to the given entities, but does not own them.
  VxDb::Planarity getSweepEntities(const VxArray<VxDbEntity*>& profiles, VxDbSweepEntitiesData& sweepData,
                                   bool& consistentNormals, VxGeMatrix3d& frame, bool displayErrorMessages) const;

  // --- profile and path (dbImpSweepOptionsFrames.cpp)

  QUARNET_API Velt::ErrorStatus setPathEntityTransform(const VxDbEntity* path, bool displayErrorMessages);
  // Determines missing frames and moves profile and path to each other as `align` says. Pass copies, because both may be
  // transformed. An extrusion has no path.
  Velt::ErrorStatus prepareSweepEntities(VxDbEntity* profile, VxDbEntity* path);
  // Rotates a prepared profile in the same way as alignAngle.
  Velt::ErrorStatus turnProfile(VxDbEntity& profile, double angle) const;
  void transformBy(const VxGeMatrix3d& matrix);
  // Copies from other options those frames that are not set here.
  void copyMissingFrames(const VxDbImpSweepOptions& other);
  // Clears `bank` if it has no effect: if the path is planar, or if there is a twist.
  void dropNeedlessBank(const VxDbEntity& path);

  // --- other inputs for the same sweep (dbImpSweepOptionsTransfer.cpp)

  // These adapt the frames when the sweep gets another path or profile. Call them for the path first. Pass the old entities in the
  // positions to which the sweep has moved them. If a new entity is the old one transformed, the frame is transformed with it. If a
  // profile is left without a frame, it is placed as in a new sweep.
  Velt::ErrorStatus transferPathEntityTransform(const VxDbEntity& oldPath, const VxDbEntity& newPath);
  Velt::ErrorStatus transferSweepEntityTransform(const VxDbEntity& oldProfile, const VxDbEntity& newProfile,
                                                 const VxDbEntity& newPath, const VxGeMatrix3d& oldPathFrame);
  // Returns a coordinate system that moves with a curve, and the direction of the sweep at its start. False if the curve
  // has no bounded range or no extent.
  bool getCurveStartFrame(const VxGeCurve3d* curve, VxGeMatrix3d& frame, VxGeVector3d& tangent, bool& linear) const;

  // --- filing (dbImpSweepOptionsFiling.cpp)

  void listFields(VxDbFields& fields, VxDbObject& owner);   // within the owner's record
  // Records of releases before 27 have no miterOption. Call this when saving for such a release: it marks the owner, whose record
  // then contains the option nevertheless.
  static void markForRelease(VxDbObject& owner, VxDb::VxDbDwgVersion version);

private:
  // Returns the point at which the path meets the profile, and the direction of the path there. False if they do not meet.
  bool findMeeting(const VxDbEntity& profile, const VxDbCurve& path, VxGePoint3d& point, VxGeVector3d& along) const;
  // For a new sweep: moves the base point to where path and profile meet, unless it was set, and returns this point and the
  // path's direction there. The direction is zero if the profile is to be aligned and is not perpendicular to the path.
  void settleBasePoint(const VxDbEntity& profile, const VxDbCurve& path, VxGePoint3d& meeting, VxGeVector3d& along);
  Velt::ErrorStatus alignWithPath(VxDbEntity& profile, VxDbCurve& path, bool isFirst);
  void updateAlignStart(const VxDbCurve& path);
  struct Ends;
  // Moves and rotates the frame of the profile in the same way as the profile's line or plane has changed.
  Velt::ErrorStatus followReshapedProfile(const VxDbEntity& newProfile, const Ends& before, const Ends& now);
};
