// dbImpAssocKelBodyActionParam.h
//
// The working half of a parameter that holds a kernel body. While there is a dependency, its entity's body counts and the
// owned one does not.
#pragma once

#include "assocParams.h"
#include "kernel/kelOwner.h"

class VxDbImpAssocKelBodyActionParam : public VxDbImpAssocSingleDependencyActionParam
{
public:
  using VxDbImpAssocSingleDependencyActionParam::VxDbImpAssocSingleDependencyActionParam;

  virtual Velt::ErrorStatus setBody(BODY* body, bool makeCopy, bool ensureNames);
  virtual Velt::ErrorStatus setBody(VxDbEntity* entity, bool reads, bool writes, int order);
  virtual Velt::ErrorStatus setBody(const VxDbCompoundObjectId& entity, bool reads, bool writes, int order);
  virtual BODY* body(bool makeCopy) const;

  Velt::ErrorStatus makeParamEmpty(bool eraseDependencies) override;
  Velt::ErrorStatus makeParamConstant() override;
  Velt::ErrorStatus transformConstantGeometry(const VxGeMatrix3d& matrix) override;
  Velt::ErrorStatus collectPersSubentNamingDataOverride(VxArray<UInt32>& stepIds,
                                                        VxArray<UInt32>& persSubentIds) override;
  Velt::ErrorStatus clonePersSubentNamingDataOverride(VxDbAssocPersSubentManagerCloner* cloner) override;

protected:
  void listFields(VxDbFields& fields) override;

private:
  KelOwner<BODY> m_body;
};
