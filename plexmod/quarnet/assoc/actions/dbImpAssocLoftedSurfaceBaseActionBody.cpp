/*
 * Keeps the inputs and values of a loft or network as parameters of the action, and turns them
 * into the profiles from which the surface is created. setSurfaceAndInputPath binds the surface
 * first, then adds sections, guides and path in that order. The update methods, indexOf and
 * getProfiles rely on this order, because they find an input and its continuity and bulge by
 * position. The names of the parameters tell sections, guides and path apart.
 */
#include "dbImpAssocLoftedSurfaceBaseActionBody.h"

#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "dbCurves.h"
#include "hostHelpers.h"
#include "surfaceListing.h"
#include "surfaces/lofts/dbImpLoftedSurface.h"
#include "surfaces/profiles/db3dProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"
#include "surfaces/profiles/profileChecks.h"

using Velt::ErrorStatus;
using Base = VxDbImpAssocLoftedSurfaceBaseActionBody;
using PathParam = VxDbAssocPathActionParam;
using VertexParam = VxDbAssocVertexActionParam;

// --- inputs

ErrorStatus Base::addInput(const VxDbGeomRef& input, const wchar_t* name)
{
  // Stays -1 if the input is neither a vertex nor a path. Then no parameter is added, and the
  // result is Ok.
  int index = -1;
  ErrorStatus status = Velt::Ok;
  if (const auto* const point = VxDbVertexRef::cast(&input))
    status = addInputPoint(*point, index, name);
  else if (const auto* const path = VxDbPathRef::cast(&input))
    status = addInputPath(*path, index, name);
  if (status || index < 0 || !isSemiAssociative())
    return status;
  const VxDbObjectPointer<VxDbAssocActionParam> param(publicSelf()->paramAtIndex(index), VxDb::kForWrite);
  if (!param)
    return param.status();
  // The cast gives null for a point, so a point becomes constant like a whole curve. A path that
  // refers to a subentity, such as an edge, stays a reference even in a semi-associative action.
  const auto* const path = dynamic_cast<VxDbImpAssocPathActionParam*>(param->imp());
  return path && path->isReferencingSubentity() ? Velt::Ok : param->makeParamConstant();
}

// The path comes last, even if it is empty, because updatePath looks for it behind the guides.
// After a failure, the inputs that were already added stay.
ErrorStatus Base::addInputs(const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path)
{
  for (const VxDbPathRef& guide : guides)
    if (const ErrorStatus status = addInput(guide, ActionParam::kGuideCurve))
      return status;
  return addInput(path, ActionParam::kPathCurve);
}

ErrorStatus Base::setSurfaceAndInputPath(const VxDbObjectId& surface, const VxArray<VxDbPathRef>& sections,
                                         const VxArray<VxDbPathRef>& guides, const VxDbPathRef& path)
{
  // Comes first, so that a surface that cannot be bound leaves the action without new parameters.
  if (const ErrorStatus status = setResultingSurface(surface, true))
    return status;
  for (const VxDbPathRef& section : sections)
    if (const ErrorStatus status = addInput(section, ActionParam::kCrossSection))
      return status;
  return addInputs(guides, path);
}

// Counts by name and not by class, because a section can be a vertex parameter or a path
// parameter. A parameter that cannot be opened is left out of the count.
int Base::count(const wchar_t* name) const
{
  int found = 0;
  for (const VxDbObjectId& id : publicSelf()->ownedParams())
    if (const VxDbObjectPointer<VxDbAssocActionParam> param(id); param)
      found += param->name() == name;
  return found;
}

int Base::numCrossSections() const
{
  return count(ActionParam::kCrossSection);
}

int Base::numGuides() const
{
  return count(ActionParam::kGuideCurve);
}

// Gives the parameter a single edge with a curve but a null object and null subentities, so the
// new input is plain geometry without a link to the entity.
ErrorStatus Base::updateCurve(int index, const VxDbEntity* entity)
{
  const std::unique_ptr<VxGeCurve3d> curve = VxDbCurve::cast(entity) ? curveOf(entity) : nullptr;
  const VxDbObjectPointer<PathParam> param(publicSelf()->paramAtIndex(index), VxDb::kForWrite);
  // Refuses an entity that yields no curve, and a parameter that does not open as a path
  // parameter. So a point section cannot be replaced by a curve here.
  if (!curve || !param)
    return Velt::InvalidInput;
  VxArray<VxDbEdgeRef> edges;
  edges.append(VxDbEdgeRef(VxDbCompoundObjectId(), VxDbSubentId(), VxDbSubentId(), curve.get()));
  return param->setEdgeRefArray(edges);
}

