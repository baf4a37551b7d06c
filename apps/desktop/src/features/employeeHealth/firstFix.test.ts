import type { Day } from "@quorvex/contracts/payPeriod";
import { type HealthSubject, sortBySeverity } from "@quorvex/rules/employment/employeeHealth";
import { expect, test } from "vitest";
import { firstFix } from "./firstFix.ts";
import { healthOf, saidOnce, withIssues } from "./healthOf.ts";

const PAYDAY = "2026-09-30";
const DIRECTOR: HealthSubject = {
  firstName: "Ada",
  lastName: "Marsh",
  gender: "female",
  dateOfBirth: "1990-05-14",
  fullAddress: "8 Moor Road\nLeeds",
  payrollType: "M1",
  taxCode: "1257L",
  hoursBand: "D",
  starterType: { source: "existing" },
  jobTitle: "Director",
  fixedSalary: 36_000,
  workplacePension: "opt-out",
};

test.each<[HealthSubject, string | undefined]>([
  [{}, "director-method-missing"],
  [{ studentLoan: "yes" }, "loan-plan-missing"],
  [{ studentLoan: "yes", hoursBand: "" }, "hours-band-missing"],
  [{ hoursBand: "", nicNumber: "QQ123456C" }, "nino-invalid"],
  [{ hoursBand: "", status: "inactive" }, undefined],
  [{ workplacePension: "opt-in", status: "inactive" }, "pension-relief-missing"],
])("Edit for %j opens %s", (changes, code) => {
  const employee = { ...DIRECTOR, ...changes };
  expect(firstFix(employee, sortBySeverity(healthOf(employee)))?.code).toBe(code);
});

test("people are listed by their worst issue, and what a whole staff can lack is said once", () => {
  const person = (firstName: string, changes: HealthSubject) => ({
    ...DIRECTOR,
    jobTitle: "Joiner",
    firstName,
    ...changes,
  });
  const staff = [
    person("sound", {}),
    person("note", { taxCode: "BR" }),
    person("second note", { taxCode: "0T" }),
    person("pension", { workplacePension: "" }),
    person("starter", { starterType: {} }),
    person("second starter", { starterType: {}, taxCode: "BR" }),
    person("note and warning", { taxCode: "BR", studentLoan: "yes" }),
    person("error", { hoursBand: "", workplacePension: "" }),
  ];
  const { rows, shared } = saidOnce(withIssues(staff, PAYDAY));
  const named = shared.map(({ issue, employees }) => [
    issue.code,
    employees.map((one) => one.firstName),
  ]);
  expect(named).toEqual([
    ["pension-undecided", ["error", "pension"]],
    ["starter-source-missing", ["starter", "second starter"]],
  ]);
  expect(rows.map(({ employee }) => employee.firstName)).toEqual([
    "error",
    "note and warning",
    "note",
    "second note",
    "second starter",
  ]);
  const alone = saidOnce(
    withIssues([person("both", { taxCode: "BR", workplacePension: "" })], PAYDAY),
  );
  expect(alone.shared).toEqual([]);
  expect(alone.rows.map(({ issues }) => issues.length)).toEqual([2]);

  const member = { workplacePension: "opt-in", employeeRate: 5, employerRate: 3 } as const;
  const members = saidOnce(
    withIssues([person("Ann", member), person("Ben", { ...member, hoursBand: "" })], PAYDAY),
  );
  expect(members).toMatchObject({
    shared: [{ issue: { code: "pension-relief-missing" }, employees: { length: 2 } }],
    rows: [{ employee: { firstName: "Ben" }, issues: [{ code: "hours-band-missing" }] }],
  });
});

test("the NI letter is checked on the payday, which can come after State Pension age", () => {
  // She reaches it on 29 September 2026.
  const person = {
    ...DIRECTOR,
    jobTitle: "Joiner",
    nicNumber: "AB123456C",
    dateOfBirth: "1960-06-29",
  };
  const wrongOn = (nicCategory: string, day: Day) =>
    withIssues([{ ...person, nicCategory }], day)
      .flatMap(({ issues }) => issues.map(({ code }) => code))
      .filter((code) => code.startsWith("ni-letter"));
  expect(wrongOn("A", "2026-09-28")).toEqual([]);
  expect(wrongOn("A", PAYDAY)).toEqual(["ni-letter-state-pension"]);
  expect(wrongOn("C", "2026-09-28")).toEqual(["ni-letter-too-early"]);
  expect(wrongOn("C", PAYDAY)).toEqual([]);
});
