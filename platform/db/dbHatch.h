// dbHatch.h
//
// A planar area, bounded by closed loops, that is filled with a pattern of lines or completely. The hatch stores the
// loops and the pattern; the lines are computed from them. They are always drawn, but getHatchLineAt returns them only
// after evaluateHatch, until loops or pattern change.
//
// Patterns by name: SOLID fills the area, LINES are parallel lines one unit apart, CROSS has two such families at right
// angles, BRICKS is a brick wall. A user-defined pattern needs no name: its lines are patternSpace apart.
#pragma once

#include "dbEntity.h"

class VxDbImpHatch;
class VxGeCurve3d;

class VxDbHatch : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(VxDbHatch)
public:
  enum HatchPatternType { kUserDefined = 0, kPreDefined = 1, kCustomDefined = 2 };
  // What is filled where loops lie within loops: every other ring, the outermost ring, or everything.
  enum HatchStyle { kNormal = 0, kOuter = 1, kIgnore = 2 };
  enum LoopType { kDefault = 0, kExternal = 1, kOutermost = 16 };   // stored with the loop, without any effect here
  enum EdgeType { kLine = 1, kCircArc = 2, kEllArc = 3, kSpline = 4 };

  VxDbHatch();
  VxDbImpHatch* impHatch() const;

  VxGeVector3d normal() const;
  Velt::ErrorStatus setNormal(const VxGeVector3d& normal);
  double elevation() const;   // moves loops and lines along the normal
  Velt::ErrorStatus setElevation(double elevation);
  Velt::ErrorStatus setHatchStyle(HatchStyle style);

  Velt::ErrorStatus setPattern(HatchPatternType type, const wchar_t* name);
  Velt::ErrorStatus setPatternScale(double scale);
  double patternSpace() const;   // distance between the lines of a user-defined pattern
  Velt::ErrorStatus setPatternSpace(double space);
  Velt::ErrorStatus setPatternAngle(double angle);

  int numLoops() const;
  // Appends a loop of connected curves (new VxGeCurve3d objects), which are projected onto the hatch's plane. The hatch
  // takes ownership of the curves even if it returns a failure.
  Velt::ErrorStatus appendLoop(int loopType, const VxArray<void*>& edges, const VxArray<int>& edgeTypes);

  // Velt::NotFound for an unknown pattern, SizeOutOfRange for one that is far too dense, InvalidInput without loops.
  Velt::ErrorStatus evaluateHatch(bool underestimateLines = false);
  int numHatchLines() const;
  Velt::ErrorStatus getHatchLineAt(int index, VxGePoint3d& start, VxGePoint3d& end) const;
};

namespace VxDbHatchUtil {
// Returns the boundary of an entity as edges for appendLoop: one count and one type for each loop, then all edges with
// their types. The entity may be a closed curve; the boundaries of other entities, such as regions, come from the
// kernel.
Velt::ErrorStatus makeEdgesFromDbEntity(VxDbEntity* entity, const VxGeVector3d& normal, VxArray<int>& edgeCounts,
                                        VxArray<int>& loopTypes, VxArray<int>& edgeTypes, VxArray<void*>& edges,
                                        bool flag = false);
// The loop as new curve entities.
Velt::ErrorStatus explodeHatchLoop(const VxDbHatch* hatch, int index, VxArray<void*>& curves);
}   // namespace VxDbHatchUtil
