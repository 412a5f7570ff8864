/*
 * Makes the actions behind several kinds of surfaces and behind boolean operations. Each create
 * function for a surface hands makeAction a callback that fills in the new implementation body:
 * first the inputs, then any values, with the input paths brought to the top once the inputs are
 * set. An error in the inputs ends the callback and becomes its result. The boolean operation goes
 * its own way: it backs up the operands first, and erases these backups if a later step fails.
 */
#include "dbAssocSurfaceActionFactory.h"

#include "actionMaking.h"
#include "actionParamNames.h"
#include "actions/dbAssocBoolOperActionBody.h"
#include "actions/dbAssocRestoreEntityStateActionBody.h"
#include "actions/dbImpAssocBlendSurfaceActionBody.h"
#include "actions/dbImpAssocExtrudedSurfaceActionBody.h"
#include "actions/dbImpAssocLoftedSurfaceBaseActionBody.h"
#include "actions/dbImpAssocPatchSurfaceActionBody.h"
#include "actions/dbImpAssocPlaneSurfaceActionBody.h"
#include "actions/dbImpAssocRevolvedSurfaceActionBody.h"
#include "actions/dbImpAssocSweptSurfaceActionBody.h"
#include "hostHelpers.h"
#include "surfaces/options/dbSweepOptions.h"
#include "surfaces/profiles/dbLoftProfileData.h"

using Velt::ErrorStatus;
using Factory = VxDbAssocSurfaceActionFactory;

namespace {

// A value of an action that controls a size of the surface, and is updated if that size is changed.
struct BoundValue
{
  const wchar_t* name;
  double value;
  VxDbAssocActionBody::UnitType unit;
};
// Stores each value in the action and ties it to the size of the surface that it controls. The
// surface must have been set on the body before, as its dependency is only looked up here and not
// created. A value that cannot be stored is passed over, and the next one is still tried.
void bindToSurface(VxDbImpAssocSurfaceActionBody& body, std::initializer_list<BoundValue> values)
{
  VxDbAssocSurfaceActionBody& action = *body.publicSelf();
  const VxDbObjectId surface = body.resultingSurfaceDep(false, true);
  for (const BoundValue& one : values)
    if (!Factory::setBodyValueParam(one.name, VxString(), one.value, &action))
    {
      action.setValueParamUnitType(one.name, one.unit);
      action.setValueParamControlledObjectDep(one.name, surface);
      // This comes last because it reads from the object that the line above has set.
      action.updateValueParamFromControlledObject(one.name);
    }
}

// The last step for actions behind extruded, revolved, swept and planar surfaces.
ErrorStatus setCommonProperties(VxDbImpAssocPathBasedSurfaceActionBody& body, bool associative)
{
  // Associative actions keep the setting that the body already has; the flag is only switched on
  // here, not off.
  if (!associative)
    body.setIsSemiAssociative(true);
  body.makeInputPathsDrawOnTopOfResultingSurface();
  return Velt::Ok;
}

ErrorStatus setLoftValues(VxDbImpAssocLoftedSurfaceBaseActionBody& body, const VxArray<Int32>& continuities,
                          const VxArray<double>& bulges)
{
  // The bulges are set only after the continuities were accepted, and the draw order is changed
  // only if both were.
  ErrorStatus status = body.setContinuityArray(continuities, VxArray<VxString>(), VxArray<VxString>());
  if (!status)
    status = body.setBulgeArray(bulges, VxArray<VxString>(), VxArray<VxString>());
  if (!status)
    body.makeInputPathsDrawOnTopOfResultingSurface();
  return status;
}

// If the patch is not to follow its curves, the action stores them as constants, and then has grips.
template<class SetValues>
ErrorStatus makePatchAction(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                            const VxArray<VxDbEdgeRef>& constraintEdges, const VxArray<VxDbVertexRef>& constraintPoints,
                            VxDbObjectId& action, bool associative, const SetValues& setValues)
{
  return makeAction<VxDbAssocPatchSurfaceActionBody>(surface, action, [&](VxDbImpAssocPatchSurfaceActionBody& body) {
    body.setIsSemiAssociative(!associative);
    ErrorStatus status = body.setSurfaceAndInputPath(surface, boundary, constraintEdges);
    if (!status)
      status = body.setInputPoints(constraintPoints, VxString());
    if (status)
      return status;
    body.makeInputPathsDrawOnTopOfResultingSurface();
    setValues(body.publicSelf());
    if (associative)
      return Velt::Ok;
    // The parameters made above are turned into constants last, when edges and points are all in
    // place. If this fails for the points, the paths are left as they are.
    status = body.makeAllVertexParamsConstant();
    // This has no effect if any path refers to an edge of a body.
    return status ? status : body.makeAllPathParamsConstant();
  });
}

}   // namespace

Factory* Factory::instance()
{
  // Made on the first call and kept until the program ends; callers share it and must not delete
  // it.
  static Factory factory;
  return &factory;
}

