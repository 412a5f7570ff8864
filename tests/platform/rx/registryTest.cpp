#include "rxClass.h"
#include "rxRegistry.h"
#include "rxVariables.h"

#include <gtest/gtest.h>

TEST(RxRegistry, kernelServicesMakeSets)
{
  auto* services = vxrxCast<VxRxDictionary>(vxrxSysRegistry()->at(L"ServiceDictionary"));
  ASSERT_NE(services, nullptr);
  auto* kernel = vxrxCast<VxRxImpKernel>(services->at(L"KernelServices"));
  ASSERT_NE(kernel, nullptr);

  const std::unique_ptr<VxRxSet> set(kernel->newSet(0));
  VxRxObject a, b;
  for (VxRxObject* object : {&b, &a, static_cast<VxRxObject*>(nullptr), &b})
    set->add(object);
  EXPECT_EQ(set->count(), 4);
  std::vector<VxRxObject*> seen;
  const std::unique_ptr<VxRxSetIterator> iterator(set->newIterator());
  for (; !iterator->done(); iterator->next())
    seen.push_back(iterator->object());
  EXPECT_EQ(seen, (std::vector<VxRxObject*>{&b, &a, nullptr, &b}));
}

TEST(RxRegistry, servicesAreNames)
{
  EXPECT_FALSE(vxrxHasService(L"Sweep"));
  vxrxRegisterService(L"Sweep");
  vxrxRegisterService(L"Sweep");
  EXPECT_TRUE(vxrxHasService(L"Sweep"));
}

TEST(RxVariables, keepTheirType)
{
  auto* variables = VxRxVariablesDictionary::get();
  VxRxVariable* version = variables->getVariable(L"KFVERSION");
  VxRxVariable* grips = variables->getVariable(L"GRIPSIZE");
  ASSERT_TRUE(version && grips);

  wchar_t buffer[] = L"KEL: 231.0.1.2";
  EXPECT_EQ(version->setValue(resbuf(VxString(buffer)), 0, nullptr, false), Velt::Ok);
  buffer[0] = L'?';
  resbuf read;
  EXPECT_EQ(version->getValue(read), Velt::Ok);
  EXPECT_EQ(*read.get<VxString>(), L"KEL: 231.0.1.2");

  EXPECT_EQ(VxRxVariablesDictionary::getInt16(grips, 0), 5);
  EXPECT_NE(grips->setValue(read, 0, nullptr, false), Velt::Ok);
  EXPECT_EQ(VxRxVariablesDictionary::setInt16(grips, 9), Velt::Ok);
  EXPECT_EQ(VxRxVariablesDictionary::getInt16(grips, 0), 9);
  EXPECT_EQ(VxRxVariablesDictionary::getInt16(version, 3), 3);
  EXPECT_EQ(VxRxVariablesDictionary::getInt16(variables->getVariable(L"NOSUCH"), 4), 4);
  EXPECT_NE(VxRxVariablesDictionary::setInt16(nullptr, 1), Velt::Ok);
  VxRxVariablesDictionary::setInt16(grips, 5);
}
