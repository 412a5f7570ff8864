// dbLongTransaction.h
//
// Check-out and check-in: objects are copied out of a block into another one, edited there, and copied back later. The
// originals are erased when the edited copies have come back.
//
// Code that keeps data about objects, such as persistent names, must know whether a cloning is a check-out or a
// check-in. vxdbCloneContext tells it. The id of the transaction is the same for both, so it can serve as a key for
// notes.
#pragma once

#include "dbObject.h"

class VxDbLongTransaction : public VxDbObject
{
  VXDB_CLASS_WITH_IMP(VxDbLongTransaction)
public:
  VxDbLongTransaction();
  VxDbObjectId originBlock() const;
  VxDbObjectId destinationBlock() const;
};

// Copies objects out of one block into the working block. Velt::InvalidInput if they are in different blocks. The
// transaction is added to the drawing of the working block.
Velt::ErrorStatus vxdbCheckOut(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& workingBlock,
                               VxDbObjectId& transaction);
// Copies the objects back. Objects that were erased in the working block are erased in the origin too. The transaction
// is over afterwards; if copying fails, it stays unchanged.
Velt::ErrorStatus vxdbCheckIn(const VxDbObjectId& transaction);

enum class VxDbCloneContext { none = 0, plain = 1, checkOut = 2, checkIn = 3 };
// Returns the context of the cloning in progress, and the transaction's id if it is a check-out or check-in.
VxDbCloneContext vxdbCloneContext(VxDbObjectId* transaction);

// Is notified of the steps of a check-in. The order of the operations is binding, because modules implement them by
// slot.
class VxDbAssocPersSubentLongTransactionReactor
{
public:
  virtual void dropCloneRecord(const VxDbObjectId& transaction) = 0;   // the transaction is over; this comes last
  // The objects were copied back; next, the originals are erased.
  virtual void protectClonedBackIds(const VxDbObjectId& transaction) = 0;
  virtual void releaseProtectedIds(const VxDbObjectId& transaction) = 0;   // the originals are erased
  virtual ~VxDbAssocPersSubentLongTransactionReactor();
};

struct VxDbAssocPersSubentLongTransactionNotifier
{
  static void add(VxDbAssocPersSubentLongTransactionReactor* reactor);
  static void remove(VxDbAssocPersSubentLongTransactionReactor* reactor);
};
