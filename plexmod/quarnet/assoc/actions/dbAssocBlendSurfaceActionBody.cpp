/*
 * Keeps the inputs of a blend between two profiles and builds the surface from them. Continuity
 * and bulge are stored as values under one name each, with an index for the end, while the
 * profiles are stored as paths under two different names. getProfiles joins both into loft
 * sections, start first, and rebuild, the grip points and the public getter all take their data
 * from there. The options are a plain record in the body, which is filed with it.
 */
#include "assoc/actionParamNames.h"
#include "assoc/assocEvaluationObjectPointer.h"
#include "assoc/dbAssocSurfaceActionFactory.h"
#include "dbCurves.h"
#include "dbImpAssocBlendSurfaceActionBody.h"
#include "hostHelpers.h"
#include "surfaceListing.h"
#include "surfaces/lofts/dbImpLoftedSurface.h"
#include "surfaces/profiles/dbLoftProfile.h"
#include "surfaces/profiles/dbLoftProfileData.h"

#include <cmath>

using Velt::ErrorStatus;
using Body = VxDbAssocBlendSurfaceActionBody;
using Imp = VxDbImpAssocBlendSurfaceActionBody;

QUARNET_DEFINE_ASSOC_CLASS(VxDbAssocBlendSurfaceActionBody, VxDbImpAssocBlendSurfaceActionBody)

// --- values. Index 0 belongs to the start profile, 1 to the end profile

#define BLEND_VALUE(Type, read, write, name, place)                                                                    \
  Type Body::read(VxString& expression, VxString& evaluatorId) const                                                   \
  {                                                                                                                    \
    return Type(imp()->number(ActionParam::name, expression, evaluatorId, place));                                     \
  }                                                                                                                    \
  ErrorStatus Body::write(Type value, const VxString& expression, const VxString& evaluatorId)                         \
  {                                                                                                                    \
    return imp()->setNumber(ActionParam::name, value, expression, evaluatorId, place);                                 \
  }
BLEND_VALUE(Int16, startEdgeContinuity, setStartEdgeContinuity, kContinuity, 0)
BLEND_VALUE(Int16, endEdgeContinuity, setEndEdgeContinuity, kContinuity, 1)
BLEND_VALUE(double, startEdgeBulge, setStartEdgeBulge, kBulge, 0)
BLEND_VALUE(double, endEdgeBulge, setEndEdgeBulge, kBulge, 1)

int Imp::endContinuity(End end) const
{
  // Only atStart selects the value, and the index must agree with those of the public getters
  // above.
  return int(number(ActionParam::kContinuity, end.atStart ? 0 : 1));
}

ErrorStatus Imp::setEndContinuity(End end, int continuity)
{
  // The cast gives the value the same type as the public setters do. The empty strings set it as a
  // plain number without an expression.
  return setNumber(ActionParam::kContinuity, Int16(continuity), VxString(), VxString(), end.atStart ? 0 : 1);
}

double Imp::endBulge(End end) const
{
  return number(ActionParam::kBulge, end.atStart ? 0 : 1);
}

ErrorStatus Imp::setEndBulge(End end, double bulge)
{
  return setNumber(ActionParam::kBulge, bulge, VxString(), VxString(), end.atStart ? 0 : 1);
}

QUARNET_FORWARD(ErrorStatus Body::getBlendOptions(VxDbBlendOptions& options) const, getBlendOptions(options))
QUARNET_FORWARD(ErrorStatus Body::setBlendOptions(const VxDbBlendOptions& options), setBlendOptions(options))

ErrorStatus Imp::getBlendOptions(VxDbBlendOptions& options) const
{
  options.record() = m_options;
  return Velt::Ok;
}

ErrorStatus Imp::setBlendOptions(const VxDbBlendOptions& options)
{
  assertWriteEnabled();
  m_options = options.record();
  return Velt::Ok;
}

// --- profiles

ErrorStatus Imp::setSurfaceAndInputPath(const VxDbObjectId& surface, const VxDbPathRef& start, const VxDbPathRef& end)
{
  // The surface is set first, so that a failure here leaves the former profiles in place.
  if (const ErrorStatus status = setResultingSurface(surface, true))
    return status;
  // getProfiles reads the path at index 0 of each name, so former paths must go before new ones
  // are added.
  removeAllPathParams();
  const ErrorStatus status = addInputPath(start, ActionParam::kBlendStartProfile);
  return status ? status : addInputPath(end, ActionParam::kBlendEndProfile);
}

ErrorStatus Imp::getProfiles(LoftProfiles& sections, LoftProfiles& guides, VxDbLoftProfileData*& path) const
{
  // Guides and path stay empty after this, because a blend is made from its two sections alone.
  clearLoftProfileArrays(sections, guides, path);
  // The order matters: callers take section 0 as the start and section 1 as the end.
  for (const bool atStart : {true, false})
  {
    VxArray<VxDbPathRef> paths;
    if (const ErrorStatus status =
          getInputPath(paths, atStart ? ActionParam::kBlendStartProfile : ActionParam::kBlendEndProfile, 0))
      return status;
    // This data is needed only to construct the section below, and is deleted at the end of each
    // pass.
    const std::unique_ptr<VxDb3dProfileData> profile(VxDb3dProfileData::getProfileData(paths));
    if (!profile)
      return Velt::InvalidInput;
    auto* const section = new VxDbLoftProfileData(*profile);
    // Continuity and bulge are not part of the path, so they are added to the section from the
    // values of the action.
    section->setContinuity(Int16(endContinuity({true, atStart})));
    section->setBulge(endBulge({true, atStart}));
    sections.append(section);
  }
  return Velt::Ok;
}

