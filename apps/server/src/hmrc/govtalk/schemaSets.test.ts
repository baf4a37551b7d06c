/**
 * What HMRC accepts is what we call ready: the rehearsal schemas and rules give the same answers as HMRC's own,
 * and HMRC's accept what the product sends. HMRC's files aren't in the repository, so their cases are skipped
 * unless HMRC_RTI_FILES names a folder with them.
 */
import { readFile } from "node:fs/promises";
import {
  startYearOf,
  SUPPORTED_YEARS,
  taxYearFromStart,
} from "@quorvex/rules/calendar/taxCalendar";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { type TestApi, startTestApi } from "../../../test/api.ts";
import {
  type Authority,
  type Finding,
  findingsOf,
  HAS_HMRC_FILES,
  HMRC_YEARS,
} from "../../../test/hmrcFiles.ts";
import { type ReadyMessage, reportYear } from "../../../test/reportedYear.ts";
import {
  epsMessage,
  fpsMessage,
  MESSAGE_DAY,
  MESSAGE_YEARS,
  type MessageYear,
} from "../../../test/rtiMessages.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import {
  BY_DAY,
  EMPLOYEES,
  EMPLOYEES_OF,
  EPS,
  epsOf,
  FPS,
  fpsOf,
  NEVER_SENT,
  type Spoiled,
  spoiled,
  STATE_AID,
} from "../../../test/spoiledMessages.ts";
import { detectTaxYear, validateMessage } from "./gate.ts";
import type { MessageKind } from "./hmrcService.ts";
import { schemaFile } from "./schemaSets.ts";

// Some tests below load another day, so each test starts again from `MESSAGE_DAY`. `void` drops
// the return value, because Vitest would call a returned function as a teardown.
beforeEach(() => void loadTestSettings({ QUORVEX_TODAY: MESSAGE_DAY }));

/**
 * Makes findings comparable as one text: repeats and order don't count, so codes B, A, B give "A
 * B", and no findings give "".
 */
const codesOf = (findings: readonly Finding[]) =>
  [...new Set(findings.map(({ code }) => code))].toSorted().join(" ");
/**
 * Puts the first item of each row before its codes, so that a failed comparison shows which row
 * differs.
 */
const listed = (rows: readonly Spoiled[], codes: (row: Spoiled, index: number) => string) =>
  rows.map((row, index) => `${row[0]}: ${codes(row, index)}`);
const expected = (rows: readonly Spoiled[]) => listed(rows, ([, codes]) => codes);

/** The same tests for both sets, so that both give the same answers. */
function testAnswers(authority: Authority): void {
  const isHmrc = authority === "HMRC's files";
  const years = isHmrc ? HMRC_YEARS : MESSAGE_YEARS;
  const find = (kind: MessageKind, xml: string) => findingsOf(authority, kind, xml);

  // Checks all rows in one message, in which the row at index 0 is `Employee[1]`, because XPath
  // counts from 1. The order of `rows` must therefore be the order of the employees in the
  // message.
  async function employeesFound(year: MessageYear, rows: readonly Spoiled[]): Promise<string[]> {
    const findings = await find("FPS", fpsOf(year, rows));
    // The added slash lets a finding on the employee itself match too: a location that ends in
    // `Employee[3]` becomes `Employee[3]/`.
    const of = (place: string) => findings.filter(({ location }) => `${location}/`.includes(place));
    return listed(rows, (_row, index) => codesOf(of(`Employee[${index + 1}]/`)));
  }

  // Needs a message for each row, because these changes spoil the message as a whole. The items of
  // a row after its name and codes are the changes, each set made to a fresh copy of the same
  // sound message.
  async function messagesFound(
    kind: MessageKind,
    rows: readonly Spoiled[],
    message = kind === "FPS" ? fpsMessage("26-27") : epsMessage("26-27"),
  ): Promise<string[]> {
    const found = await Promise.all(
      rows.map(([, , ...changes]) => find(kind, spoiled(message, changes))),
    );
    return listed(rows, (_row, index) => codesOf(found[index] ?? []));
  }

  // The baseline for the tests of spoiled messages: only if a sound message gives no findings can
  // a code there be put down to the spoiling.
  test.each(years)("accept a sound FPS and EPS of %s", async (year) => {
    expect(await find("FPS", fpsMessage(year))).toEqual([]);
    expect(await find("EPS", epsMessage(year))).toEqual([]);
  });

  test.each(years)("refuse each spoiled employee of %s", async (year) => {
    const rows = [...EMPLOYEES, ...EMPLOYEES_OF[year]];
    expect(await employeesFound(year, rows)).toEqual(expected(rows));
  });

  test("refuse each spoiled FPS", async () => {
    expect(await messagesFound("FPS", FPS)).toEqual(expected(FPS));
  });

  test("refuse each spoiled EPS", async () => {
    expect(await messagesFound("EPS", EPS)).toEqual(expected(EPS));
  });

  // The title prints the codes as JSON, so that a row that expects no findings shows as "" and not
  // as a gap.
  test.each(BY_DAY)("on %s give %j to an EPS with %s", async (today, codes, item) => {
    loadTestSettings({ QUORVEX_TODAY: today });
    expect(codesOf(await find("EPS", epsOf(item)))).toBe(codes);
  });

  // Runs for the rehearsal set only, and on a message of 25-26 instead of the default year.
  test.skipIf(isHmrc)("refuse state aid that contradicts the claim", async () => {
    const found = await messagesFound("EPS", STATE_AID, epsMessage("25-26"));
    expect(found).toEqual(expected(STATE_AID));
  });

  // The one table for which the two authorities must disagree: HMRC's files give no code for any
  // row, the rehearsal set gives the code in the row.
  test("differ only in what our messages never have", async () => {
    const found = await messagesFound("FPS", NEVER_SENT);
    expect(found).toEqual(isHmrc ? listed(NEVER_SENT, () => "") : expected(NEVER_SENT));
  });
}

