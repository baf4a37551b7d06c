/*
 * Exercises the rules behind the employee form with plain values and without rendering anything:
 * what is checked, what is sent, how one answer changes others and what a pay frequency plan says.
 * Many cases start from `opening`, a form built from one stored record, and lay changes over it
 * with `edited`. The edit checks and the edit payload both take the changed form and the opened
 * one, and the difference between the two tells them what the user touched. Where a case needs a
 * particular day, it passes the day in or sets a fake clock, and puts the real clock back before
 * it asserts.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { PayFrequencyPlan } from "@quorvex/contracts/payFrequencyPlan";
import { buildPeriodIdentity } from "@quorvex/rules/calendar/payPeriods";
import { describe, expect, test, vi } from "vitest";
import { AgeStatePension, ageFrom } from "./ages.ts";
import { frequencyReports } from "./edit/changeReports.ts";
import { stepErrors } from "./create/createChecks.ts";
import { differingP45Code, editErrors, withStoredChanges } from "./edit/editRules.ts";
import {
  basisForCode,
  editedPension,
  type SetBasis,
  starterChanges,
  starterChoiceOf,
  takenAnswers,
} from "./form/changes.ts";
import { type EmployeeForm, formFromEmployee } from "./form/employeeForm.ts";
import { identityProblems } from "./form/identity.ts";
import { createPayload, editPayload } from "./form/payloads.ts";
import { inviteInBatches } from "./inviteInBatches.ts";
import { alternativeText, warningText } from "./payFrequency/planTexts.ts";
import { refusalEffect } from "./payFrequency/refusalEffect.ts";
import {
  isUnanswered,
  openingProblem,
  ruleDayOf,
  starterResult,
  yearOfEarlierPay,
} from "./starter/starterChecks.ts";
import {
  EMPTY_OPENING,
  EMPTY_STARTER,
  splitStarter,
  type StarterValue,
} from "./starter/starterValue.ts";
import { taxCodeMessage } from "./taxCodeMessage.ts";
import { texts } from "./texts.ts";

const t = texts.en;
/**
 * Later cases lean on these values. The address is one line without a city or postcode, the notice
 * is a real 0, the plan is "00", and neither a salary type nor an employee pension rate is given.
 */
const opening = formFromEmployee({
  firstName: "Ada",
  lastName: "Marsh",
  gender: "female",
  dateOfBirth: "1990-05-14T00:00:00.000Z",
  fullAddress: "An old one-line address",
  payrollType: "W1",
  hoursTotal: 37.5,
  weeksNotice: 0,
  studentLoanPlan: "00",
});
/**
 * The spread is shallow, so a changed `starter` has to be passed whole. `opening` itself isn't
 * touched and stays usable as the other side of a comparison.
 */
const edited = (changes: Partial<EmployeeForm>) => ({ ...opening, ...changes });

