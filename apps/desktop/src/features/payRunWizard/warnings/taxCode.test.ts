import type { StarterSource } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { afterPayday, warningTexts, workedPayment } from "../../../../test/wizardPayments.ts";
import { isAboutStarter, warningsOf } from "./warnings.ts";
import { texts } from "../texts.ts";

type Change = Partial<PayrollCreateRow>;

const PAYDAYS: Day[] = [
  "2026-03-31",
  "2026-04-30",
  "2026-05-29",
  "2026-06-30",
  "2026-07-31",
  "2026-08-28",
  "2026-09-30",
  "2026-10-30",
  "2026-11-27",
  "2026-12-31",
  "2027-01-29",
  "2027-02-26",
  "2027-03-26",
  "2027-04-30",
];
const CUMULATIVE = { taxCode: "1257L", basisNonCumulative: false };
const MONTH_1 = { taxCode: "1257L", basisNonCumulative: true };

/** On 2,500 a month. */
const person = (change: Change) => payFacts({ fixedSalary: 30_000, ...CUMULATIVE, ...change });
const starter = (change: Change = {}, source: StarterSource = "checklist") =>
  person({ ...MONTH_1, dateStarted: "2026-10-01", starterType: { source }, ...change });

/** Paid on each payday from the first one on. */
function paidBefore(payday: Day, facts: PayrollCreateRow): PayrollCreateRow {
  const startedOn = String(facts.dateStarted);
  return PAYDAYS.filter((day) => day >= startedOn && day < payday).reduce(
    (now, day) => afterPayday(now, day),
    facts,
  );
}

/** The tax of a payment, and what the review says. */
function reviewed(facts: PayrollCreateRow, payday: Day): [tax: number | undefined, ...string[]] {
  const worked = workedPayment(facts, payday);
  return [worked.summary?.incomeTax, ...warningTexts(worked)];
}

const AS_P45 =
  "If HMRC's notice shows previous pay and tax, enter them first: choose “P45”, with the first day here as the leaving date.";
const AS_EXISTING =
  "If HMRC's notice shows previous pay and tax, enter them first, under “Existing employee”.";
const EARLIER_JOB = { usePreviousPay: true, taxYearStart: 2026 };

test("a notice's previous pay is asked for until it is entered, or W1/M1 is ticked again", () => {
  const paid = paidBefore("2026-11-27", starter());
  const now = { ...paid, ...CUMULATIVE };
  const NEW_CODE =
    "New tax code 1257L, before 1257L W1/M1: the tax is -£290.20 instead of £290.20.";
  expect(reviewed(now, "2026-11-27")).toEqual([-290.2, `${NEW_CODE} ${AS_P45}`]);
  const found = warningsOf(workedPayment(now, "2026-11-27"), "review", texts.en);
  expect(found).toMatchObject([{ parts: { detail: NEW_CODE, advice: AS_P45 } }]);
  expect(found.every(isAboutStarter)).toBe(true);

  const notice = { leavingDate: "2026-10-01", taxCode: "1257L", payToDate: 15_000 };
  const previousEmployment = { ...notice, taxToDate: 1_742, ...EARLIER_JOB };
  const entered = { ...now, starterType: { source: "p45" }, previousEmployment } as const;
  expect(reviewed(entered, "2026-11-27")).toEqual([290.4]);
  expect(reviewed(paid, "2026-11-27")).toEqual([290.2]);
  expect(reviewed(afterPayday(now, "2026-11-27"), "2026-12-31").slice(1)).toEqual([]);
});

const from = (source: StarterSource) => ({ starterType: { source } });

test.each<[string, Change, Change, string | null]>([
  ["the second job of a starter becomes the only one", { taxCode: "BR" }, CUMULATIVE, AS_P45],
  ["somebody without P45 or checklist", { taxCode: "0T", ...from("none") }, CUMULATIVE, AS_P45],
  ["a P45 without figures", from("p45"), CUMULATIVE, AS_P45],
  ["paid each week", { payrollType: "W1", fixedSalary: 26_000 }, CUMULATIVE, AS_P45],
  ["moved here since", from("existing"), CUMULATIVE, AS_EXISTING],
  ["BR since last year", { dateStarted: "2025-09-01", taxCode: "BR" }, CUMULATIVE, AS_EXISTING],
  [
    "in Scotland",
    { dateStarted: "2025-09-01", taxCode: "SD0" },
    { taxCode: "S1257L" },
    AS_EXISTING,
  ],
  ["Month 1 in a job of last year", { dateStarted: "2025-09-01" }, CUMULATIVE, null],
  ["two jobs change places on Month 1", { taxCode: "BR" }, MONTH_1, null],
  ["a new pensioner", from("pension"), CUMULATIVE, null],
  ["seconded to the UK", from("seconded"), CUMULATIVE, null],
  ["the first weeks of the tax year", { dateStarted: "2026-04-07" }, CUMULATIVE, null],
])(
  "previous pay is asked for if the new code can give it back: %s",
  (_name, before, now, advice) => {
    const isApril = before.dateStarted === "2026-04-07";
    const payday = isApril ? "2026-05-29" : "2026-11-27";
    const paid = paidBefore(payday, starter(before));
    const basisNonCumulative = now.basisNonCumulative ?? false;
    const said = warningTexts(workedPayment({ ...paid, ...now, basisNonCumulative }, payday));
    const advised = said.flatMap(
      (text) => /^New tax code .* instead of \S+ (.*)/u.exec(text)?.[1] ?? [],
    );
    expect(advised).toEqual(advice ? [advice] : []);
  },
);

