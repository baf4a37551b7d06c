/*
 * Checks where planGoTo leads with and without a usable company or employee, and that
 * pickCompanyId never chooses among several.
 */
import { expect, test } from "vitest";
import { type ExampleEmployee, pickCompanyId, planGoTo } from "./goTo.ts";

/**
 * Repeats one digit 24 times, a form that has to pass RECORD_ID; otherwise the company cases would
 * all end in pickCompany.
 */
const id = (digit: number) => String(digit).repeat(24);
const company = { companyId: id(1), companyName: "Acme" };
const person = (digit: number, more: ExampleEmployee) => ({
  _id: id(digit),
  firstName: "Ann",
  lastName: String(digit),
  status: "active",
  ...more,
});
/**
 * Person 4 has to win. 5 and 6 have lower payroll ids but are a leaver and inactive, 2 has no
 * payroll id and sorts last, and "2" comes before "10" only when compared as numbers.
 */
const employees = [
  person(2, {}),
  person(3, { payrollId: "10" }),
  person(4, { payrollId: "2" }),
  person(5, { payrollId: "1", leavingDetails: { status: true } }),
  person(6, { payrollId: "0", status: "inactive" }),
];

test.for([
  ["notesNew", {}, { path: "/notes?open=new", note: "" }],
  ["payroll", company, { path: `/payroll/${id(1)}`, name: "Acme", note: "" }],
  ["payroll", { companyId: "../settings" }, { path: "/companies", note: "pickCompany" }],
  [
    "employee",
    { ...company, employees },
    { path: `/employee/${id(4)}`, name: "Ann 4", note: "example" },
  ],
  ["employee", company, { path: `/employees/${id(1)}`, name: "Acme", note: "noEmployee" }],
] as const)("the plan for %s, case %#", ([key, found, plan]) => {
  // Matches only the fields listed in each case, so the screen key is left unchecked.
  expect(planGoTo(key, found)).toMatchObject(plan);
});

test("a company is picked only when it is the only one", () => {
  const lists = [[], [{ _id: id(3) }], [{ _id: id(3) }, { _id: id(4) }]];
  expect(lists.map(pickCompanyId)).toEqual([undefined, id(3), undefined]);
});
