/*
 * Keeps the inputs of a lofted solid, builds and names its body from them, and stores them in
 * drawings. Setters work on a copy of the inputs, which `put` hands to the step; only when the
 * step has accepted it are the extended data written. The inputs are stored in two places:
 * profiles and options in the step's own fields, the shapes of the two ends and the periodic
 * options in extended data. Reading therefore takes two stages, with the extended data last.
 */
#include "body/namedXData.h"
#include "dbCurves.h"
#include "dbImpShLoft.h"
#include "hostHelpers.h"
#include "solhist/shEvaluation.h"
#include "stepTexts.h"
#include "surfaces/fromProfiles/profileBodies.h"

using Velt::ErrorStatus;

// --- inputs

ErrorStatus ShLoftInputs::take(const VxArray<VxDbLoftProfileData*>& newSections,
                               const VxArray<VxDbLoftProfileData*>& newGuides, const VxDbLoftProfileData* newPath)
{
  // A section on an edge can continue the adjacent faces of that edge, but a step does not store these faces.
  for (const VxDbLoftProfileData* const section : newSections)
    if (section && section->continuity() && (section->isEdge() || section->isPolylineEdge()))
      return Velt::NothingToOffer;
  // Must come before the ends are read, because the lambda below looks at the stored `sections`.
  if (const ErrorStatus status = LoftInputs::take(newSections, newGuides, newPath))
    return status;
  const auto endOf = [&](bool atStart) {
    // The kind of the end is taken from the stored section, its values from the caller's profile.
    // Values given for an end that is not a point are dropped in favour of a default End.
    const VxDbLoftProfileData& profile = *newSections[atStart ? 0 : newSections.length() - 1];
    return endsInPoint(sections, atStart) ? End{profile.continuity(), profile.bulge()} : End();
  };
  // Without sections there is no first or last profile, and the lambda would index position -1.
  start = sections.isEmpty() ? End() : endOf(true);
  end = sections.isEmpty() ? End() : endOf(false);
  return Velt::Ok;
}

bool ShLoftInputs::endsInPoint(const VxArray<OwnEntity>& profiles, bool atStart) const
{
  // The cast gives null for anything but a point, and the empty list is tested first, as it has no
  // profile to look at.
  return !profiles.isEmpty() && VxDbPoint::cast(profiles[atStart ? 0 : profiles.length() - 1].get());
}

ErrorStatus ShLoftInputs::build(KelOwner<BODY>& body, KelOwner<BODY>& numberedProfile)
{
  // These profiles are made for this call only, around entities that the inputs go on owning.
  BorrowedProfiles sectionProfiles, guideProfiles, pathProfile;
  for (int i = 0; i < sections.length(); ++i)
  {
    // Only the outer sections carry a shape. Of three sections, 0 gets `start`, 1 a default End
    // and 2 `end`; a single section gets `start`, because that test comes first.
    const End shape = i == 0 ? start : i == sections.length() - 1 ? end : End();
    VxDbLoftProfileData& profile = sectionProfiles.add(sections[i].get());
    profile.setContinuity(shape.continuity);
    profile.setBulge(shape.magnitude);
  }
  for (const OwnEntity& guide : guides)
    guideProfiles.add(guide.get());
  VxDbLoftProfileData* const along = path ? &pathProfile.add(path.get()) : nullptr;
  // A step of a solid's history needs a solid, whatever the caller's options say. It is set before
  // the check, so that the profiles are judged by the options they are built with.
  options.solid = true;
  if (const ErrorStatus status = options.checkLoftProfiles(sectionProfiles, guideProfiles, along, false))
  {
    // The evaluation in progress learns that the profile was the cause, while the caller gets the
    // exact status.
    NodeEvalScope::report(Velt::ProfileRefused);
    return status;
  }
  return createLoftedBody(options, sectionProfiles, guideProfiles, along, body, &numberedProfile);
}

void ShLoftInputs::name(VxDbAssocPersSubentManager& manager, UInt32 step, BODY* body, const BODY* numberedProfile,
                        const InputEdgeNumbers& numbers) const
{
  // `numberedProfile` must be the one that `build` returned with this body, since the ids of the
  // profile are looked up by it.
  nameLoftedBody(manager, step, body, options, numberedProfile, numbers.profile.ids(numberedProfile));
}

