/*
 * Checks that a name counts as shared by distinct `id`, not by row, once case and spacing are
 * evened out.
 */
import { expect, test } from "vitest";
import { listedNames } from "./listedNames.ts";

test("the payroll ID tells people with the same name apart, and nobody else", () => {
  const father = { id: "1", name: "John Smith", payrollId: "P1" };
  const son = { id: "2", name: "JOHN  SMITH", payrollId: "P34" };
  // Counts towards sharing the name, but with no payroll ID to add, its own row stays bare.
  const unnumbered = { id: "3", name: "John Smith", payrollId: "" };
  const other = { id: "4", name: "Ann Lee", payrollId: "P4" };
  expect(listedNames([father, other, father])).toEqual(["John Smith", "Ann Lee", "John Smith"]);
  expect(listedNames([father, son, unnumbered, other])).toEqual([
    "John Smith (P1)",
    "JOHN  SMITH (P34)",
    "John Smith",
    "Ann Lee",
  ]);
  expect(
    listedNames([
      { id: "1", name: "", payrollId: "P1" },
      { id: "2", name: "" },
    ]),
  ).toEqual(["", ""]);
});
