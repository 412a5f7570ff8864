// dbDataStore.h
//
// Large data beside the objects of a drawing. A schema names a kind of record and its fields; records are attached to
// objects; the bytes of a record are read from the drawing file only when they are first needed.
//
// Interfaces are counted: every pointer that an operation returns carries one count, which the caller releases (VxDsPtr
// does it). Opens of a record are counted as well and never exclude each other.
#pragma once

#include "veltStatus.h"
#include "vxString.h"

#include <memory>
#include <utility>
#include <vector>

class VxDsRecord;
class VxDsSchema;

class IVxDsBase
{
public:
  virtual ~IVxDsBase();
};

class IVxDsCounted : public IVxDsBase
{
public:
  void addRef() const { ++m_count; }
  void release() const
  {
    if (--m_count == 0)
      delete this;
  }

protected:
  IVxDsCounted() = default;
  IVxDsCounted(const IVxDsCounted&) = delete;
  IVxDsCounted& operator=(const IVxDsCounted&) = delete;

private:
  mutable UInt32 m_count = 1;
};

// A smart pointer that holds one count of its object.
template<class T>
class VxDsPtr
{
public:
  VxDsPtr() = default;
  explicit VxDsPtr(T* handedOver) : m_object(handedOver) {}
  static VxDsPtr share(T* object)
  {
    if (object)
      object->addRef();
    return VxDsPtr(object);
  }
  VxDsPtr(const VxDsPtr& other) : m_object(other.m_object)
  {
    if (m_object)
      m_object->addRef();
  }
  VxDsPtr(VxDsPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
  VxDsPtr& operator=(VxDsPtr other) noexcept
  {
    std::swap(m_object, other.m_object);
    return *this;
  }
  ~VxDsPtr()
  {
    if (m_object)
      m_object->release();
  }

  T* get() const { return m_object; }
  T* operator->() const { return m_object; }
  T& operator*() const { return *m_object; }
  explicit operator bool() const { return m_object != nullptr; }

private:
  T* m_object = nullptr;
};

class VxDsLayout
{
public:
  int fieldIndex(const wchar_t* name) const;   // -1 when there is none

private:
  friend class VxDsSchema;
  std::vector<VxString> m_names;
};

struct VxDsFieldRef
{
  const VxDsLayout* layout = nullptr;
  int index = 0;
};

// The opened content of a record. Positions and sizes are in bytes.
class IVxDsData : public IVxDsCounted
{
public:
  virtual const VxDsLayout* layout() const = 0;
  virtual bool isEmpty() const = 0;   // a flag that the owner sets, whatever the fields hold
  virtual Velt::ErrorStatus setEmpty(bool empty) = 0;
  virtual UInt64 blobSize(const VxDsFieldRef& field) const = 0;
  // `got` is smaller than `count` if the data end before that.
  virtual Velt::ErrorStatus read(const VxDsFieldRef& field, void* buffer, UInt64 count, UInt64 position,
                                 UInt64& got) const = 0;
  virtual Velt::ErrorStatus write(const VxDsFieldRef& field, const void* buffer, UInt64 count, UInt64 position) = 0;
  virtual Velt::ErrorStatus setSize(const VxDsFieldRef& field, UInt64 size) = 0;
};

class IVxDsRecord : public IVxDsCounted
{
public:
  virtual const VxDsSchema* schema() const = 0;
  virtual bool isNull() const = 0;                                      // the record is attached to no object
  virtual Velt::ErrorStatus openData(int mode, IVxDsData*& data) = 0;   // 1 read, 2 write
  virtual Velt::ErrorStatus getWriteAccess(IVxDsData*& data) = 0;       // turns a read access into a write access
  virtual Velt::ErrorStatus returnToRead() = 0;
  virtual void close() = 0;   // ends one access: a write access if there is one, otherwise a read access
};

class VxDsSchema
{
public:
  static constexpr int kBlob = 15;   // the only property type whose fields hold data

  struct Property
  {
    VxString name;
    int type = 0;
    int flags = 0;
  };

