/** Hours that an employer adds on the phone after the payday, until the review of the next pay run. */
import type { ImportApplied } from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { hoursOptions, saveHours } from "@quorvex/server/phone/api/employer/hours";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { type TestApi, startTestApi } from "@quorvex/server/test/api";
import { signedIn } from "@quorvex/server/test/people";
import { makeLink } from "@quorvex/server/test/phone";
import { EMPLOYER_REFERENCES, reportableEmployee } from "@quorvex/server/test/reportableRuns";
import { loadTestSettings } from "@quorvex/server/test/settings";
import { afterAll, beforeAll, expect, test } from "vitest";
import { withLineTyped } from "../apps/desktop/src/features/payRunWizard/payment/importedLines.ts";
import {
  enteredByEmployee,
  phoneImportsOf,
} from "../apps/desktop/src/features/payRunWizard/payment/phoneHours.ts";
import type { Facts } from "../apps/desktop/src/features/payRunWizard/payment/runRow.ts";
import type { WorkedRow } from "../apps/desktop/src/features/payRunWizard/payment/workRow.ts";
import {
  newPayRunOf,
  workedRowsOf,
} from "../apps/desktop/src/features/payRunWizard/run/newPayRun.ts";
import type { KeptRun } from "../apps/desktop/src/features/payRunWizard/run/madeAgain.ts";
import * as wizard from "../apps/desktop/src/features/payRunWizard/run/runState.ts";
import { texts } from "../apps/desktop/src/features/payRunWizard/texts.ts";
import { saidOf } from "./simulation/said.ts";
import { askerOf } from "./simulation/staff.ts";

let api: TestApi;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());

interface Typed {
  hours?: number | undefined;
  /** The clerk leaves the hours on the phone alone, and pays by the record. */
  isByRecord?: boolean;
  /** Of earlier periods, as the button adds them. 0 if they aren't owed, or if the clerk has typed them. */
  late?: number;
  /** How many of several buttons the clerk presses. */
  presses?: number;
}

