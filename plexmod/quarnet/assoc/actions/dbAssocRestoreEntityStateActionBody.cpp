#include "dbAssocRestoreEntityStateActionBody.h"

class VxDbImpAssocRestoreEntityStateActionBody : public VxDbImpAssocActionBody
{
public:
  using VxDbImpAssocActionBody::VxDbImpAssocActionBody;

protected:
  void listFields(VxDbFields& fields) override
  {
    VxDbImpAssocActionBody::listFields(fields);
    fields.beginClass(L"VxDbAssocRestoreEntityStateActionBody");
    fields.version(90, UInt16(0));
    fields.value(330, m_backup);
  }

private:
  VxDbObjectId m_backup;
};

QUARNET_DEFINE_CLASS_WITH_IMP(VxDbAssocRestoreEntityStateActionBody, VxDbImpAssocRestoreEntityStateActionBody)
