/*
 * Runs the decision on a run's final submission with fixed days, so that no result depends on the
 * clock. Base inputs are spread into the cases, and a case changes just the fields that should tip
 * the decision. After the accepted and refused choices come the warning for a cessation that isn't
 * reported, the message texts, the tax year of stored runs and the check of the scheme-ceased
 * record.
 */
import { describe, expect, test } from "vitest";
import { FINAL_MSG, finalMessage } from "./finalMessages.ts";
import {
  decideFpsFinal,
  defaultFinalChoice,
  type FinalInput,
  yearOfBatch,
} from "./finalSubmission.ts";
import { validateSchemeCeasedInput } from "./schemeCeased.ts";

const ceasedOn = (day: string) => ({ status: true, date: new Date(`${day}T00:00:00Z`) });
const openEmployees = [{ id: "1", name: "Ann Lee" }];
const unsentBatches = [{ id: "2", payDate: "2026-05-29" }];

describe("the final submission of a run", () => {
  // Has no `choice`, which counts as "none". 15 and 31 October 2026 are in the same tax year, so
  // adding "ceased" is enough for an accepted answer.
  const run = { today: "2026-10-30", payDate: "2026-10-31", schemeCeased: ceasedOn("2026-10-15") };
  // 6 March is the first day of tax month 12; the refused case with a payday of 5 March misses it
  // by one day.
  const last = { today: "2027-03-06", payDate: "2027-03-06", choice: "year" };

  test.each<[string, FinalInput, object]>([
    [
      "ceased",
      { ...run, choice: "ceased" },
      { becauseSchemeCeased: true, dateSchemeCeased: "2026-10-15", forYear: true },
    ],
    [
      "ceased today, paid later",
      { ...run, choice: "ceased", today: "2026-10-15" },
      { becauseSchemeCeased: true, dateSchemeCeased: "2026-10-15", forYear: true },
    ],
    ["the year's last month", last, { forYear: true }],
    ["the year's last day", { ...last, payDate: "2027-04-05" }, { forYear: true }],
  ])("%s", (_, input, finalSubmission) => {
    expect(decideFpsFinal(input)).toEqual({ finalSubmission, errors: [], warnings: [] });
  });

  // Some inputs have two faults, which fixes the order of the checks: a closed year's correction
  // is refused before open employees are looked at, and a payday of 5 March before unsent batches.
  test.each<[string, FinalInput]>([
    ["FPS_FINAL_CHOICE_INVALID", { ...run, choice: "later" }],
    [
      "FPS_FINAL_NOT_ALLOWED",
      { ...run, choice: "ceased", closedYearCorrection: true, openEmployees },
    ],
    ["FPS_FINAL_ALREADY", { ...run, choice: "ceased", finalAlreadySent: true }],
    [
      "FPS_CEASED_NOT_SET",
      { ...run, choice: "ceased", schemeCeased: { status: false }, openEmployees },
    ],
    ["FPS_CEASED_DATE_FUTURE", { ...run, choice: "ceased", today: "2026-10-10" }],
    ["FPS_CEASED_DATE_YEAR", { ...run, choice: "ceased", schemeCeased: ceasedOn("2026-03-31") }],
    ["FPS_CEASED_DATE_YEAR", { ...run, choice: "ceased", payDate: null }],
    ["FPS_CEASED_LEAVER_MISSING", { ...run, choice: "ceased", openEmployees }],
    ["FPS_FINAL_TOO_EARLY", { ...last, payDate: "2027-03-05", unsentBatches }],
    ["FPS_FINAL_UNSENT", { ...last, unsentBatches }],
  ])("%s", (code, input) => {
    const { finalSubmission, errors, warnings } = decideFpsFinal(input);
    expect({ finalSubmission, warnings }).toEqual({ finalSubmission: null, warnings: [] });
    // Details such as `employees` or `batches` are ignored here, but the array's length must fit,
    // so a second error would fail the case.
    expect(errors).toMatchObject([{ code, field: "FinalSubmission" }]);
  });

  test("a ceased scheme gives a warning until a submission reports it", () => {
    const codes = (input: FinalInput) => decideFpsFinal(input).warnings.map(({ code }) => code);
    expect(codes(run)).toEqual(["FPS_CEASED_NOT_MARKED"]);
    expect(codes({ ...run, finalAlreadySent: true })).toEqual([]);
    expect(codes({ ...run, closedYearCorrection: true })).toEqual([]);
    // This payday is in the tax year after the one in which the scheme ceased, so the run has
    // nothing to report.
    expect(codes({ ...run, payDate: "2027-04-30" })).toEqual([]);
    expect([
      defaultFinalChoice(run),
      defaultFinalChoice({ ...run, payDate: "2027-04-30" }),
    ]).toEqual(["ceased", "none"]);
  });

  test("every message has its two languages, also with odd names", () => {
    for (const message of Object.values(FINAL_MSG)) expect(message.split(" / ")).toHaveLength(2);
    // The second name would add a third part at " / ", and its "$&" would expand to the
    // placeholder if the replacement were a plain string.
    const issue = {
      code: "FPS_CEASED_LEAVER_MISSING",
      employees: [...openEmployees, { name: "Bo / $&" }],
    };
    const [turkish, english, ...more] = finalMessage(issue).split(" / ");
    expect(turkish).toMatch(/Ann Lee, Bo\/\$&$/u);
    expect(english).toMatch(/Ann Lee, Bo\/\$&$/u);
    expect(more).toEqual([]);
    expect(finalMessage({ code: "OTHER" })).toBe("");
  });

  test("an older run's tax year comes from its paydays", () => {
    // The stored year wins; the payday alone would give 2026.
    expect(yearOfBatch({ taxYearStart: 2025, payDate: "2026-05-01" })).toBe(2025);
    expect(yearOfBatch({ payDate: "2026-04-05" })).toBe(2025);
    // Entries that are null or have no payment are passed over until a payday is found.
    const employeeData = [null, {}, { payment: { paymentDate: "2026-04-30" } }];
    expect(yearOfBatch({ fpsJSON: { employeeData } })).toBe(2026);
    expect(yearOfBatch({})).toBeNull();
  });
});

describe("the scheme-ceased record", () => {
  const today = "2026-10-30";
  test("a day up to today, with or without a reason", () => {
    const value = { status: true, date: today, reason: "closure" };
    expect(
      validateSchemeCeasedInput({ status: false, date: ` ${today} `, reason: "closure" }, today),
    ).toEqual({ ok: true, errors: [], value });
    expect(
      validateSchemeCeasedInput({ date: ceasedOn("2026-10-01").date, reason: "" }, today),
    ).toMatchObject({ value: { date: "2026-10-01", reason: null } });
  });

  // 5 April 2025 is one day before the first day accepted. The last case shows that findings are
  // collected, the date's before the reason's.
  test.each([
    [{ date: "2026-10-31" }, ["SCHEME_CEASED_DATE_FUTURE"]],
    [{ date: "2025-04-05" }, ["SCHEME_CEASED_DATE_YEAR"]],
    [{ date: "15/10/2026" }, ["SCHEME_CEASED_DATE_INVALID"]],
    [{ date: "2026-02-30" }, ["SCHEME_CEASED_DATE_INVALID"]],
    [{ reason: "sold" }, ["SCHEME_CEASED_DATE_REQUIRED", "SCHEME_CEASED_REASON_INVALID"]],
  ])("%j", (input, codes) => {
    const result = validateSchemeCeasedInput(input, today);
    expect(result.ok).toBe(false);
    expect(result.errors.map(({ code }) => code)).toEqual(codes);
  });
});
