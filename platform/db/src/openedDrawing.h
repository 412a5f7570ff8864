// openedDrawing.h
//
// What remains of a file after a drawing was opened from it: the records that have not been read yet, and data that
// this release does not know but must write again. It belongs to the database as its record source.
//
// The records of a binary file are kept until the drawing is closed, those of a text file until all of them have been
// read. There is one more difference: an object of a binary file has its id while it is being read. One of a text file
// gets its id afterwards, or earlier if another object needs it.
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
  // Returns new records of the data store for an object, with the data from the file.
  virtual std::vector<VxDsPtr<VxDsRecord>> recordsOf(UInt64 handle) = 0;

protected:
  // Makes a stub for every object of the file; the order of the rows gives the record numbers. If owners own each other
  // in a circle, the circle is broken, so that going from owner to owner always ends.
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
  int m_depth = 0;   // number of objects that are being read because another one needs them
};

class OpenedBinary final : public OpenedDrawing
{
public:
  OpenedBinary(VxDbDatabase& database, DrawingFile drawing);

  int version() const { return m_drawing.version; }
  int maintenance() const { return m_drawing.maintenance; }
  // Returns the objects that must be read at once, because modules do work while they are read on which other objects
  // depend.
  std::vector<VxDbObjectId> objectsToReadAtOnce(bool withExtendedData) const;
  bool hasTexts() const;
  std::vector<VxDsPtr<VxDsRecord>> recordsOf(UInt64 handle) override;

  // Returns a record with its checksum, unchanged from the file. BadRecord if the file cannot be read.
  Velt::ErrorStatus copyRecord(UInt32 record, StoredObject& object, std::vector<UInt8>& bytes);
  const StoredClass& classOf(UInt32 record) const override { return m_drawing.classes[m_drawing.objects[record].cls]; }

protected:
  bool fill(VxDbObject& object, UInt32 record) override;
  bool hasIdWhileRead() const override { return true; }

private:
  DrawingFile m_drawing;
  // The part of the file that copyRecord read last. Records are small and mostly read in order, so larger pieces are
  // faster.
  std::vector<UInt8> m_piece;
  UInt64 m_pieceOffset = 0;
};
