/*
 * Builds one solid of a requested kind, with its history, and adds it to a drawing. A table pairs
 * the text of each kind with a function that shapes an empty solid. createSampleSolid looks up the
 * entry, switches on history recording, runs the function and posts the result. Kinds that need a
 * profile curve have functions of their own, while the others are lambdas in the table.
 */
#include "solidSamples.h"

#include "db3dSolid.h"
#include "dbConvert.h"
#include "dbCurves.h"
#include "dbImp3dSolid.h"
#include "hostHelpers.h"
#include "surfaces/options/dbLoftOptions.h"
#include "surfaces/options/dbRevolveOptions.h"
#include "surfaces/options/dbSweepOptions.h"

#include <cwchar>

using Velt::ErrorStatus;

QUARNET_DEFINE_CLASS(VxDb3dSolidPropCustomizationPE)

namespace {

VxDbCircle circle(double radius, const VxGePoint3d& center = VxGePoint3d())
{
  return VxDbCircle(center, VxGeVector3d::kZAxis, radius);
}

ErrorStatus extrude(VxDb3dSolid& solid)
{
  VxDbCircle profile = circle(2);
  VxDbSweepOptions options;
  return solid.createExtrudedSolid(&profile, VxGeVector3d::kZAxis, options);
}

ErrorStatus loft(VxDb3dSolid& solid)
{
  // The circles lie in parallel planes 0.0001 apart, so the loft has two distinct sections and
  // comes out almost flat.
  VxDbCircle upper = circle(1, {0, 0, 0.0001}), lower = circle(2);
  VxArray<VxDbEntity*> sections, guides;
  sections.append(&upper);
  sections.append(&lower);
  VxDbLoftOptions options;
  return solid.createLoftedSolid(sections, guides, nullptr, options);
}

ErrorStatus revolve(VxDb3dSolid& solid)
{
  VxDbCircle profile = circle(1);
  VxDbRevolveOptions options;
  // The axis is parallel to Y through x = 5. It stays 4 units clear of the circle of radius 1
  // around the origin, so the profile does not touch its own axis.
  return solid.createRevolvedSolid(&profile, {5, 0, 0}, VxGeVector3d::kYAxis, 2, 0, options);
}

ErrorStatus sweep(VxDb3dSolid& solid)
{
  VxDbCircle profile = circle(1);
  VxDbLine path({0, 0, 0}, {0, 0, 1});
  VxDbSweepOptions options;
  return solid.createSweptSolid(&profile, &path, options);
}

const struct
{
  const wchar_t* kind;
  ErrorStatus (*make)(VxDb3dSolid&);
} samples[] = {
  {L"{F09497B5-D749-4C49-A6B8-377B2E19DAEA}", [](VxDb3dSolid& solid) { return solid.createBox(1, 1, 1); }},
  {L"{3F3043C4-45B0-48FD-B5C7-CD7DE308D055}", [](VxDb3dSolid& solid) { return solid.imp()->createCone(1, 1, 1, 0); }},
  {L"{AB5F56AE-84D7-459F-B8E4-CE3AB9AAA79D}", [](VxDb3dSolid& solid) { return solid.createFrustum(1, 1, 1, 1); }},
  {L"{54DCDE1E-82C2-4CC6-93D2-CDB6BAB66D63}", [](VxDb3dSolid& solid) { return solid.createPyramid(1, 4, 1, 0); }},
  {L"{85F990A3-B999-4B54-B51C-12285EF699A9}", [](VxDb3dSolid& solid) { return solid.createSphere(1); }},
  {L"{0817807B-A8CA-4CEB-8667-377C4A855145}", [](VxDb3dSolid& solid) { return solid.createTorus(1, 1); }},
  {L"{0C150FCE-51EB-4882-99FC-58563430EA7B}", [](VxDb3dSolid& solid) { return solid.createWedge(1, 1, 1); }},
  {L"{1916D077-D7E8-442D-B801-20A09BE68B76}", extrude},
  {L"{AFF3D134-574E-4F11-96F2-3204F340B5EA}", loft},
  {L"{B2703319-69D4-4DC9-BEF4-0F53439C440D}", revolve},
  {L"{1B25232D-9DD7-46DA-8666-3AF0FB82F44B}", sweep},
};

}   // namespace

bool VxDb3dSolidPropCustomizationPE::subTypesOff()
{
  // Without internal services the answer is false. The setting is compared without regard to case.
  return hostInternalServices() && !wcscasecmp(hostInternalServices()->solidSubTypes().c_str(), L"Off");
}

bool VxDb3dSolidPropCustomizationPE::createSampleSolid(VxDbDatabase* db, void*, void*, VxDbObjectId& id,
                                                       const VxString& kind)
{
  if (!db || associativePersistenceIsOff())
    return false;
  for (const auto& sample : samples)
  {
    // This comparison is exact, so a GUID in small letters matches no entry and the function ends
    // with false.
    if (std::wcscmp(sample.kind, kind.c_str()))
      continue;
    auto solid = std::make_unique<VxDb3dSolid>();
    // Recording has to be on before the shape is made, or the making would not enter the history.
    // The first status other than Ok ends the chain, and the solid is then deleted with its
    // unique_ptr.
    if (solid->setRecordHistory(true) || sample.make(*solid) || vxdbPostToDb(solid.get(), db))
      return false;
    id = solid->objectId();
    // The database owns the solid once it is posted, so it is closed here and must not be deleted.
    solid.release()->close();
    return true;
  }
  return false;
}
