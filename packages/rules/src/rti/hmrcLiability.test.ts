import { describe, expect, test } from "vitest";
import { SUPPORTED_YEARS } from "../calendar/taxCalendar.ts";
import {
  computeLiability,
  type GivenSnapshot,
  type LiabilityInput,
  paymentReference,
  pensionDueDate,
} from "./hmrcLiability.ts";

function monthsOf(months: GivenSnapshot[], input: Partial<LiabilityInput> = {}) {
  return computeLiability({ taxYear: 2026, months, ...input }).months;
}

test("each month pays what the year to date adds; a credit is used up by the months after it", () => {
  const months = monthsOf([
    { month: 6, tax: 120.1, final: true },
    { month: 4, tax: 100, eeNI: 20.2, final: true },
    { month: 5, tax: 60 },
    { month: 7, tax: 180.1 },
  ]);
  expect(
    months.map(({ month, state, amount, carried }) => [month, state, amount, carried]),
  ).toEqual([
    [4, "final", 120.2, 0],
    [5, "estimate", 0, -60.2],
    [6, "final", 0, -0.1],
    [7, "estimate", 59.9, 0],
  ]);
  expect(months[1]?.breakdown).toMatchObject({ tax: -40, eeNI: -20.2 });
});

test("recovery, allowance, CIS and levy, to the penny", () => {
  const snapshot: GivenSnapshot = {
    month: 3,
    tax: 10_000.05,
    erNI: 12_000,
    studentLoan: 0.1,
    pgLoan: 0.2,
    class1A: 7.35,
    statutoryPaidYtd: { smp: 1009.5, spbpNI: 100 },
    cisSufferedYtd: 19.99,
    payBillYtd: 4_000_000,
  };
  const claimed = { employmentAllowance: { claimed: true } };
  const levy = { liable: true, annualAllowance: 15_000 };
  const [month] = monthsOf([snapshot], { ser: true, ...claimed, levy });
  expect(month?.breakdown).toEqual({
    tax: 10_000.05,
    eeNI: 0,
    erNI: 12_000,
    studentLoan: 0.1,
    pgLoan: 0.2,
    class1A: 7.35,
    statutoryRecovered: 1209.36,
    employmentAllowance: 10_500,
    cis: 19.99,
    levy: 16_250,
  });
  expect(month?.amount).toBe(26_528.35);
  const [below] = monthsOf([{ month: 3, erNI: 3_000 }], claimed);
  expect(below).toMatchObject({ amount: 0, breakdown: { employmentAllowance: 3_000 } });
});

test("the levy goes on from what other software reported, with the allowance of one more month", () => {
  const before: GivenSnapshot = { month: 5, payBillYtd: 3_600_000 };
  const months = [
    { month: 6, payBillYtd: 3_650_000 },
    { month: 7, payBillYtd: 4_250_000 },
  ];
  // Up to each month 11,750, 10,750 and 12,500 are due.
  expect(
    monthsOf(months, { levy: { liable: true, annualAllowance: 15_000 }, before }),
  ).toMatchObject([{ amount: 0, carried: -1_000 }, { amount: 750 }]);
});

test("in a year whose recovery rates aren't known, months with recovered pay are estimates", () => {
  const months: GivenSnapshot[] = [
    { month: 1, tax: 500, final: true },
    { month: 2, tax: 1_000, final: true, statutoryPaidYtd: { smp: 100 } },
  ];
  const view = (taxYear: number, given = months) => {
    const { recoveryRatesOf, months: shown } = computeLiability({ taxYear, months: given });
    return [recoveryRatesOf, ...shown.map(({ state, amount }) => `${state} ${amount}`)];
  };
  expect(view(2027)).toEqual([undefined, "final 500", "final 408"]);
  expect(view(2031)).toEqual([SUPPORTED_YEARS.at(-1), "final 500", "estimate 408"]);
  expect(view(2031, months.slice(0, 1))).toEqual([undefined, "final 500"]);
});

describe("payment dates and references", () => {
  const AO = "123PA00012345";

  test("monthly, and with the quarter's last month", () => {
    const months = [4, 5, 6, 12].map((month) => ({ month, tax: month }));
    const of = (frequency: "monthly" | "quarterly") =>
      monthsOf(months, { frequency, accountsOfficeReference: ` ${AO} ` }).map(
        ({ dueDate, reference }) => [dueDate, reference.replace(AO, "")],
      );
    expect(of("monthly")).toEqual([
      ["2026-08-21", "2704"],
      ["2026-09-22", "2705"],
      ["2026-10-22", "2706"],
      ["2027-04-22", "2712"],
    ]);
    expect(new Set(of("quarterly").map(String))).toEqual(
      new Set(["2026-10-22,2706", "2027-04-22,2712"]),
    );
    expect(paymentReference({ taxYear: 2026, periodIndex: 7, frequency: "quarterly" })).toBe(
      "2709",
    );
  });

  test("pension contributions are due on the 22nd of the month after the payday", () => {
    expect(["2026-10-31", "2026-12-31"].map(pensionDueDate)).toEqual(["2026-11-20", "2027-01-22"]);
    expect(() => pensionDueDate("2026-02-30")).toThrow("YYYY-MM-DD");
  });
});
