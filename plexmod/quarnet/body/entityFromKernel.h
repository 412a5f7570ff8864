// entityFromKernel.h
//
// Entities of the drawing made of kernel entities; the way back is in convert/entityConversion.h. What comes out is new, in
// no database, and the caller's; null when the kernel entity has no counterpart.
//
//   kernel                                   entity
//   single edges, wires of segments and arcs curves
//   bodies of one vertex                     points
//   flat sheets                              regions
//   closed bodies                            3D solids where they are allowed, else surfaces
//   everything else with faces               surfaces
//   all that remains                         bodies
#pragma once

#include "quarnetApi.h"

#include <memory>

class ENTITY;
class VxDbEntity;
class VxGeVector3d;

using EntityOwner = std::unique_ptr<VxDbEntity>;

// Makes an entity from a copy of an edge, a face, a vertex or a whole body. Planar curves get the given normal.
EntityOwner entityOf(const ENTITY* kelEntity, const VxGeVector3d* normal = nullptr);

// The same with all options, for other modules. With `consume`, the kernel entity goes into the new one or is deleted; if there is
// no new one, it stays the caller's.
QUARNET_API VxDbEntity* kelEntity2VxDbEntity3(ENTITY* kelEntity, unsigned, bool consume, bool allowSolid,
                                              const VxGeVector3d* normal, bool copyColor, bool makeCurves);
QUARNET_API VxDbEntity* kelEntity2VxDbEntity2(ENTITY* kelEntity, bool consume, bool allowSolid,
                                              const VxGeVector3d* normal, bool copyColor, bool makeCurves);
QUARNET_API VxDbEntity* kelEntity2VxDbEntity(ENTITY* kelEntity, bool consume, bool allowSolid,
                                             const VxGeVector3d* normal, bool makeCurves);