/** A company with one employee. Without usual hours, they come from the phone alone. */
async function openCompany(payrollType: "M1" | "W1", hoursTotal?: number) {
  const { company, token } = await signedIn("agent");
  await company.set(EMPLOYER_REFERENCES).save();
  const record = { payrollType, salaryType: "hourly", hourlyPrice: 14, hoursBand: "D" } as const;
  const usual = hoursTotal === undefined ? {} : { hoursTotal };
  const nora = await reportableEmployee(company, { ...record, ...usual });
  const link = await makeLink({ companyId: company._id });
  const ask = askerOf(api, token);
  const imports = `/timesheet-imports/company/${company.id}`;

  const employees = () => ask<Facts[]>("GET", `/employees/company/${company.id}/payroll-create`);

  async function basisOn(payday: Day) {
    loadTestSettings({ QUORVEX_TODAY: payday });
    const phone = await ask<Parameters<typeof phoneImportsOf>[0] & object>(
      "GET",
      `${imports}/mobile/pending?payDate=${payday}`,
    );
    const entered = enteredByEmployee(phoneImportsOf(phone), phone.notWorked);
    return { phone, basis: { rates: config, today: payday, t: texts.en, entered } };
  }

  /** The clerk takes the hours over, and types others if `hours` are given. */
  async function reviewed(payday: Day, { hours, late, presses, isByRecord = false }: Typed) {
    const { phone, basis } = await basisOn(payday);
    let state = wizard.opened(await employees(), payday);
    const oldest = phoneImportsOf(phone).find(({ people }) => people.length > 0);
    if (oldest && !isByRecord) {
      const { importId } = oldest;
      const taken = await ask<ImportApplied>("POST", `${imports}/${importId}/apply`, {});
      const { start = payday, end = payday } = oldest.period;
      const source = { importId, fileName: "Phone", isFromPhone: true, period: { start, end } };
      state = wizard.hoursTaken(state, taken.rows, { ...source, skipped: taken.skipped });
    }
    state = wizard.rowsPrepared(wizard.ticked(state, nora.id, "normal"));
    if (hours !== undefined)
      state = wizard.typed(state, nora.id, (row) =>
        row.hourLines ? withLineTyped(row, 0, { hours }) : { workingHours: hours },
      );
    const said = workedRowsOf(state, basis).flatMap((one) => saidOf(one, "review"));
    const offered = said.flatMap(({ advice }) => advice ?? []);
    for (const { about, changes } of late === undefined ? [] : offered.slice(0, presses)) {
      const change = changes.find(({ workingHours }) => workingHours === late);
      state = wizard.adviceSettled(state, nora.id, { about, ...change });
    }
    return { state, worked: workedRowsOf(state, basis) };
  }

  async function save(payday: Day, typed: Typed): Promise<string> {
    const { state, worked } = await reviewed(payday, typed);
    const path = `/payroll/company/${company.id}/multi`;
    const run = newPayRunOf(state, worked, company);
    return (await ask<{ batch: { _id: string } }>("POST", path, run)).batch._id;
  }

  function saidOfHours(worked: readonly WorkedRow[]): string[] {
    expect(worked).toHaveLength(1);
    return worked
      .flatMap((one) => saidOf(one, "review"))
      .flatMap(({ text }) => (text.includes("hour") ? text : []));
  }

  return {
    /** For the current period and the last one. */
    shownOn: async (day: Day) => {
      loadTestSettings({ QUORVEX_TODAY: day });
      return (await hoursOptions(link, nora.id)).periods.map(({ hours }) => hours);
    },
    enter: async (day: Day, periodKey: "this" | "last", hours: number) => {
      loadTestSettings({ QUORVEX_TODAY: day });
      await saveHours(link, nora.id, { periodKey, hours });
    },
    /** What the review says of hours. */
    review: async (payday: Day, typed: Typed = {}) => {
      return saidOfHours((await reviewed(payday, typed)).worked);
    },
    /** Whether it asks about a payday that was missed. */
    asksForMissed: async (payday: Day, typed: Typed = {}) => {
      const { worked } = await reviewed(payday, typed);
      return worked.flatMap((one) => saidOf(one, "review")).some(({ name }) => name === "missed");
    },
    pay: async (payday: Day, typed: Typed = {}) => {
      const _id = await save(payday, typed);
      await PayrollBatches.updateOne({ _id }, { submissionStatus: "accepted" });
    },
    /** A run that is saved, and made again after something else has happened. */
    saveAndMakeAgain: async (payday: Day, typed: Typed, meanwhile?: () => Promise<void>) => {
      const runs = `/payroll/company/${company.id}`;
      const id = await save(payday, typed);
      await meanwhile?.();
      await ask("POST", `${runs}/batch/${id}/make-again`);
      const { basis } = await basisOn(payday);
      const kept = await ask<KeptRun>("GET", `${runs}/kept-runs/${id}`);
      const worked = workedRowsOf(wizard.madeAgain(kept, await employees()), basis);
      await ask("DELETE", `${runs}/kept-runs/${id}`);
      return { hours: worked[0]?.row.workingHours, said: saidOfHours(worked) };
    },
  };
}

interface Staff {
  who: string;
  payrollType: "M1" | "W1";
  /** On each, the employer enters that period's hours, and can correct the last one's. */
  entryDays: [Day, Day, Day];
  paydays: [Day, Day, Day];
  /** Of the first period, what is added to them later, and those of the next period. */
  hours: [first: number, more: number, next: number];
}

