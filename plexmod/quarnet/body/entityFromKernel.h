// entityFromKernel.h
//
// Converts kernel entities into entities of the drawing; convert/entityConversion.h does the reverse. The functions return a new
// entity, which is in no database and belongs to the caller. They return null if the kernel entity has no counterpart.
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

// The same with all options, for other modules. With `consume`, the kernel entity is moved into the new entity or deleted. If there
// is no new entity, it still belongs to the caller.
QUARNET_API VxDbEntity* kelEntity2VxDbEntity3(ENTITY* kelEntity, unsigned, bool consume, bool allowSolid,
                                              const VxGeVector3d* normal, bool copyColor, bool makeCurves);
QUARNET_API VxDbEntity* kelEntity2VxDbEntity2(ENTITY* kelEntity, bool consume, bool allowSolid,
                                              const VxGeVector3d* normal, bool copyColor, bool makeCurves);
QUARNET_API VxDbEntity* kelEntity2VxDbEntity(ENTITY* kelEntity, bool consume, bool allowSolid,
                                             const VxGeVector3d* normal, bool makeCurves);
