// dbImpSweepOptions.h
//
// How a profile is swept along a path or extruded: what the user sets, the frames that place profile and path, and what
// the checks of the input find out for the sweep that follows.
//
// A frame is found once, when its entity is first prepared, and then stays with the record. The frame of the profile
// stands at its base point, z across it (a straight profile runs along x); that of the path stands where the sweep
// begins, z along it.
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
  VxGePoint3d point;     // its middle
  VxGeVector3d normal;   // of a straight profile its direction
  bool isClosed = false;
  double length = 0;   // about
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

  // Found by the checks.
  VxDb::Planarity sweepEntityPlanarity = VxDb::kNonPlanar, pathPlanarity = VxDb::kNonPlanar;
  VxGePlane sweepEntityPlane, pathPlane;

  // --- checks: InvalidInput for what cannot be swept, or be a path, with a message when asked for

  Velt::ErrorStatus checkSweepCurve(const VxDbEntity* profile, SweepProfileShape& shape,
                                    bool displayErrorMessages) const;
  QUARNET_API Velt::ErrorStatus checkSweepCurve(const VxDbEntity* profile, VxDb::Planarity& planarity,
                                                VxGePoint3d& point, VxGeVector3d& normal, bool& closed,
                                                double& approxArcLen, bool displayErrorMessages) const;
  // Takes down how the path lies.
  QUARNET_API Velt::ErrorStatus checkPathCurve(const VxDbEntity* path, bool displayErrorMessages);
  // KernelFailure, after a message, for a path that does not leave the profile where the two stand.
  Velt::ErrorStatus checkStartVector(const VxDbEntity* profile, const VxDbEntity* path) const;
  static Velt::ErrorStatus checkStartVector(const VxDbEntity& profile, const VxGeVector3d& along);

  // --- frames of profiles (dbImpSweepOptionsProfiles.cpp)

  VxGePoint3d basePoint() const { return VxGePoint3d::kOrigin + sweepEntityTransform.translation(); }
  QUARNET_API void setBasePoint(const VxGePoint3d& point);   // frames found later stand there, too
  void setSweepEntityTransform(const VxGeMatrix3d& frame);
  Velt::ErrorStatus setSweepEntityTransform(const VxDbEntity* profile, bool displayErrorMessages);
  // Of several profiles, which are swept together. What cannot be swept is left out; InvalidInput when nothing is left.
  QUARNET_API Velt::ErrorStatus setSweepEntityTransform(const VxArray<VxDbEntity*>& profiles,
                                                        bool displayErrorMessages);
  // How profiles lie to each other, the frame that they share, and how each of them is swept: appended, and still of the
  // entities handed in.
  VxDb::Planarity getSweepEntities(const VxArray<VxDbEntity*>& profiles, VxDbSweepEntitiesData& sweepData,
                                   bool& consistentNormals, VxGeMatrix3d& frame, bool displayErrorMessages) const;

  // --- profile and path (dbImpSweepOptionsFrames.cpp)

  QUARNET_API Velt::ErrorStatus setPathEntityTransform(const VxDbEntity* path, bool displayErrorMessages);
  // Finds the frames that are missing and brings both together as `align` says. Both are moved: hand over copies. An
  // extrusion has no path.
  Velt::ErrorStatus prepareSweepEntities(VxDbEntity* profile, VxDbEntity* path);
  // Turns a prepared profile as the align angle does.
  Velt::ErrorStatus turnProfile(VxDbEntity& profile, double angle) const;
  void transformBy(const VxGeMatrix3d& matrix);
  // Options that were never prepared take over where the inputs of others stand.
  void takePlaces(const VxDbImpSweepOptions& other);
  // A path that lies in a plane, and a twist, leave nothing to bank.
  void dropNeedlessBank(const VxDbEntity& path);

  // --- other inputs for the same sweep (dbImpSweepOptionsTransfer.cpp)

  // The frames go along from the inputs that the sweep had, as it has left them, to new ones: first that of the path. What
  // was moved as a whole takes its frame with it. A profile left without one is placed as in a new sweep.
  Velt::ErrorStatus transferPathEntityTransform(const VxDbEntity& oldPath, const VxDbEntity& newPath);
  Velt::ErrorStatus transferSweepEntityTransform(const VxDbEntity& oldProfile, const VxDbEntity& newProfile,
                                                 const VxDbEntity& newPath, const VxGeMatrix3d& oldPathFrame);
  // A coordinate system that goes along with a curve, and the direction in which the sweep leaves its start. False for a
  // curve that has none.
  bool getCurveStartFrame(const VxGeCurve3d* curve, VxGeMatrix3d& frame, VxGeVector3d& tangent, bool& linear) const;

  // --- filing (dbImpSweepOptionsFiling.cpp)

  void listFields(VxDbFields& fields, VxDbObject& owner);   // within the owner's record
  // Releases before 27 have no treatment of corners. Whoever saves for one marks the owner: then its record has one.
  static void markForRelease(VxDbObject& owner, VxDb::VxDbDwgVersion version);

private:
  // Where the path meets the profile, and its direction there; false when it does not.
  bool findMeeting(const VxDbEntity& profile, const VxDbCurve& path, VxGePoint3d& point, VxGeVector3d& along) const;
  // Of a new sweep: where the profile is held, and the meeting. No direction for a profile that the path leaves aslant.
  void settleBasePoint(const VxDbEntity& profile, const VxDbCurve& path, VxGePoint3d& meeting, VxGeVector3d& along);
  Velt::ErrorStatus alignWithPath(VxDbEntity& profile, VxDbCurve& path, bool isFirst);
  void updateAlignStart(const VxDbCurve& path);
  struct Ends;
  // The frame turns and moves as the line or the plane of the profile does.
  Velt::ErrorStatus followReshapedProfile(const VxDbEntity& newProfile, const Ends& before, const Ends& now);
};
