// textDrawing.h
//
// The text form of a drawing: tagged data in sections HEADER, CLASSES, OBJECTS and DATASTORE. Every object starts
// with group 0, the name of its class in such files, and its handle.
#pragma once

#include "openedDrawing.h"

#include <string>

class TextDrawingWriter
{
public:
  TextDrawingWriter(VxDbDatabase& database, VxDb::VxDbDwgVersion version, int maintenance)
    : m_database(database), m_version(version), m_maintenance(maintenance)
  {}

  // Adds an object, or replaces the one with the same handle.
  void addObject(UInt64 handle, const StoredClass& cls, std::string groups);
  void addRecord(UInt64 object, const VxDsRecord& record);
  Velt::ErrorStatus finish(ReplacingFile& file, const HeaderEntries& header);

private:
  const VxString& nameOf(const StoredClass& cls);

  struct Object
  {
    VxString name;
    std::string groups;
  };
  VxDbDatabase& m_database;
  VxDb::VxDbDwgVersion m_version = 0;
  int m_maintenance = 0;
  std::map<VxString, StoredClass> m_classes;   // by the name in the file
  std::map<UInt64, Object> m_objects;
  std::map<VxString, const VxDsSchema*> m_schemas;
  std::string m_records;
  Velt::ErrorStatus m_status = Velt::Ok;
};

class OpenedText final : public OpenedDrawing
{
public:
  // CannotOpenFile, or BadRecord for what is no tagged text or has no objects.
  static Velt::ErrorStatus open(const wchar_t* path, VxDbDatabase& database, std::unique_ptr<OpenedText>& drawing);

  const Release& release() const { return m_release; }
  const Release* releaseOfText(UInt64 handle) const override;
  std::vector<VxDsPtr<VxDsRecord>> recordsOf(UInt64 handle) override;
  void forgetText();   // once every object has been read

protected:
  const StoredClass& classOf(UInt32 record) const override { return *m_objects[record].cls; }
  StoredClass proxyClassOf(UInt32 record) const override;
  bool fill(VxDbObject& object, UInt32 record) override;
  bool hasIdWhileRead() const override { return false; }

private:
  struct Object
  {
    UInt64 handle = 0;
    UInt64 owner = 0;
    const StoredClass* cls = nullptr;
    std::string_view groups;
  };
  struct Entry   // from one group 0 to the next
  {
    std::string_view name;
    std::string_view groups;
  };
  using OpenedDrawing::OpenedDrawing;
  bool split(std::map<std::string, std::vector<Entry>>& sections) const;
  bool readRelease(const std::vector<Entry>& header);
  HeaderEntries readHeader(const std::vector<Entry>& entries) const;
  void readClasses(const std::vector<Entry>& entries);
  bool readPlaces(const std::vector<Entry>& entries);
  bool readDataStore(const std::vector<Entry>& entries);   // false when something of it is lost
  bool readStored(const Entry& entry);
  const StoredClass* classByName(const VxString& name);

  std::string m_text;
  Release m_release{VxDb::kCurrentDwgVersion, VxDb::kCurrentMaintenanceVersion};
  std::map<VxString, StoredClass> m_classes;
  std::vector<Object> m_objects;
  std::map<UInt64, std::vector<VxDsPtr<VxDsRecord>>> m_records;
};
