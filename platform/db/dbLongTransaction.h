// dbLongTransaction.h
//
// Objects that are taken out of a block into another one, edited there and put back later. Both ways copy them; on the
// way back the copies take the originals' place, which are erased.
//
// Whoever keeps data by objects (persistent names, for one) must know which of the two ways a cloning is: the context
// tells it, with the transaction as the key under which notes are kept from one to the other.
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

// All objects must stand in one block; the transaction belongs to the drawing of the working block.
Velt::ErrorStatus vxdbCheckOut(const VxArray<VxDbObjectId>& ids, const VxDbObjectId& workingBlock,
                               VxDbObjectId& transaction);
// What was erased in the working block is erased in the origin too. The transaction is over afterwards; if copying
// fails, it remains as it was.
Velt::ErrorStatus vxdbCheckIn(const VxDbObjectId& transaction);

enum class VxDbCloneContext { none = 0, plain = 1, checkOut = 2, checkIn = 3 };
// Of the cloning under way; the transaction's id for the last two.
VxDbCloneContext vxdbCloneContext(VxDbObjectId* transaction);

// Hears what becomes of a transaction that is checked in. Modules fill the operations by slot.
class VxDbAssocPersSubentLongTransactionReactor
{
public:
  virtual void dropCloneRecord(const VxDbObjectId& transaction) = 0;        // last: it is over
  virtual void protectClonedBackIds(const VxDbObjectId& transaction) = 0;   // copied back; originals are erased next
  virtual void releaseProtectedIds(const VxDbObjectId& transaction) = 0;    // they are erased
  virtual ~VxDbAssocPersSubentLongTransactionReactor();
};

struct VxDbAssocPersSubentLongTransactionNotifier
{
  static void add(VxDbAssocPersSubentLongTransactionReactor* reactor);
  static void remove(VxDbAssocPersSubentLongTransactionReactor* reactor);
};
