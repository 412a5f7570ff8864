/*
 * Lets a drawable get from its context the filer with its prepared data; a context that is not
 * parallel yields null.
 */
#include "parallelContext.h"

namespace {
class RecordExtension : public VxGiContextParallelDrawPE
{
public:
  VxDbDwgFiler* record(VxGiContext* context) override
  {
    VxGiParallelContext* parallel = vxrxCast<VxGiParallelContext>(context);
    return parallel ? &parallel->record() : nullptr;
  }
};
}   // namespace

void VxGiParallelContext::attachExtension()
{
  static RecordExtension& extension = *new RecordExtension;
  desc()->addX(VxGiContextParallelDrawPE::desc(), &extension);
}
