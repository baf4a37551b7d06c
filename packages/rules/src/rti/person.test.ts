/*
 * Pins how typed, imported and stored personal data is read, and when two employee records count
 * as the same person. Values that cannot be read are expected to give null or an empty string
 * instead of an exception. The NI number cases build on one another: first the normalised form,
 * then its validity, then searching stored records, and last the conflicts and groups that rest on
 * comparing numbers.
 */
import { describe, expect, test } from "vitest";
import { dobProblem, isoDateInput, parseDate } from "./dateInput.ts";
import { isValidPassport, normaliseGender, normaliseTitle } from "./identity.ts";
import {
  groupEmploymentsByNino,
  isValidNino,
  ninoConflict,
  ninoRegex,
  normaliseNino,
} from "./nino.ts";

describe("typed and imported dates", () => {
  // Day comes before month, and both separators must match. A timestamp in text keeps its written
  // day: 23:30 at -05:00 is already 31 October in UTC, yet the 30th is expected. A Date object
  // gives its UTC day. Plain numbers are spreadsheet day serials: 25569 is 1 January 1970, a
  // fraction is the time of day and is dropped, and 60 is refused because it stands for 29
  // February 1900, which didn't exist.
  test.each([
    ["1990-12-31", "1990-12-31"],
    [" 2026-10-30T23:30:00.000-05:00 ", "2026-10-30"],
    ["31/12/1990", "1990-12-31"],
    ["1.2.1990", "1990-02-01"],
    ["31/12-1990", null],
    ["12/31/1990", null],
    ["2026-02-30", null],
    ["1990", null],
    ["45000", "2023-03-15"],
    [45000.75, "2023-03-15"],
    [25569, "1970-01-01"],
    [61, "1900-03-01"],
    [60, null],
    [2958465, "9999-12-31"],
    [2958466, null],
    [new Date("2026-07-01T23:30:00Z"), "2026-07-01"],
    [new Date("never"), null],
    [{}, null],
  ])("%s is %s", (value, day) => {
    expect(parseDate(value)).toBe(day);
  });

  test("only the ISO form is read where a form sends it", () => {
    expect(isoDateInput("31/12/1990")).toBeNull();
    expect(isoDateInput("2026-10-30 and more")).toBeNull();
    const today = "2026-12-26";
    // Being born today is accepted; tomorrow and a missing date are problems.
    expect(["2026-12-26", "2026-12-27", null].map((day) => dobProblem(day, today))).toEqual([
      false,
      true,
      true,
    ]);
  });
});

describe("gender, title and passport", () => {
  test("known words and other titles", () => {
    expect(["M", "female", "Erkek", "KADIN", "x", null].map(normaliseGender)).toEqual([
      "male",
      "female",
      "male",
      "female",
      null,
      null,
    ]);
    const titles = ["MRS", " mr. ", "Rear  Admiral", "3rd", "", "x".repeat(36)];
    expect(titles.map(normaliseTitle)).toEqual(["Mrs", "Mr", "Rear Admiral", null, null, null]);
    const numbers = ["AB 123/4", "AB#1", "Ş1", "", "1".repeat(36)];
    expect(numbers.map(isValidPassport)).toEqual([true, false, false, false, false]);
  });
});

