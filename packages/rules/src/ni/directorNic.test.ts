/*
 * Checks directors' NICs from the length of the director period up to the year-to-date figures
 * kept for each NI letter. The early tests call the period and threshold functions directly. Most
 * later ones run payments through `pay`, which builds the payroll that would be stored, and
 * `payAll` hands that payroll to the next payment as its prior. Payments must therefore be listed
 * in date order, and a wrong stored figure shows up in the payments after it. The expected amounts
 * rest on the 26-27 configuration.
 */
import type { NiLetterBlock, NiPriorPayroll } from "@quorvex/contracts/niFigures";
import type { Day } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { config } from "../taxYear/taxYearConfig.ts";
import { nicForPeriod } from "./class1Nic.ts";
import { addToSegments, directorNicDue, directorNicThisPayment } from "./directorNic.ts";
import {
  directorNicForPayroll,
  type DirectorPayrollNic,
  legacyBaselineByLetter,
} from "./directorPayroll.ts";
import {
  appointmentWeekForFps,
  type DirectorFacts,
  directorForPayment,
  directorThresholds,
  directorWeeks,
  isFinalDirectorPayment,
} from "./directorPeriod.ts";
import { nextBlocks, sumBlocks } from "./letterBlocks.ts";

const nic = config["26-27"]!.nic;

/**
 * The given facts are spread last, so a test can replace the annual method `AN` with `AL` or with
 * an empty code.
 */
function director(facts: DirectorFacts["director"] = {}): DirectorFacts {
  return { jobTitle: "Director", director: { code: "AN", ...facts } };
}

const LEFT_IN_JUNE = { status: true, dateOfLeaving: "2026-06-30" };

interface Payment {
  payDay: Day;
  gross: number;
  category?: string;
}

/** A payment's NICs with the payroll that would be stored for it. */
interface Paid {
  worked: DirectorPayrollNic | null;
  payroll: NiPriorPayroll & { niLetterBlocks: NiLetterBlock[] };
}

/** Calculates a monthly payment, continuing from the `prior` payroll as a pay run does. */
function pay(employee: DirectorFacts, payment: Payment, prior?: Paid["payroll"] | null): Paid {
  const { payDay, gross, category = "A" } = payment;
  // A null result means that no director period applies to this payment. An error is thrown, so
  // that a test can't go on with a payroll built from it.
  const worked = directorNicForPayroll({ employee, freq: "M1", nic, prior, ...payment });
  if (worked?.error) throw new Error(worked.error);
  const ordinary = nicForPeriod({ gross, freq: "M1", category, nic });
  // The ordinary figures are the base, and a director's result is spread over them. Without one,
  // the month's own contributions and bands go into the block. `directorByLetter` passes on the
  // year-to-date figures of each letter, because a later payment can change those of an earlier
  // letter.
  const next = nextBlocks({
    prior: prior?.niLetterBlocks ?? [],
    letter: category,
    period: { ...ordinary, gross, ...(worked && { ...worked }) },
    directorByLetter: worked?.byLetterYTD,
  });
  if (next.error) throw new Error(next.error);
  // An ordinary payment is stored with an empty method. The next payment reads this to tell
  // ordinary pay from pay in a director period.
  const payroll = {
    paymentDate: payDay,
    payment: { directorYtd: worked?.directorYtd ?? { method: "" as const } },
    niLetterBlocks: next.blocks,
    NIlettersAndValues: { niLetter: category, ...sumBlocks(next.blocks) },
  };
  return { worked, payroll };
}

function payAll(employee: DirectorFacts, payments: readonly Payment[]): Paid[] {
  const paid: Paid[] = [];
  for (const payment of payments) paid.push(pay(employee, payment, paid.at(-1)?.payroll));
  return paid;
}

/**
 * Paydays fall on the 28th of consecutive months in 2026, so `first` plus `count` must not run
 * past December.
 */
function monthly(first: number, count: number, gross: number, category = "A"): Payment[] {
  return Array.from({ length: count }, (_, index) => {
    const month = String(first + index).padStart(2, "0");
    return { payDay: `2026-${month}-28`, gross, category };
  });
}

