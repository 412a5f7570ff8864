/*
 * Reads and computes expressions with muParser. Both steps set up the parser through prepare(), so
 * they agree on what is a name, a constant or a function. The network version first collects the
 * names, then looks up a variable for each of them and passes the numbers on to the version that
 * computes. Parser exceptions are caught here and become a status with a message.
 */
#include "assocVariable.h"
#include "dbOpen.h"
#include "defaultFloatingPointScope.h"
#include "expression.h"
#include "vxText.h"

#include <cmath>
#include <muParser.h>

using Velt::ErrorStatus;

namespace {
// Returns the bytes that may occur in names. The parser reads UTF-8 as single bytes, so all those of non-ASCII
// characters are included.
std::string nameCharacters()
{
  std::string all = "0123456789_abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
  for (int byte = 0x80; byte <= 0xFF; ++byte)
    all += static_cast<char>(byte);
  return all;
}

// Turns degrees into radians, which the parser's trigonometric functions expect: sin(deg(30))
// gives 0.5.
double deg(double degrees)
{
  return degrees * M_PI / 180.0;
}

void prepare(mu::Parser& parser, const VxString& expression)
{
  static const std::string names = nameCharacters();
  parser.DefineNameChars(names.c_str());
  parser.DefineConst("pi", M_PI);
  parser.DefineFun("deg", deg);
  parser.SetExpr(vxToUtf8(expression));
}

ErrorStatus refuse(const mu::Parser::exception_type& fault, VxString& message)
{
  message = vxFromUtf8(fault.GetMsg().c_str());
  return Velt::InvalidInput;
}
}   // namespace

// Gives each name once, without pi and deg, because prepare() defines those: "b*pi+a*b" gives a
// and b.
ErrorStatus vxdbAssocNamesIn(const VxString& expression, std::vector<VxString>& names, VxString& message)
{
  names.clear();
  const DefaultFloatingPointScope scope;   // the parser computes constant parts while it reads them
  try
  {
    mu::Parser parser;
    prepare(parser, expression);
    for (const auto& variable : parser.GetUsedVar())
      names.push_back(vxFromUtf8(variable.first.c_str()));
    return Velt::Ok;
  }
  catch (const mu::Parser::exception_type& fault)
  {
    return refuse(fault, message);
  }
}

ErrorStatus vxdbAssocCompute(const VxString& expression, const std::vector<std::pair<VxString, double>>& values,
                             double& result, VxString& message)
{
  const DefaultFloatingPointScope scope;
  try
  {
    mu::Parser parser;
    // The text is parsed only in Eval(), so the values may still be defined after it is set.
    prepare(parser, expression);
    // Values are defined as constants, so that the expression cannot assign to them.
    for (const auto& [name, value] : values)
      parser.DefineConst(vxToUtf8(name), value);
    int count = 0;
    const double* results = parser.Eval(count);
    // An expression with commas gives several results: "1,2" has a count of 2 and is refused, as
    // is a result that is infinite or not a number. The caller's result is then left unchanged.
    if (count != 1 || !std::isfinite(*results))
    {
      message = L"The expression does not give one number";
      return Velt::InvalidInput;
    }
    result = *results;
    return Velt::Ok;
  }
  catch (const mu::Parser::exception_type& fault)
  {
    return refuse(fault, message);
  }
}

ErrorStatus vxdbAssocCompute(const VxString& expression, const VxDbObjectId& network, const VxDbEvalVariant& type,
                             VxDbAssocComputed& computed, VxString& message)
{
  std::vector<VxString> names;
  if (const ErrorStatus status = vxdbAssocNamesIn(expression, names, message))
    return status;
  std::vector<std::pair<VxString, double>> values;
  for (const VxString& name : names)
  {
    const VxDbObjectId id = VxDbAssocVariable::find(network, name);
    const VxDbObjectPointer<VxDbAssocVariable> variable(id);
    double value = 0;
    // Covers both a name without a variable and a variable whose value is no number.
    if (!variable || !variable->value().getNumber(value))
    {
      message = VxString::format(L"%s is not known as a number", name);
      return Velt::InvalidInput;
    }
    values.emplace_back(name, value);
    // Ids are added to those already in the list, also when a later name fails.
    computed.variables.append(id);
  }
  double result = 0;
  const ErrorStatus status = vxdbAssocCompute(expression, values, result, message);
  if (status == Velt::Ok)
    computed.value = type.withNumber(result);
  return status;
}
