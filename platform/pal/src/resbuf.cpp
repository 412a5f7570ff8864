/*
 * Deletes a chain node by node, reading each successor before the deletion.
 */
#include "vxResbuf.h"

#include <utility>

void vxutRelRb(resbuf* chain)
{
  while (chain)
    delete std::exchange(chain, chain->next);
}
