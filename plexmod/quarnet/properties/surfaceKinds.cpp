#include "surfaceKinds.h"

#include "assocActionBody.h"
#include "hostHelpers.h"
#include "memberOverrules.h"
#include "surfaces/lofts/dbLoftedSurface.h"

using Velt::ErrorStatus;

namespace {

struct Kind
{
  const wchar_t* className;
  int name = 0;       // text number for the name of the class
  int typeName = 0;   // text number for the way in which it was made
  int number = 0;     // identifies the action to other programs
};
constexpr Kind kUnnamed{L""};

// Indexed by the type of the loft. Plain lofts are distinguished further by textIdOfLoft.
const Kind kLofted[] = {
  {L"VxDbLoftedSurface", 674}, {L"VxDbLoftBlendSurface", 788, 789}, {L"VxDbLoftNetworkSurface", 803, 804}};

const Kind kMade[] = {
  {L"VxDbAssocOffsetSurfaceActionBody", 784, 785, 1}, {L"VxDbAssocNetworkSurfaceActionBody", 0, 0, 5},
  {L"VxDbAssocBlendSurfaceActionBody", 0, 0, 2},      {L"VxDbAssocPatchSurfaceActionBody", 786, 787, 3},
  {L"VxDbAssocFilletSurfaceActionBody", 805, 806, 4}, {L"VxDbAssocExtendSurfaceActionBody", 811, 812, 6}};

const Kind& kindByAction(const VxDbObjectId& actionBody)
{
  for (const Kind& kind : kMade)
    if (isObjectOfClass(actionBody, kind.className))
      return kind;
  return kUnnamed;
}

const Kind& kindOf(const VxDbSurface& surface)
{
  const auto* const loft = vxrxCast<VxDbLoftedSurface>(&surface);
  return loft ? kLofted[loft->loftSurfaceType()] : kindByAction(activeCreationActionBody(surface));
}

ErrorStatus className(const VxDbSurface& surface, VxString& text)
{
  const Kind& kind = kindOf(surface);
  if (!kind.name)
    return Velt::NotApplicable;
  text = vxrxCast<VxDbLoftedSurface>(&surface)
           ? VxString(kind.className)
           : VxString::format(L"Surface (%ls)", activeCreationActionBody(surface).objectClass()->name());
  return Velt::Ok;
}

ErrorStatus localizedName(const VxDbSurface& surface, VxString& text)
{
  return VxRxResourceLoader::loadString(&surface, kindOf(surface).name, 0, text);
}

}   // namespace

void overruleSurfaceNames(VxRxMemberCollectionBuilder& builder)
{
  overruleInherited(builder, L"ClassName", new ComputedText<VxDbSurface, className>);
  overruleInherited(builder, L"LocalizedName", new ComputedText<VxDbSurface, localizedName>);
}

VxDbObjectId activeCreationActionBody(const VxDbSurface& surface)
{
  return VxDbAssocActionBodyUtils::getCreationActionBodyOnObject(&surface);
}

int textIdOfLoft(int sectionCount, int guideCount, bool hasPath)
{
  constexpr int kNone = 0, kAcrossSections = 668, kAlongPath = 669, kAlongGuides = 670;
  if (sectionCount == 0 || (guideCount > 0 && hasPath))
    return kNone;
  return guideCount > 0 ? kAlongGuides : hasPath ? kAlongPath : kAcrossSections;
}

ErrorStatus surfaceTypeName(const VxDbSurface& surface, VxString& name)
{
  const struct
  {
    const wchar_t* surface;
    int text;
  } kinds[] = {
    {L"VxDbExtrudedSurface", 650}, {L"VxDbNurbSurface", 671},  {L"VxDbPlaneSurface", 654},
    {L"VxDbRevolvedSurface", 652}, {L"VxDbSweptSurface", 651},
  };
  int text = kindOf(surface).typeName;
  if (const auto* const loft = vxrxCast<VxDbLoftedSurface>(&surface); loft && !text)
  {
    constexpr int kAnyLoft = 653;
    text = textIdOfLoft(loft->numCrossSections(), loft->numGuideCurves(), loft->getPathEntity() != nullptr);
    text = text ? text : kAnyLoft;
  }
  for (const auto& kind : kinds)
    if (surface.isKindOf(vxrxFindVxRxClass(kind.surface)))
      text = kind.text;
  return text ? VxRxResourceLoader::loadString(&surface, text, 0, name) : Velt::Ok;
}

int creationActionTypeOf(const VxDbObjectId& actionBody)
{
  return kindByAction(actionBody).number;
}