namespace {

// Unlike other lists, these may not be missing in tagged data.
void listProfiles(VxDbFields& fields, int countCode, VxArray<OwnEntity>& profiles, Int16 group, Int16 sizeGroup)
{
  // When writing, this is the count that goes out; when reading, the stored count replaces it and
  // controls the loop below.
  Int32 count = profiles.length();
  fields.required(countCode, count);
  // A negative count would otherwise pass as an empty list, because the loop would not run.
  if (count < 0)
    return fields.refuse(Velt::BadRecord);
  if (!fields.isReading())
    for (OwnEntity& profile : profiles)
      profile.listFields(fields, group, sizeGroup);
  else
    profiles.removeAll();
  // Runs only when reading and ends at the first error, so a damaged large count does not keep it
  // going.
  for (Int32 i = 0; i < count && fields.isReading() && !fields.status(); ++i)
  {
    // Read into a local first, so that a profile that failed halfway never gets into the list.
    OwnEntity profile;
    profile.listFields(fields, group, sizeGroup);
    if (!fields.status())
      profiles.append(std::move(profile));
  }
}

}   // namespace

void ShLoftInputs::listFields(VxDbFields& fields, const VxDbObject&)
{
  // The order of the calls is the file format, and one function serves reading and writing. A
  // field that is moved here makes existing drawings unreadable.
  fields.beginClass(L"VxDbShLoft");
  if (fields.dxfFiler())
    listFormatVersion(fields);
  listProfiles(fields, 92, sections, 93, 94);
  listProfiles(fields, 95, guides, 96, 97);
  path.listFields(fields, 98, 99);
  options.listFields(fields);
}

void ShLoftInputs::profileEntities(VxArray<VxDbEntity*>& entities) const
{
  // Copies are appended, so the step keeps its own entities. Guides are left out.
  for (const OwnEntity& section : sections)
    entities.append(section.copy());
  if (path)
    entities.append(path.copy());
}

// --- extended data

namespace {

// Stored in drawings as the keys of the two records; under another name the existing data would
// not be found.
constexpr const wchar_t *kStartRecord = L"VxDbShLoftStartProfileData", *kEndRecord = L"VxDbShLoftEndProfileData";

}   // namespace

void VxDbImpShLoft::readExtendedData()
{
  ShLoftInputs& inputs = changeableInputs();
  for (const auto& [name, end] : {std::pair(kStartRecord, &inputs.start), {kEndRecord, &inputs.end}})
  {
    // Value 0 is the continuity and value 1 the magnitude, in the order in which writeExtendedData
    // puts them.
    const NamedXData found(*self(), name);
    *end = {found.at<Int16>(0), found.at<double>(1)};
  }
  inputs.options.readPeriodicXData(*self());
}

ErrorStatus VxDbImpShLoft::writeExtendedData()
{
  // The first error is kept, and the tests of `status` in the loop then skip the remaining
  // records.
  ErrorStatus status = inputs().options.writePeriodicXData(*self());
  // An end with default values is written as an empty record and not skipped, as skipping would
  // leave the values of an earlier state in place.
  for (const auto& [name, end] : {std::pair(kStartRecord, inputs().start), {kEndRecord, inputs().end}})
    if (!status && (end.continuity || end.magnitude != 0))
      status = NamedXData::write(*self(), name, {end.continuity, end.magnitude});
    else if (!status)
      status = NamedXData::write(*self(), name, {});
  return status;
}

void VxDbImpShLoft::listFields(VxDbFields& fields)
{
  // The base class reads the fields first, so the ends are then set on inputs that are already
  // complete.
  VxDbImpShFromProfile::listFields(fields);
  if (fields.isReading())
    readExtendedData();
}

// Some inputs are stored in the extended data, which tagged files contain after the step's own groups.
ErrorStatus VxDbImpShLoft::postDxfInObjectsFromVersion(VxDbDxfFiler* filer)
{
  // Comes before the base class call, which thus already finds the ends and periodic options in
  // the inputs.
  readExtendedData();
  return VxDbImpShFromProfile::postDxfInObjectsFromVersion(filer);
}

// --- the step

ErrorStatus VxDbImpShLoft::put(ShLoftInputs next, Changed changed)
{
  // New profiles are only stored, while the other changes build the body now. After a refusal the
  // extended data are not touched, so they still match the inputs in use.
  const ErrorStatus status = changed == Profiles ? setInputs(std::move(next)) : remake(std::move(next), changed == All);
  return status ? status : writeExtendedData();
}

void VxDbImpShLoft::list() const
{
  printLabelled(StepText::TextLine, StepText::Shape, loadResourceString(StepText::Loft));
  printLabelled(StepText::CountLine, StepText::Sections, inputs().sections.length());
  printLabelled(StepText::CountLine, StepText::Paths, inputs().path ? 1 : 0);
  printLabelled(StepText::CountLine, StepText::Guides, inputs().guides.length());
}

// --- the public class

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbShLoft, VxDbImpShLoft)