describe("checks", () => {
  // Each row pairs some changes with the complete set of problems, so `{}` also says that no other
  // field is complained about. 30 February doesn't exist and 2990 is in the future, and both count
  // as invalid, while an empty date is only "required", and not even that for a payment to a
  // non-individual.
  test.each<[Partial<EmployeeForm>, object]>([
    [{ nicNumber: "ab 12 34 56 c" }, {}],
    [
      { nicNumber: "QQ123456C", email: "a@b@c" },
      { nicNumber: "ninoInvalid", email: "emailInvalid" },
    ],
    [{ dateOfBirth: "1990-02-30" }, { dateOfBirth: "dobInvalid" }],
    [{ dateOfBirth: "2990-01-01" }, { dateOfBirth: "dobInvalid" }],
    [{ dateOfBirth: "" }, { dateOfBirth: "dobRequired" }],
    [{ dateOfBirth: "", paymentToANonIndividual: true }, {}],
  ])("%j", (changes, problems) => {
    expect(identityProblems(edited(changes))).toEqual(problems);
  });

  test("a bad stored address stops a save only once it is changed", () => {
    // Comparing the form with itself means that nothing was edited, so the incomplete stored
    // address passes. Filling in the postcode alone makes the address count as changed, and the
    // problem is then reported on `fullAddress`, not on the field that was typed in.
    expect(editErrors(opening, opening, t)).toEqual({});
    expect(editErrors(edited({ postcode: "LS6 4BJ" }), opening, t)).toHaveProperty("fullAddress");
  });

  test("an address is asked for on its step, or after the starter step if it is empty", () => {
    // Gives a pair, first for the info step and then for the starter step, that tells whether each
    // reports a problem with the address.
    const asked = (changes: Partial<EmployeeForm>) => {
      const form = edited({ postcode: "", ...changes });
      return (["info", "starter"] as const).map(
        (step) => "fullAddress" in stepErrors(form, step, t),
      );
    };
    // With an NI number and an existing employee an empty address is accepted on both steps.
    // Taking away either of the two, as the last two cases do, makes the starter step ask while
    // the info step stays quiet: `[false, true]`.
    const moved = {
      fullAddress: "",
      nicNumber: "AB123456C",
      starter: { ...EMPTY_STARTER, source: "existing" },
    } as const;
    expect(asked({})).toEqual([true, true]);
    expect(asked(moved)).toEqual([false, false]);
    expect(asked({ ...moved, nicNumber: "" })).toEqual([false, true]);
    expect(asked({ ...moved, starter: { ...EMPTY_STARTER, source: "none" } })).toEqual([
      false,
      true,
    ]);
  });

  // `savedAs` appears when the stored code says more than what was typed, as when "S" is completed
  // to "S1257L". A mere space, as in "1257 L", isn't worth a message, and a code that is refused
  // gives `error` instead.
  test.each([
    ["1257L W1", { savedAs: "Saved as 1257L on the week 1 / month 1 basis" }],
    ["S", { savedAs: "Saved as S1257L" }],
    ["1257 L", {}],
    ["D2", { error: t("createEmployeeModal.form.taxCodeInput.dRate") }],
  ])("tax code %s", (typed, message) => {
    expect(taxCodeMessage(typed, t)).toEqual(message);
  });

  test("opening figures are checked against the gender", () => {
    const figures = { ...EMPTY_OPENING, lastPayDate: "2025-09-30" };
    const starter = { ...EMPTY_STARTER, source: "existing", opening: figures } as const;
    // Only the gender differs between the two calls. Category B is the reduced rate for married
    // women and widows, so the same figures are refused for a man and accepted for a woman.
    const problem = (gender: string) => openingProblem(starter, { nicCategory: "B", gender });
    expect([problem("male")?.reason, problem("female")]).toEqual(["nicLetterGender", null]);
  });

  test("an answer of the starter step isn't called wrong before anybody could type it", () => {
    // True if the check fails only because something is still to be filled in, false if it passes
    // or finds a real mistake. `p45` is merged on its own because the outer spread would replace
    // the nested object whole. A null result would come out as null and fail both `toBe(true)` and
    // `toBe(false)`.
    const waitsFor = (changes: Partial<StarterValue>, p45?: Partial<StarterValue["p45"]>) => {
      const starter = { ...EMPTY_STARTER, ...changes, p45: { ...EMPTY_STARTER.p45, ...p45 } };
      const result = starterResult(starter, "2026-10-06", "M1");
      return result && !result.ok && isUnanswered(result.reason, starter);
    };
    for (const source of ["p45", "checklist", "pension", "seconded"] as const)
      expect(waitsFor({ source })).toBe(true);
    const leavingDate = "2026-09-30";
    // With a leaving date but no tax code the step is still waiting. "12" has been typed and can't
    // be read, so it is wrong at once. A leaving date of 7 October is wrong too, even with no tax
    // code yet, because the job starts on 6 October.
    expect(waitsFor({ source: "p45" }, { leavingDate })).toBe(true);
    expect(waitsFor({ source: "p45" }, { leavingDate, taxCode: "12" })).toBe(false);
    expect(waitsFor({ source: "p45" }, { leavingDate: "2026-10-07" })).toBe(false);
  });

  test("ages turn on the day", () => {
    // The two moments are one day apart, at midday so that the date is the same in UTC and in UK
    // time. Somebody born on 30 November 2000 turns 26 on the second. For a birth on 31 July 1960
    // the State Pension age is 66 years and 4 months; November has no 31st, so it is reached on
    // the 30th.
    const [before, on] = [new Date("2026-11-29T12:00Z"), new Date("2026-11-30T12:00Z")];
    expect([ageFrom("2000-11-30", before), ageFrom("2000-11-30", on)]).toEqual([25, 26]);
    expect([before, on].map((now) => AgeStatePension("1960-07-31", now))).toEqual([false, true]);
  });
});

