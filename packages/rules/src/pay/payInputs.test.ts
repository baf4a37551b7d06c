import { describe, expect, test } from "vitest";
import { compareMoney } from "./compareMoney.ts";
import { parseMoneyInput } from "../money/moneyInput.ts";
import {
  checkSalaryPart,
  isWholePounds,
  salaryPartRefusal,
  type SalaryPartInput,
  unknownAdditionalField,
} from "./salaryInputs.ts";

test.each<[unknown, unknown, ReturnType<typeof compareMoney>]>([
  [50.01, 50, { ok: false, difference: 0.01 }],
  [2_243.84, 2_443.84, { ok: false, difference: 200 }],
  [12.344, 12.34, { ok: true }],
  [-0.1, 0.1, { ok: false, difference: 0.2 }],
  [0, "12", { ok: true }],
  [null, 0, { ok: false, reason: "NOT_A_NUMBER" }],
  [undefined, 0, { ok: false, reason: "NOT_A_NUMBER" }],
  ["50", 50, { ok: false, reason: "NOT_A_NUMBER" }],
  [Number.POSITIVE_INFINITY, 50, { ok: false, reason: "NOT_A_NUMBER" }],
])("the desktop's %j against the server's %j", (desktop, server, result) => {
  expect(compareMoney(desktop, server)).toEqual(result);
});

describe("salary inputs", () => {
  test.each<[unknown, number]>([
    [undefined, 0],
    [12, 12],
    ["12", 12],
    [" 12.5 ", 12.5],
    [".5", 0.5],
    ["8.", 8],
  ])("%j is an amount", (input, value) => {
    expect(parseMoneyInput(input)).toEqual({ ok: true, value });
  });

  test.each([
    ["", " ", null, true, [], {}, "1e3", "12x", "-5", -5, "0x10", ".", Number.POSITIVE_INFINITY],
  ])("%j is not an amount", (...inputs) => {
    expect(inputs.filter((input) => parseMoneyInput(input).ok)).toEqual([]);
  });

  test.each<[SalaryPartInput, ReturnType<typeof checkSalaryPart>]>([
    [{ salaryPart: 2_500, fullSalary: 2_500, sickDeduction: 2_500 }, null],
    [{ salaryPart: 2_500.01, fullSalary: 2_500 }, "ABOVE_FULL_SALARY"],
    [{ salaryPart: 2_500.01, fullSalary: 2_500, hourly: true }, null],
    [{ salaryPart: 100, fullSalary: 2_500, sickDeduction: 2_500.01 }, "ABOVE_FULL_SALARY"],
    [{ salaryPart: 100, fullSalary: "2500" }, "ABOVE_FULL_SALARY"],
    [{ salaryPart: 100, fullSalary: 2_500, sickDeduction: "10" }, "NOT_A_NUMBER"],
    [{ salaryPart: undefined, fullSalary: 2_500 }, "NOT_A_NUMBER"],
    [{ salaryPart: -0.01, fullSalary: 2_500 }, "NEGATIVE"],
    [{ salaryPart: 100, fullSalary: 2_500, sickDeduction: -1 }, "NEGATIVE"],
  ])("the salary part %j: %s", (input, problem) => {
    expect(checkSalaryPart(input)).toBe(problem);
  });

  test("loans are whole pounds, and an unknown extra pay item is named", () => {
    expect([94, 94.5, "94", null].map(isWholePounds)).toEqual([true, false, false, false]);
    expect(unknownAdditionalField({ bonus: 1, studentLoan: 100 })).toBe("studentLoan");
    expect(unknownAdditionalField({ toString: 1 })).toBe("toString");
    expect(unknownAdditionalField({ bonus: 1, overtimePay: 2 })).toBeNull();
    expect(unknownAdditionalField(null)).toBeNull();
    expect(salaryPartRefusal("salary", "NEGATIVE").en).toContain("pay period: NEGATIVE.");
  });
});
