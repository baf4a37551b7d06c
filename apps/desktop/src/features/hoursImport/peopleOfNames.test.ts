import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { MOST_PEOPLE } from "@quorvex/rules/hoursImport/people/namedPeople";
import { suggest } from "@quorvex/rules/hoursImport/columns/suggestMapping";
import { expect, test } from "vitest";
import { hasOpenNames, withPeople } from "./peopleOfNames.ts";

const nobody = (name: string) => ({ name, employeeId: null });
const ann = { name: "Ann", employeeId: "1" };
const inFile = {
  names: [ann, nobody("Site 4")],
  employees: [{ employeeId: "1", name: "Ann Lowe", payrollId: "E1" }],
};
const peopleAfter = (...people: NonNullable<ColumnMapping["people"]>) =>
  withPeople({ ...suggest(["Name", "Hours"], 1).mapping, people }, inFile).people;

test("names of earlier files are remembered, but no more than the server takes", () => {
  const earlier = Array.from({ length: MOST_PEOPLE - 1 }, (_, index) => nobody(`Job ${index}`));
  expect(peopleAfter(...earlier.slice(1))).toHaveLength(MOST_PEOPLE);
  expect(peopleAfter(...earlier)).toEqual(inFile.names);
});

test("a name is asked about again if its employee has been removed", () => {
  expect(peopleAfter({ name: "Ann", employeeId: "2" }, { name: "Tom", employeeId: "2" })).toEqual(
    inFile.names,
  );
});

test("names are checked unless each is the whole name of only one employee", () => {
  const lowe = { name: "Lowe, Ann", employeeId: "1" };
  const { employees } = inFile;
  const { mapping } = suggest(["Name", "Hours"], 1);
  const isOpen = (names: (typeof ann | ReturnType<typeof nobody>)[], staff = employees) =>
    hasOpenNames({ ...mapping, people: names }, { names, employees: staff });
  expect(isOpen([lowe])).toBe(false);
  expect(isOpen([ann])).toBe(true);
  expect(isOpen([lowe, nobody("Tom Hill")])).toBe(true);
  const namesake = { employeeId: "2", name: "Ann Lowe", payrollId: "E2" };
  expect(isOpen([lowe], [...employees, namesake])).toBe(true);
});

test("an answer for an earlier file isn't asked for again, but “Nobody” is while an employee can be meant", () => {
  const staff = ["Stephen Hill", "Ann Lowe"].map((name, index) => {
    return { name, employeeId: String(index + 1), payrollId: "" };
  });
  const steve = { name: "Steve Hill", employeeId: "1" };
  const { mapping } = suggest(["Name", "Hours"], 1);
  const isOpen = (answered: (typeof steve | ReturnType<typeof nobody>)[], now = answered) =>
    hasOpenNames({ ...mapping, people: now }, { names: now, employees: staff, answered });
  expect(isOpen([steve, nobody("Site 4")])).toBe(false);
  expect(isOpen([], [steve])).toBe(true);
  expect(isOpen([nobody("Steve Hill")])).toBe(true);
  expect(isOpen([steve], [{ ...steve, employeeId: "2" }])).toBe(true);
});
