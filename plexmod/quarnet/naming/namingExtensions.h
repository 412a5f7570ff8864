// namingExtensions.h
//
// Extensions for the classes whose objects store ids of the naming manager. A dependency stores the id of a sub-entity,
// and an action its used ids. Action bodies and parameters have ids among their data, and entities with a kernel body
// have them on faces, edges and vertices.
#pragma once

#include "assocDependency.h"
#include "dbAssocPersSubentManagerPE.h"
#include "dbExtensions.h"

#define NAMING_EXTENSION(Name)                                                                                         \
  QUARNET_CLASS(Name);                                                                                                 \
  Velt::ErrorStatus collectPersSubentNamingData(const VxDbObject* object, VxArray<UInt32>& stepIds,                    \
                                                VxArray<UInt32>& persSubentIds) override;                              \
  Velt::ErrorStatus clonePersSubentNamingData(VxDbObject* object, VxDbAssocPersSubentManagerCloner* cloner) override

class VxDbAssocGeomDependencyPersSubentManagerPE : public VxDbAssocPersSubentManagerPE
{
  NAMING_EXTENSION(VxDbAssocGeomDependencyPersSubentManagerPE);
};

class VxDbAssocActionPersSubentManagerPE : public VxDbAssocPersSubentManagerPE
{
  NAMING_EXTENSION(VxDbAssocActionPersSubentManagerPE);
};

class VxDbAssocActionBodyPersSubentManagerPE : public VxDbAssocPersSubentManagerPE
{
  NAMING_EXTENSION(VxDbAssocActionBodyPersSubentManagerPE);
};

class VxDbAssocActionParamPersSubentManagerPE : public VxDbAssocPersSubentManagerPE
{
  NAMING_EXTENSION(VxDbAssocActionParamPersSubentManagerPE);
};

class VxDbAssocKelBasedEntityPersSubentManagerPE : public VxDbAssocPersSubentManagerPE
{
  NAMING_EXTENSION(VxDbAssocKelBasedEntityPersSubentManagerPE);
};

class VxDbAssocSolidPersSubentManagerPE : public VxDbAssocKelBasedEntityPersSubentManagerPE
{
  QUARNET_CLASS(VxDbAssocSolidPersSubentManagerPE);
};

// Tells whether two entities were made in the same way. This is the case if one mapping converts all ids of the first
// entity to those of the second.
class VxDbAssocKelBasedEntityEquivalencePE : public VxDbAssocObjectEquivalencePE
{
  QUARNET_CLASS(VxDbAssocKelBasedEntityEquivalencePE);
  bool isEquivalentWith(const VxDbObject* first, const VxDbObject* second, const VxDbObject* context) override;
};

// The revision number of entities with a kernel body.
class VxDbKelBasedEntityRevisionGuidPE : public VxDbRevisionGuidPE
{
  QUARNET_CLASS(VxDbKelBasedEntityRevisionGuidPE);
  bool isEnabled(VxDbObject* object) override;
  GUID revisionGuid(VxDbObject* object) override;
  Velt::ErrorStatus enable(VxDbObject* object, bool on) override;
  Velt::ErrorStatus generateDifferent(VxDbObject* object) override;
};

#undef NAMING_EXTENSION