ErrorStatus Base::updateCrossSection(int index, const VxDbEntity* entity)
{
  // Without sections this is -1, so the check below refuses every index.
  const int last = numCrossSections() - 1;
  if (index < 0 || index > last)
    return Velt::InvalidInput;
  const auto* const point = VxDbPoint::cast(entity);
  if (!point)
    return updateCurve(index, entity);
  // Of four sections, 0 and 3 can take a point, while 1 and 2 give InvalidInput. The parameter
  // must already be a vertex parameter, because its class is not changed here.
  const VxDbObjectPointer<VertexParam> param(publicSelf()->paramAtIndex(index), VxDb::kForWrite);
  return param && (index == 0 || index == last) ? param->setVertexRef(VxDbVertexRef(point->position()), false, false, 0)
                                                : Velt::InvalidInput;
}

ErrorStatus Base::updateGuide(int index, const VxDbEntity* entity)
{
  // The index counts guides alone, so it is shifted past the sections: with three sections, guide
  // 1 is parameter 4.
  return index >= 0 && index < numGuides() ? updateCurve(numCrossSections() + index, entity) : Velt::InvalidInput;
}

ErrorStatus Base::updatePath(const VxDbEntity* entity)
{
  // The path follows all sections and guides: with three sections and two guides it is parameter
  // 5.
  return updateCurve(numCrossSections() + numGuides(), entity);
}

// --- values

namespace {

// Stored is the type inside the variants, which may differ from T: continuities are int for
// callers but Int16 in the parameters. The messages about the expressions are dropped, so the
// status is all that the caller learns.
template<class Stored, class T>
ErrorStatus setArray(VxDbAssocActionBody& body, const wchar_t* name, const VxArray<T>& values,
                     const VxArray<VxString>& expressions, const VxArray<VxString>& evaluatorIds)
{
  VxArray<VxDbEvalVariant> variants;
  for (const T value : values)
    variants.append(Stored(value));
  VxArray<VxString> messages;
  return body.setValueParamArray(name, variants, expressions, evaluatorIds, messages, true);
}

// Reads each variant as a double and converts it to T, so the caller need not know the stored
// type. The old contents of values are removed even if reading fails, so check the status before
// using them.
template<class T>
ErrorStatus getArray(const VxDbAssocActionBody& body, const wchar_t* name, VxArray<T>& values,
                     VxArray<VxString>& expressions, VxArray<VxString>& evaluatorIds)
{
  VxArray<VxDbEvalVariant> variants;
  values.removeAll();
  const ErrorStatus status = body.getValueParamArray(name, variants, expressions, evaluatorIds);
  for (const VxDbEvalVariant& variant : variants)
  {
    // Set for each variant anew, so that one without a number cannot take over the number of the
    // one before.
    double number = 0;
    variant.getNumber(number);
    values.append(T(number));
  }
  return status;
}

}   // namespace

ErrorStatus Base::setContinuityArray(const VxArray<int>& values, const Texts& expressions, const Texts& evaluatorIds)
{
  return setArray<Int16>(*publicSelf(), ActionParam::kContinuity, values, expressions, evaluatorIds);
}

ErrorStatus Base::setBulgeArray(const VxArray<double>& values, const Texts& expressions, const Texts& evaluatorIds)
{
  return setArray<double>(*publicSelf(), ActionParam::kBulge, values, expressions, evaluatorIds);
}

ErrorStatus Base::getContinuityArray(VxArray<int>& values, Texts& expressions, Texts& evaluatorIds) const
{
  return getArray(*publicSelf(), ActionParam::kContinuity, values, expressions, evaluatorIds);
}

ErrorStatus Base::getBulgeArray(VxArray<double>& values, Texts& expressions, Texts& evaluatorIds) const
{
  return getArray(*publicSelf(), ActionParam::kBulge, values, expressions, evaluatorIds);
}

// Translates the type into the index shared by the parameters and the value arrays. With four
// sections and two guides, the results are 0, 3, 4 and 5, in the order of the cases.
int Base::indexOf(ProfileType type) const
{
  switch (type)
  {
  case VxDbAssocLoftedSurfaceActionBody::kStartCrossSection: return 0;
  case VxDbAssocLoftedSurfaceActionBody::kEndCrossSection: return numCrossSections() - 1;
  case VxDbAssocLoftedSurfaceActionBody::kStartGuide: return numCrossSections();
  // Without guides, the sum would give the index of the last section, for example 3 + 0 - 1 = 2,
  // so this case is caught.
  case VxDbAssocLoftedSurfaceActionBody::kEndGuide: return numGuides() ? numCrossSections() + numGuides() - 1 : -1;
  }
  return -1;
}