ErrorStatus Body::getProfiles(VxDbLoftProfile*& start, VxDbLoftProfile*& end) const
{
  // Set before anything can fail, so that the caller finds null pointers after an error.
  start = end = nullptr;
  LoftProfileSet profiles;
  if (const ErrorStatus status = imp()->getProfiles(profiles.sections, profiles.guides, profiles.path))
    return status;
  for (const bool atStart : {true, false})
  {
    auto* const profile = (atStart ? start : end) = new VxDbLoftProfile;
    // The slot is emptied as the data goes to the new profile, so that the set no longer refers to
    // it.
    std::exchange(profiles.sections[atStart ? 0 : 1], nullptr)->assignTo(profile);
  }
  return Velt::Ok;
}

ErrorStatus Imp::getMiddle(const VxDbEntity* entity, VxGePoint3d& point)
{
  const auto* const curve = VxDbCurve::cast(entity);
  double start = 0, end = 0;
  if (!curve)
    return Velt::InvalidInput;
  // Each call returns zero on success, so the chain goes on only while all succeed. This is the
  // middle of the parameters, not of the length: a curve from 0 to 3 gives the point at 1.5.
  if (!curve->getStartParam(start) && !curve->getEndParam(end) && !curve->getPointAtParam((start + end) / 2, point))
    return Velt::Ok;
  // A curve that has no point at the middle parameter is represented by its start point. Only if
  // this fails too is there no result.
  return curve->getStartPoint(point) ? Velt::InvalidInput : Velt::Ok;
}

ErrorStatus Body::getContinuityGripPoints(VxGePoint3d& start, VxGePoint3d& end) const
{
  LoftProfileSet profiles;
  if (const ErrorStatus status = imp()->getProfiles(profiles.sections, profiles.guides, profiles.path))
    return status;
  // Both ends are tried before a status is returned, and an error at the start takes precedence.
  const ErrorStatus ofStart = Imp::getMiddle(profiles.sections[0]->entity(), start);
  const ErrorStatus ofEnd = Imp::getMiddle(profiles.sections[1]->entity(), end);
  return ofStart ? ofStart : ofEnd;
}

ErrorStatus Body::createInstance(const VxDbObjectId& surface, const VxDbLoftProfile* start, const VxDbLoftProfile* end,
                                 const VxDbBlendOptions& options, bool associative, VxDbObjectId& action)
{
  const auto dataOf = [](const VxDbLoftProfile* profile) {
    // A missing profile must not reach profileData, so null is passed through the cast instead.
    return vxrxCast<VxDbLoftProfileData>(profile ? VxDb3dProfileData::profileData(profile) : nullptr);
  };
  return VxDbAssocSurfaceActionFactory::createBlendSurfaceAction(surface, dataOf(start), dataOf(end), options, action,
                                                                 associative);
}

// --- the surface

std::optional<ErrorStatus> Imp::rebuild()
{
  LoftProfileSet profiles;
  // The profiles are read before the surface is opened, so a missing profile leaves the surface as
  // it is.
  if (const ErrorStatus status = getProfiles(profiles.sections, profiles.guides, profiles.path))
    return status;
  const VxDbAssocEvaluationObjectPointer<VxDbLoftedSurface> surface(resultingSurface(), VxDb::kForWrite);
  if (!surface)
    return surface.status();
  takeStepIdOf(surface.object());
  // The body stores only the bare record, so it is wrapped in an options object for the call.
  VxDbBlendOptions options;
  options.record() = m_options;
  return surface->imp()->createBlendSurface(profiles.sections[0], profiles.sections[1], options);
}

void Imp::list()
{
  // The last three follow from StartContinuity: EndContinuity is 15754, StartBulge 15755 and
  // EndBulge 15756. An entry inserted between them would shift the texts after it.
  enum TextId { Heading = 15751, StartContinuity = 15753, EndContinuity, StartBulge, EndBulge };
  if (!listResultingSurface(resultingSurface()))
    return;
  printText(Heading, L"");
  // A continuity without a text is left out, whereas both bulges are printed in any case.
  for (const bool atStart : {true, false})
    if (const VxString text = continuityText(endContinuity({true, atStart})); !text.isEmpty())
      printText(atStart ? StartContinuity : EndContinuity, L"", text.c_str());
  for (const bool atStart : {true, false})
    printText(atStart ? StartBulge : EndBulge, L"", endBulge({true, atStart}));
}

// A tagged file may announce a point or direction, but contain no group for it. It is then treated as missing.
void Imp::listFields(VxDbFields& fields)
{
  VxDbImpAssocPathBasedSurfaceActionBody::listFields(fields);
  listLevel(fields, L"VxDbAssocBlendSurfaceActionBody");
  const auto optional = [&](int flagCode, int code, auto& value) {
    bool isThere = value.has_value();
    fields.value(flagCode, isThere);
    // When reading, this also clears a point that the record had before.
    if (!isThere)
      return value.reset();
    // Reading starts from NaN, which no real coordinate has. If flag 293 is set but group 10 is
    // absent, x is still NaN afterwards, and the point is reset below.
    if (fields.isReading())
      value.emplace(NAN, NAN, NAN);
    fields.value(code, *value);
    if (std::isnan(value->x))
      value.reset();
  };
  // The same calls serve reading and writing, so their order and codes are the file format. A
  // change here would make stored actions unreadable.
  fields.value(290, m_options.simplify);
  fields.value(291, m_options.reservedFlag);
  fields.value(292, m_options.solid);
  fields.valueAs<UInt16>(72, m_options.quality);
  optional(293, 10, m_options.coplanarPoint);
  optional(294, 210, m_options.coplanarDirection);
  fields.valueAs<Int16>(73, m_options.driveMode);
}