namespace {

VxDbLoftProfileData* newProfile(VxDbEntity* entity, const ShLoftInputs::End& end = {})
{
  // A null entity gives a null profile, which is how the functions below answer for an index
  // without a profile or a step without a path.
  auto profile = entity ? std::make_unique<VxDbLoftProfileData>(entity, true) : nullptr;
  if (profile)
  {
    profile->setContinuity(end.continuity);
    profile->setBulge(end.magnitude);
  }
  return profile.release();
}

}   // namespace

QUARNET_FORWARD(int VxDbShLoft::numCrossSections() const, inputs().sections.length())
QUARNET_FORWARD(int VxDbShLoft::numGuideCurves() const, inputs().guides.length())
QUARNET_FORWARD(VxDbEntity* VxDbShLoft::getPathEntity() const, inputs().path.get())
QUARNET_FORWARD(int VxDbShLoft::startContinuity() const, inputs().start.continuity)
QUARNET_FORWARD(int VxDbShLoft::endContinuity() const, inputs().end.continuity)
QUARNET_FORWARD(double VxDbShLoft::startMagnitude() const, inputs().start.magnitude)
QUARNET_FORWARD(double VxDbShLoft::endMagnitude() const, inputs().end.magnitude)
QUARNET_FORWARD(ErrorStatus VxDbShLoft::setStartContinuity(int continuity),
                setEnd(true, &ShLoftInputs::End::continuity, static_cast<Int16>(continuity)))
QUARNET_FORWARD(ErrorStatus VxDbShLoft::setEndContinuity(int continuity),
                setEnd(false, &ShLoftInputs::End::continuity, static_cast<Int16>(continuity)))
QUARNET_FORWARD(ErrorStatus VxDbShLoft::setStartMagnitude(double magnitude),
                setEnd(true, &ShLoftInputs::End::magnitude, magnitude))
QUARNET_FORWARD(ErrorStatus VxDbShLoft::setEndMagnitude(double magnitude),
                setEnd(false, &ShLoftInputs::End::magnitude, magnitude))

VxDbEntity* VxDbShLoft::getCrossSection(int index) const
{
  return LoftInputs::entityAt(imp()->inputs().sections, index);
}

VxDbEntity* VxDbShLoft::getGuideCurve(int index) const
{
  return LoftInputs::entityAt(imp()->inputs().guides, index);
}

VxDbLoftProfileData* VxDbShLoft::crossSection(int index) const
{
  const ShLoftInputs& inputs = imp()->inputs();
  const bool isLast = index == inputs.sections.length() - 1;
  // The same choice as in `build`: with a single section, index 0 gets the start shape.
  return newProfile(getCrossSection(index), index == 0 ? inputs.start : isLast ? inputs.end : ShLoftInputs::End());
}

VxDbLoftProfileData* VxDbShLoft::guide(int index) const
{
  return newProfile(getGuideCurve(index));
}

VxDbLoftProfileData* VxDbShLoft::path() const
{
  return newProfile(getPathEntity());
}

void VxDbShLoft::getCrossSections(VxArray<VxDbLoftProfileData*>& sections) const
{
  // Each call makes a new profile, which the caller has to delete.
  for (int i = 0; i < numCrossSections(); ++i)
    sections.append(crossSection(i));
}

void VxDbShLoft::getGuides(VxArray<VxDbLoftProfileData*>& guides) const
{
  for (int i = 0; i < numGuideCurves(); ++i)
    guides.append(guide(i));
}

ErrorStatus VxDbShLoft::setProfiles(const VxArray<VxDbLoftProfileData*>& sections,
                                    const VxArray<VxDbLoftProfileData*>& guides, const VxDbLoftProfileData* path)
{
  // Works on a copy, so profiles that `take` refuses leave the step as it was.
  ShLoftInputs next = imp()->inputs();
  const ErrorStatus status = next.take(sections, guides, path);
  return status ? status : imp()->put(std::move(next), VxDbImpShLoft::Profiles);
}

ErrorStatus VxDbShLoft::getLoftOptions(VxDbLoftOptions& options) const
{
  options.record() = imp()->inputs().options;
  return Velt::Ok;
}

ErrorStatus VxDbShLoft::setLoftOptions(const VxDbLoftOptions& options)
{
  // Profiles and ends are carried over, only the options change.
  ShLoftInputs next = imp()->inputs();
  next.options = options.record();
  return imp()->put(std::move(next), VxDbImpShLoft::Values);
}

bool VxDbShLoft::hasContinuity(bool ofSections, bool atStart) const
{
  const ShLoftInputs& inputs = imp()->inputs();
  // The shape of an end has a meaning only if neither a normal option nor ruled surfaces already
  // determine the sides, and only where the chosen list begins or ends with a point.
  return inputs.options.normal == VxDbLoftOptions::kNoNormal && !inputs.options.ruled &&
         inputs.endsInPoint(ofSections ? inputs.sections : inputs.guides, atStart);
}