describe("NI numbers", () => {
  // A missing suffix becomes a space, so the number keeps nine characters. Normalising doesn't
  // validate: "AB1234567" comes back unchanged and fails in the second step.
  test.each<[string, string, boolean]>([
    ["ab 12 34 56 c", "AB123456C", true],
    ["AB123456", "AB123456 ", true],
    ["OA123456C", "OA123456C", true],
    ["Unknown", "", false],
    ["AB123456E", "AB123456E", false],
    ["AB1234567", "AB1234567", false],
    ["A1123456A", "A1123456A", false],
  ])("%s is %s", (typed, nino, valid) => {
    expect(normaliseNino(typed)).toBe(nino);
    expect(isValidNino(normaliseNino(typed))).toBe(valid);
  });

  test("prefixes that HMRC doesn't allocate", () => {
    // The digits and the suffix are valid, so the prefix alone can cause the refusal. AO fails for
    // its second letter, whereas OA passes above.
    const prefixes = ["QQ", "BG", "GB", "NK", "KN", "TN", "NT", "ZZ", "AO", "FA"];
    expect(prefixes.filter((prefix) => isValidNino(`${prefix}123456A`))).toEqual([]);
  });

  test("stored records are found with or without the suffix, and only them", () => {
    const pattern = ninoRegex("ab 12 34 56 c");
    expect(
      ["AB123456C", "AB123456", "AB123456 ", "XAB123456C", "AB1234567"].map((nino) =>
        pattern?.test(nino),
      ),
    ).toEqual([true, true, true, false, false]);
    // Text that is no valid number gives null and never becomes a pattern; ".*" would otherwise
    // match every record.
    expect([ninoRegex("QQ123456C"), ninoRegex(".*"), ninoRegex(null)]).toEqual([null, null, null]);
  });

  // Conflicts with the query as it stands; each row below changes just what its name says.
  const other = { _id: "other", companyId: "here", nicNumber: "AB123456C", status: "active" };
  const left = { status: true, dateOfLeaving: new Date("2026-10-15T00:00:00Z") };
  const sameCompany = { id: "other", sameCompany: true };
  // A number without its suffix is no conflict here, although `ninoRegex` finds such records.
  // Leaving on 15 October is before the start on the 16th and clears the conflict; leaving on the
  // 16th itself keeps it and reports the shared day. With the leaving status off, the leaving date
  // is ignored.
  test.each([
    ["the same number", {}, sameCompany],
    ["another company's record", { companyId: "there" }, { id: "other", sameCompany: false }],
    ["an inactive record", { status: "inactive" }, null],
    ["a reported leaver", { leaverReported: true }, null],
    ["a pensioner's record", { pensionPayee: true }, null],
    ["the record itself", { _id: "self" }, null],
    ["a number without its suffix", { nicNumber: "AB123456" }, null],
    ["one who left before the start", { leavingDetails: left }, null],
    [
      "one who left on the day of the start",
      { leavingDetails: { ...left, dateOfLeaving: "2026-10-16" } },
      { ...sameCompany, overlap: "2026-10-16" },
    ],
    ["one whose leaving is off", { leavingDetails: { ...left, status: false } }, sameCompany],
  ])("conflict with %s", (_, change, conflict) => {
    // The null among the others must be skipped, and the spaced lower-case number must match the
    // stored one.
    const query = { nino: "ab 12 34 56 c", companyId: "here", id: "self", startDate: "2026-10-16" };
    expect(ninoConflict({ ...query, others: [null, { ...other, ...change }] })).toEqual(conflict);
  });

  test("one person's employments are grouped, with the continuing one as primary", () => {
    const pension = { nicNumber: "ab 12 34 56 c", pensionPayee: true, payrollId: "P" };
    const left2 = {
      nicNumber: "AB123456C",
      payrollId: "L",
      leaving: true,
      startDate: "2020-01-01",
    };
    const work = { nicNumber: "AB123456C", payrollId: "W", startDate: "2026-05-01" };
    const [first, second] = [{ payrollId: "1" }, { payrollId: "2", nicNumber: "unknown" }];
    // Groups come in the order in which their first record appears. Within one, the leaver from
    // 2020 precedes the job from 2026 and the pension is last, yet the continuing job is primary.
    // Records without a usable number are never merged with each other.
    expect(groupEmploymentsByNino([pension, first, work, second, left2])).toEqual([
      { nino: "AB123456C", primary: work, employments: [left2, work, pension] },
      { nino: "", primary: first, employments: [first] },
      { nino: "", primary: second, employments: [second] },
    ]);
    // With no continuing job, the ended one is preferred to the pension, even though the pension
    // comes first in the input.
    expect(groupEmploymentsByNino([pension, left2])[0]?.primary).toBe(left2);
  });
});