// Any failure is reported as InvalidInput, whatever the cause was.
ErrorStatus Base::getValue(const wchar_t* name, ProfileType type, VxDbEvalVariant& value, VxString& expression,
                           VxString& evaluatorId) const
{
  return publicSelf()->getValueParam(name, value, expression, evaluatorId, indexOf(type)) ? Velt::InvalidInput
                                                                                          : Velt::Ok;
}

ErrorStatus Base::setValue(const wchar_t* name, ProfileType type, const VxDbEvalVariant& value,
                           const VxString& expression, const VxString& evaluatorId)
{
  VxDbEvalVariant present;
  VxString text, message;
  // The value is read first so that one that cannot be read is refused instead of being set. What
  // was read is thrown away, which is why one text can serve for both the expression and the
  // evaluator.
  const ErrorStatus status = getValue(name, type, present, text, text);
  return status ? status
                : publicSelf()->setValueParam(name, value, expression, evaluatorId, message, true, indexOf(type));
}

ErrorStatus Base::getContinuity(ProfileType type, int& continuity, VxString& expression, VxString& evaluatorId) const
{
  // The output is written even after a failure. It is then 0, unless the failed call changed the
  // variant.
  VxDbEvalVariant value(Int16(0));
  const ErrorStatus status = getValue(ActionParam::kContinuity, type, value, expression, evaluatorId);
  double number = 0;
  value.getNumber(number);
  continuity = int(number);
  return status;
}

ErrorStatus Base::setContinuity(ProfileType type, int continuity, const VxString& expression,
                                const VxString& evaluatorId)
{
  return setValue(ActionParam::kContinuity, type, Int16(continuity), expression, evaluatorId);
}

ErrorStatus Base::getBulge(ProfileType type, double& bulge, VxString& expression, VxString& evaluatorId) const
{
  // The fallback for a failed read is 0.5, not 0 as for the continuity. It reaches the caller
  // together with the error status.
  VxDbEvalVariant value(0.5);
  const ErrorStatus status = getValue(ActionParam::kBulge, type, value, expression, evaluatorId);
  value.getNumber(bulge);
  return status;
}

ErrorStatus Base::setBulge(ProfileType type, double bulge, const VxString& expression, const VxString& evaluatorId)
{
  return setValue(ActionParam::kBulge, type, bulge, expression, evaluatorId);
}

// --- for the surface

namespace {

// Returns null for a path without edges.
ErrorStatus profileOf(const VxDbAssocActionParam& param, std::unique_ptr<VxDbLoftProfileData>& profile)
{
  // A vertex parameter gives a profile that is a point. Anything else is treated as a path.
  if (param.isKindOf(VertexParam::desc()))
  {
    VxDbVertexRef vertex;
    if (const ErrorStatus status = static_cast<const VertexParam&>(param).getVertexRef(vertex))
      return status;
    const VxDb3dProfile point(vertex);
    if (point.isValid())
      profile = std::make_unique<VxDbLoftProfileData>(*VxDb3dProfileData::profileData(&point));
    // An invalid point is an error, whereas an empty path below is not.
    return point.isValid() ? Velt::Ok : Velt::NullOutput;
  }
  // A parameter of another class is passed over with Ok and no profile.
  const auto* const path = dynamic_cast<VxDbImpAssocPathActionParam*>(param.imp());
  VxArray<VxDbPathRef> groups;
  const ErrorStatus status = path ? path->getPathRefArray(groups) : Velt::Ok;
  // An empty path leaves the profile null with Ok, which getProfiles takes as a sign to go on with
  // the next parameter. This is the normal case for a loft without a path.
  if (status || groups.isEmpty())
    return status;
  // The edges exist but may not form a profile. This gives NullOutput, so that it is not mistaken
  // for an empty path.
  const std::unique_ptr<VxDb3dProfileData> chain(VxDb3dProfileData::getProfileData(groups));
  if (chain)
    profile = std::make_unique<VxDbLoftProfileData>(*chain);
  return chain ? Velt::Ok : Velt::NullOutput;
}

}   // namespace

