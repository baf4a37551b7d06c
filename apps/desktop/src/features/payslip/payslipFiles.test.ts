import { expect, test } from "vitest";
import { payslipFileName, safeName } from "./payslipFileName.ts";
import { inParts } from "./payslipSnapshots.ts";

test("a file name keeps accented letters and nothing that a path could use", () => {
  expect(["Zoë O'Neil", "../a:/b", "", "x".repeat(100)].map(safeName)).toEqual([
    "Zoë O_Neil",
    ".._a_b",
    "payslip",
    "x".repeat(80),
  ]);
  const payment = { paymentDate: "2026-11-27", payFreq: "M1" } as const;
  expect(payslipFileName({ payroll: { payment }, employee: { firstName: "Tom" } })).toBe(
    "Payslip-Tom-2026-27_M08",
  );
  expect(payslipFileName({ payroll: { year: 2026 } })).toBe("Payslip-payslip-2026");
});

test.for([
  [1001, 10, [1000, 1]],
  [1000, 9000, [444, 444, 112]],
] as const)(
  "%i snapshots of %i characters go in parts that the server takes",
  ([count, length, sizes]) => {
    const items = Array.from({ length: count }, (_, index) => ({
      payrollId: String(index),
      html: "x".repeat(length),
    }));
    expect(inParts(items).map((part) => part.length)).toEqual(sizes);
  },
);
