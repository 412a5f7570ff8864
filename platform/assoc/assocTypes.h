// assocTypes.h
//
// Types that the whole associative framework uses: the status of actions and dependencies, notifications of changes,
// and the values of actions.
#pragma once

#include "dbFields.h"
#include "geMatrix.h"

#include <variant>

class VxDbObject;

// Tells a constructor whether to make the implementation object. A class with an implementation of its own passes
// kVxDbAssocDoNotCreateImpObject to its base. Constructors that take VxDbSystemInternals* make none either.
enum VxDbAssocCreateImpObject { kVxDbAssocCreateImpObject = 0, kVxDbAssocDoNotCreateImpObject = 1 };

enum class VxDbAssocStatus : Int16 {
  upToDate = 0,
  changedDirectly = 1,
  changedThroughAction = 2,
  runAgain = 3,   // the inputs have not changed, but the result must be made again
  failed = 4,
  toErase = 5,   // final: no other status can follow
  suppressed = 6
};
inline bool vxdbAssocNeedsEvaluation(VxDbAssocStatus status)
{
  return status >= VxDbAssocStatus::changedDirectly && status <= VxDbAssocStatus::runAgain;
}
// True if an action with this status takes no part in evaluations, for good or for the time being.
inline bool vxdbAssocIsInactive(VxDbAssocStatus status)
{
  return status == VxDbAssocStatus::toErase || status == VxDbAssocStatus::suppressed;
}
// Returns the new status of an action or dependency that has the status `present` and is notified of the status `told`.
VxDbAssocStatus vxdbAssocStronger(VxDbAssocStatus present, VxDbAssocStatus told);

enum class VxDbAssocDraggingState {
  none = 0,
  firstSample = 1,
  laterSample = 2,
  end = 3   // actions work on the objects of the drawing, no longer on copies
};

// A value of an action: a number, a text or nothing.
class VxDbEvalVariant
{
public:
  enum Type { kNone = 0, kDouble = 1, kInt32 = 2, kInt16 = 3, kString = 4 };

  VxDbEvalVariant() = default;
  VxDbEvalVariant(double value) : m_value(value) {}
  VxDbEvalVariant(Int32 value) : m_value(value) {}
  VxDbEvalVariant(Int16 value) : m_value(value) {}
  VxDbEvalVariant(const VxString& value) : m_value(value) {}
  VxDbEvalVariant(const wchar_t* value) : m_value(VxString(value)) {}

  Type type() const { return static_cast<Type>(m_value.index()); }
  template<class T>
  const T* get() const   // null when it has another type
  {
    return std::get_if<T>(&m_value);
  }
  bool getNumber(double& number) const;   // false if it is no number
  // Returns the number in the type of this value, or as a Double if this value is no number.
  VxDbEvalVariant withNumber(double number) const;

  bool operator==(const VxDbEvalVariant& other) const { return m_value == other.m_value; }
  bool operator!=(const VxDbEvalVariant& other) const { return !(*this == other); }

  void listFields(VxDbFields& fields);

private:
  std::variant<std::monostate, double, Int32, Int16, VxString> m_value;   // in the order of the types
};

// Passed to the bodies of the actions on an object before the object changes.
class VxDbAssocNotificationData
{
public:
  explicit VxDbAssocNotificationData(const VxDbObject* object) : m_object(object) {}
  virtual ~VxDbAssocNotificationData();

  const VxDbObject* object() const { return m_object; }
  bool isForObjectItself() const { return true; }   // and not for a block that holds it

private:
  const VxDbObject* m_object = nullptr;
};

class VxDbAssocTransformByNotificationData : public VxDbAssocNotificationData
{
public:
  VxDbAssocTransformByNotificationData(const VxDbObject* object, const VxGeMatrix3d& matrix)
    : VxDbAssocNotificationData(object), m_matrix(matrix)
  {}
  ~VxDbAssocTransformByNotificationData() override;

  const VxGeMatrix3d& matrix() const { return m_matrix; }

private:
  VxGeMatrix3d m_matrix;
};
