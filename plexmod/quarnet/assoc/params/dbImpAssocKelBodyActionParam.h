// dbImpAssocKelBodyActionParam.h
//
// The implementation class of a parameter that holds a kernel body. If there is a dependency, the body of its entity is used, not
// the owned one.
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
