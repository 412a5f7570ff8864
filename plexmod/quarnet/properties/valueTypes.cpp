#include "valueTypes.h"

#include "rxMember.h"

namespace {

template<class T>
struct Tag
{
  const wchar_t* name;
  T value;
};

template<class T>
class Enumeration : public VxRxEnumType<T>
{
public:
  Enumeration(const wchar_t* name, std::initializer_list<Tag<T>> tags, int localizedName, int alternateName = 0)
    : VxRxEnumType<T>(name)
  {
    if (localizedName)
      this->attributes().add(new VxRxLocalizedNameAttribute(localizedName));
    if (alternateName)
      this->attributes().add(new VxRxAlternateLocalizedNameAttribute(alternateName));
    for (const Tag<T>& tag : tags)
      this->addTag(tag.name, tag.value);
  }
};

template<class Base, class T>
class WithText : public Base
{
public:
  using Text = VxString (*)(const T&);
  WithText(const wchar_t* name, Text text, VxRxMakeMembersFn makeMembers = nullptr)
    : Base(name, makeMembers), m_text(text)
  {}

  int toString(const void* value, wchar_t* buffer, size_t size) const override
  {
    return this->putText(m_text(*static_cast<const T*>(value)).c_str(), buffer, size);
  }

private:
  Text m_text;
};

template<class T>
using Plain = WithText<VxRxValueTypePOD<T>, T>;

// Options are never equal, so that setting them always has an effect, even if the values are the same as before.
template<class T>
class Options : public WithText<VxRxNonBlittableType<T>, T>
{
public:
  using WithText<VxRxNonBlittableType<T>, T>::WithText;
  bool equalTo(const void*, const void*) const override { return false; }
};

template<class T>
VxString pointerText(T* const& pointer)
{
  return VxString::format(L"%d", Int32(reinterpret_cast<std::intptr_t>(pointer)));
}

VxString trimText(const VxDbSurfaceTrimEdgeElement& trim)
{
  return VxString::format(L"%llx",
                          static_cast<unsigned long long>(reinterpret_cast<std::uintptr_t>(trim.objectId.stub())));
}

VxString sweepText(const VxDbSweepOptions& options)
{
  return VxString::format(L"draftAngle=%f twistAngle=%f scaleFactor=%f", options.draftAngle(), options.twistAngle(),
                          options.scaleFactor());
}

VxString loftText(const VxDbLoftOptions& options)
{
  return VxString::format(L"draftStartMag=%f draftEndMag=%f", options.draftStartMag(), options.draftEndMag());
}

}   // namespace

#define DEFINE_VALUE_TYPE(T, ...)                                                                                      \
  const VxRxValueType& VxRxValueType::Desc<T>::value()                                                                 \
  {                                                                                                                    \
    static const VxRxValueType& type = *new __VA_ARGS__;                                                               \
    return type;                                                                                                       \
  }

// The name of a tag is the name of the enumerator in the code.
#define TAG(Scope, name)                                                                                               \
  {                                                                                                                    \
    L## #Scope L"::" L## #name, Scope::name                                                                            \
  }
#define FREE_TAG(name)                                                                                                 \
  {                                                                                                                    \
    L## #name, name                                                                                                    \
  }

DEFINE_VALUE_TYPE(VxDbLoftedSurface::LoftSurfaceType,
                  Enumeration<VxDbLoftedSurface::LoftSurfaceType>(L"VxDbLoftedSurface::LoftSurfaceType",
                                                                  {TAG(VxDbLoftedSurface, kLoftSurf),
                                                                   TAG(VxDbLoftedSurface, kLoftBlendSurf),
                                                                   TAG(VxDbLoftedSurface, kLoftNetworkSurf)},
                                                                  0))
DEFINE_VALUE_TYPE(VxDbSurface::WireframeType,
                  Enumeration<VxDbSurface::WireframeType>(L"VxDbSurface::WireframeType",
                                                          {TAG(VxDbSurface, kIsolines), TAG(VxDbSurface, kIsoparms)},
                                                          795))
DEFINE_VALUE_TYPE(VxDbSection::State,
                  Enumeration<VxDbSection::State>(L"VxDbSection::State",
                                                  {TAG(VxDbSection, kPlane), TAG(VxDbSection, kBoundary),
                                                   TAG(VxDbSection, kVolume)},
                                                  556, 1067))