describe("the rehearsal schemas and rules", () => {
  testAnswers("rehearsal set");
});
describe.skipIf(!HAS_HMRC_FILES)("HMRC's files (skipped without HMRC_RTI_FILES)", () => {
  testAnswers("HMRC's files");
});

// Guards against a year's files that were copied from another year with a date left unchanged. For
// 26-27, the FPS schema may name only 2020-04-06, 2026-04-06 and 2027-04-05, and the stylesheets
// only 2026.
test.each(SUPPORTED_YEARS)("the files of %s name the days of that year", async (label) => {
  const { startYear, start, end } = taxYearFromStart(startYearOf(label));
  const datesIn = async (name: string) => {
    const text = await readFile(schemaFile(`rti/${label}/${name}`), "utf8");
    // Takes quoted values that begin with a year from 2000 to 2099, whether a bare year or a full
    // date, without the quotes. Dates written year first sort correctly as text.
    return [...new Set(text.match(/(?<=")20\d\d[\d-]*(?=")/gu))].toSorted();
  };
  const firstLeavingDay = `${startYear - 6}-04-06`;
  expect(await datesIn("FullPaymentSubmission.xsd")).toEqual([firstLeavingDay, start, end]);
  expect(await datesIn("EmployerPaymentSummary.xsd")).toEqual([start, end]);
  expect(await datesIn("FullPaymentSubmission.xslt")).toEqual([String(startYear)]);
  expect(await datesIn("EmployerPaymentSummary.xslt")).toEqual([String(startYear)]);
});

// The message is sound for its own year, so only the year can be the cause. `toMatchObject`
// compares the length of arrays, so there must be exactly one error, not one for each field.
test("the schema of another year refuses the whole message", async () => {
  const result = await validateMessage("FPS", fpsMessage("26-27"), "25-26");
  const errors = [{ message: expect.stringContaining("No matching global declaration") }];
  expect(result).toMatchObject({ valid: false, xsd: { errors } });
});

/** The messages of the three tax years; playing a year fails if one of its messages isn't ready. */
describe("what the product calls ready", () => {
  let api: TestApi;
  // Filled once in `beforeAll` and only read by the tests, because playing the years is the slow
  // part.
  const messages: ReadyMessage[] = [];
  beforeAll(async () => {
    api = await startTestApi();
    // Sequential, because the clock is a setting.
    for (const year of MESSAGE_YEARS) {
      // The first two digits of the label give the starting year: "25-26" gives 2025.
      messages.push(...(await reportYear(api, 2000 + Number(year.slice(0, 2)))));
    }
  });
  afterAll(() => api.stop());

  // Finds gaps in the played years: an element that the schemas declare but no message contains
  // was never put to the test. A new element in a schema fails here until a message has it or the
  // list names it.
  test("has every element of the schemas, but for a few", async () => {
    const files = ["header", "types", "FullPaymentSubmission", "EmployerPaymentSummary"];
    const schemas = await Promise.all(
      files.map((name) => readFile(schemaFile(`rti/shared/${name}.xsd`), "utf8")),
    );
    // Matches opening tags only, since in a closing tag a slash follows the bracket.
    const sent = new Set(messages.flatMap(({ xml }) => xml.match(/(?<=<)\w+/gu) ?? []));
    const known = schemas.flatMap((text) => text.match(/(?<=<xs:element name=")\w+/gu) ?? []);
    // Keeps the order of `files` and of the declarations within each file, and the list below must
    // follow it.
    const missing = [...new Set(known)].filter((name) => !sent.has(name));
    // Engine sizes belong to cars registered before 1998, which can't be payrolled.
    expect(missing).toEqual(["Fax", "Extension", "CompressedPart", "StatePension", "EngineSize"]);
  });

  // Turns each finding into a line that names the day, the message and the person, so that a
  // failure can be traced without the XML.
  async function refusedByHmrc({ today, kind, xml, what, people }: ReadyMessage) {
    loadTestSettings({ QUORVEX_TODAY: today });
    const findings = await findingsOf("HMRC's files", kind, xml);
    return findings.map(({ code, location, message }) => {
      // `Employee[3]` is `people[2]`. A finding outside any employee has no number, so the index
      // is NaN and the name stays empty.
      const [, employee] = /Employee\[(\d+)\]/u.exec(location) ?? [];
      return `${today}, ${what}, ${people[Number(employee) - 1] ?? ""}: ${code} ${message}`;
    });
  }

  test.skipIf(!HAS_HMRC_FILES)(
    "is accepted by HMRC's files (skipped without HMRC_RTI_FILES)",
    async () => {
      const covered = messages.filter(({ kind, xml }) =>
        HMRC_YEARS.some((year) => year === detectTaxYear(kind, xml)),
      );
      const refused: string[] = [];
      // One after the other, because `refusedByHmrc` sets the day for the whole process: in
      // parallel, a message could be checked on the day of another.
      for (const message of covered) {
        refused.push(...(await refusedByHmrc(message)));
      }
      // Compared only after the loop, so that a failure lists the refusals of all messages and not
      // just the first.
      expect(refused).toEqual([]);
    },
  );
});