test.each<[string, Day, Change, Change, string[]]>([
  ["another code", "2027-02-26", {}, { taxCode: "1100L" }, ["New tax code 1100L, before 1257L"]],
  ["before January", "2026-12-31", {}, { taxCode: "1185L" }, []],
  ["in the new year", "2027-04-30", {}, { taxCode: "1100L" }, []],
  ["only W1/M1 begins", "2027-02-26", {}, MONTH_1, []],
  [
    "only W1/M1 ends",
    "2027-02-26",
    { ...MONTH_1, basisNonCumulativeSetAt: "2026-06-01" },
    CUMULATIVE,
    ["New tax code 1257L, before 1257L W1/M1"],
  ],
  ["last year's W1/M1 leaves the record", "2027-02-26", MONTH_1, CUMULATIVE, []],
])("a notice that can be next year's is asked about: %s", (_name, payday, before, now, names) => {
  const paid = paidBefore(payday, person({ dateStarted: "2026-01-05", ...before }));
  const said = warningTexts(workedPayment({ ...paid, ...now }, payday));
  expect(said).toEqual(names.map((name) => `${name}: is its notice for 2026/27?`));
});

test("a starter's notice of February is asked about once", () => {
  const paid = paidBefore("2027-02-26", starter({ dateStarted: "2026-11-02" }));
  expect(reviewed({ ...paid, ...CUMULATIVE }, "2027-02-26")).toEqual([
    -870.6,
    `New tax code 1257L, before 1257L W1/M1: is its notice for 2026/27? ${AS_P45}`,
  ]);
  const notice = { leavingDate: "2026-11-02", payToDate: 15_400, taxToDate: 1_612.4 };
  const previousEmployment = { ...notice, ...EARLIER_JOB };
  const entered = { ...paid, ...CUMULATIVE, ...from("p45"), previousEmployment };
  expect(reviewed(entered, "2027-02-26").slice(1)).toEqual([]);
});

test.each<[Day, string, string]>([
  ["2026-04-30", "125L", "£479.00 instead of £290.20"],
  ["2026-05-29", "125L", "£667.80 instead of £290.40"],
  ["2026-05-29", "12570L", "-£290.20 instead of £290.40"],
])("a digit too few or too many is named early in the year, too: %s, %s", (payday, slip, tax) => {
  const paid = paidBefore(payday, person({ dateStarted: "2026-01-05" }));
  const said = (taxCode: string) => reviewed({ ...paid, taxCode }, payday).slice(1);
  expect(said(slip)).toEqual([`New tax code ${slip}, before 1257L: the tax is ${tax}.`]);
  expect(["1185L", "957L", "S1257L", "BR", "K12"].flatMap(said)).toEqual([]);
});

test("a code with a wrong digit is named, and an ordinary notice isn't", () => {
  const paid = paidBefore("2026-11-27", person({ dateStarted: "2026-01-05" }));
  const said = (change: Change) => reviewed({ ...paid, ...change }, "2026-11-27").slice(1);
  expect(["125L", "12570L"].map((taxCode) => said({ taxCode }))).toEqual([
    ["New tax code 125L, before 1257L: the tax is £1,250.00 instead of £290.20."],
    ["New tax code 12570L, before 1257L: the tax is -£2,032.40 instead of £290.20."],
  ]);
  const ordinary = [
    ...["1185L", "1300L", "S1257L", "957L"].map((taxCode) => ({ taxCode })),
    MONTH_1,
  ];
  expect(ordinary.flatMap(said)).toEqual([]);

  // Also beside the notice's figures, which make the code of a starter count for the whole year.
  const figures = { payToDate: 15_000, taxToDate: 1_742, ...EARLIER_JOB };
  const entered = { ...from("p45"), previousEmployment: figures, basisNonCumulative: false };
  const newHere = { ...paidBefore("2026-11-27", starter()), ...entered };
  expect(reviewed({ ...newHere, taxCode: "125L" }, "2026-11-27")).toEqual([
    1_250,
    "New tax code 125L, before 1257L W1/M1: the tax is £1,250.00 instead of £290.20.",
  ]);
  // A slip in the figures.
  const slip = { ...newHere, previousEmployment: { ...figures, taxToDate: 174.2 } };
  expect(reviewed(slip, "2026-11-27")).toEqual([
    1_250,
    "New tax code 1257L, before 1257L W1/M1: the tax is £1,250.00 instead of £290.20.",
  ]);
  // The second job of somebody who ticked statement B.
  const secondJob = { ...paidBefore("2026-11-27", starter()), taxCode: "BR" };
  expect(reviewed({ ...secondJob, basisNonCumulative: false }, "2026-11-27")).toEqual([709.8]);
});

