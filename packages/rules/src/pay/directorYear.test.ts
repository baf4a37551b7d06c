import type { Employee, OpeningYtd } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { describe, expect, test } from "vitest";
import { paid, paidBefore, payEntry, payFacts, sentWith } from "../../test/payFacts.ts";
import { config } from "../taxYear/taxYearConfig.ts";
import { calculatePayment } from "./calculatePayment.ts";
import { validatePayrollCalculations } from "./check/validatePayrollCalculations.ts";
import { openDirectorYear } from "./directorSettlement.ts";

type Director = NonNullable<Employee["director"]>;

const director = (change: Partial<Director> = {}) =>
  ({ jobTitle: "Director", director: { code: "AN", ...change } }) as const;
const METHOD_AL = director({ code: "AL" });

const PAYDAYS: readonly Day[] = [
  ..."04-28 05-28 06-26 07-28 08-28 09-28 10-28 11-27 12-24".split(" ").map((day) => `2026-${day}`),
  "2027-01-28",
  "2027-02-26",
  "2027-03-26",
];
const monthly = (count: number, salary: number, first = 0) =>
  PAYDAYS.slice(first, first + count).map((day): [Day, number] => [day, salary]);

function nicOf(facts: PayrollCreateRow, entry: PayRunEntry) {
  const { payment, NIlettersAndValues } = paid(facts, entry).payroll;
  return {
    now: [payment.inPeriod?.eeNIC, payment.inPeriod?.erNIC],
    toDate: [NIlettersAndValues?.empeeContribnsYTD, NIlettersAndValues?.totalEmpNICYTD],
  };
}

function codesOf(facts: PayrollCreateRow, entry: PayRunEntry): string[] {
  const result = calculatePayment(facts, entry, config);
  return result.ok ? [] : result.errors.map(({ code }) => code ?? "");
}

describe("an appointment on 1 August that is entered in October", () => {
  const appointed = director({ appointedOn: "2026-08-01" });
  const october = payEntry("2026-10-28", 4_000);
  const toJuly = paidBefore(payFacts(), ...monthly(4, 4_000));
  const inSummer = (facts: Partial<PayrollCreateRow>) =>
    paidBefore({ ...toJuly, ...facts }, ...monthly(2, 4_000, 4));
  const allYear = (facts: Partial<PayrollCreateRow>) =>
    paidBefore(payFacts(facts), ...monthly(6, 4_000));

  // Four months of 236.16 and 537.45 as an employee, and the NICs due on 12,000 over 36 weeks.
  const toDate = [1_208.4, 3_430.5];
  test.each<[paidTo: string, PayrollCreateRow, now: [number, number]]>([
    ["an employee", inSummer({}), [-208.56, 205.8]],
    ["a director without a date", inSummer(director()), [294, 580.5]],
    ["a director without a date since April", allYear(director()), [294, 580.5]],
    ["a director since June", allYear(director({ appointedOn: "2026-06-10" })), [287.68, 575.85]],
    ["a director since August", allYear(appointed), [263.76, 600]],
  ])("NI is right after payments to %s", (_paidTo, before, now) => {
    const facts = { ...before, ...appointed };
    expect(nicOf(facts, october)).toEqual({ now, toDate });
    // The next payment goes on from there.
    const later = paidBefore(facts, ["2026-10-28", 4_000]);
    expect(nicOf(later, payEntry("2026-11-27", 4_000)).now).toEqual([320, 600]);
  });

  test("a date that moves over a payday of the same tax week counts", () => {
    const facts = paidBefore(payFacts(director({ appointedOn: "2026-07-31" })), [
      "2026-07-31",
      4_000,
    ]);
    const { payment } = paid({ ...facts, ...appointed }, payEntry("2026-08-28", 4_000)).payroll;
    expect(payment.directorYtd).toMatchObject({ weeks: 36, segments: [{ gross: 4_000 }] });
  });

  test("payrolls of older releases, without figures of their own, leave it unknown", () => {
    const { recentPayrolls, ...facts } = inSummer({});
    const older = recentPayrolls.map(({ inPeriod: _figures, ...payroll }) => payroll);
    const row = { ...facts, ...appointed, recentPayrolls: older };
    expect(codesOf(row, october)).toEqual(["DIRECTOR_YTD_UNKNOWN"]);
  });

  test("a desktop of the last release can still pay, and the next payment puts it right", () => {
    const facts = { ...allYear(director()), ...appointed };
    const lastRelease = paid({ ...facts, rulesOf: 66 }, october);
    expect(lastRelease.figures.deductionDetails.nino).toBe(629.36);
    const sent = sentWith(october, lastRelease);
    expect(validatePayrollCalculations(facts, sent, config).isValid).toBe(true);
    const after = paidBefore({ ...facts, rulesOf: 66 }, ["2026-10-28", 4_000]);
    const { rulesOf: _older, ...now } = after;
    expect(nicOf(now, payEntry("2026-11-27", 4_000)).toDate).toEqual([1_528.4, 4_030.5]);
  });
});