bool Factory::isEnabled() const
{
  // A setting without a value counts as 0, so associativity is off; 1 turns it on, and so does a
  // higher number.
  return hostSetting(L"SURFACEASSOCIATIVITY").value_or(0) > 0;
}

Int32 Factory::draggingOption() const
{
  return hostSetting(L"SURFACEASSOCIATIVITYDRAG").value_or(0);
}

ErrorStatus Factory::createExtrudedSurfaceAction(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                                 const VxGeVector3d& direction, const VxDbSweepOptions& options,
                                                 bool associative, VxDbObjectId& action)
{
  using Body = VxDbAssocExtrudedSurfaceActionBody;
  return makeAction<Body>(surface, action, [&](VxDbImpAssocExtrudedSurfaceActionBody& body) {
    if (const ErrorStatus status = body.setSurfaceAndInputPath(surface, profile))
      return status;
    // The direction is reduced to its length: (0, 3, 4) gives a height of 5.
    bindToSurface(body, {{ActionParam::kExtrusionHeight, direction.length(), Body::kDistance},
                         {ActionParam::kExtrusionTaperAngle, options.draftAngle(), Body::kAngle}});
    return setCommonProperties(body, associative);
  });
}

ErrorStatus Factory::createRevolvedSurfaceAction(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                                 const VxDbPathRef& axis, double revolveAngle, double,
                                                 const VxDbRevolveOptions&, bool reverseAxis, bool associative,
                                                 VxDbObjectId& action)
{
  using Body = VxDbAssocRevolvedSurfaceActionBody;
  return makeAction<Body>(surface, action, [&](VxDbImpAssocRevolvedSurfaceActionBody& body) {
    if (const ErrorStatus status = body.setSurfaceAndInputOptions(surface, profile, axis, reverseAxis))
      return status;
    // reverseAxis has gone to the body with the inputs, so the angle is stored as given, with no
    // change of sign.
    bindToSurface(body, {{ActionParam::kRevolveAngle, revolveAngle, Body::kAngle}});
    return setCommonProperties(body, associative);
  });
}

ErrorStatus Factory::createSweptSurfaceAction(const VxDbObjectId& surface, const VxDbPathRef& profile,
                                              const VxDbPathRef& path, const VxDbSweepOptions& options,
                                              bool associative, VxDbObjectId& action)
{
  using Body = VxDbAssocSweptSurfaceActionBody;
  return makeAction<Body>(surface, action, [&](VxDbImpAssocSweptSurfaceActionBody& body) {
    if (const ErrorStatus status = body.setSurfaceAndInputPath(surface, profile, path))
      return status;
    // The alignment angle of the options becomes the rotation angle of the action. The scale
    // factor is a plain ratio, so it must not get the unit of an angle or a distance.
    bindToSurface(body, {{ActionParam::kRotationAngle, options.alignAngle(), Body::kAngle},
                         {ActionParam::kScaleFactor, options.scaleFactor(), Body::kUnitless},
                         {ActionParam::kTwistAngle, options.twistAngle(), Body::kAngle}});
    return setCommonProperties(body, associative);
  });
}

ErrorStatus Factory::createLoftedSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbGeomRef*>& crossSections,
                                               const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path,
                                               const VxDbLoftOptions&, const VxArray<Int32>& continuities,
                                               const VxArray<double>& bulges, VxDbObjectId& action, bool associative)
{
  return makeAction<VxDbAssocLoftedSurfaceActionBody>(surface, action, [&](VxDbImpAssocLoftedSurfaceActionBody& body) {
    // Unlike setCommonProperties, this sets the flag for both values of `associative`, and does so
    // before the inputs are handed over.
    body.setIsSemiAssociative(!associative);
    const ErrorStatus status = body.setSurfaceAndInputPath(surface, crossSections, guides, path);
    return status ? status : setLoftValues(body, continuities, bulges);
  });
}

ErrorStatus Factory::createNetworkSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbPathRef>& first,
                                                const VxArray<VxDbPathRef>& second, const VxArray<Int32>& continuities,
                                                const VxArray<double>& bulges, VxDbObjectId& action, bool associative)
{
  return makeAction<VxDbAssocNetworkSurfaceActionBody>(
    surface, action, [&](VxDbImpAssocNetworkSurfaceActionBody& body) {
      body.setIsSemiAssociative(!associative);
      // The two sets of curves take the places that cross sections and guides have for a loft. A
      // network has no path, so an empty one is given.
      const ErrorStatus status = body.setSurfaceAndInputPath(surface, first, second, VxDbPathRef());
      return status ? status : setLoftValues(body, continuities, bulges);
    });
}