// Each profile is released into the outputs as soon as it is complete. So after an error they may
// hold the profiles of the parameters before the one that failed, and the caller must dispose of
// these as well.
ErrorStatus Base::getProfiles(LoftProfiles& sections, LoftProfiles& guides, VxDbLoftProfileData*& path) const
{
  clearLoftProfileArrays(sections, guides, path);
  VxArray<int> continuities;
  VxArray<double> bulges;
  Texts expressions, evaluatorIds;
  if (const ErrorStatus status = getContinuityArray(continuities, expressions, evaluatorIds))
    return status;
  if (const ErrorStatus status = getBulgeArray(bulges, expressions, evaluatorIds))
    return status;
  const VxArray<VxDbObjectId>& params = publicSelf()->ownedParams();
  // Counts parameters and not profiles, so that an empty one does not shift the values of those
  // behind it. With three sections and two guides, continuities[3] belongs to the first guide even
  // if a section was skipped.
  for (int index = 0; index < params.length(); ++index)
  {
    const VxDbObjectPointer<VxDbAssocActionParam> param(params[index]);
    std::unique_ptr<VxDbLoftProfileData> profile;
    if (const ErrorStatus status = param ? profileOf(*param.object(), profile) : param.status())
      return status;
    if (!profile)
      continue;
    if (param->name() == ActionParam::kPathCurve)
    {
      // If there is more than one path, the last one wins, and the earlier one is freed here. The
      // path gets neither continuity nor bulge.
      delete path;
      path = profile.release();
      continue;
    }
    // The arrays may be shorter than the list of parameters. A profile without an entry keeps the
    // value it was constructed with.
    if (index < continuities.length())
      profile->setContinuity(Int16(continuities[index]));
    if (index < bulges.length())
      profile->setBulge(bulges[index]);
    (param->name() == ActionParam::kGuideCurve ? guides : sections).append(profile.release());
  }
  return Velt::Ok;
}

// Creates the surface. If it was mirrored with its profiles, it is created unmirrored, and mirrored again. This is
// impossible if a profile is an edge of a body, because the surface may continue the adjacent faces, which stay where they
// are.
ErrorStatus Base::createAnew(VxDbImpLoftedSurface& shape, LoftProfileSet& profiles, const Create& create)
{
  // A mirroring transform has a negative determinant, for example -1 for a mirror in a plane. With
  // a positive one, there is nothing to undo.
  if (shape.transform().det() > 0 || hasEdgeOrPointProfile(profiles.sections, profiles.guides, profiles.path))
    return create();
  // The profiles are transformed before create runs, so create must read this very set and not a
  // copy taken earlier. If the transform fails, create is not called. The profiles are not turned
  // back here.
  return shape.rebuildUnmirrored(shape.transform(), {}, [&](const VxGeMatrix3d& unmirror) {
    const ErrorStatus status = profiles.transformBy(unmirror);
    return status ? status : create();
  });
}

ErrorStatus Base::getBoundaryEntitiesFromSurface(VxArray<VxDbEntity*>& entities)
{
  entities.removeAll();
  const VxDbAssocEvaluationObjectPointer<VxDbLoftedSurface> surface(resultingSurface());
  if (!surface)
    return surface.status();
  // Uses the curves that the surface itself stores, not the parameters of the action. The entities
  // are copies, in the order sections, guides, path.
  const LoftInputs& inputs = surface->imp()->inputs();
  for (const auto* const curves : {&inputs.sections, &inputs.guides})
    for (const OwnEntity& curve : *curves)
      entities.append(makeProfileEntityCopy(curve.get()));
  if (inputs.path)
    entities.append(makeProfileEntityCopy(inputs.path.get()));
  return Velt::Ok;
}

void Base::list()
{
  // The second id follows from the first, so the two texts must stay next to each other.
  enum TextId { NumberedContinuity = 15774, NumberedBulge };
  VxArray<int> continuities;
  VxArray<double> bulges;
  Texts expressions, evaluatorIds;
  if (!listResultingSurface(resultingSurface()))
    return;
  listHeading();
  // The status is not checked. After a failure, the loops print whatever entries were read,
  // possibly none.
  getContinuityArray(continuities, expressions, evaluatorIds);
  getBulgeArray(bulges, expressions, evaluatorIds);
  // A continuity without a text is skipped but still counted, so the printed number remains the
  // position of the profile: if the second has none, the list shows 1 and 3.
  for (int i = 0; i < continuities.length(); ++i)
    if (const VxString text = continuityText(continuities[i]); !text.isEmpty())
      printText(NumberedContinuity, L"", i + 1, text.c_str());
  for (int i = 0; i < bulges.length(); ++i)
    printText(NumberedBulge, L"", i + 1, bulges[i]);
}