describe("what is sent", () => {
  test("a record opens with its own values, and an untouched form sends nothing", () => {
    // The salary type is a default, as the record has none. A notice of 0 must not be mistaken for
    // a missing one, and the stored plan "00" opens as "05".
    expect(opening).toMatchObject({ salaryType: "fixed", weeksNotice: 0, studentLoanPlan: "05" });
    // Values that were filled in or converted on opening are on both sides of the comparison, so
    // they aren't sent as if the user had changed them.
    expect(editPayload(opening, opening)).toEqual({});
  });

  test("an edit sends the changed fields normalised, and the address whole", () => {
    // Only the NI number, city and postcode are edited. The address travels as a group of five
    // fields, so the old line, the abroad flag and the empty country go along unchanged. The
    // spaces and lower case are put right on the way out.
    const form = edited({ nicNumber: "ab 12 34 56 c", city: "Leeds ", postcode: "ls6 2ab" });
    expect(editPayload(form, opening)).toEqual({
      nicNumber: "AB123456C",
      fullAddress: "An old one-line address",
      city: "Leeds",
      postcode: "LS6 2AB",
      addressAbroad: false,
      foreignCountry: "",
    });
  });

  test("a director's title is sent in the spelling that the NIC rules know", () => {
    expect(editPayload(edited({ jobTitle: "director " }), opening)).toEqual({
      jobTitle: "Director",
    });
  });

  test("automatic numbering sends the preview in place of a typed ID", () => {
    // The payload shows a second rule as well: with an address abroad, a postcode that was typed
    // earlier goes out empty.
    const form = edited({ payrollId: "typed", addressAbroad: true, postcode: "LS6 2AB" });
    expect(createPayload(form, "E07")).toMatchObject({
      payrollIdMode: "auto",
      payrollId: "",
      payrollIdPreview: "E07",
      postcode: "",
    });
  });

  test("answers of another starter source stay behind, and switched-off figures go as null", () => {
    // The declaration and the opening figures don't belong to the source "pension", so they are
    // emptied although the value still holds them. The amount is text in the form and becomes a
    // number when it is split off.
    const value = { ...EMPTY_STARTER, declaration: "A", opening: EMPTY_OPENING } as const;
    const occPension = { amount: "12000.6", bereaved: false };
    expect(splitStarter({ ...value, source: "pension", occPension })).toMatchObject({
      starter: { declaration: "", opening: null },
      occPension: { amount: 12_000.6 },
    });
    const existing = splitStarter({ ...EMPTY_STARTER, source: "existing" });
    // The key has to be present with null. A missing or undefined `opening` would fail here.
    expect(existing.starter).toHaveProperty("opening", null);
  });

  test("a P45 of before isn't taken for the earlier job of an existing employee", () => {
    // Sends the same earlier employment along two paths and returns the P45 part of each: first a
    // P45 starter whose source is switched to "existing" in the form, then a record that was
    // stored as "existing".
    const sentFor = (previousEmployment: Employee["previousEmployment"]) => {
      const { starter } = formFromEmployee({ starterType: { source: "p45" }, previousEmployment });
      const changed = splitStarter({ ...starter, source: "existing" });
      const stored = { starterType: { source: "existing" }, previousEmployment } as const;
      return [changed, splitStarter(formFromEmployee(stored).starter)].map(
        (sent) => sent.starter?.p45,
      );
    };
    const figures = { payToDate: 9000, taxToDate: 969 };
    const none = { payToDate: "", taxToDate: "" };
    // A leaving date marks the figures as those of a P45, so neither path passes them on. Without
    // that date the record stored as "existing" keeps them, as text: 9000 becomes "9000".
    expect(sentFor({ ...figures, leavingDate: "2026-06-30" })).toEqual([none, none]);
    expect(sentFor(figures)[1]).toEqual({ payToDate: "9000", taxToDate: "969" });
  });

  test("a starter statement that was stored without its source is offered for the checklist", () => {
    // The letter is B each time and only the source varies. An empty source still offers the
    // letter, while a P45 source hides it.
    const declarationOf = (source: "" | "p45" | "checklist") =>
      formFromEmployee({ starterType: { source, letter: "B" } }).starter.declaration;
    expect([declarationOf(""), declarationOf("p45"), declarationOf("checklist")]).toEqual([
      "B",
      "",
      "B",
    ]);
  });

  test("last year's Week1/Month1 mark opens unticked, so that this year's can be ticked", () => {
    const record = { basisNonCumulative: true, dateStarted: "2019-01-07", taxCode: "1257L" };
    const marked = { ...record, basisNonCumulativeSetAt: "2021-05-01T09:00:00Z" };
    const form = formFromEmployee(marked);
    expect(form.basisNonCumulative).toBe(false);
    // Ticking the box is a change only because the form opened unticked. Had it opened with the
    // old mark, form and record would agree and the payload would be empty.
    expect(editPayload({ ...form, basisNonCumulative: true }, form)).toEqual({
      basisNonCumulative: true,
    });
    // Uses the real clock, so the mark falls in the current tax year whenever the test runs.
    const setToday = { ...record, basisNonCumulativeSetAt: new Date().toISOString() };
    expect(formFromEmployee(setToday).basisNonCumulative).toBe(true);
  });

  test("invitations go 200 at a time, and a failure keeps the earlier results", async () => {
    const ids = Array.from({ length: 450 }, (_, index) => String(index));
    const outcome = await inviteInBatches(ids, ([employeeId = "", ...rest]) =>
      employeeId === "400"
        ? Promise.reject(new Error("offline"))
        : Promise.resolve({ sent: rest.length, skipped: [{ employeeId, code: "LINKED" }] }),
    );
    expect(outcome).toMatchObject({
      sent: 398,
      skipped: [{ employeeId: "0" }, { employeeId: "200" }],
      unsent: ids.slice(400),
    });
  });
});