test.each<Staff>([
  {
    who: "monthly staff",
    payrollType: "M1",
    entryDays: ["2026-10-28", "2026-11-25", "2026-12-28"],
    paydays: ["2026-10-30", "2026-11-27", "2026-12-31"],
    hours: [100, 20, 110],
  },
  {
    who: "weekly staff",
    payrollType: "W1",
    entryDays: ["2026-10-08", "2026-10-15", "2026-10-22"],
    paydays: ["2026-10-09", "2026-10-16", "2026-10-23"],
    hours: [25, 5, 27.5],
  },
  {
    who: "weekly staff with a week in hand",
    payrollType: "W1",
    entryDays: ["2026-10-11", "2026-10-18", "2026-10-25"],
    paydays: ["2026-10-16", "2026-10-23", "2026-10-30"],
    hours: [25, 5, 27.5],
  },
])(
  "hours that are added after each payday are paid on the next one: $who",
  async ({ payrollType, entryDays, paydays, hours: [first, more, next] }) => {
    const { shownOn, enter, review, pay } = await openCompany(payrollType);
    const add = expect.stringMatching(new RegExp(` add ${more} hours to this payment\\.$`, "u"));
    const [day1, day2, day3] = entryDays;
    const [payday1, payday2, payday3] = paydays;

    await enter(day1, "this", first);
    expect(await review(payday1)).toEqual([]);
    await pay(payday1);
    expect(await shownOn(day2)).toEqual([null, first]);
    await enter(day2, "this", next);
    expect(await review(payday2)).toEqual([]);

    // Only the new hours, and not the total.
    await enter(day2, "last", more);
    expect(await review(payday2)).toEqual([
      expect.stringContaining(
        `Ask whether these come on top. If so, add ${more} hours to this payment. If they are the total, take ${first - more} hours off.`,
      ),
    ]);
    const takenOff = { hours: next - (first - more), late: 0 };
    // With the button, and by hand.
    for (const answered of [{ late: more }, { hours: next + more }, takenOff])
      expect(await review(payday2, answered)).toEqual([]);

    await enter(day2, "last", first + more);
    expect(await review(payday2)).toEqual([add]);
    await pay(payday2, { late: more });

    await enter(day3, "this", first);
    // As many as that payment had in the end.
    await enter(day3, "last", next + more);
    expect(await review(payday3)).toEqual([add]);
    expect(await review(payday3, { late: more })).toEqual([]);
    await enter(day3, "last", next);
    expect(await review(payday3)).toEqual([]);
  },
  60_000,
);

interface UsualStaff extends Pick<Staff, "who" | "payrollType" | "paydays"> {
  usual: number;
  /** How the clerk pays them. */
  isByRecord: boolean;
  own: RegExp;
}

test.each<UsualStaff>([
  {
    who: "monthly staff, paid by hours from the phone",
    payrollType: "M1",
    paydays: ["2026-10-26", "2026-11-26", "2026-12-28"],
    isByRecord: false,
    usual: 150,
    own: /hours for 06\/11–05\/12 are missing/u,
  },
  {
    who: "weekly staff, paid by the record",
    payrollType: "W1",
    paydays: ["2026-10-09", "2026-10-16", "2026-10-23"],
    isByRecord: true,
    usual: 37.5,
    own: /hours for 12\/10–18\/10 are missing/u,
  },
])(
  "hours that are added to the usual ones don't replace those of the next payday: $who",
  async ({ payrollType, paydays: [payday1, payday2, payday3], ...staff }) => {
    const { usual, own, isByRecord } = staff;
    const { enter, review, pay } = await openCompany(payrollType, usual);
    await pay(payday1);
    await enter(payday1, "this", 5);

    expect(await review(payday2)).toEqual([expect.stringMatching(own)]);
    expect(await review(payday2, { hours: usual + 5 })).toEqual([]);
    expect(await review(payday2, { isByRecord: true })).toEqual([
      expect.stringContaining("If so, add 5 hours to this payment."),
    ]);
    expect(await review(payday2, { isByRecord: true, late: 5 })).toEqual([]);
    // The payday's own hours can be as many more.
    expect(await review(payday2, { isByRecord: true, hours: usual + 5 })).toHaveLength(1);

    // That payment also had hours of the first period.
    await pay(payday2, isByRecord ? { isByRecord, late: 5 } : { hours: usual + 5 });
    await enter(payday2, "this", 5);
    expect(await review(payday3)).toEqual([expect.stringMatching(/Ask .* are missing: add them/u)]);
    expect(await review(payday3, { isByRecord: true, late: 5 })).toEqual([]);
  },
  60_000,
);

