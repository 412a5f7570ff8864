#include "surfaceValueProviders.h"

#include "actionParamNames.h"
#include "surfaces/dbImpExtrudedSurface.h"
#include "surfaces/dbImpRevolvedSurface.h"

#include <algorithm>
#include <cmath>

using Velt::ErrorStatus;
using Provider = VxDbAssocSurfaceValueProvider;

QUARNET_DEFINE_CLASS(VxDbAssocExtrudedSurfaceValueProviderPE)
QUARNET_DEFINE_CLASS(VxDbAssocRevolvedSurfaceValueProviderPE)

const SurfaceSize* Provider::find(const VxString& name) const
{
  const auto found =
    std::find_if(m_sizes.begin(), m_sizes.end(), [&](const SurfaceSize& size) { return name == size.name; });
  return found == m_sizes.end() ? nullptr : &*found;
}

bool Provider::canGetValue(const VxDbObject* object, const VxString& name)
{
  return find(name) || VxDbAssocObjectPropertyValueProviderPE::canGetValue(object, name);
}

bool Provider::canSetValue(const VxDbObject* object, const VxString& name)
{
  return find(name) || VxDbAssocObjectPropertyValueProviderPE::canSetValue(object, name);
}

ErrorStatus Provider::getValue(const VxDbObject* object, const VxString& name, VxDbEvalVariant& value)
{
  value = VxDbEvalVariant();
  if (!object || !object->isKindOf(m_surfaceClass()))
    return Velt::InvalidInput;
  const SurfaceSize* const size = find(name);
  if (!size)
    return VxDbAssocObjectPropertyValueProviderPE::getValue(object, name, value);
  value = size->read(*object);
  return Velt::Ok;
}

ErrorStatus Provider::setValue(VxDbObject* object, const VxString& name, const VxDbEvalVariant& value)
{
  if (!object || !object->isKindOf(m_surfaceClass()))
    return Velt::InvalidInput;
  const SurfaceSize* const size = find(name);
  if (!size)
    return VxDbAssocObjectPropertyValueProviderPE::setValue(object, name, value);
  double number = 0;
  return value.getNumber(number) ? size->write(*object, number) : Velt::WrongKind;
}

namespace {

template<class Surface>
auto& impOf(const VxDbObject& object)
{
  return *static_cast<const Surface&>(object).imp();
}

double height(const VxDbObject& object)
{
  return impOf<VxDbExtrudedSurface>(object).vector().length();
}

// A negative height turns the vector round, once: the surface then has that height.
ErrorStatus setHeight(VxDbObject& object, double value)
{
  return std::abs(value) == height(object) ? Velt::Ok : impOf<VxDbExtrudedSurface>(object).setHeight(value, false);
}

double taperAngle(const VxDbObject& object)
{
  return impOf<VxDbExtrudedSurface>(object).options().draftAngle;
}

ErrorStatus setTaperAngle(VxDbObject& object, double angle)
{
  auto& surface = impOf<VxDbExtrudedSurface>(object);
  VxDbImpSweepOptions options = surface.options();
  options.draftAngle = angle;
  return surface.setSweepOptions(options, false);
}

double revolveAngle(const VxDbObject& object)
{
  return impOf<VxDbRevolvedSurface>(object).inputs().angle;
}

ErrorStatus setRevolveAngle(VxDbObject& object, double angle)
{
  return impOf<VxDbRevolvedSurface>(object).setRevolveAngle(angle, false);
}

}   // namespace

VxDbAssocExtrudedSurfaceValueProviderPE::VxDbAssocExtrudedSurfaceValueProviderPE()
  : VxDbAssocSurfaceValueProvider(VxDbExtrudedSurface::desc,
                                  {{ActionParam::kExtrusionHeight, height, setHeight},
                                   {ActionParam::kExtrusionTaperAngle, taperAngle, setTaperAngle}})
{}

VxDbAssocRevolvedSurfaceValueProviderPE::VxDbAssocRevolvedSurfaceValueProviderPE()
  : VxDbAssocSurfaceValueProvider(VxDbRevolvedSurface::desc,
                                  {{ActionParam::kRevolveAngle, revolveAngle, setRevolveAngle}})
{}
