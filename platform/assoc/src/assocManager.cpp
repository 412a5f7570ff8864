#include "assocManager.h"

#include "assocClone.h"

#include <set>

namespace {

int notificationDisablers = 0;
int cloningDisablers = 0;

// Drawings whose evaluation is held off, once for each scope.
std::multiset<const VxDbDatabase*>& heldOff()
{
  static auto& databases = *new std::multiset<const VxDbDatabase*>;
  return databases;
}

}   // namespace

VxDbAssocDependencyNotificationDisabler::VxDbAssocDependencyNotificationDisabler(bool disable) : m_disable(disable)
{
  notificationDisablers += m_disable;
}
VxDbAssocDependencyNotificationDisabler::~VxDbAssocDependencyNotificationDisabler()
{
  notificationDisablers -= m_disable;
}
bool VxDbAssocDependencyNotificationDisabler::isDisabled()
{
  return notificationDisablers > 0;
}

VxDbAssocNetworkEvaluationDisabler::VxDbAssocNetworkEvaluationDisabler(VxDbDatabase* database, bool disable)
  : m_database(disable ? database : nullptr)
{
  if (m_database)
    heldOff().insert(m_database);
}
VxDbAssocNetworkEvaluationDisabler::~VxDbAssocNetworkEvaluationDisabler()
{
  if (m_database)
    heldOff().erase(heldOff().find(m_database));
}

bool VxDbAssocManager::isActionEvaluationInProgress(VxDbDatabase*)
{
  return false;
}
bool VxDbAssocManager::isNetworkEvaluationDisabled(VxDbDatabase* database)
{
  return heldOff().count(database) > 0;
}

VxDbAssocDeepCloning::Disable::Disable(bool disable) : m_disable(disable)
{
  cloningDisablers += m_disable;
}
VxDbAssocDeepCloning::Disable::~Disable()
{
  cloningDisablers -= m_disable;
}
bool VxDbAssocDeepCloning::isDisabled()
{
  return cloningDisablers > 0;
}
