// An entity that uses everything that drawing files offer: fields of every kind, references, a large body that stays in
// the data store until it is first needed, and the hooks that run before and after saving and reading.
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
  VxDbObjectId child;     // hard owner; files for releases before 26 keep it in a round-trip section
  std::string extra;      // saved as extended data by the hooks for the current release

  enum Behaviour : Int32 {
    normal,
    opensPartner,     // while it is read
    findsSuccessor,   // while it is read, a Brick named "successor" replaces it
    refusesRecord,    // its reader reports that the record comes from a newer release
    changesOthers,    // while it is saved, renames its partner and adds a Brick as its child
    becomesSmaller    // saved for an earlier release, it is replaced by a Brick of size -1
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
  static int read;                               // number of bricks that were read so far
};
