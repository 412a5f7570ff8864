// profileBodies.h
//
// Bodies out of profiles and options: the one way by which surfaces and solids are extruded, swept, turned and lofted.
// Whether a sheet or a solid comes out, the options say. Inputs stay as they are, and after a failure there is no body.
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

// The profile as the kernel gets it, with numbers on its edges.
KelOwner<BODY> numberedProfileOf(const VxDbEntity* profile);

// Profile and path as VxDbImpSweepOptions::prepareSweepEntities leaves them. Without a path it is an extrusion along the
// direction. A path that lies in a plane needs no banking: then the option is cleared.
//
// Whoever names the new body asks for the profile as the kernel has had it, with numbers on its edges that the sides bear.
Velt::ErrorStatus createSweptBody(VxDbImpSweepOptions& options, const VxDbEntity* profile, const VxDbEntity* path,
                                  const VxGeVector3d& direction, KelOwner<BODY>& body,
                                  KelOwner<BODY>* numberedProfile = nullptr);

// The angle has a sign; a multiple of a whole turn is one.
Velt::ErrorStatus createRevolvedBody(const VxDbImpRevolveOptions& options, const VxDbEntity* profile,
                                     const VxGePoint3d& axisPoint, const VxGeVector3d& axis, double angle,
                                     KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile = nullptr);

// --- lofts (loftBodies.cpp)

// Either guides or a path, or neither. The first section comes back numbered.
Velt::ErrorStatus createLoftedBody(const VxDbImpLoftOptions& options, const VxArray<VxDbLoftProfileData*>& sections,
                                   const VxArray<VxDbLoftProfileData*>& guides, VxDbLoftProfileData* path,
                                   KelOwner<BODY>& body, KelOwner<BODY>* numberedProfile = nullptr);
// Names its parts by the edges of the first section. End faces of a solid are marked until then.
void nameLoftedBody(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const VxDbImpLoftOptions& options,
                    const BODY* numberedProfile, const VxArray<UInt32>& edgeIds = VxArray<UInt32>());
// Through two families of open curves that cross each other, at least two each.
Velt::ErrorStatus createNetworkBody(const VxArray<VxDbLoftProfileData*>& uCurves,
                                    const VxArray<VxDbLoftProfileData*>& vCurves, KelOwner<BODY>& body);
// Between two profiles.
Velt::ErrorStatus createBlendedBody(const VxArray<VxDbLoftProfileData*>& profiles, const VxDbBlendOptions& options,
                                    KelOwner<BODY>& body);

// --- what all of them need

bool kernelOptionOfHost();
// Numbers the edges, too, for the kernel may use the profile up. Null for what is no body.
KelOwner<BODY> numberedCopy(ENTITY* profile);