const opening = (taxablePay: number, tax: number) =>
  ({
    openingYtd: { taxYearStart: 2026, lastPayDate: "2026-09-30", taxablePay, tax },
  }) as unknown as Change;
const moved = (dateStarted: Day, change: Change) =>
  person({ dateStarted, ...from("existing"), ...change });

test("a mover's earlier job is asked for before the first payment here, and then counts", () => {
  const joe = moved("2026-07-01", opening(7_500, 1_073.6));
  const question =
    "The previous software took £831.60 more tax than is due on the pay of this job. If there was an earlier job this tax year, enter its pay and tax first.";
  expect(reviewed(joe, "2026-10-30")).toEqual([-541.2, question]);
  const previousEmployment = { payToDate: 9_000, taxToDate: 969, ...EARLIER_JOB };
  const entered = { ...joe, previousEmployment };
  expect(reviewed(entered, "2026-10-30")).toEqual([289.8]);
  expect(reviewed(afterPayday(entered, "2026-10-30"), "2026-11-27")).toEqual([290.2]);
  expect(reviewed(afterPayday(joe, "2026-10-30"), "2026-11-27").slice(1)).toEqual([]);
});

test("a slip in an earlier job's figures, or none, is named on the first payday", () => {
  const withP45 = (
    payToDate: number | null,
    taxToDate: number | null,
    leavingDate = "2026-09-25",
  ) => {
    const p45 = { leavingDate, taxCode: "1257L", payToDate, taxToDate };
    return person({ dateStarted: "2026-10-01", ...from("p45"), previousEmployment: p45 });
  };
  const said = (facts: PayrollCreateRow) => reviewed(facts, "2026-10-30").slice(1);
  expect(said(withP45(15_000, 174.2))).toEqual([
    "With £15,000.00 of pay and £174.20 of tax in an earlier job, the tax is £1,250.00 instead of £290.20.",
  ]);
  expect(said(withP45(15_000, null))).toHaveLength(1);
  // A digit too many in the tax, and one too few in the pay.
  expect([withP45(12_000, 11_424), withP45(1_200, 1_142.4)].flatMap(said)).toEqual([
    "With £12,000.00 of pay and £11,424.00 of tax in an earlier job, the tax is -£9,991.60 instead of £290.20.",
    "With £1,200.00 of pay and £1,142.40 of tax in an earlier job, the tax is -£1,142.40 instead of £290.20.",
  ]);
  expect(said(withP45(null, null))).toEqual([
    "With £0.00 of pay and £0.00 of tax in an earlier job, the tax is £0.00 instead of £290.20.",
  ]);
  const previousEmployment = { payToDate: 9_000, taxToDate: 96.9, ...EARLIER_JOB };
  const joe = moved("2026-07-01", { ...opening(7_500, 1_073.6), previousEmployment });
  const found = warningsOf(workedPayment(joe, "2026-10-30"), "review", texts.en);
  expect(found.map(isAboutStarter)).toEqual([true]);

  // Right figures, also of somebody who was on BR, or earned more.
  const right = [withP45(15_000, 1_742), withP45(15_000, 3_000), withP45(45_000, 11_714.4)];
  const scottish = { ...withP45(7_500, 1_500), taxCode: "S1257L" };
  expect([...right, scottish].flatMap(said)).toEqual([]);
  // After two months on £10,000, much of that tax is given back.
  const backAtWork = withP45(20_000, 5_904.8, "2026-05-29");
  expect(reviewed(backAtWork, "2026-10-30")).toEqual([-2_872.4]);
});

test.each<[string, PayrollCreateRow]>([
  ["joined in April", moved("2026-04-06", opening(15_000, 1_742))],
  ["joined in July, without an earlier job", moved("2026-07-01", opening(7_500, 242))],
  ["still on Month 1", moved("2026-07-01", { ...MONTH_1, ...opening(7_500, 870.6) })],
  ["a second job", moved("2026-07-01", { taxCode: "BR", ...opening(7_500, 1_500) })],
  ["in Scotland", moved("2026-04-06", { taxCode: "S1257L", ...opening(15_000, 1_709.58) })],
])("whoever moved here without an earlier job isn't asked: %s", (_name, facts) => {
  expect(warningTexts(workedPayment(facts, "2026-10-30"))).toEqual([]);
});