DEFINE_VALUE_TYPE(VxDbSectionGripMenuContext::State,
                  Enumeration<VxDbSectionGripMenuContext::State>(L"VxDbSectionGripMenuContext::State",
                                                                 {TAG(VxDbSectionGripMenuContext, kPlane),
                                                                  TAG(VxDbSectionGripMenuContext, kSlice),
                                                                  TAG(VxDbSectionGripMenuContext, kBoundary),
                                                                  TAG(VxDbSectionGripMenuContext, kVolume)},
                                                                 556, 1067))
DEFINE_VALUE_TYPE(VxDbHelix::ConstrainType,
                  Enumeration<VxDbHelix::ConstrainType>(L"VxDbHelix::ConstrainType",
                                                        {TAG(VxDbHelix, kTurnHeight), TAG(VxDbHelix, kTurns),
                                                         TAG(VxDbHelix, kHeight)},
                                                        564))
DEFINE_VALUE_TYPE(LoftedSurfaceNormalEnum,
                  Enumeration<LoftedSurfaceNormalEnum>(
                    L"LoftedSurfaceNormalEnum",
                    {FREE_TAG(kLoftedSurfaceRuled), FREE_TAG(kLoftedSurfaceSmooth), FREE_TAG(kLoftedSurfaceFirstNormal),
                     FREE_TAG(kLoftedSurfaceLastNormal), FREE_TAG(kLoftedSurfaceEndsNormal),
                     FREE_TAG(kLoftedSurfaceAllNormal), FREE_TAG(kLoftedSurfaceUseDraftAngles)},
                    693))
DEFINE_VALUE_TYPE(VxDbImpShPyramid::PyramidType,
                  Enumeration<VxDbImpShPyramid::PyramidType>(L"VxDbImpShPyramid::PyramidType",
                                                             {TAG(VxDbImpShPyramid, kCircumscribed),
                                                              TAG(VxDbImpShPyramid, kInscribed)},
                                                             820))
DEFINE_VALUE_TYPE(SubDMeshCreaseType,
                  Enumeration<SubDMeshCreaseType>(L"SubDMeshCreaseType",
                                                  {FREE_TAG(kMeshCreaseNone), FREE_TAG(kMeshCreaseAlways),
                                                   FREE_TAG(kMeshCreaseByLevel)},
                                                  765))
DEFINE_VALUE_TYPE(MaintainAssociativityTypeEnum,
                  Enumeration<MaintainAssociativityTypeEnum>(
                    L"MaintainAssociativityTypeEnum",
                    {FREE_TAG(kMaintainAssocYes), FREE_TAG(kMaintainAssocRemove), FREE_TAG(kMaintainAssocNo)}, 798))
DEFINE_VALUE_TYPE(ContinuityEnum,
                  Enumeration<ContinuityEnum>(L"ContinuityEnum",
                                              {FREE_TAG(kPositionG0), FREE_TAG(kTangentG1), FREE_TAG(kCurvatureG2)},
                                              406))
DEFINE_VALUE_TYPE(ContinuityNoG2Enum,
                  Enumeration<ContinuityNoG2Enum>(L"ContinuityNoG2Enum",
                                                  {{L"kPositionG0", ContinuityNoG2Enum::kPositionG0},
                                                   {L"kTangentG1", ContinuityNoG2Enum::kTangentG1}},
                                                  406))

DEFINE_VALUE_TYPE(VxDb3dProfile*, Plain<VxDb3dProfile*>(L"VxDb3dProfile *", pointerText<VxDb3dProfile>))
DEFINE_VALUE_TYPE(VxDbLoftProfile*, Plain<VxDbLoftProfile*>(L"VxDbLoftProfile *", pointerText<VxDbLoftProfile>))
DEFINE_VALUE_TYPE(VxDbSurfaceTrimEdgeElement,
                  Plain<VxDbSurfaceTrimEdgeElement>(L"VxDbSurfaceTrimEdgeElement", trimText,
                                                    VxDbSurfaceTrimEdgeElement::makeMembers))
DEFINE_VALUE_TYPE(VxDbSweepOptions,
                  Options<VxDbSweepOptions>(L"VxDbSweepOptions", sweepText, VxDbSweepOptions::makeMembers))
DEFINE_VALUE_TYPE(VxDbLoftOptions, Options<VxDbLoftOptions>(L"VxDbLoftOptions", loftText, VxDbLoftOptions::makeMembers))
