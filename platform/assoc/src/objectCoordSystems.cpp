// Coordinate systems of objects. They are stored in a record of the extension dictionary, with a name and sixteen numbers for each.

#include "objectCoordSystems.h"

#include "assocParams.h"
#include "dbDictionary.h"
#include "dbResbuf.h"
#include "writeAccess.h"

#include <map>

using Velt::ErrorStatus;

VXDB_DEFINE_CLASS(VxDbAssocObjectCoordSystemPE)

namespace {
constexpr const wchar_t* kRecordName = L"VELT_OBJECTCOORDSYSTEMS";
constexpr int kNameCode = 1, kNumberCode = 40;

using Systems = std::vector<std::pair<VxString, VxGeMatrix3d>>;

Systems read(const VxDbObject* object)
{
  Systems systems;
  const VxDbObjectPointer<VxDbDictionary> dictionary(object ? object->extensionDictionary() : VxDbObjectId());
  VxDbXrecord* record = nullptr;
  if (!dictionary || dictionary->getAt(kRecordName, record))
    return systems;
  resbuf* const chain = record->data();
  record->close();
  int number = 0;
  for (const resbuf* item = chain; item; item = item->next)
  {
    if (const VxString* name = item->get<VxString>())
    {
      systems.emplace_back(*name, VxGeMatrix3d());
      number = 0;
    }
    else if (const double* value = item->get<double>(); value && !systems.empty() && number < 16)
    {
      systems.back().second(number / 4, number % 4) = *value;
      ++number;
    }
  }
  vxutRelRb(chain);
  return systems;
}

ErrorStatus write(VxDbObject* object, const Systems& systems)
{
  VxResbufBuilder chain;
  for (const auto& [name, matrix] : systems)
  {
    chain.add(kNameCode, name);
    for (int i = 0; i < 16; ++i)
      chain.add(kNumberCode, matrix(i / 4, i % 4));
  }
  if (object->extensionDictionary().isNull())
  {
    const VxDbAssocWriteAccess writing(*object);
    if (const ErrorStatus status = object->createExtensionDictionary())
      return status;
  }
  const VxDbObjectPointer<VxDbDictionary> dictionary(object->extensionDictionary(), VxDb::kForWrite);
  if (!dictionary)
    return dictionary.status();
  VxDbXrecord* record = nullptr;
  if (dictionary->getAt(kRecordName, record, VxDb::kForWrite))
  {
    VxDbObjectId id;
    record = new VxDbXrecord;
    if (const ErrorStatus status = dictionary->setAt(kRecordName, record, id))
    {
      delete record;
      return status;
    }
  }
  resbuf* const data = chain.take();
  const ErrorStatus status = record->setData(data);
  vxutRelRb(data);
  record->close();
  return status;
}

template<class S>
auto named(S& systems, const VxString& name)
{
  return std::find_if(systems.begin(), systems.end(), [&](const auto& system) { return system.first == name; });
}
}   // namespace

bool VxDbAssocObjectCoordSystemPE::hasObjectCoordSystem(const VxDbObject* object, const VxString& name)
{
  const Systems systems = read(object);
  return named(systems, name) != systems.end();
}

ErrorStatus VxDbAssocObjectCoordSystemPE::getObjectCoordSystem(const VxDbObject* object, const VxString& name,
                                                               VxGeMatrix3d& matrix)
{
  matrix.setToIdentity();
  const Systems systems = read(object);
  const auto found = named(systems, name);
  if (found == systems.end())
    return Velt::NotFound;
  matrix = found->second;
  return Velt::Ok;
}

ErrorStatus VxDbAssocObjectCoordSystemPE::setObjectCoordSystem(VxDbObject* object, const VxString& name,
                                                               const VxGeMatrix3d& matrix)
{
  if (!object)
    return Velt::NoObject;
  Systems systems = read(object);
  const auto found = named(systems, name);
  if (found == systems.end())
    systems.emplace_back(name, matrix);
  else
    found->second = matrix;
  return write(object, systems);
}

void vxdbAssocTransformCoordSystems(VxDbObject* object, const VxGeMatrix3d& matrix)
{
  Systems systems = read(object);
  if (systems.empty())
    return;
  for (auto& system : systems)
    system.second = matrix * system.second;
  write(object, systems);
}