describe("figures that other software has paid", () => {
  const opening = {
    taxYearStart: 2026,
    lastPayDate: "2026-09-30",
    nic: {
      letter: "A",
      grossEarnings: 16_000,
      employeeNIC: 900,
      employerNIC: 2_000,
      atLEL: 2_236,
      lelToPT: 1_956,
      ptToUEL: 11_808,
    },
  } as OpeningYtd;
  const moved = (dateStarted: Day, appointedOn?: Day) =>
    payFacts({
      ...director(appointedOn ? { appointedOn } : {}),
      dateStarted,
      starterType: { source: "existing" },
      openingYtd: opening,
    });
  const october = payEntry("2026-10-28", 4_000);

  test.each<[string, PayrollCreateRow, now: [number, number]]>([
    // The NICs due on 20,000 over 44 weeks, and over the year.
    ["job and appointment began together", moved("2026-06-01", "2026-06-01"), [-150.96, 365.35]],
    ["without a date", moved("2026-06-01"), [-305.6, 250]],
    ["appointed before the tax year", moved("2020-01-06", "2024-02-01"), [-305.6, 250]],
    // 25 weeks with a secondary threshold of 2,404.
    ["appointed after the last payday there", moved("2020-01-06", "2026-10-12"), [0, 239.4]],
  ])("belong to the director's year as a whole, or not at all: %s", (_who, facts, now) => {
    expect(nicOf(facts, october).now).toEqual(now);
  });

  test("are refused if the appointment splits them, until the date is left empty again", () => {
    const split = moved("2026-06-01", "2026-08-01");
    expect(codesOf(split, october)).toEqual(["DIRECTOR_YTD_UNKNOWN"]);
    const without = paidBefore(moved("2026-06-01"), ["2026-10-28", 4_000]);
    const november = payEntry("2026-11-27", 4_000);
    expect(codesOf({ ...without, ...director({ appointedOn: "2026-08-01" }) }, november)).toEqual([
      "DIRECTOR_YTD_UNKNOWN",
    ]);
    expect(nicOf(without, november).now).toEqual([320, 600]);
  });

  test("they keep their letter when the employee's changes", () => {
    const paidHere = paidBefore(moved("2026-06-01"), ["2026-10-28", 4_000]);
    const pensioner = { ...paidHere, nicCategory: "C" };
    expect(nicOf(pensioner, payEntry("2026-11-27", 4_000)).now).toEqual([0, 600]);
  });
});

