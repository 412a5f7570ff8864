// An entity that uses all that files offer: fields of every kind, references, a large body that lies in the data
// store and is loaded when somebody asks for it, and the hooks of saving and reading.
#pragma once

#include "dbDatabase.h"
#include "dbImpEntity.h"

#include <string>

class ImpBrick : public VxDbImpEntity
{
public:
  explicit ImpBrick(VxDbEntity* self) : VxDbImpEntity(self) {}

  Velt::ErrorStatus dwgOutFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dwgInFields(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus dxfOutFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus dxfInFields(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus preDecomposeToCurrentVersion(bool& changed) override;
  Velt::ErrorStatus preRecomposeFromCurrentVersion(bool& changed) override;
  Velt::ErrorStatus preDwgToVersion(VxDbDwgFiler* filer) override;
  Velt::ErrorStatus preDxfToVersion(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus postDxfInObjectsFromVersion(VxDbDxfFiler* filer) override;
  Velt::ErrorStatus decomposeForSave(VxDb::VxDbDwgVersion version, VxDbObject*& replacement,
                                     VxDbObjectId& replacementId, bool& exchangeXData) override;

  const std::string& body();
  void setBody(std::string text);

  double size = 0;
  VxString name;
  VxDbObjectId partner;   // hard pointer
  VxDbObjectId child;     // hard owner; releases before 26 know it only by a round-trip section
  std::string extra;      // only the hooks of the current release save it

  enum Behaviour : Int32 {
    normal,
    opensPartner,     // while it is read
    findsSuccessor,   // likewise: a Brick named "successor" takes its place
    refusesRecord,    // its reader answers that the record is newer
    changesOthers,    // while it is written: renames its partner and adds a Brick as its child
    becomesSmaller    // in earlier releases: a Brick of size -1 stands for it
  };
  Int32 behaviour = normal;

private:
  VxDsPtr<IVxDsRecord> record(bool create);
  Velt::ErrorStatus saveBody();
  void changeOthers();
  Velt::ErrorStatus sendChildAround(VxDb::VxDbDwgVersion version);
  void takeChildBack(VxDb::VxDbDwgVersion version);

  std::string m_body;
  bool m_hasBody = false;
  bool m_bodyChanged = false;
};

class Brick : public VxDbEntity
{
  VXDB_CLASS_WITH_IMP(Brick)
public:
  Brick() { makeImp<ImpBrick>(this); }
  ImpBrick* brick() const { return static_cast<ImpBrick*>(imp()); }

  static void enroll();
  static VxDbObjectId add(VxDbDatabase& database, double size, const wchar_t* name = L"");
  static ImpBrick* at(const VxDbObjectId& id);   // loaded, and left closed
  static int read;                               // how many were read so far
};