test("two weeks that wait on the phone are both paid, also where the first of them was forgotten", async () => {
  const { enter, review, pay } = await openCompany("W1");
  await enter("2026-10-11", "this", 25);
  await pay("2026-10-16");
  // Nobody was paid on 23 October.
  await enter("2026-10-24", "last", 26);
  await enter("2026-10-29", "last", 20);
  expect(await review("2026-10-30")).toEqual([
    expect.stringMatching(/^The employer entered 20 hours .* 19\/10–25\/10\. If some/u),
  ]);
  expect(await review("2026-10-30", { late: 20 })).toEqual([]);
  await pay("2026-10-30", { late: 20 });
  await enter("2026-11-01", "this", 24);
  expect(await review("2026-11-06")).toEqual([]);
  // The next week's hours wait.
  await enter("2026-11-06", "this", 12);
  expect(await review("2026-11-06")).toEqual([]);

  // So do all newer ones where two weeks are kept in hand.
  const behind = await openCompany("W1");
  await behind.enter("2026-10-11", "this", 25);
  await behind.enter("2026-10-18", "this", 26);
  await behind.pay("2026-10-23");
  await behind.enter("2026-10-25", "this", 27);
  expect(await behind.review("2026-10-30")).toEqual([]);

  // One week that was paid sooner changes nothing on later paydays.
  const onceSooner = await openCompany("W1");
  for (const [day, payday] of [
    ["2026-10-11", "2026-10-23"],
    ["2026-10-18", "2026-10-30"],
    ["2026-11-01", "2026-11-06"],
  ] as const) {
    await onceSooner.enter(day, "this", 25);
    await onceSooner.pay(payday);
  }
  await onceSooner.enter("2026-11-08", "this", 26);
  await onceSooner.enter("2026-11-15", "this", 27);
  expect(await onceSooner.review("2026-11-20")).toEqual([]);
}, 60_000);

test("a forgotten month is paid with the next one, and typing a correction doesn't settle it", async () => {
  const { enter, review, pay } = await openCompany("M1", 100);
  await enter("2026-09-28", "this", 90);
  await pay("2026-09-30");
  await enter("2026-10-28", "this", 105);
  await enter("2026-11-25", "this", 95);
  const own = "The employer also entered 95 hours on the phone for 06/11–05/12.";
  expect(await review("2026-11-27")).toEqual([expect.stringContaining(own)]);
  expect(await review("2026-11-27", { late: 95 })).toEqual([]);

  await enter("2026-10-28", "last", 110);
  // November's hours, and the 20 that September had too few.
  expect(await review("2026-11-27", { isByRecord: true, hours: 115 })).toEqual([
    expect.stringMatching(/^The employer entered 105 hours .* 06\/10–05\/11\. If some/u),
  ]);
});

test("a correction that was overlooked is asked about again", async () => {
  const { enter, review, pay } = await openCompany("M1");
  await enter("2026-10-28", "this", 100);
  await pay("2026-10-30");
  await enter("2026-11-25", "this", 110);
  await enter("2026-11-25", "last", 120);
  await pay("2026-11-27");
  await enter("2026-12-28", "this", 90);
  expect(await review("2026-12-31")).toEqual([expect.stringMatching(/ add 20 hours to this/u)]);
  expect(await review("2026-12-31", { late: 0 })).toEqual([]);

  // Typed hours can include it, so once is enough.
  const typed = await openCompany("M1");
  await typed.enter("2026-10-28", "this", 100);
  await typed.pay("2026-10-30");
  await typed.enter("2026-11-25", "last", 120);
  expect(await typed.review("2026-11-27", { hours: 130 })).toHaveLength(1);
  // 110 and the 20, typed without taking over the 110.
  await typed.enter("2026-11-25", "this", 110);
  expect(await typed.review("2026-11-27", { isByRecord: true, hours: 130 })).toEqual([]);
  await typed.enter("2026-11-25", "this", 0);
  await typed.pay("2026-11-27", { hours: 130 });
  expect(await typed.review("2026-12-31", { hours: 90 })).toEqual([]);
});

test("usual hours with a correction beside them were for their own payday", async () => {
  const { enter, review, pay } = await openCompany("M1", 100);
  await enter("2026-10-28", "this", 100);
  await pay("2026-10-30");
  await enter("2026-11-25", "this", 110);
  await enter("2026-11-25", "last", 120);
  await pay("2026-11-27", { isByRecord: true, late: 20 });
  // November's hours still wait on the phone, and would be paid twice.
  expect(await review("2026-12-31")).toEqual([
    expect.stringMatching(
      /^These 110 hours .* 06\/11–05\/12\. The payment of 27\/11\/2026 had 120/u,
    ),
  ]);
});

