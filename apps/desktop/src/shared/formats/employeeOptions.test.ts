import { expect, test } from "vitest";
import { employeeOptions } from "./employeeOptions.ts";

test("removed people can't be chosen, and people with the same name have their payroll IDs", () => {
  const john = { firstName: "John", lastName: "Smith" };
  const staff = [
    {
      ...john,
      _id: "father",
      payrollId: "P1",
      deletedAt: "2026-09-30",
      leavingDetails: { status: true },
    },
    { ...john, _id: "son", payrollId: "P34" },
    { ...john, _id: "mistake", payrollId: "P2", deletedAt: "2026-09-30" },
  ];
  const labels = (chosenId?: string) => employeeOptions(staff, chosenId).map(({ label }) => label);
  expect(labels()).toEqual(["John Smith (P1)", "John Smith (P34)"]);
  expect(labels("mistake")).toEqual(["John Smith (P1)", "John Smith (P34)", "John Smith (P2)"]);
});
