// dbAssocSurfaceActionFactory.h
//
// Creates the actions that rebuild surfaces and edit entities. Each function posts an action with its body to the network of the
// block that contains the entity, and sets its inputs. The caller must evaluate it.
//
// associative false: the action is semi-associative (dbAssocSurfaceActionBody.h).
#pragma once

#include "dbEntity.h"
#include "quarnetApi.h"

// Builds the actions that recompute surfaces, and edits of surfaces, from their inputs. A create
// function takes the ids of the entities and the sizes, makes an action whose body holds them, and
// hands back the id of the action, or an array of ids where several actions can result. Functions
// that make a new surface get the id of that surface from the caller. Edits in place first put a
// backup action on the surface, which is removed again if the edit can't be set up. Velt::Ok is
// zero, so a status that tests as true is an error.
class VxDbAssocActionBody;
class VxDbBlendOptions;
class VxDbEdgeRef;
class VxDbEvalVariant;
class VxDbGeomRef;
class VxDbLoftOptions;
class VxDbLoftProfileData;
class VxDbPathRef;
class VxDbRevolveOptions;
class VxDbSurfaceTrimInfo;
class VxDbSweepOptions;
class VxDbVertexRef;

// The class holds no data. The create functions are static, and the instance serves only to read
// the settings.
class QUARNET_API VxDbAssocSurfaceActionFactory
{
public:
  // Must not return null, because existsAndIsEnabled calls isEnabled through the result without a
  // test.
  static VxDbAssocSurfaceActionFactory* instance();

  // --- the user's settings, read anew at each call

  static bool existsAndIsEnabled() { return instance()->isEnabled(); }
  bool isEnabled() const;
  // Below 1: nothing is rebuilt during a drag; 1: only what would look wrong otherwise; above 1: everything.
  Int32 draggingOption() const;

  // --- surfaces made from curves and edges

  static Velt::ErrorStatus createExtrudedSurfaceAction(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                                       const VxGeVector3d& direction, const VxDbSweepOptions& options,
                                                       bool associative, VxDbObjectId& action);
  // The two angles are both doubles and the two flags both bools, so the compiler accepts them in
  // the wrong order. The revolve angle comes before the start angle, and `reverseAxis` before
  // `associative`.
  static Velt::ErrorStatus createRevolvedSurfaceAction(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                                       const VxDbPathRef& axis, double revolveAngle, double startAngle,
                                                       const VxDbRevolveOptions& options, bool reverseAxis,
                                                       bool associative, VxDbObjectId& action);
  // Up to this function `associative` comes before `action`. From the loft on it comes after it.
  static Velt::ErrorStatus createSweptSurfaceAction(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                                    const VxDbPathRef& path, const VxDbSweepOptions& options,
                                                    bool associative, VxDbObjectId& action);
  // Continuities and bulges belong to the cross sections, then to the guides.
  static Velt::ErrorStatus createLoftedSurfaceAction(const VxDbObjectId& surface,
                                                     const VxArray<VxDbGeomRef*>& crossSections,
                                                     const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path,
                                                     const VxDbLoftOptions& options, const VxArray<Int32>& continuities,
                                                     const VxArray<double>& bulges, VxDbObjectId& action,
                                                     bool associative);
  static Velt::ErrorStatus createNetworkSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbPathRef>& first,
                                                      const VxArray<VxDbPathRef>& second,
                                                      const VxArray<Int32>& continuities, const VxArray<double>& bulges,
                                                      VxDbObjectId& action, bool associative);
  static Velt::ErrorStatus createBlendSurfaceAction(const VxDbObjectId& surface, const VxDbLoftProfileData* start,
                                                    const VxDbLoftProfileData* end, const VxDbBlendOptions& options,
                                                    VxDbObjectId& action, bool associative);
  // The continuity and the bulge are single values for the whole patch, whereas the loft and the
  // network take arrays of them.
  static Velt::ErrorStatus createPatchSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                                    const VxArray<VxDbEdgeRef>& constraintEdges,
                                                    const VxArray<VxDbVertexRef>& constraintPoints, Int32 continuity,
                                                    double bulge, VxDbObjectId& action, bool associative);
  // The same inputs without a continuity and a bulge. The number of arguments selects the
  // overload.
  static Velt::ErrorStatus createPatchSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                                    const VxArray<VxDbEdgeRef>& constraintEdges,
                                                    const VxArray<VxDbVertexRef>& constraintPoints,
                                                    VxDbObjectId& action, bool associative);
  static Velt::ErrorStatus createPlaneSurfaceAction(const VxDbObjectId& surface, const VxDbPathRef& boundary,
                                                    VxDbObjectId& action, bool associative);

  // --- surfaces made from other surfaces, and edits of surfaces

  static Velt::ErrorStatus createOffsetSurfaceAction(const VxDbObjectId& result, const VxDbObjectId& input,
                                                     double distance, VxDbObjectId& action, bool associative);
  // A positive `option` with the bit VxDbSurface::kNewSurface, or a negative one, makes the action
  // without a backup. With other values the surface is edited in place, must be a VxDbSurface, and
  // `associative` has no effect.
  static Velt::ErrorStatus createExtendSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& edges,
                                                     double distance, Int32 option, VxDbObjectId& action,
                                                     bool associative);
  // Accepts surfaces and regions, and returns WrongClass for other entities. On success `actions`
  // holds the backup, if there is one, and then the trim. On failure it is empty.
  static Velt::ErrorStatus createTrimSurfaceAction(const VxDbObjectId& surface,
                                                   const VxArray<VxDbSurfaceTrimInfo>& trims, bool trimFlag,
                                                   VxArray<VxDbObjectId>& actions, bool associative);
  // Each pick belongs to the surface named just before it. Evaluates the top-level network first
  // if an input surface had to be refreshed.
  static Velt::ErrorStatus createFilletSurfaceAction(const VxDbObjectId& result, const VxDbObjectId& first,
                                                     const VxGePoint3d& firstPick, const VxDbObjectId& second,
                                                     const VxGePoint3d& secondPick, double radius,
                                                     VxDb::FilletTrimMode trimMode,
                                                     const VxGeVector3d& projectionDirection, VxDbObjectId& action,
                                                     bool associative);
  // The surface is the entity of the first edge, and an empty array gives InvalidInput. The edit
  // is in place, so `associative` is ignored.
  static Velt::ErrorStatus createEdgeFilletAction(const VxArray<VxDbFullSubentPath>& edges, double radius,
                                                  VxDbObjectId& action, bool associative);
  // Finds the surface as createEdgeFilletAction does and ignores `associative`, too. `baseFace` is
  // handed to the body together with the edges, before the two distances.
  static Velt::ErrorStatus createEdgeChamferAction(const VxArray<VxDbFullSubentPath>& edges,
                                                   const VxDbSubentId& baseFace, double baseDistance,
                                                   double otherDistance, VxDbObjectId& action, bool associative);
  // `operands` is an array of two sets. A union or an intersection combines the entities within each set, a subtraction subtracts
  // the second set from the first.
  static Velt::ErrorStatus createBoolOperAction(VxDb::BoolOperType operation, const VxArray<VxDbObjectId>* operands,
                                                VxArray<VxDbObjectId>& actions);

  // Sets the value only. A caller that needs a unit type sets it afterwards through
  // setValueParamUnitType, as the functions for offsets and extensions do.
  static Velt::ErrorStatus setBodyValueParam(const VxString& name, const VxString& expression,
                                             const VxDbEvalVariant& value, VxDbAssocActionBody* body);
};