test("late weeks with the same hours are settled one by one, and together by typing", async () => {
  const { enter, review, pay } = await openCompany("W1");
  await enter("2026-10-11", "this", 25);
  await pay("2026-10-16");
  for (const [day, hours] of [
    ["2026-10-18", 24],
    ["2026-10-25", 20],
    ["2026-11-01", 20],
  ] as const)
    await enter(day, "this", hours);
  const asked = async (typed: Typed) => (await review("2026-11-06", typed)).length;
  expect(await asked({})).toBe(2);
  expect(await asked({ late: 20, presses: 1 })).toBe(1);
  expect(await asked({ hours: 44 })).toBe(2);
  expect([await asked({ late: 20 }), await asked({ hours: 64 })]).toEqual([0, 0]);
});

test("a run that is made again keeps late hours, also if they were typed or saved twice on the phone", async () => {
  const { enter, pay, saveAndMakeAgain } = await openCompany("M1");
  await enter("2026-10-28", "this", 100);
  await pay("2026-10-30");
  await enter("2026-11-25", "this", 110);
  await enter("2026-11-25", "last", 120);
  const kept = { hours: 130, said: [] };
  expect(await saveAndMakeAgain("2026-11-27", { hours: 130 })).toEqual(kept);
  const saveTwice = () => enter("2026-11-26", "last", 120);
  expect(await saveAndMakeAgain("2026-11-27", { late: 20 }, saveTwice)).toEqual(kept);
  const takeBack = () => enter("2026-11-26", "last", 100);
  expect(await saveAndMakeAgain("2026-11-27", { late: 20 }, takeBack)).toEqual({
    hours: 130,
    said: [expect.stringMatching(/^“Add 20 hours” was chosen here/u)],
  });
});

test.each<[string, "M1" | "W1", entryDays: Day[], paydays: Day[]]>([
  [
    "monthly staff",
    "M1",
    ["2026-10-28", "2026-11-25", "2026-12-28"],
    ["2026-10-30", "2026-11-27", "2026-12-31"],
  ],
  [
    "weekly staff with a week in hand",
    "W1",
    ["2026-10-11", "2026-10-18", "2026-10-25"],
    ["2026-10-16", "2026-10-23", "2026-10-30"],
  ],
])(
  "0 hours from the phone take the usual ones off with one press: %s",
  async (_who, payrollType, [day1 = "", day2 = "", day3 = ""], [payday1 = "", ...later]) => {
    const { enter, review, pay } = await openCompany(payrollType, 20);
    const [payday2 = "", payday3 = ""] = later;
    await enter(day1, "this", 21);
    await pay(payday1);
    await enter(day2, "this", 0);
    expect(await review(payday2)).toEqual([
      expect.stringMatching(/^The employer entered 0 hours .*, but this payment has 20\./u),
    ]);
    expect(await review(payday2, { late: -20 })).toEqual([]);
    await pay(payday2, { late: -20 });
    await enter(day3, "this", 19);
    expect(await review(payday3)).toEqual([]);
  },
);

test("a newer month is asked about until a payment shows that the employer pays later", async () => {
  const { enter, review, pay } = await openCompany("M1");
  const [october, november, payday] = ["2026-11-02", "2026-11-28", "2026-11-30"] as const;
  await enter(october, "this", 65);
  await enter(november, "this", 70);
  expect(await review(payday)).toEqual([expect.stringMatching(/^The employer also entered 70/u)]);
  expect(await review(payday, { late: 70 })).toEqual([]);
  // They wait for the next payday, and aren't lost.
  await pay(payday, { late: 0 });
  expect(await review("2026-12-31", { isByRecord: true })).toContainEqual(
    expect.stringMatching(/^The employer entered 70 hours/u),
  );
  await enter("2026-12-30", "this", 75);
  expect(await review("2026-12-31")).toEqual([]);
});