describe("the director period", () => {
  // The weeks left are 53 less the tax week of the appointment, but at least 1 and at most 52. 1
  // August 2026 is in week 17, which leaves 36. The 5th of April is in week 53 and still counts as
  // one week. An appointment before the tax year has no FPS week, and one after it has no period
  // at all.
  test.each([
    [null, 52, null],
    ["2020-01-01", 52, null],
    ["2026-04-06", 52, 1],
    ["2026-06-10", 43, 10],
    ["2026-08-01", 36, 17],
    ["2026-10-06", 26, 27],
    ["2027-04-05", 1, 53],
    ["2027-05-01", null, null],
  ])("appointed on %s: %s weeks, FPS week %s", (appointedOn, weeks, fpsWeek) => {
    expect(directorWeeks(appointedOn, 2026)).toBe(weeks);
    expect(appointmentWeekForFps(appointedOn, 2026)).toBe(fpsWeek);
  });

  // Ceasing or leaving during the tax year keeps the director period to its end, while either one
  // before 6 April 2026 rules it out. The method code decides, not the job title. The last case
  // gives null and not an error, since a method is needed only once the appointment has begun.
  test.each([
    ["an ordinary employee", { jobTitle: "Clerk", director: { code: "" } }, null],
    ["paid before the appointment", director({ appointedOn: "2027-05-01" }), null],
    ["ceased in an earlier year", director({ ceasedOn: "2026-03-31" }), null],
    ["ceased this year", director({ appointedOn: "2020-01-01", ceasedOn: "2026-06-30" }), "AN"],
    ["ceased on the first day of this year", director({ ceasedOn: "2026-04-06" }), "AN"],
    [
      "left in an earlier year",
      { ...director(), leavingDetails: { status: true, dateOfLeaving: "2026-04-05" } },
      null,
    ],
    [
      "ceased in an earlier year and left in this one",
      { ...director({ ceasedOn: "2026-03-31" }), leavingDetails: LEFT_IN_JUNE },
      null,
    ],
    [
      "left this year, before the directorship ceased",
      { ...director({ ceasedOn: "2026-07-31" }), leavingDetails: LEFT_IN_JUNE },
      "AN",
    ],
    [
      "with a title that has changed since",
      { jobTitle: "Consultant", director: { code: "AL", ceasedOn: "2026-06-30" } },
      "AL",
    ],
    [
      "without a method, before the appointment",
      director({ code: "", appointedOn: "2027-01-01" }),
      null,
    ],
  ] as const)("%s", (_, employee, method) => {
    expect(directorForPayment(employee, "2026-09-28")).toEqual(
      method && { method, weeks: 52, taxYearStart: 2026 },
    );
  });

  // 28 September is the first day of tax week 26, so that week counts in full: 53 less 26 is 27.
  test("begins with a payment on the day of the appointment", () => {
    const appointed = director({ appointedOn: "2026-09-28" });
    expect(directorForPayment(appointed, "2026-09-27")).toBeNull();
    expect(directorForPayment(appointed, "2026-09-28")).toMatchObject({ method: "AN", weeks: 27 });
  });

  // An error, not null: null would let the payment be charged as an ordinary employee's.
  test("a director without a method is refused", () => {
    expect(directorForPayment({ director: { status: true } }, "2026-09-28")).toEqual({
      error: "DIRECTOR_NIC_METHOD_REQUIRED",
    });
  });

  test("part-year thresholds round up to the pound, and the LEL is a multiple of the weekly LEL", () => {
    expect(directorThresholds(nic, 52)).toEqual({
      ST: 5000,
      LEL: 6708,
      PT: 12_570,
      FUST: 25_000,
      UEL: 50_270,
    });
    // 35/52 of the annual ST of 5,000 is 3,365.38, which becomes 3,366. The LEL is 35 times 129,
    // with no rounding needed.
    expect(directorThresholds(nic, 35)).toEqual({
      ST: 3366,
      LEL: 4515,
      PT: 8461,
      FUST: 16_827,
      UEL: 33_836,
    });
    // A single week has the ordinary weekly ST of 96, although 5,000 / 52 is 96.15 and rounding up
    // would give 97.
    expect(directorThresholds(nic, 1)).toEqual({ ST: 96, LEL: 129, PT: 242, FUST: 481, UEL: 967 });
    expect(directorThresholds(nic, 26)).toMatchObject({ ST: 2500, PT: 6285, UEL: 25_135 });
  });

  // A payment is final if the next payday would fall in a new tax year or after the director
  // ceases or leaves. From 28 September the next monthly payday is 28 October, so ceasing on the
  // 27th makes this payment the last, and ceasing on the 28th doesn't. Weekly pay on 30 March is
  // final because the next payday is 6 April. Irregular and annual payments have no later payday
  // to wait for, but an invalid day is never final.
  test.each([
    ["M3", "2026-11-30", {}, false],
    ["M3", "2027-01-31", {}, true],
    ["M1", "2026-09-28", {}, false],
    ["M1", "2026-09-28", { ceasedOn: "2026-10-27" }, true],
    ["M1", "2026-09-28", { ceasedOn: "2026-10-28" }, false],
    ["M1", "2026-09-28", { leavingDate: "2026-09-30" }, true],
    ["M1", "2027-03-28", {}, true],
    ["W1", "2027-03-29", {}, false],
    ["W1", "2027-03-30", {}, true],
    ["IR", "2026-05-01", {}, true],
    ["IO", "2026-05-01", {}, true],
    ["MA", "2026-05-01", {}, true],
    ["M1", "2026-05-01", { markedFinal: true }, true],
    ["MA", "not a day", {}, false],
  ] as const)("a %s payment on %s with %j is final: %s", (freq, payDay, facts, final) => {
    expect(isFinalDirectorPayment({ freq, payDay, ...facts })).toBe(final);
  });
});

