// dbImpSweepOptions.h
//
// How a profile is swept along a path or extruded: what the user sets, the frames that place profile and path, and what
// the checks of the input find out for the sweep that follows.
#pragma once

#include "dbSweepOptions.h"
#include "gePlane.h"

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

  // 3 for what cannot be a path, with a message when asked for. Takes down how the path lies.
  Velt::ErrorStatus checkPathCurve(const VxDbEntity* path, bool displayErrorMessages);
};
