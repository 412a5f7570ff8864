// References to parts of an object that belongs to another program.
#include "../../quarnet/drawnSolids.h"
#include "../../quarnet/naming/externalCube.h"

void outsideObjects(VxDbDatabase& drawing);

void outsideObjects(VxDbDatabase& drawing)
{
  // The manager is enrolled before its class is handed to the holder.
  CubeManager::enroll();
  const VxDbObjectId id = post(drawing, new VxDbAssocExternalPersSubentIdHolder);
  const VxDbObjectPointer<VxDbAssocExternalPersSubentIdHolder> holder(id, VxDb::kForWrite);
  EXPECT_EQ(holder->setManager(CubeManager::desc(), L"the cube"), 0);
  // Two faces of the cube, with index 1 and 4, get a persistent name through the holder.
  for (const int index : {1, 4})
    holder->createNewPersSubent(VxDbSubentId(VxDb::kFaceSubentType, index));
}