describe("one choice changing others", () => {
  // The basis is remembered together with the code it was set for, here 0T on Month 1. A null
  // `taxCode`, as in the last row, ties the tick to no earlier code, so a new code leaves it
  // alone.
  const onMonth1 = { taxCode: "0T", basisNonCumulative: true };
  test.each<[string, SetBasis, string[], boolean]>([
    ["HMRC's new code has no marker", onMonth1, ["0T", "", "1257", "1257L"], false],
    ["the new code has one", onMonth1, ["1257L", "1257L M1"], true],
    ["the old code is typed again", onMonth1, ["BR", "0T"], true],
    ["a marker is taken off", { ...onMonth1, basisNonCumulative: false }, ["0T W1", "0T"], false],
    [
      "the box was ticked for the new code",
      { ...onMonth1, taxCode: null },
      ["125L", "1257L"],
      true,
    ],
  ])("a typed tax code decides on Week 1 / month 1: %s", (_name, set, typed, isMarked) => {
    // Feeds the typed values through one after another, each starting from the basis that the one
    // before it left. In the first row the half-typed "1257" is passed on the way, and only the
    // result after "1257L" is compared.
    const type = (basis: boolean, taxCode: string) => basisForCode(taxCode, basis, set);
    expect(typed.reduce(type, set.basisNonCumulative)).toBe(isMarked);
  });

  const p45 = { ...EMPTY_STARTER.p45, leavingDate: "2026-08-15", taxCode: "1100L" };
  // The columns are the changes to the record, the changes to the P45 and the code that is asked
  // about. Case doesn't matter, so "1100l" equals "1100L". The same code still needs an answer if
  // only the P45 is on Month 1, because the basis differs.
  test.each<[string, Partial<EmployeeForm>, Partial<typeof p45>, string | undefined]>([
    ["the record has another code", {}, {}, "1100L"],
    ["the record has the P45's", { taxCode: "1100l" }, {}, undefined],
    ["the P45 is on Month 1", { taxCode: "1100L" }, { week1Month1: true }, "1100L"],
    ["the P45 can't be read", {}, { taxCode: "11" }, undefined],
    ["a one-off payment is on 0T", { payrollType: "IO" }, {}, undefined],
  ])("a P45 that comes late asks for the code: %s", (_name, changes, ofP45, asked) => {
    const record = edited({ taxCode: "1257L", dateStarted: "2026-09-01", ...changes });
    const late = { ...EMPTY_STARTER, source: "p45", p45: { ...p45, ...ofP45 } } as const;
    // The form is the record plus the P45, so the P45 is what is new in the first comparison. In
    // the second one both sides already have it, and only the phone number differs.
    const form = { ...record, starter: late };
    expect(differingP45Code(form, record, "2026-10-01")?.taxCode).toBe(asked);
    // Another edit, long after HMRC has sent a code.
    expect(differingP45Code({ ...form, phone: "1" }, form, "2026-10-01")).toBeNull();
  });

  test("a start that was reported keeps to its tax year, so that the P45 never gets too old", () => {
    const starter = { ...EMPTY_STARTER, source: "p45", p45 } as const;
    // Only `ruleDayOf` runs under the clock of 2028. The day it finds is handed to
    // `starterResult`, so the real clock can be restored first and doesn't stay faked for later
    // tests. The P45 is the same in both calls: reported, it is accepted; unreported, it is too
    // old.
    const ruleIn2028 = (isSended: boolean) => {
      vi.useFakeTimers({ now: new Date("2028-05-01T12:00:00Z") });
      const day = ruleDayOf({
        starterType: { source: "p45", isSended },
        previousEmployment: { taxYearStart: 2026 },
      });
      vi.useRealTimers();
      return starterResult(starter, "2026-09-01", "M1", day);
    };
    expect(ruleIn2028(true)).toMatchObject({ ok: true, taxCode: "1100L" });
    expect(ruleIn2028(false)).toMatchObject({ ok: false, reason: "p45TooOld" });
  });

  // The columns are today, the day the record was created and the year in which the tax year
  // starts. UK tax years start on 6 April, so 10 April 2027 is in 2027, yet a record made on 20
  // March still asks about 2026. With no creation date the current tax year is used.
  test.each([
    ["2027-04-10", "2027-03-20", 2026],
    ["2027-04-10", "2027-04-07", 2027],
    ["2027-04-10", undefined, 2027],
    ["2027-05-06", "2021-09-01", 2027],
    ["2027-03-25", "2021-09-01", 2026],
  ])("on %s, earlier pay of a record of %s is asked about for %d", (today, createdAt, year) => {
    vi.useFakeTimers({ now: new Date(`${today}T12:00:00Z`) });
    const { startYear } = yearOfEarlierPay(createdAt ? { createdAt } : {});
    vi.useRealTimers();
    expect(startYear).toBe(year);
  });

  test("joining the pension fills only empty rates", () => {
    // 0 is an answer and not an empty field, so the employer's rate stays 0, while the missing
    // employee's rate becomes 5.
    expect(editedPension(edited({ employerRate: 0 }), "opt-in")).toMatchObject({
      employeeRate: 5,
      employerRate: 0,
    });
  });

  test("pension payees and off-payroll workers leave the workplace pension", () => {
    const member = edited({ workplacePension: "opt-in", employeeRate: 5, studentLoan: "yes" });
    // Applies one flag on top of the member's present choices and returns just the resulting
    // changes, not a whole form.
    const after = (flags: object) =>
      starterChanges(member, { ...starterChoiceOf(member), ...flags });
    const optOut = { workplacePension: "opt-out" };
    expect(after({ pensionPayee: true })).toMatchObject({ ...optOut, employeeRate: null });
    expect(after({ offPayrollWorker: true })).toMatchObject({ ...optOut, studentLoan: "no" });
  });

  test("a box that is unticked again gives back what it has taken", () => {
    const answers = {
      workplacePension: "opt-in",
      employeeRate: 5,
      employerRate: 3,
      studentLoan: "yes",
      studentLoanPlan: "02",
      pgLoan: true,
    } as const;
    let form = edited(answers);
    let taken = {};
    // Plays one click in the form. `takenAnswers` has to run before the changes are applied: it
    // must see the answers that are about to be overwritten, or it would remember "opt-out" in
    // place of "opt-in".
    const choose = (flags: object) => {
      const choice = { ...starterChoiceOf(form), ...flags };
      const changes = starterChanges(form, choice, taken);
      taken = takenAnswers(form, choice, taken);
      form = { ...form, ...changes };
    };
    for (const flag of ["offPayrollWorker", "pensionPayee"]) {
      choose({ [flag]: true });
      expect(form.workplacePension).toBe("opt-out");
      // Other starter answers change nothing of it.
      choose({ starter: { ...form.starter, source: "none" } });
      choose({ [flag]: false });
      expect(form).toMatchObject(answers);
    }
    // A pension payee can have a loan again, but no workplace pension.
    choose({ offPayrollWorker: true });
    choose({ offPayrollWorker: false, pensionPayee: true });
    expect(form).toMatchObject({ studentLoan: "yes", pgLoan: true, workplacePension: "opt-out" });
    // Off-payroll work had taken the pension answers before this box was ticked. They must have
    // been carried over from one box to the other, or the last comparison would find the pension
    // still opted out.
    choose({ pensionPayee: false });
    expect(form).toMatchObject(answers);
  });

  test("whoever unticks a box that was saved has to choose what it had replaced", () => {
    const opened = edited({
      workplacePension: "opt-out",
      studentLoan: "no",
      offPayrollWorker: true,
    });
    const choice = { ...starterChoiceOf(opened), offPayrollWorker: false };
    // Nothing taken is passed here, because the box was ticked before the form was opened and the
    // earlier answers aren't known. The two fields therefore have to be answered again.
    const unticked = { ...opened, ...starterChanges(opened, choice) };
    const open = (form: EmployeeForm) => Object.keys(editErrors(form, opened, t));
    expect(open(unticked)).toEqual(expect.arrayContaining(["workplacePension", "studentLoan"]));
    const answered = { ...unticked, workplacePension: "opt-in", studentLoan: "no" } as const;
    // "no" is also what was stored for the loan, and choosing it settles the question. The
    // comparison is with the opened form's own problems and doesn't assume that there are none.
    expect(open(answered)).toEqual(open(opened));
  });

  test("after a frequency change the form takes the stored hours and keeps other edits", () => {
    const fresh = edited({ payrollType: "M1", hoursTotal: 162.5, taxCode: "BR", phone: "1" });
    // The arguments are the edited form, the form as it was opened and the newly stored one. The
    // 40 hours give way to the stored 162.5, the tax code BR is taken over, and the phone number
    // "2" survives as the only thing left to send.
    const form = withStoredChanges(edited({ hoursTotal: 40, phone: "2" }), opening, fresh);
    expect(editPayload(form, fresh)).toEqual({ phone: "2" });
  });

  test.each([
    ["M1", 150],
    ["W2", 162.5],
  ] as const)(
    "hours that were requested for a monthly frequency, after a change to %s, are %d",
    (payrollType, hoursTotal) => {
      // What was requested together with the frequency change. The 150 hours hold only if the
      // record really ended up on M1; if it is on W2, the stored 162.5 stands.
      const asked = { payrollType: "M1", hoursTotal: 150 } as const;
      const fresh = edited({ payrollType, hoursTotal: 162.5 });
      const form = withStoredChanges(edited({ hoursTotal: 150 }), opening, fresh, asked);
      expect(form).toMatchObject({ payrollType, hoursTotal });
    },
  );
});