ErrorStatus Factory::createBlendSurfaceAction(const VxDbObjectId& surface, const VxDbLoftProfileData* start,
                                              const VxDbLoftProfileData* end, const VxDbBlendOptions& options,
                                              VxDbObjectId& action, bool associative)
{
  // Cleared first, so that the id is null if a profile is missing or yields no path.
  action.setNull();
  VxDbPathRef startPath, endPath;
  if (!start || !end)
    return Velt::InvalidInput;
  // Both paths are fetched before makeAction, so a bad profile ends the call before an action is
  // made.
  if (const ErrorStatus status = start->getPathRef(startPath))
    return status;
  if (const ErrorStatus status = end->getPathRef(endPath))
    return status;
  return makeAction<VxDbAssocBlendSurfaceActionBody>(surface, action, [&](VxDbImpAssocBlendSurfaceActionBody& body) {
    body.setBlendOptions(options);
    body.setIsSemiAssociative(!associative);
    if (const ErrorStatus status = body.setSurfaceAndInputPath(surface, startPath, endPath))
      return status;
    // The first pass takes continuity and bulge from the start profile, the second from the end
    // profile; the second member of the pair tells the body which end is meant. An error leaves
    // the callback at once, before the draw order is changed.
    for (const bool atStart : {true, false})
    {
      const VxDbLoftProfileData& profile = atStart ? *start : *end;
      ErrorStatus status = body.setEndContinuity({true, atStart}, profile.continuity());
      if (!status)
        status = body.setEndBulge({true, atStart}, profile.bulge());
      if (status)
        return status;
    }
    body.makeInputPathsDrawOnTopOfResultingSurface();
    return Velt::Ok;
  });
}

ErrorStatus Factory::createPatchSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                              const VxArray<VxDbEdgeRef>& constraintEdges,
                                              const VxArray<VxDbVertexRef>& constraintPoints, Int32 continuity,
                                              double bulge, VxDbObjectId& action, bool associative)
{
  return makePatchAction(surface, boundary, constraintEdges, constraintPoints, action, associative,
                         [&](VxDbAssocActionBody* body) {
                           setBodyValueParam(ActionParam::kBulge, VxString(), bulge, body);
                           // The value is passed as a 16-bit integer, so it must lie between
                           // -32768 and 32767; a continuity of 2 stays 2.
                           setBodyValueParam(ActionParam::kContinuity, VxString(), Int16(continuity), body);
                         });
}

ErrorStatus Factory::createPatchSurfaceAction(const VxDbObjectId& surface, const VxArray<VxDbEdgeRef>& boundary,
                                              const VxArray<VxDbEdgeRef>& constraintEdges,
                                              const VxArray<VxDbVertexRef>& constraintPoints, VxDbObjectId& action,
                                              bool associative)
{
  // With no values to set, bulge and continuity stay as the new body has them.
  return makePatchAction(surface, boundary, constraintEdges, constraintPoints, action, associative,
                         [](VxDbAssocActionBody*) {});
}

ErrorStatus Factory::createPlaneSurfaceAction(const VxDbObjectId& surface, const VxDbPathRef& boundary,
                                              VxDbObjectId& action, bool associative)
{
  using Body = VxDbAssocPlaneSurfaceActionBody;
  return makeAction<Body>(surface, action, [&](VxDbImpAssocPlaneSurfaceActionBody& body) {
    const ErrorStatus status = body.setSurfaceAndInputPath(surface, boundary);
    return status ? status : setCommonProperties(body, associative);
  });
}

// Returns the actions that restore the operands, then the boolean action itself.
ErrorStatus Factory::createBoolOperAction(VxDb::BoolOperType operation, const VxArray<VxDbObjectId>* operands,
                                          VxArray<VxDbObjectId>& actions)
{
  actions.removeAll();
  ErrorStatus status = Velt::Ok;
  // `operands` must point to two sets; an empty one adds nothing here. A failure stops the inner
  // loop and also keeps it from starting for the second set.
  for (int set = 0; set < 2; ++set)
    for (int i = 0; i < operands[set].length() && !status; ++i)
    {
      VxDbObjectId backup;
      // The backups must come before the boolean action, while the operands still have the state
      // that is to be restored.
      status =
        VxDbAssocRestoreEntityStateActionBody::addToEntityIfNeeded(operands[set][i], true, VxDbObjectId(), backup);
      // Listed even if the status is an error, so that the cleanup below finds it. With three
      // operands, one of which gives no backup, the list ends up with two backups and the boolean
      // action.
      if (!backup.isNull())
        actions.append(backup);
    }
  VxDbObjectId action, body;
  if (!status)
    status = VxDbAssocBoolOperActionBody::createAndPostToDatabase(operation, operands, action, body);
  if (!status)
  {
    actions.append(action);
    return Velt::Ok;
  }
  // Reached only after a failure, when the list holds backups alone. Their ids stay in it after
  // they are erased, so callers must go by the status.
  for (const VxDbObjectId& id : actions)
    if (const VxDbObjectPointer<VxDbAssocAction> backup(id, VxDb::kForWrite); backup)
      backup->erase();
  return status;
}

ErrorStatus Factory::setBodyValueParam(const VxString& name, const VxString& expression, const VxDbEvalVariant& value,
                                       VxDbAssocActionBody* body)
{
  if (!body)
    return Velt::InvalidInput;
  // setValueParam needs a place for its message, which is dropped here, so callers see only the
  // status. Value and expression change places in the call.
  VxString message;
  return body->setValueParam(name, value, expression, VxString(), message, true);
}