test("late hours answer the question about the payday that was missed", async () => {
  const { enter, pay, asksForMissed } = await openCompany("W1");
  await enter("2026-11-26", "this", 20);
  await pay("2026-11-27");
  await enter("2026-12-06", "this", 22);
  await enter("2026-12-10", "this", 24);
  expect(await asksForMissed("2026-12-11")).toBe(true);
  expect(await asksForMissed("2026-12-11", { late: 24 })).toBe(false);

  // With a week in hand, that payday was for the week before, which a correction of an older one doesn't pay.
  const inHand = await openCompany("W1");
  await inHand.enter("2026-11-22", "this", 20);
  await inHand.pay("2026-11-27");
  await inHand.enter("2026-11-23", "last", 25);
  await inHand.enter("2026-12-06", "this", 24);
  expect(await inHand.review("2026-12-11")).toHaveLength(1);
  expect(await inHand.review("2026-12-11", { late: 5 })).toEqual([]);
  expect(await inHand.asksForMissed("2026-12-11", { late: 5 })).toBe(true);
  await inHand.enter("2026-11-30", "last", 22);
  expect(await inHand.asksForMissed("2026-12-11", { late: 24 })).toBe(false);
});

test("with a week in hand, typed hours are for the week before, too", async () => {
  const { enter, review, pay } = await openCompany("W1");
  for (const [day, payday, hours] of [
    ["2026-10-11", "2026-10-16", 25],
    ["2026-10-18", "2026-10-23", 22],
  ] as const) {
    await enter(day, "this", hours);
    await pay(payday, { isByRecord: true, hours });
  }
  await enter("2026-10-25", "this", 24);
  await enter("2026-10-30", "this", 30);
  const typed = { isByRecord: true, hours: 24 };
  expect(await review("2026-10-30", typed)).toEqual([]);
  await pay("2026-10-30", typed);
  expect(await review("2026-11-06")).toEqual([]);
  await pay("2026-11-06");
  // There was no work in the first week of November, and the hours of the second one wait for their payday.
  await enter("2026-11-13", "this", 28);
  expect(await review("2026-11-13", { isByRecord: true, hours: 0 })).toEqual([]);
  await pay("2026-11-13", { isByRecord: true, hours: 0 });
  expect(await review("2026-11-20", { isByRecord: true })).toContainEqual(
    expect.stringMatching(/^The employer entered 28 hours/u),
  );
  expect(await review("2026-11-20")).toEqual([]);
  await pay("2026-11-20");

  // A week that was forgotten can have as many hours as the next one.
  await pay("2026-11-27", { hours: 0 });
  await enter("2026-11-29", "last", 26);
  await enter("2026-11-29", "this", 26);
  expect(await review("2026-12-04", { isByRecord: true, hours: 26 })).toEqual([
    expect.stringMatching(/^The employer entered 26 hours .* 16\/11–22\/11/u),
  ]);
}, 60_000);

test("with a week in hand, usual hours are for the week before, too", async () => {
  const { enter, review, pay } = await openCompany("W1", 37.5);
  for (const [day, payday] of [
    ["2026-10-11", "2026-10-16"],
    ["2026-10-18", "2026-10-23"],
  ] as const) {
    await enter(day, "this", 30);
    await pay(payday);
  }
  await enter("2026-10-25", "this", 37.5);
  await enter("2026-10-30", "this", 0);
  await pay("2026-10-30", { isByRecord: true });
  expect(await review("2026-11-06")).toEqual([
    expect.stringMatching(/^The employer entered 0 hours .*, but this payment has 37.5/u),
  ]);
  await pay("2026-11-06", { late: -37.5 });
  // Nothing was entered for the week before.
  await pay("2026-11-13");
  await enter("2026-11-15", "this", 31);
  expect(await review("2026-11-20")).toEqual([]);
  await enter("2026-11-15", "last", 35);
  expect(await review("2026-11-20", { isByRecord: true, hours: 31 })).toEqual([
    expect.stringMatching(
      /^The employer entered 35 hours .* 02\/11–08\/11, and its payment had 37.5/u,
    ),
  ]);
}, 60_000);

test("a month for which the employer entered 0 hours wasn't missed", async () => {
  const { enter, pay, asksForMissed } = await openCompany("M1");
  await enter("2026-09-28", "this", 60);
  await pay("2026-09-30");
  await enter("2026-11-25", "this", 70);
  expect(await asksForMissed("2026-11-27")).toBe(true);
  await enter("2026-11-25", "last", 0);
  expect(await asksForMissed("2026-11-27")).toBe(false);
});