describe("a pay frequency plan", () => {
  const week = (day: string) => buildPeriodIdentity(day, "W1");
  // The last weekly period ends on 11 October and the monthly period around 30 November starts on
  // 6 November. In between lie 20 days of October and 5 of November, which makes the gap of 25.
  const plan: PayFrequencyPlan = {
    allowed: true,
    blockedBy: null,
    from: "W1",
    to: "M1",
    rev: 1,
    lastPaid: { freq: "W1", start: "2026-10-05", end: "2026-10-11" },
    firstPeriod: buildPeriodIdentity("2026-11-30", "M1"),
    gap: { start: "2026-10-12", end: "2026-11-05", days: 25 },
    warnings: [],
    betterSwitchPoints: [],
  };

  test("its texts ask about the days, and don't count those between HMRC's periods", () => {
    const gap = { start: "2026-10-12", end: "2026-11-05", days: 25 } as const;
    // Varies only the last paid period. After an irregular payment the same text gets one more
    // sentence, about paying sooner. The date in it, 6 November, is the day after the gap ends.
    const gapText = (lastPaid: PayFrequencyPlan["lastPaid"]) =>
      warningText({ code: "GAP", mustAck: true, ...gap }, { ...plan, lastPaid }, t);
    const asked =
      "The first payday at the new frequency can't be before 06/11/2026. In that pay run, check that no day is left out or paid twice.";
    expect(gapText(plan.lastPaid)).toBe(asked);
    expect(gapText({ freq: "IR", start: "2026-10-01", end: "2026-10-11" })).toBe(
      `${asked} To pay sooner, make another irregular payment first, and change the frequency after it.`,
    );
    const periods = { oldFrom: week("2026-10-12"), oldTo: week("2026-10-26") };
    // Three weekly runs cover Weeks 28 to 30, up to 1 November, which leaves the 4 days before 6
    // November. The expected text doesn't mention that number.
    const point = { ...periods, firstPeriod: plan.firstPeriod, oldPayments: 3, gapDays: 4 };
    expect(alternativeText(point, plan, t)).toBe(
      "First make 3 more weekly pay runs (Week 28 · 12 Oct – 18 Oct 2026 … Week 30 · 26 Oct – 1 Nov 2026), and change the frequency after they are paid. The first monthly period is then Month 8 · 6 Nov – 5 Dec 2026.",
    );
    // With a single run the noun is singular and one period is named. The pattern forbids the
    // ellipsis, so a range would fail although `oldTo` still points to Week 30.
    expect(alternativeText({ ...point, oldPayments: 1 }, plan, t)).toMatch(
      /^First make 1 more weekly pay run \(Week 28 [^…]*\), and change/u,
    );
  });

  test.each([
    ["STALE_PLAN", plan],
    ["PAY_FREQUENCY_BLOCKED", plan],
    ["RUN_IN_PROGRESS", undefined],
  ])("%s replaces the plan or keeps it", (code, replacement) => {
    // The refusal carries a plan each time, so for RUN_IN_PROGRESS it is the code that decides
    // against using it.
    expect(refusalEffect({ statusCode: 409, message: "", code, plan }, t).plan).toBe(replacement);
  });

  test("moved benefits and those that can't be payrolled are counted apart", () => {
    const benefits = [
      { after: 1 },
      { after: 2 },
      { after: 3, ended: true },
      { notPayrollable: true },
    ];
    // Nine characters are enough to compare the counts. The first two benefits make the 2 and the
    // one that can't be payrolled makes the 1; the ended one is in neither count.
    expect(frequencyReports({ benefits }, t).map(({ text }) => text.slice(0, 9))).toEqual([
      "The pay f",
      "2 benefit",
      "1 benefit",
    ]);
  });
});
