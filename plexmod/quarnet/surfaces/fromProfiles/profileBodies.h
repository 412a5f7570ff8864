// profileBodies.h
//
// Creates bodies from profiles and options. All surfaces and solids that are extruded, swept, revolved or lofted are made
// here. The options say whether the body is a sheet or a solid. Profiles do not change. A failure leaves no body.
#pragma once

#include "geBase.h"
#include "kernel/kelOwner.h"

class VxDbAssocPersSubentManager;
class VxDbBlendOptions;
class VxDbEntity;
class VxDbImpSweepOptions;
class VxDbLoftProfileData;
struct VxDbImpLoftOptions;
struct VxDbImpRevolveOptions;

// Returns the kernel body of a profile, with numbered edges.
KelOwner<BODY> numberedProfileOf(const VxDbEntity* profile);
// Returns a wire with a single edge for a spline with corners, at which other functions divide it. Null for all other entities.
KelOwner<BODY> undividedSpline(const VxDbEntity* profile);

// Sweeps a profile along a path or, without a path, extrudes it along the direction. Profile and path are given as
// VxDbImpSweepOptions::prepareSweepEntities leaves them. Clears the option `bank` if the path is planar or the profile is
// twisted, because banking has no effect then.
//
// numberedProfile, if not null, returns the kernel body of the profile with numbered edges. They serve to name the side
// faces, which carry the same numbers.
Velt::ErrorStatus createSweptBody(VxDbImpSweepOptions& options, const VxDbEntity* profile, const VxDbEntity* path,
                                  const VxGeVector3d& direction, KelOwner<BODY>& body,
                                  KelOwner<BODY>* numberedProfile = nullptr);

// A negative angle revolves the other way round. Whole multiples of a full turn make one full turn.
Velt::ErrorStatus createRevolvedBody(const VxDbImpRevolveOptions& options, const VxDbEntity* profile,
                                     const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                                     KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile = nullptr);

// --- lofts (loftBodies.cpp)

// Returns the kernel entity of a profile. A spline with corners is a single edge here: the kernel divides it for the loft, and the
// names of the sides count these pieces.
KelOwner<ENTITY> loftProfileOf(const VxDbEntity* profile);
// Takes guides or a path, not both; neither is needed. numberedProfile returns the first section.
Velt::ErrorStatus createLoftedBody(const VxDbImpLoftOptions& options, const VxArray<VxDbLoftProfileData*>& sections,
                                   const VxArray<VxDbLoftProfileData*>& guides, VxDbLoftProfileData* path,
                                   KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile = nullptr);
// Names the faces and edges of a loft after the edges of its first section. The kernel has marked the end faces of a solid;
// the marks are removed here.
void nameLoftedBody(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const VxDbImpLoftOptions& options,
                    const BODY* numberedProfile, const VxArray<UInt32>& edgeIds = VxArray<UInt32>());
// Through two families of open curves that cross each other, at least two each.
Velt::ErrorStatus createNetworkBody(const VxArray<VxDbLoftProfileData*>& uCurves,
                                    const VxArray<VxDbLoftProfileData*>& vCurves, KelOwner<BODY>& body);
// Between two profiles.
Velt::ErrorStatus createBlendedBody(const VxArray<VxDbLoftProfileData*>& profiles, const VxDbBlendOptions& options,
                                    KelOwner<BODY>& body);

// --- functions that all of these need

bool kernelOptionOfHost();   // VeltInternalServices::kernelOption
// Returns a copy of a profile's kernel body, because the kernel may consume the original. Numbers the edges of both. Null
// if the entity is no body.
KelOwner<BODY> numberedCopy(ENTITY* profile);
