// valueTypes.h
//
// The value types of the module's own members: enumerations, profiles, trims, and the options of sweeps and lofts. The
// options stay inside the module; the others are exported, so that there is one of each in the whole process.
#pragma once

#include "dbExtensions.h"
#include "helix/dbHelix.h"
#include "mesh/subDMeshCreaseType.h"
#include "section/dbSection.h"
#include "section/dbSectionGripMenuContext.h"
#include "solhist/nodes/dbImpShPyramid.h"
#include "surfaces/dbSurface.h"
#include "surfaces/fromSurfaces/dbSurfaceTrimEdgeElement.h"
#include "surfaces/lofts/dbLoftedSurface.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbSweepOptions.h"

class VxDb3dProfile;
class VxDbLoftProfile;

#define QUARNET_VALUE_TYPE(T)                                                                                          \
  template<>                                                                                                           \
  struct QUARNET_API VxRxValueType::Desc<T>                                                                            \
  {                                                                                                                    \
    static const VxRxValueType& value();                                                                               \
  }

QUARNET_VALUE_TYPE(VxDbLoftedSurface::LoftSurfaceType);
QUARNET_VALUE_TYPE(VxDbSurface::WireframeType);
QUARNET_VALUE_TYPE(VxDbSection::State);
QUARNET_VALUE_TYPE(VxDbSectionGripMenuContext::State);
QUARNET_VALUE_TYPE(VxDbHelix::ConstrainType);
QUARNET_VALUE_TYPE(LoftedSurfaceNormalEnum);
QUARNET_VALUE_TYPE(VxDbImpShPyramid::PyramidType);
QUARNET_VALUE_TYPE(SubDMeshCreaseType);
QUARNET_VALUE_TYPE(MaintainAssociativityTypeEnum);
QUARNET_VALUE_TYPE(ContinuityEnum);
QUARNET_VALUE_TYPE(ContinuityNoG2Enum);
QUARNET_VALUE_TYPE(VxDb3dProfile*);
QUARNET_VALUE_TYPE(VxDbLoftProfile*);
QUARNET_VALUE_TYPE(VxDbSurfaceTrimEdgeElement);

#undef QUARNET_VALUE_TYPE

template<>
struct VxRxValueType::Desc<VxDbSweepOptions>
{
  static const VxRxValueType& value();
};
template<>
struct VxRxValueType::Desc<VxDbLoftOptions>
{
  static const VxRxValueType& value();
};
