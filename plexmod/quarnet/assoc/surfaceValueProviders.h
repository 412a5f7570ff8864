// surfaceValueProviders.h
//
// Access to the sizes of surfaces by the names of the corresponding values of their actions, so that each can follow
// the other.
#pragma once

#include "assocActionBody.h"
#include "moduleClass.h"

#include <vector>

// The name of a size, and the functions that read and set it. Setting it here does not change the action.
struct SurfaceSize
{
  const wchar_t* name;
  double (*read)(const VxDbObject& surface);
  Velt::ErrorStatus (*write)(VxDbObject& surface, double value);
};

class QUARNET_API VxDbAssocSurfaceValueProvider : public VxDbAssocObjectPropertyValueProviderPE
{
public:
  bool canGetValue(const VxDbObject* object, const VxString& name) override;
  bool canSetValue(const VxDbObject* object, const VxString& name) override;
  Velt::ErrorStatus getValue(const VxDbObject* object, const VxString& name, VxDbEvalVariant& value) override;
  Velt::ErrorStatus setValue(VxDbObject* object, const VxString& name, const VxDbEvalVariant& value) override;

protected:
  VxDbAssocSurfaceValueProvider(VxRxDescFn surfaceClass, std::vector<SurfaceSize> sizes)
    : m_surfaceClass(surfaceClass), m_sizes(std::move(sizes))
  {}

private:
  const SurfaceSize* find(const VxString& name) const;

  VxRxDescFn m_surfaceClass;
  std::vector<SurfaceSize> m_sizes;
};

class QUARNET_API VxDbAssocExtrudedSurfaceValueProviderPE : public VxDbAssocSurfaceValueProvider
{
  QUARNET_CLASS(VxDbAssocExtrudedSurfaceValueProviderPE);

public:
  VxDbAssocExtrudedSurfaceValueProviderPE();
};

class QUARNET_API VxDbAssocSweptSurfaceValueProviderPE : public VxDbAssocSurfaceValueProvider
{
  QUARNET_CLASS(VxDbAssocSweptSurfaceValueProviderPE);

public:
  VxDbAssocSweptSurfaceValueProviderPE();
};

class QUARNET_API VxDbAssocRevolvedSurfaceValueProviderPE : public VxDbAssocSurfaceValueProvider
{
  QUARNET_CLASS(VxDbAssocRevolvedSurfaceValueProviderPE);

public:
  VxDbAssocRevolvedSurfaceValueProviderPE();
};