describe("the annual method", () => {
  // July is charged on 7,430 above the PT and 15,000 above the ST. August adds 15% of 5,000 for
  // the employer, and the 594.40 already taken from the employee stays as it is.
  test("reaching State Pension age gives no refund and ends only the employee's part", () => {
    const [july, august] = payAll(director(), [
      { payDay: "2026-07-28", gross: 20_000 },
      { payDay: "2026-08-28", gross: 5000, category: "C" },
    ]);
    expect(july?.worked).toMatchObject({ employee: 594.4, employer: 2250 });
    expect(august?.worked).toMatchObject({ employee: 0, employer: 750 });
  });

  test("reduced-rate earnings take the lower part of the thresholds", () => {
    const before = { segments: [{ letter: "A", gross: 12_570 }] };
    const payment = { method: "AN", gross: 12_570, freq: "M1", category: "B" } as const;
    // Letter B fills the thresholds up to the PT although it was paid later. That pushes the
    // 12,570 under A above the PT, where 8% is 1,005.60. Nothing was due before this payment, so
    // all of it falls due now.
    const worked = directorNicThisPayment({ ...payment, nic, weeks: 52, before });
    expect(worked).toMatchObject({
      employee: 1005.6,
      byLetter: [{ letter: "B" }, { letter: "A" }],
    });
    // Earlier earnings given only as a total count under the letter of this payment. All 25,140 is
    // then under B, and 1.85% of the half above the PT is 232.545, rounded down.
    const underB = directorNicThisPayment({
      ...payment,
      nic,
      weeks: 52,
      before: { gross: 12_570 },
    });
    expect(underB).toMatchObject({ employee: 232.54, segments: [{ letter: "B", gross: 25_140 }] });
    expect(directorNicDue({ grossToDate: 25_140, category: "b", nic, weeks: 52 }).employee).toBe(
      232.54,
    );
  });

  // M takes the first 12,000 of the year and A the next 9,700. A therefore gets only the 570 left
  // below the PT of 12,570, then 9,130 above it, and M alone holds the LEL.
  test("turning 21 moves each letter's figures as CA44 §58 shows", () => {
    const paid = payAll(director(), [...monthly(4, 4, 3000, "M"), ...monthly(8, 2, 4850, "A")]);
    const [m, a] = paid.at(-1)?.payroll.niLetterBlocks ?? [];
    expect(m).toMatchObject({
      niLetter: "M",
      grossEarningsForNICsYTD: 12_000,
      grossEarningsForNICsInPd: 0,
      atLELYTD: 6708,
      LELtoPTYTD: 5292,
      PTtoUELYTD: 0,
      totalEmpNICYTD: 0,
      empeeContribnsYTD: 0,
    });
    expect(a).toMatchObject({
      niLetter: "A",
      grossEarningsForNICsYTD: 9700,
      atLELYTD: 0,
      LELtoPTYTD: 570,
      PTtoUELYTD: 9130,
      totalEmpNICYTD: 1455,
      empeeContribnsYTD: 730.4,
    });
    // The letter blocks must add up to the director's own totals after every payment, not just the
    // last, or the FPS figures would drift from what was charged.
    for (const { worked, payroll } of paid) {
      expect(payroll.NIlettersAndValues).toMatchObject({
        empeeContribnsYTD: worked?.directorYtd.employee,
        totalEmpNICYTD: worked?.directorYtd.employer,
      });
    }
  });

  test("an opening year to date belongs to the annual period", () => {
    const opening = {
      paymentDate: "2026-07-28",
      NIlettersAndValues: {
        niLetter: "A",
        grossEarningsForNICsYTD: 16_000,
        empeeContribnsYTD: 274.4,
        totalEmpNICYTD: 1650,
      },
    };
    const input = { employee: director(), payDay: "2026-08-28", freq: "M1", nic } as const;
    // The opening figures are what the annual method gives on 16,000, so only the new 4,000 is
    // charged: 320 and 600.
    const worked = directorNicForPayroll({ ...input, gross: 4000, prior: opening });
    expect(worked).toMatchObject({ employee: 320, employer: 600, bandsYTD: { atLEL: 6708 } });

    // Blocks by letter take precedence over the single total of 16,000. The H block has no
    // earnings and gets no segment, and the payment joins the 3,000 already under A.
    const niLetterBlocks = [
      { niLetter: "M", grossEarningsForNICsYTD: 12_000 },
      { niLetter: "H", grossEarningsForNICsYTD: 0 },
      { niLetter: "A", grossEarningsForNICsYTD: 3000 },
    ];
    const twoLetters = directorNicForPayroll({
      ...input,
      gross: 1000,
      prior: { ...opening, niLetterBlocks },
    });
    expect(twoLetters).toMatchObject({
      directorYtd: {
        segments: [
          { letter: "M", gross: 12_000 },
          { letter: "A", gross: 4000 },
        ],
      },
      byLetterYTD: [
        { letter: "M", employer: 0 },
        { letter: "A", lelToPT: 570 },
      ],
    });
  });
});

