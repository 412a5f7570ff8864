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

  // --- checks: 3 for what cannot be swept, or be a path, with a message when asked for

  Velt::ErrorStatus checkSweepCurve(const VxDbEntity* profile, SweepProfileShape& shape,
                                    bool displayErrorMessages) const;
  // Takes down how the path lies.
  Velt::ErrorStatus checkPathCurve(const VxDbEntity* path, bool displayErrorMessages);
  // 150, after a message, for a path that does not leave the profile where the two stand.
  Velt::ErrorStatus checkStartVector(const VxDbEntity* profile, const VxDbEntity* path) const;

  // --- frames (dbImpSweepOptionsFrames.cpp)

  void setBasePoint(const VxGePoint3d& point);
  Velt::ErrorStatus setSweepEntityTransform(const VxDbEntity* profile, bool displayErrorMessages);
  Velt::ErrorStatus setPathEntityTransform(const VxDbEntity* path, bool displayErrorMessages);
  // Finds the frames that are missing and brings both together as `align` says. Both are moved: hand over copies. An
  // extrusion has no path.
  Velt::ErrorStatus prepareSweepEntities(VxDbEntity* profile, VxDbEntity* path);
  void transformBy(const VxGeMatrix3d& matrix);
  void listFields(VxDbFields& fields, const VxDbObject& owner);   // within the owner's record

private:
  // Where the path meets the profile, and its direction there; false when it does not.
  bool findMeeting(const VxDbEntity& profile, const VxDbCurve& path, VxGePoint3d& point, VxGeVector3d& along) const;
  void updateAlignStart(const VxDbCurve& path);
};
