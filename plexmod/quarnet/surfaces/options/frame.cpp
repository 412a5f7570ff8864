/*
 * Inverts the world-to-user matrix, which gives the user's axes in world coordinates.
 */
#include "frame.h"

#include "dbConvert.h"

Frame Frame::ofUser()
{
  return Frame(getWcsToUcsMatrix().inverse());
}
