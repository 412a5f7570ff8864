// The kernel's entities as callers see them, and the parameters of its operations.
//
// A body is a tree of entities with fixed addresses: callers keep FACE* and EDGE*, compare them, and attach colours and
// names to them, and all this stays valid while the body is edited. Callers only hold pointers; they ask functions, and
// the views of kelTopo.h, about an entity. An entity that no longer exists keeps its address until its body is deleted:
// queries on it fail, so a stale pointer is an error and not a crash.
//
// This library is loaded on demand, and its functions are bound when they are first called. So it exports plain
// functions and non-virtual members only, and no exception leaves them.
#pragma once

#include "kelRoles.h"

#include "geBase.h"
#include "geMatrix.h"
#include "veltStatus.h"
#include "vxArray.h"

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#define KEL_API __attribute__((visibility("default")))

struct KelAccess;    // the kernel's access to the members of an entity
struct KelAttribs;   // colours, materials, names and numbers on one entity

class BODY;

class ENTITY
{
  friend struct KelAccess;

protected:
  enum Kind : uint8_t { kBody, kLump, kShell, kFace, kLoop, kCoedge, kEdge, kVertex, kWire };

  explicit ENTITY(Kind kind) : kind(kind) {}
  ENTITY(const ENTITY&) = default;   // the kernel alone copies entities, to undo changes
  ENTITY& operator=(const ENTITY&) = default;
  ~ENTITY() = default;

  Kind kind;
  bool retired = false;   // no longer part of its body
  uint32_t index = 0;     // position among the body's entities of its kind
  BODY* body = nullptr;
  std::shared_ptr<const KelAttribs> attribs;   // null: none
};

#define KEL_ENTITY(Name, kind)                                                                                         \
  class Name : public ENTITY                                                                                           \
  {                                                                                                                    \
  protected:                                                                                                           \
    Name() : ENTITY(kind) {}                                                                                           \
    Name(const Name&) = default;                                                                                       \
    Name& operator=(const Name&) = default;                                                                            \
    ~Name() = default;                                                                                                 \
  };

KEL_ENTITY(BODY, kBody)
KEL_ENTITY(LUMP, kLump)
KEL_ENTITY(SHELL, kShell)
KEL_ENTITY(FACE, kFace)
KEL_ENTITY(LOOP, kLoop)
KEL_ENTITY(COEDGE, kCoedge)
KEL_ENTITY(EDGE, kEdge)
KEL_ENTITY(VERTEX, kVertex)
KEL_ENTITY(WIRE, kWire)

#undef KEL_ENTITY

namespace VxModeler {

// --- names ---

// A persistent name: the step of the history that made the entity, its role and index (`a`), and its part number (`b`).
// An entity may carry several names.
struct NamingId
{
  uint32_t step = 0, a = 0, b = 0;
  bool operator==(const NamingId& o) const { return step == o.step && a == o.a && b == o.b; }
  bool operator!=(const NamingId& o) const { return !(*this == o); }
};

// How an entity was made by the latest operation. Valid until the next operation, and not saved.
struct Origin
{
  uint32_t role = 0;   // a Role
  uint32_t index = 0;
  uint32_t part = 0;
  std::vector<NamingId> from;   // the names of its sources
};

namespace Anno {
// Parameters that some operations accept and ignore: results have their origins (`Origin`) in any case.
struct PointerTrackerOffset
{};
struct PointerTrackerFaceTaper
{};
}   // namespace Anno

// --- what operations take ---

// Angles are in radians.
struct SweepParams
{
  double draftAngle = 0;
  double startDraftDist = 0;   // by how much the profile is offset inwards at the start; negative distances enlarge it
  double endDraftDist = 0;     // the same at the end
  double twistAngle = 0;
  double scaleFactor = 1;
  double alignAngle = 0;   // no effect
  int align = 0;           // no effect
  int miter = 2;           // no effect: corners of the path are always mitred
  bool bank = false;
  bool checkIntersections = true;
  VxGeVector3d twistRefVec;
  bool hasProfileFrame = false;   // no effect, like the three below
  bool hasPathFrame = false;
  VxGeMatrix3d profileFrame;
  VxGeMatrix3d pathFrame;
};

struct SweepRail
{
  // The profile turns about the path so that this direction stays upright; if it is zero, as little as possible.
  VxGeVector3d vector;
  bool profilePlanar = false;   // no effect, like all below
  bool pathPlanar = true;
  bool pathClosed = false;
  bool retry = false;
  bool second = false;
};

// One section, guide or path of a loft: an entity, or a chain of edges. `coedges` are those of the faces that the loft
// continues smoothly.
struct LoftSection
{
  ENTITY* entity = nullptr;
  std::vector<EDGE*> edges;
  std::vector<COEDGE*> coedges;
  int continuity = 0;   // with the neighbouring faces: 0 position, 1 tangents, 2 curvature
  double bulge = 0;     // how far the surface follows the neighbouring faces; 0: naturally, like 0.5
};

struct LoftParams
{
  double draftStart = M_PI_2;
  double draftEnd = M_PI_2;
  double draftStartMag = 0;
  double draftEndMag = 0;
  // Sections that the surface leaves at right angles: 0 none, 1 the first, 2 the last, 3 both, 4 all; 5: first and last by the
  // draft angles.
  int normal = 0;
  bool arcLengthParam = false;
  bool noTwist = true;
  bool alignDirection = true;
  bool simplify = true;
  bool closed = false;   // also returned: whether the loft was built closed
  bool periodic = false;
  bool ruled = false;         // also returned
  bool virtualGuide = true;   // no effect
};

struct BlendParams
{
  bool simplify = true;
  bool solid = false;
  unsigned quality = 3;   // no effect, like all below
  int driveMode = 2;
  const VxGePoint3d* coplanarPoint = nullptr;
  const VxGeVector3d* coplanarDirection = nullptr;
};

struct PatchGroup
{
  std::vector<EDGE*> edges;
  std::vector<COEDGE*> coedges;
  std::vector<BODY*> wires;
  int continuity = 0;   // as in a LoftSection
  double bulge = 0;
};

// One tool that bounds the kept piece of a trimmed surface.
struct TrimRecord
{
  bool isCurve = false;
  VxGeVector3d projection;
  ENTITY* tool = nullptr;
  uint32_t toolFace = 0;
  int relation = 0;   // 0: kept on the side of the tool's normal (a curve: left of it, seen against the projection)
};

struct HelixParams
{
  VxGePoint3d axisPoint;
  VxGePoint3d startPoint;
  VxGeVector3d axisVector;
  double height = 0;
  double topRadius = 0;
  double turns = 0;
  bool twist = true;   // counterclockwise, as seen with the axis pointing to the viewer
};

struct IndexMesh
{
  VxArray<VxGePoint3d> points;
  VxArray<int> faceList;     // per face: the number of corners, then their indices
  VxArray<int> faceStarts;   // where each entry of the face list begins
};

}   // namespace VxModeler

struct VxGeChamferParam
{
  VxArray<EDGE*> edges;
  FACE* baseFace = nullptr;
  double baseDist = 0;   // measured on the base face
  double otherDist = 0;
};

namespace VxDbKel {

struct BodySubentityTweakData
{
  ENTITY* entity = nullptr;
  VxGeMatrix3d transform;
  bool flag = false;   // the topology around may change
};

}   // namespace VxDbKel