describe("an extra payment to a director", () => {
  const extra = { supplementary: true };
  test("is for annual pay, on the year's thresholds", () => {
    const facts = payFacts({ ...director(), payrollType: "MA" });
    const now = paidBefore(facts, ["2026-10-08", 9_000]);
    expect(now.recentPayrolls[0]?.inPeriod?.eeNIC).toBe(0);
    expect(nicOf(now, payEntry("2026-10-20", 20_000, extra)).now).toEqual([1_314.4, 3_000]);
  });

  test.each<[Day, Day, refused: string[]]>([
    ["2027-02-26", "2027-03-03", ["EXTRA_PAYMENT_DIRECTOR"]],
    ["2027-03-26", "2027-04-02", []],
  ])("after the payday of %s, on %s, gives %j", (payday, payDay, refusals) => {
    for (const code of ["AN", "AL"] as const) {
      const now = paidBefore(payFacts(director({ code })), [payday, 3_000]);
      expect(codesOf(now, payEntry(payDay, 2_000, extra))).toEqual(refusals);
    }
  });
});

describe("the year's last payment on the alternative method", () => {
  const march = payEntry("2027-03-26", 3_500);
  const sinceJanuary = (facts: Partial<PayrollCreateRow>) =>
    paidBefore(payFacts({ ...METHOD_AL, ...facts }), ...monthly(2, 3_500, 9));

  test.each<[string, PayrollCreateRow, now: [number, number]]>([
    ["nobody knows what was paid before January", sinceJanuary({}), [196.16, 462.45]],
    ["nothing was paid before", sinceJanuary({ noEarlierPayIn: [2026] }), [-392.32, -99.9]],
    [
      "the company is new, and so is its director",
      sinceJanuary({ starterType: { source: "checklist" }, dateStarted: "2026-02-01" }),
      [-392.32, -99.9],
    ],
    [
      "the job was paid here last tax year",
      paidBefore(payFacts(METHOD_AL), ["2026-03-27", 3_500], ...monthly(2, 3_500, 9)),
      [-392.32, -99.9],
    ],
  ])("settles the year unless it isn't known: %s", (_known, facts, now) => {
    expect(nicOf(facts, march).now).toEqual(now);
  });

  test("is worked out like the others if it is the only one here", () => {
    expect(nicOf(payFacts(METHOD_AL), march).now).toEqual([196.16, 462.45]);
  });

  test("irregular pay is worked out on the year all the same", () => {
    const irregular = payFacts({ ...METHOD_AL, payrollType: "IR" });
    expect(nicOf(irregular, payEntry("2026-09-28", 5_000)).now).toEqual([0, 0]);
  });
});

describe("a year that no later payment settles", () => {
  const cumulative = { taxCode: "1257L", basisNonCumulative: false } as const;
  const toAugust = (change: Partial<PayrollCreateRow> = {}, salary = 2_500) =>
    paidBefore(payFacts({ ...METHOD_AL, ...cumulative, ...change }), ...monthly(5, salary));
  const left = {
    leavingDetails: { status: true, dateOfLeaving: "2026-08-31", reasonForLeaving: "RES" },
  } as const;

  test("a payment of £0.00 gives back what is too much", () => {
    const nic = { employee: -580.8, employer: -437.25 };
    expect(openDirectorYear(toAugust(), 2026, config)).toEqual({ ...nic, tax: -1_451.6 });
    expect(openDirectorYear({ ...toAugust(), ...left }, 2026, config)).toMatchObject(nic);
    // After the leaving was reported, it is a payment after leaving.
    const reported = { ...toAugust(), ...left, leavingDateReported: true };
    expect(openDirectorYear(reported, 2026, config)).toEqual({ ...nic, tax: 0 });
    expect(nicOf(toAugust(), payEntry("2027-04-05", 0)).now).toEqual([-580.8, -437.25]);
  });

  test.each<[string, PayrollCreateRow]>([
    ["the annual method", toAugust(director())],
    ["small pay", toAugust({}, 400)],
    ["a settled year", paidBefore(toAugust(), ["2027-03-26", 2_500])],
    ["nobody paid", payFacts(METHOD_AL)],
    ["unknown earlier pay", paidBefore(payFacts(METHOD_AL), ...monthly(2, 2_500, 5))],
  ])("nothing is open: %s", (_why, facts) => {
    expect(openDirectorYear(facts, 2026, config)).toBeNull();
  });
});