describe("an appointment during the year", () => {
  const appointed = director({ appointedOn: "2026-08-01" });
  // April to July come before the appointment, so the entries at index 4 and 5 are the first in
  // the director period.
  const paid = payAll(appointed, monthly(4, 6, 4000));

  test("pay before it stays on its own periods", () => {
    expect(paid.slice(0, 4).map(({ worked }) => worked)).toEqual([null, null, null, null]);
    // The baseline holds the bands of the four ordinary months, such as 4 times 559. August's
    // 4,000 is below the LEL of 4,644 and adds no band. In September 8,000 passes it, so `atLEL`
    // becomes 2,236 plus 4,644.
    const [august, september] = paid.slice(4).map(({ worked }) => worked);
    // 36 weeks: ST 3,462, LEL 4,644, PT 8,703.
    expect(august).toMatchObject({
      employee: 0,
      employer: 80.7,
      bandsYTD: { atLEL: 2236, lelToPT: 1956, ptToUEL: 11_808 },
      directorYtd: {
        weeks: 36,
        apptWeek: 17,
        segments: [{ letter: "A", gross: 4000 }],
        baseline: { atLEL: 2236, lelToPT: 1956, ptToUEL: 11_808 },
      },
    });
    expect(september).toMatchObject({
      employee: 0,
      employer: 600,
      bandsYTD: { atLEL: 6880, lelToPT: 5312, ptToUEL: 11_808 },
    });
    // The employer's total joins both methods: 2,149.80 for the ordinary months, then 80.70 and
    // 600.
    const blocks = paid.at(-1)?.payroll.niLetterBlocks;
    // Four ordinary months of 236.16 and 537.45 before the director period.
    expect(blocks).toMatchObject([{ empeeContribnsYTD: 944.64, totalEmpNICYTD: 2830.5 }]);
  });

  // An appointment in week 1 still has all 52 weeks, so the number of weeks can't show whether
  // there was earlier pay. The dates must: 6 April is before the 8th and goes to the baseline.
  test("in the first tax week it still leaves out what was paid before", () => {
    const [april, may] = payAll(director({ appointedOn: "2026-04-08" }), [
      { payDay: "2026-04-06", gross: 4000 },
      { payDay: "2026-05-28", gross: 4000 },
    ]);
    expect(april?.worked).toBeNull();
    expect(may?.worked?.directorYtd).toMatchObject({
      weeks: 52,
      segments: [{ letter: "A", gross: 4000 }],
      baseline: { atLEL: 559 },
    });
  });

  const refused = { error: "DIRECTOR_YTD_UNKNOWN" };
  // Ordinary pay dated before the appointment becomes the baseline. From the day of the
  // appointment it belongs inside the director period, but the payroll has no director figures to
  // continue from, so the calculation is refused rather than started from zero.
  test.each([
    ["2026-07-31", { employee: 0, employer: 80.7 }],
    ["2026-08-01", refused],
    ["2026-08-28", refused],
  ])("after an ordinary payroll of %s, a director's payment gives %j", (payDay, outcome) => {
    const { payroll } = pay({ jobTitle: "Clerk" }, { payDay, gross: 4000 });
    const input = { payDay: "2026-09-28", freq: "M1", gross: 4000, nic } as const;
    const directorYtd = { method: "", taxYearStart: 2026 } as const;
    // The outcome must be the same whether the stored year to date names its tax year or not, and
    // whether the date is on the payroll or on its payment.
    for (const prior of [
      payroll,
      { ...payroll, payment: { directorYtd } },
      { ...payroll, paymentDate: undefined, payment: { paymentDate: payDay } },
    ]) {
      const worked = directorNicForPayroll({ employee: appointed, ...input, prior });
      expect(worked).toMatchObject(outcome);
    }
  });

  // August's payroll loses `baselineByLetter` before September is calculated from it. September
  // must match the run that had it, so older payrolls continue without a jump in the figures.
  test("a stored directorYtd without per-letter figures derives them from the totals", () => {
    const prior = paid[4]!.payroll;
    const copy = { ...prior.payment?.directorYtd, baselineByLetter: undefined };
    const older = { ...prior, payment: { directorYtd: copy } };
    const september = pay(appointed, { payDay: "2026-09-28", gross: 4000 }, older);
    expect(september.worked?.byLetterYTD).toEqual(paid[5]?.worked?.byLetterYTD);
  });
});

