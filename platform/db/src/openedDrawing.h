// openedDrawing.h
//
// What stays of a file after a drawing was opened from it: the records that nobody has read yet, and what this
// release does not know but has to write again. It belongs to the database as its record source.
//
// A binary file keeps its records on disk; a text file is held in memory until the drawing is read. They differ in one
// more point: an object of a binary file has its id while it is read, one of a text file gets it afterwards, or when
// somebody needs the object before it is finished.
#pragma once

#include "dbStub.h"
#include "drawingFile.h"
#include "dsRecord.h"
#include "headerFiling.h"

class OpenedDrawing : public VxDbRecordSource
{
public:
  explicit OpenedDrawing(VxDbDatabase& database) : m_database(database) {}
  // The drawing that the database was opened from, or null.
  static OpenedDrawing* of(const VxDbDatabase* database);

  Velt::ErrorStatus load(const VxDbObjectId& id) final;

  bool dataStoreFailed() const { return m_dataStoreFailed; }
  // The file that the drawing was opened from, as long as it has data that could not be read. A save over it would
  // destroy them.
  std::shared_ptr<const OpenedFile>& fileWithUnreadData() { return m_fileWithUnreadData; }
  const HeaderEntries& unknownHeader() const { return m_unknownHeader; }
  // The release of the text that the object was read from; null when it was no text.
  struct Release
  {
    VxDb::VxDbDwgVersion version = 0;
    int maintenance = 0;
  };
  virtual const Release* releaseOfText(UInt64 handle) const;
  // New records of the data store with what the file has for an object.
  virtual std::vector<VxDsPtr<VxDsRecord>> recordsOf(UInt64 handle) = 0;

protected:
  // Makes a stub for every object of the file; the order of the rows gives the record numbers. Owners that own each
  // other in a circle are separated, so that every walk up the owners ends.
  struct Row
  {
    UInt64 handle = 0;
    UInt64 owner = 0;
    const StoredClass* cls = nullptr;
  };
  void makePlaces(const std::vector<Row>& rows);

  virtual const StoredClass& classOf(UInt32 record) const = 0;
  virtual StoredClass proxyClassOf(UInt32 record) const { return classOf(record); }
  // Runs the object's reader. False when the object cannot be used.
  virtual bool fill(VxDbObject& object, UInt32 record) = 0;
  virtual bool hasIdWhileRead() const = 0;

  VxDbDatabase& m_database;
  HeaderEntries m_unknownHeader;
  void noteDamagedDataStore(std::shared_ptr<const OpenedFile> file);

private:
  bool take(VxDbStub& stub, UInt32 record, VxDbObject* object);
  void revive(VxDbStub& stub);

  bool m_dataStoreFailed = false;
  std::shared_ptr<const OpenedFile> m_fileWithUnreadData;
  std::map<UInt32, VxDbObject*> m_halfRead;   // objects without id whose readers are running
  std::map<UInt64, Release> m_revivedTexts;
  int m_depth = 0;   // of objects that are read because another one needs them
};

class OpenedBinary final : public OpenedDrawing
{
public:
  OpenedBinary(VxDbDatabase& database, DrawingFile drawing);

  int version() const { return m_drawing.version; }
  int maintenance() const { return m_drawing.maintenance; }
  // Objects from which others learn something while they are read, so that they must be read at once.
  std::vector<VxDbObjectId> objectsToReadAtOnce(bool withExtendedData) const;
  bool hasTexts() const;
  std::vector<VxDsPtr<VxDsRecord>> recordsOf(UInt64 handle) override;

  // The record as it lies in the file, checksum included; BadRecord when the file does not give it.
  Velt::ErrorStatus copyRecord(UInt32 record, StoredObject& object, std::vector<UInt8>& bytes);
  const StoredClass& classOf(UInt32 record) const override { return m_drawing.classes[m_drawing.objects[record].cls]; }

protected:
  bool fill(VxDbObject& object, UInt32 record) override;
  bool hasIdWhileRead() const override { return true; }

private:
  DrawingFile m_drawing;
  // Records are small and mostly wanted in their order: the file is read by larger pieces.
  std::vector<UInt8> m_piece;
  UInt64 m_pieceOffset = 0;
};
