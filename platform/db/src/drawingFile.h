// drawingFile.h
//
// The binary form of a drawing: one file with a directory of sections, each with a checksum. All numbers are
// little-endian.
//
//   start      magic, revision of this layout, release of the drawing, directory
//   OBJS       the bytes that the objects wrote, one after the other
//   BLOB       the large data of the data store, likewise
//   CLAS       the classes of the objects
//   OMAP       a row for every object: handle, owner, class, and its range in OBJS
//   HEAD       the settings of the drawing
//   DSSC DSRC  schemas of the data store; a row for every record: object, schema, and places in BLOB
//
// Opening reads everything but OBJS and BLOB. Every row that a file claims is checked against the sizes that are
// really there, and nothing is allocated by a count that was read.
#pragma once

#include "dbDataStore.h"
#include "dbMemoryFiler.h"
#include "storedBytes.h"

#include <array>
#include <map>

class ReplacingFile;
class VxDsRecord;

// The beginning of the file, byte for byte.
struct FileStart
{
  static constexpr char kDrawingMagic[8] = {'V', 'X', 'D', 'R', 'A', 'W', '\x1a', '\n'};
  struct Section
  {
    char tag[4];
    UInt32 checksum;
    UInt64 offset;
    UInt64 length;
  };

  char magic[8];
  UInt32 revision;
  UInt32 version;
  UInt32 maintenance;
  UInt32 checksum;   // of the directory
  std::array<Section, 8> directory;
};
static_assert(sizeof(FileStart) == 24 + 8 * 24, "no padding");

struct StoredRange
{
  UInt64 offset = 0;   // in the section while the file is written, in the file once it is opened
  UInt64 length = 0;
  UInt32 checksum = 0;
};

// What a drawing stores about a class, so that its objects can be kept where the class is not known.
struct StoredClass
{
  VxString name;
  VxString dxfName;
  VxString application;
  int proxyFlags = 0;
  bool isEntity = false;
  bool isText = false;   // the records are tagged text that came with a text drawing
  int version = 0;       // release that the records were written for
  int maintenance = 0;
};
bool operator<(const StoredClass& a, const StoredClass& b);
void vxdbStoredClassOut(VxDbDwgFiler& filer, const StoredClass& cls);
void vxdbStoredClassIn(VxDbDwgFiler& filer, StoredClass& cls);

// Registers the schema of a drawing's records. Null if there are too many schemas or properties: schemas are never
// freed, so their number is limited.
VxDsSchema* vxdbAdoptSchema(const VxString& name, const std::vector<VxDsSchema::Property>& properties);

struct StoredObject
{
  enum Flags : UInt8 { hasExtendedData = 1, listsReferences = 2 };   // recordReferences.h
  UInt64 handle = 0;
  UInt64 owner = 0;
  UInt32 cls = 0;
  UInt8 flags = 0;
  StoredRange range;
};

constexpr size_t kStoredObjectSize = 41;   // bytes of a row in OMAP, which has the fields in this order

struct StoredDsRecord
{
  UInt64 object = 0;
  VxDsSchema* schema = nullptr;
  bool isEmptyMarked = false;
  std::vector<StoredRange> fields;
};

class DrawingFileWriter
{
public:
  // The file must be open. The caller commits it after finish().
  DrawingFileWriter(ReplacingFile& file, VxDb::VxDbDwgVersion version, int maintenance);

  UInt32 classNumber(const StoredClass& cls);
  // Adds an object, or replaces the one with the same handle, and fills in its range. isCopy: the record was copied
  // unchanged from another file and keeps its checksum, so that damage is still noticed.
  void addObject(StoredObject object, const std::vector<UInt8>& bytes, bool isCopy = false);
  // Must be called after the last addObject.
  void addRecord(UInt64 object, const VxDsRecord& record);
  void finish(const VxDbMemoryBuffer& header);

private:
  struct Section
  {
    char tag[4];
    StoredRange range;
  };
  void addSection(const char* tag, const VxDbMemoryBuffer& content);
  void closeSection(const char* tag);   // it has everything that was written since the last section
  void endObjects();
  StoredRange append(const StoredBytes& bytes);

  ReplacingFile& m_file;
  int m_version = 0;
  int m_maintenance = 0;
  UInt64 m_sectionStart = 0;
  std::vector<Section> m_sections;
  std::map<StoredClass, UInt32> m_classes;
  std::vector<const StoredClass*> m_classesInOrder;
  std::map<UInt64, StoredObject> m_objects;
  VxDbMemoryDwgFiler m_recordRows;
  std::map<const VxDsSchema*, UInt32> m_schemas;
  std::vector<const VxDsSchema*> m_schemasInOrder;
};

struct DrawingFile
{
  // CannotOpenFile, or BadRecord if the file is no drawing or too damaged. A damaged data store only sets
  // dataStoreFailed.
  static Velt::ErrorStatus open(const wchar_t* path, DrawingFile& drawing);

  std::shared_ptr<const OpenedFile> file;
  int version = 0;
  int maintenance = 0;
  std::vector<StoredClass> classes;
  std::vector<StoredObject> objects;
  std::vector<StoredDsRecord> records;
  VxDbMemoryBuffer header;
  bool dataStoreFailed = false;
};
