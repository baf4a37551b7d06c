import { describe, expect, test } from "vitest";
import { config } from "../taxYear/taxYearConfig.ts";
import {
  arrearsBasis,
  arrearsForPayroll,
  type ArrearsHistoryItem,
  type ArrearsRequest,
  arrearsTax,
} from "./closedYearArrears.ts";

const taxBandsOf = (label: string) => config[label]?.taxBands;
const taxBands = taxBandsOf("25-26");
if (!taxBands) throw new Error("no rates for 2025-26");

test.each([
  ["1257L", false, 10_000, 1_000, 0],
  ["1257L", false, 11_579.84, 1_000, 0],
  ["1257L", false, 11_579.85, 1_000, 158.2],
  ["1257L", false, 25_000, 2_000, 558.2],
  ["1257L", true, 5_000, 2_000, 558.2],
  ["S1257L", false, 25_000, 2_000, 626.1],
  ["BR", false, 5_000, 1_000, 200],
  ["NT", false, 5_000, 1_000, 0],
  ["K100", false, 5_000, 500, 103.8],
])("%s (Week1/Month1: %s) after %d: tax on %d is %d", (code, isWeek1, payToDate, amount, tax) => {
  const year = { code, basisNonCumulative: isWeek1, payToDate, taxBands };
  expect(arrearsTax({ ...year, amount })).toBe(tax);
});

const february: ArrearsHistoryItem = {
  payrollId: "february",
  paymentDate: "2026-02-27",
  submissionStatus: "accepted",
  taxCode: "1257L",
  figuresToDate: { taxablePay: 22_000, totalTax: 2_200 },
};
const march: ArrearsHistoryItem = {
  payrollId: "march",
  paymentDate: "2026-03-27",
  submissionStatus: "accepted",
  taxCode: "1100L",
  basisNonCumulative: false,
  figuresToDate: { taxablePay: 25_000, totalTax: 2_500 },
};
const september: ArrearsHistoryItem = {
  payrollId: "september",
  paymentDate: "2026-09-28",
  submissionStatus: "pending",
  taxCode: "BR",
  figuresToDate: { taxablePay: 12_000, totalTax: 2_400 },
};

describe("the basis for the tax on arrears", () => {
  test("is the last payroll of the closed year", () => {
    expect(arrearsBasis([march, february, september], "2026-10-28")).toEqual({
      ok: true,
      taxYearStart: 2025,
      label: "25-26",
      payrollId: "march",
      paymentDate: "2026-03-27",
      code: "1100L",
      basisNonCumulative: false,
      payToDate: 25_000,
      taxToDate: 2_500,
    });
  });

  test.each<[string, ArrearsHistoryItem[], string]>([
    ["YEAR_OPEN", [{ ...february, submissionStatus: "pending" }, march], "2026-10-28"],
    ["NO_CODE", [february, { ...march, taxCode: "" }], "2026-10-28"],
    ["NO_YEAR", [september], "2026-10-28"],
    ["NO_YEAR", [february, march], "2027-10-28"],
    ["NO_YEAR", [march], "soon"],
  ])("%s", (reason, recent, payDay) => {
    expect(arrearsBasis(recent, payDay)).toEqual({ ok: false, reason });
  });
});

describe("the arrears of a payroll row", () => {
  const row: ArrearsRequest = {
    requested: { amount: 2_000 },
    recent: [february, march, september],
    payDay: "2026-10-28",
    taxBandsOf,
  };

  test("are taxed for the closed year and raise its figures to date", () => {
    expect(arrearsForPayroll(row)).toEqual({
      amount: 2_000,
      tax: 570.2,
      taxYearStart: 2025,
      label: "25-26",
      basisPayrollId: "march",
      basisPaymentDate: "2026-03-27",
      code: "1100L",
      basisNonCumulative: false,
      newPayToDate: 27_000,
      newTaxToDate: 3_070.2,
    });
  });

  test.each([[undefined], [null], [{}], [{ amount: "" }], [{ amount: 0 }], [{ amount: "0.00" }]])(
    "%j asks for none",
    (requested) => {
      expect(arrearsForPayroll({ ...row, requested })).toBeNull();
    },
  );

  test.each([12.345, -1, 1_000_000.01, "ten", Infinity, [5]])("%j is invalid", (amount) => {
    const answer = arrearsForPayroll({ ...row, requested: { amount } });
    expect(answer).toEqual({ error: "ARREARS_BAD_AMOUNT" });
  });

  test("are refused beside another kind of payment, and without the year's own rates", () => {
    expect(arrearsForPayroll({ ...row, combination: "pal" })).toEqual({
      error: "ARREARS_COMBINATION",
      with: "pal",
    });
    expect(arrearsForPayroll({ ...row, recent: [september] })).toEqual({
      error: "ARREARS_NO_YEAR",
    });
    expect(arrearsForPayroll({ ...row, taxBandsOf: () => undefined })).toEqual({
      error: "ARREARS_NO_CONFIG",
      taxYear: "25-26",
    });
  });
});