describe("a stored directorYtd without per-letter figures", () => {
  const none = { atLEL: 0, lelToPT: 0, ptToUEL: 0 };
  const bands = { atLEL: 559, lelToPT: 441, ptToUEL: 0 };
  // The director's 50 and 90 are taken off the year's totals, and the rest belongs to pay before
  // the appointment: 80 and 97 leave 30 and 7. A negative rest becomes 0. Without a contribution
  // or a band left over there is no entry at all.
  test.each([
    ["no pay before the appointment", none, [50, 90], []],
    ["pay below the LEL", none, [50, 95.5], [{ employee: 0, employer: 5.5, ...none }]],
    ["pay without contributions", bands, [50, 90], [{ employee: 0, employer: 0, ...bands }]],
    ["pay with contributions", bands, [80, 97], [{ employee: 30, employer: 7, ...bands }]],
    [
      "fewer contributions than the director's",
      bands,
      [20, 30],
      [{ employee: 0, employer: 0, ...bands }],
    ],
  ])("%s", (_name, baseline, [empeeContribnsYTD, totalEmpNICYTD], parts) => {
    const totals = { empeeContribnsYTD, totalEmpNICYTD };
    const found = legacyBaselineByLetter(baseline, totals, { employee: 50, employer: 90 }, [], "m");
    expect(found).toEqual(parts.map((part) => ({ letter: "M", ...part })));
  });
});

// The zero entry gives `nextBlocks` director figures for letter C even though its segment is
// empty.
test("the letter of a payment without pay has figures too", () => {
  const { worked } = pay(director(), { payDay: "2026-04-28", gross: 0, category: "C" });
  const zero = { employee: 0, employer: 0, atLEL: 0, lelToPT: 0, ptToUEL: 0 };
  expect(worked?.byLetterYTD).toEqual([{ letter: "C", ...zero }]);
});

test("the alternative method charges each month alone and balances the year at the end", () => {
  // The next payday would be 28 September, after the directorship ceases, so the August payment is
  // the one that balances the year.
  const employee = director({ code: "AL", ceasedOn: "2026-08-30" });
  const paid = payAll(employee, [...monthly(4, 4, 1000), { payDay: "2026-08-28", gross: 9000 }]);
  const [april] = paid;
  expect(april?.worked).toMatchObject({ employee: 0, employer: 87.45, annual: false });
  // Year-to-date bands of the director period come only with the annual calculation. Until then
  // each month's own bands go into the blocks.
  expect(april?.worked?.bandsYTD).toBeUndefined();
  // Due on 13,000 for the year: 34.40 and 1,200, of which 349.80 was paid.
  expect(paid.at(-1)?.worked).toMatchObject({ employee: 34.4, employer: 850.2, annual: true });
});

test("segments have one entry per letter, in order of first use", () => {
  const before = [
    { letter: "m", gross: 10.1 },
    { letter: "A", gross: 5 },
  ];
  // Letters are trimmed and put in capitals before they are matched, so " M" joins "m". The sum is
  // kept to the penny, where plain addition of 10.1 and 0.2 would not give exactly 10.3.
  expect(addToSegments(before, " M", 0.2)).toEqual([
    { letter: "M", gross: 10.3 },
    { letter: "A", gross: 5 },
  ]);
  // A new letter with negative pay starts at 0, so a segment can't reduce the earnings of the
  // others.
  expect(addToSegments(before, "C", -5)[2]).toEqual({ letter: "C", gross: 0 });
  // The list passed in must stay unchanged, because it can belong to a stored payroll.
  expect(before[0]).toEqual({ letter: "m", gross: 10.1 });
});
