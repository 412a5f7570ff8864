// dbImpProfileSurface.h
//
// What surfaces have in common that keep the profile they were made from. The profile moves with the surface, and every
// new shape starts from it.
#pragma once

#include "dbImpFieldsObject.h"
#include "dbImpSurface.h"

class VxDbImpProfileSurface : public VxDbFiledByList<VxDbImpSurface>
{
public:
  using VxDbFiledByList<VxDbImpSurface>::VxDbFiledByList;

  const std::unique_ptr<VxDbEntity>& profile() const { return m_profile; }
  Velt::ErrorStatus transformBy(const VxGeMatrix3d& matrix) override;
  void getCreationEntities(VxArray<VxDbEntity*>& entities) override;

protected:
  // The inputs beside the profile follow a move that has succeeded.
  virtual void transformInputs(const VxGeMatrix3d& matrix) = 0;
  virtual void listInputs(VxDbFields& fields) = 0;
  void listFields(VxDbFields& fields) override;

  // The surface has another size now: the action that makes it must have it too, or would take it back. An expression goes
  // unless it gives just this value.
  void tellAction(const wchar_t* valueName, double value);

  std::unique_ptr<VxDbEntity> m_profile;
  VxGeMatrix3d m_profileTransform;   // all moves since the profile was stored
};