  explicit VxDsSchema(const wchar_t* name);
  const VxString& name() const { return m_name; }
  const VxDsLayout& layout() const { return m_layout; }
  const std::vector<Property>& properties() const { return m_properties; }
  bool isObjectDataAttribute() const { return m_objectData; }
  bool isLegacyAttribute() const { return m_legacy; }
  bool hasObjectIdProperty() const { return m_objectId; }
  IVxDsRecord* createRecord() const;   // attached to no object yet

private:
  friend class VxDsSchemaEditor;
  friend class VxDsSchemaManager;
  void add(const Property& property);   // does nothing if the name exists already

  VxString m_name;
  VxDsLayout m_layout;
  std::vector<Property> m_properties;
  bool m_objectData = false;
  bool m_legacy = false;
  bool m_objectId = false;
  bool m_committed = false;   // false while the schema is known only from a drawing
};

// Describes a new schema, which is valid from the commit on. The editor belongs to the manager and lives until
// newSchema makes the next one.
class IVxDsSchemaEditor
{
public:
  virtual ~IVxDsSchemaEditor();
  virtual Velt::ErrorStatus addProperty(const wchar_t* name, int type, int flags) = 0;
  virtual Velt::ErrorStatus treatAsObjectDataAttribute() = 0;
  virtual Velt::ErrorStatus treatAsLegacyAttribute() = 0;
  virtual Velt::ErrorStatus addObjectIdProperty() = 0;
  virtual Velt::ErrorStatus commit(VxDsSchema*& schema) = 0;
};

// The schemas of the process. They are never freed: modules keep pointers to theirs.
class VxDsSchemaManager
{
public:
  // AlreadyExists and a null editor if the name is in use.
  Velt::ErrorStatus newSchema(const wchar_t* name, IVxDsSchemaEditor*& editor);
  VxDsSchema* find(const wchar_t* name) const;
  size_t count() const { return m_schemas.size(); }
  // Returns the schema of a drawing's records: the existing one, or a plain one that a later newSchema completes.
  VxDsSchema* findOrAdopt(const wchar_t* name, const std::vector<VxDsSchema::Property>& properties);

private:
  std::vector<std::unique_ptr<VxDsSchema>> m_schemas;
  std::unique_ptr<IVxDsSchemaEditor> m_editor;   // one schema is described at a time
};

namespace VxDbDs {
VxDsSchemaManager* getVxDsSchemaManager();
Velt::ErrorStatus setSchemaTreatedAsObjectDataAttribute(IVxDsSchemaEditor* editor);
Velt::ErrorStatus setSchemaTreatedAsLegacyAttribute(IVxDsSchemaEditor* editor);
Velt::ErrorStatus addVxDbObjectIdPropertyToSchema(IVxDsSchemaEditor* editor);
}   // namespace VxDbDs

// A reference to one record, or to none.
class VxDsRecordReference
{
public:
  IVxDsRecord* record() const { return m_record.get(); }
  void set(IVxDsRecord* record) { m_record = VxDsPtr<IVxDsRecord>::share(record); }
  void reset() { m_record = {}; }
  bool holdsLiveRecord() const { return m_record && !m_record->isNull(); }

private:
  VxDsPtr<IVxDsRecord> m_record;
};

// The records that are attached to one object.
class VxDsRecordSet
{
public:
  VxDsRecordSet();
  VxDsRecordSet(const VxDsRecordSet&) = delete;
  VxDsRecordSet& operator=(const VxDsRecordSet&) = delete;
  ~VxDsRecordSet();

  std::vector<VxDsPtr<IVxDsRecord>> all() const;
  const std::vector<VxDsPtr<VxDsRecord>>& records() const { return m_records; }   // for saving
  std::vector<VxDsPtr<IVxDsRecord>> ofSchema(const wchar_t* schema) const;
  Velt::ErrorStatus attach(IVxDsRecord* record);   // AlreadyInDatabase if it is attached to an object
  Velt::ErrorStatus detach(IVxDsRecord* record);   // NotFound if it is not attached to this object
  Velt::ErrorStatus copyFrom(const VxDsRecordSet& source);

private:
  std::vector<VxDsPtr<VxDsRecord>> m_records;
};

class VxDbDatabase;
// True if the drawing's data store was damaged, so that its objects were loaded without their records.
bool vxdbiDSLoadFailed(const VxDbDatabase* database);
