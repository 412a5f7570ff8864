/*
 * Lets associative actions read and write the sizes of extruded, swept and revolved surfaces by
 * name. Each provider gives the shared base a surface class and a table of names with a read and a
 * write function. The base looks a name up in this table first, and passes names that it does not
 * find to the property provider. The table functions cast the object without checking it, so
 * getValue and setValue test its class before they call them.
 */
#include "surfaceValueProviders.h"

#include "actionParamNames.h"
#include "surfaces/sweeps/dbImpExtrudedSurface.h"
#include "surfaces/sweeps/dbImpRevolvedSurface.h"

#include <algorithm>
#include <cmath>

using Velt::ErrorStatus;
using Provider = VxDbAssocSurfaceValueProvider;

QUARNET_DEFINE_CLASS(VxDbAssocExtrudedSurfaceValueProviderPE)
QUARNET_DEFINE_CLASS(VxDbAssocRevolvedSurfaceValueProviderPE)
QUARNET_DEFINE_CLASS(VxDbAssocSweptSurfaceValueProviderPE)

const SurfaceSize* Provider::find(const VxString& name) const
{
  // The result points into m_sizes, which stays as the constructor filled it, so the pointer is
  // good as long as the provider lives.
  const auto found =
    std::find_if(m_sizes.begin(), m_sizes.end(), [&](const SurfaceSize& size) { return name == size.name; });
  return found == m_sizes.end() ? nullptr : &*found;
}

// For a name in the table the answer does not depend on the object. getValue can still refuse the
// same name with InvalidInput, if the object is null or of another class.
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
  // Cleared first, so that a refused call does not leave the caller with a former value.
  value = VxDbEvalVariant();
  // This test also stands before the fallback, so even ordinary properties are refused for objects
  // of another class.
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
  // A value that cannot be read as a number gives WrongKind, and the surface is not touched.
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
  // A length has no sign: the vectors (0, 0, 5) and (0, 0, -5) both read as 5.
  return impOf<VxDbExtrudedSurface>(object).vector().length();
}

// A negative height reverses the direction. The surface then has this height, so setting it again must not reverse the
// direction once more.
ErrorStatus setHeight(VxDbObject& object, double value)
{
  // Example: the height is 5 and -3 is set. 3 differs from 5, so setHeight runs. The surface then
  // reads 3, and a second -3 ends here.
  return std::abs(value) == height(object) ? Velt::Ok : impOf<VxDbExtrudedSurface>(object).setHeight(value, false);
}

// The option is a template argument, so each instance is a plain function without state, as the
// function pointers in SurfaceSize require.
template<class Surface, double VxDbImpSweepOptions::*option>
double sweepOption(const VxDbObject& object)
{
  return impOf<Surface>(object).inputs().options.*option;
}

template<class Surface, double VxDbImpSweepOptions::*option>
ErrorStatus setSweepOption(VxDbObject& object, double value)
{
  auto& surface = impOf<Surface>(object);
  // The surface takes only a complete set of options, so the present ones are copied and one is
  // replaced. The others keep their values.
  VxDbImpSweepOptions options = surface.inputs().options;
  options.*option = value;
  return surface.setSweepOptions(options, false);
}

template<class Surface, double VxDbImpSweepOptions::*option>
SurfaceSize sizeByOption(const wchar_t* name)
{
  return {name, sweepOption<Surface, option>, setSweepOption<Surface, option>};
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

// The height comes from the extrusion vector and not from the sweep options, hence its own pair of
// functions.
VxDbAssocExtrudedSurfaceValueProviderPE::VxDbAssocExtrudedSurfaceValueProviderPE()
  : VxDbAssocSurfaceValueProvider(
      VxDbExtrudedSurface::desc,
      {{ActionParam::kExtrusionHeight, height, setHeight},
       sizeByOption<VxDbExtrudedSurface, &VxDbImpSweepOptions::draftAngle>(ActionParam::kExtrusionTaperAngle)})
{}

VxDbAssocSweptSurfaceValueProviderPE::VxDbAssocSweptSurfaceValueProviderPE()
  : VxDbAssocSurfaceValueProvider(
      VxDbSweptSurface::desc,
      {sizeByOption<VxDbSweptSurface, &VxDbImpSweepOptions::alignAngle>(ActionParam::kRotationAngle),
       sizeByOption<VxDbSweptSurface, &VxDbImpSweepOptions::scaleFactor>(ActionParam::kScaleFactor),
       sizeByOption<VxDbSweptSurface, &VxDbImpSweepOptions::twistAngle>(ActionParam::kTwistAngle)})
{}

VxDbAssocRevolvedSurfaceValueProviderPE::VxDbAssocRevolvedSurfaceValueProviderPE()
  : VxDbAssocSurfaceValueProvider(VxDbRevolvedSurface::desc,
                                  {{ActionParam::kRevolveAngle, revolveAngle, setRevolveAngle}})
{}
