// assocManager.h
//
// When entities that depend on each other are brought up to date, and how that is held off for a while. Nothing is
// evaluated yet: there are the scopes, and the answers for a drawing in which nothing depends on anything.
#pragma once

class VxDbDatabase;

// While one of these with `true` exists, changes of objects are not told to what depends on them.
class VxDbAssocDependencyNotificationDisabler
{
public:
  explicit VxDbAssocDependencyNotificationDisabler(bool disable);
  ~VxDbAssocDependencyNotificationDisabler();
  VxDbAssocDependencyNotificationDisabler(const VxDbAssocDependencyNotificationDisabler&) = delete;
  VxDbAssocDependencyNotificationDisabler& operator=(const VxDbAssocDependencyNotificationDisabler&) = delete;

  static bool isDisabled();

private:
  bool m_disable = false;
};

// While one of these with `true` exists, nothing in the drawing is evaluated.
class VxDbAssocNetworkEvaluationDisabler
{
public:
  VxDbAssocNetworkEvaluationDisabler(VxDbDatabase* database, bool disable);
  ~VxDbAssocNetworkEvaluationDisabler();
  VxDbAssocNetworkEvaluationDisabler(const VxDbAssocNetworkEvaluationDisabler&) = delete;
  VxDbAssocNetworkEvaluationDisabler& operator=(const VxDbAssocNetworkEvaluationDisabler&) = delete;

private:
  VxDbDatabase* m_database = nullptr;   // null: does nothing
};

struct VxDbAssocManager
{
  static bool isActionEvaluationInProgress(VxDbDatabase* database);
  static bool isNetworkEvaluationDisabled(VxDbDatabase* database);
};
