/*
 * Pins how employee and payment records become the parts of an HMRC report that depend on rules:
 * the hours band, the late reason, the current and previous payroll ID, and details that stop
 * being sent once they are marked as sent. The functions get literal records and literal days or
 * tax years, so the results don't depend on the clock. The tables pair an input with its full
 * expected result, and the base records declared above a table are spread and altered in its rows,
 * so changing a base changes several cases at once.
 */
import { describe, expect, test } from "vitest";
import { bandFromImport, hoursBandFor, normaliseBand } from "./hoursBand.ts";
import { isLateReasonCode, isLateReported, lateReasonLabelKey } from "./lateReason.ts";
import { fpsPayIdFields, fpsPayIdProblem } from "./payId.ts";
import { partnerDetailsFor, partnerKeyOf, passportFor } from "./sentOnce.ts";

describe("hours band", () => {
  // `hoursTotal` is unknown so that text such as "29.99" can be passed too; the hours are those of
  // one pay period, weekly unless a row says otherwise.
  const hourly = (hoursTotal: unknown, payrollType = "W1") => ({
    salaryType: "hourly",
    hoursTotal,
    payrollType,
  });
  // Hours are brought to a week and rounded to two decimals before the band is chosen. 69.33 a
  // month is 69.33 × 12 / 52 = 15.999, which counts as 16.00 and gives B, while 69.3 gives 15.992
  // and stays in A. The last rows fix the precedence: a recorded band beats the hours, but an
  // irregular payroll or a pension gives E whatever is recorded or worked.
  test.each([
    [hourly(15.99), "A", "hourly"],
    [hourly(16), "B", "hourly"],
    [hourly(23.99), "B", "hourly"],
    [hourly(24), "C", "hourly"],
    [hourly("29.99"), "C", "hourly"],
    [hourly(30), "D", "hourly"],
    [hourly(31.99, "W2"), "B", "hourly"],
    [hourly(69.33, "M1"), "B", "hourly"],
    [hourly(69.3, "M1"), "A", "hourly"],
    [hourly(1600, "MA"), "D", "hourly"],
    [{ ...hourly(37.5), hoursBand: "c" }, "C", "record"],
    [{ ...hourly(37.5, "IR") }, "E", "irregular"],
    [{ payrollType: "IO", hoursBand: "B" }, "B", "record"],
    [{ pensionPayee: true, hoursBand: "D" }, "E", "pension"],
  ])("%j reports %s", (employee, band, source) => {
    expect(hoursBandFor(employee)).toEqual({ band, source });
  });

  test("is never guessed", () => {
    expect(hoursBandFor({ salaryType: "fixed", payrollType: "M1", hoursBand: "" })).toBeNull();
    expect(hoursBandFor(hourly(0))).toBeNull();
    expect(hoursBandFor(null)).toBeNull();
    // An empty band is a valid value, while undefined is valid but carries none. `toEqual` treats
    // a property that is undefined like a missing one, so it would not tell `{ ok: true }` from
    // one with `value: undefined`.
    expect(["d", "", undefined, "X", "AB", 5].map(normaliseBand)).toEqual([
      { ok: true, value: "D" },
      { ok: true, value: "" },
      { ok: true },
      { ok: false },
      { ok: false },
      { ok: false },
    ]);
  });

  test.each([
    ["A", ["a", "Up to 15.99 hrs", "A — 15.99 saate kadar", "15", 15.99, "15,5 saat"]],
    ["B", ["16 – 23.99 hrs", "16-23,99", "16 hours"]],
    ["C", ["24 – 29.99 hrs", "29.99"]],
    [
      "D",
      [
        "D",
        "30 hrs or more",
        "30hr or more",
        "30+",
        "30 SAAT VE ÜZERİ",
        "D — 30 saat ve üstü",
        37.5,
      ],
    ],
    ["E", ["Other", "DİĞER", "E – Other", "e. Other"]],
  ])("import cells of band %s", (band, cells) => {
    expect(cells.map(bandFromImport)).toEqual(cells.map(() => band));
  });

  // Unreadable text comes back trimmed instead of being dropped, so that the error can show it; a
  // blank cell gives undefined. "-5" must not be read as 5 hours, nor "Otherwise" as "Other".
  test("an invalid cell is passed through for the server to refuse", () => {
    expect([" full time ", "-5", "Otherwise", " ", null].map(bandFromImport)).toEqual([
      "full time",
      "-5",
      "Otherwise",
      undefined,
      undefined,
    ]);
  });
});

test("late reports and their reasons", () => {
  // Joining the accepted codes makes a failure show which one is wrong: E is not accepted, nor are
  // a lower-case letter, a number or an empty code.
  expect(
    ["A", "B", "C", "D", "E", "F", "G", "H", "a", 1, ""]
      .filter((code) => isLateReasonCode(code, 2026))
      .join(""),
  ).toBe("ABCDFGH");
  expect([
    lateReasonLabelKey("D", 2026),
    lateReasonLabelKey("D", 2027),
    lateReasonLabelKey("H", 2027),
  ]).toEqual(["D", "D_2027", "H"]);
  // A payday on the day of reporting is not late. The one at 23:00 UTC still counts as 29 October,
  // though a clock ahead of UTC would already show the 30th. A payday that is not in ISO form, or
  // is missing, counts as not late.
  const paydays = ["2026-10-29", "2026-10-29T23:00:00.000Z", "2026-10-30", "29/10/2026", null];
  expect(paydays.map((payday) => isLateReported(payday, "2026-10-30"))).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
});

describe("payroll ID on the FPS", () => {
  // The reference equals the one passed to `fpsPayIdFields` below, so this ID counts as held in
  // the same scheme until a row changes `payeRef`.
  const held = { source: "fps", id: "P1", payeRef: "123/A246", at: "2026-05-01" } as const;
  // The empty `id` matters: with a value there, the ID would be known and `unknownOld` would no
  // longer count.
  const unknown = { ...held, source: "previous-software", id: "", unknownOld: true } as const;
  const correction = (payIdForYear?: string) => ({
    payment: { ytdCorrection: { reason: "arrears" }, payIdForYear },
  });
  // The expected tuple is payId, oldPayId, indicator, correction. For "changed", P2 differs from
  // the held P1, so P1 goes out as the old ID and the indicator is set. "Unknown" is read as no
  // ID, and without a current ID no change is reported. A correction returns before the held ID is
  // compared, so D1 or D2 goes out without an old ID although HMRC holds P1.
  test.each([
    ["unchanged", { payrollId: " P1 ", payrollIdHmrc: held }, {}, ["P1", null, false, false]],
    ["changed", { payrollId: "P2", payrollIdHmrc: held }, {}, ["P2", "P1", true, false]],
    [
      "held by another scheme",
      { payrollId: "P2", payrollIdHmrc: { ...held, payeRef: "9/Z" } },
      {},
      ["P2", null, false, false],
    ],
    ["never reported", { payrollId: "P1" }, {}, ["P1", null, false, false]],
    [
      "unknown in the earlier software",
      { payrollId: "P1", payrollIdHmrc: unknown },
      {},
      ["P1", null, true, false],
    ],
    ["none", { payrollId: "Unknown", payrollIdHmrc: held }, {}, ["", null, false, false]],
    [
      "of a closed year",
      { payrollId: "D2", payrollIdHmrc: held },
      correction("D1"),
      ["D1", null, false, true],
    ],
    [
      "of a closed year, not kept",
      { payrollId: "D2", payrollIdHmrc: held },
      correction(),
      ["D2", null, false, true],
    ],
  ])("%s", (_, employee, payroll, [payId, oldPayId, indicator, isCorrection]) => {
    expect(fpsPayIdFields(employee, payroll, "123/A246")).toEqual({
      payId,
      oldPayId,
      indicator,
      correction: isCorrection,
    });
  });

  // Ş occurs twice in "ŞA_Ş01" but is listed once. The length is checked before the characters, so
  // 36 digits give "tooLong" with nothing in `bad`. "P1 " would pass once trimmed, so it is the
  // comparison with the untrimmed value that reports the space.
  test.each([
    ["P1", null, null],
    ["", "P0", null],
    ["ŞA_Ş01", null, { field: "PayId", value: "ŞA_Ş01", reason: "charset", bad: "Ş_" }],
    [
      "P1",
      "1".repeat(36),
      { field: "OldPayrollId", value: "1".repeat(36), reason: "tooLong", bad: "" },
    ],
    ["P1 ", null, { field: "PayId", value: "P1 ", reason: "charset", bad: " " }],
  ])("%s after %s", (payId, oldPayId, problem) => {
    expect(fpsPayIdProblem(payId, oldPayId)).toEqual(problem);
  });
});

describe("what HMRC is told once", () => {
  const partnerDetails = { nino: "ab 12 34 56 c", surname: "Şahin", initials: "Ö.D.-X" };
  const sharedParentalPay = { startDate: new Date("2026-07-01T00:00:00Z") };
  const paid = { payment: { shPPYTD: 841.41 } };

  test("the partner goes with the first payroll that paid the leave", () => {
    const employee = { partnerDetails, sharedParentalPay };
    expect(partnerDetailsFor(employee, paid)).toEqual({
      nino: "AB123456C",
      surname: "Sahin",
      initials: "ODX",
    });
    const named = { partnerDetails: { ...partnerDetails, forename: "John" } };
    expect(partnerDetailsFor(named, paid)).not.toHaveProperty("initials");
    expect(partnerDetailsFor({ ...employee, partnerDetailsSent: true }, paid)).toBeNull();
    expect(partnerDetailsFor(employee, { payment: { shPPYTD: 0 } })).toBeNull();
    // A year-to-date correction never carries the partner, even with leave paid.
    expect(
      partnerDetailsFor(employee, {
        payment: { shPPYTD: 1, ytdCorrection: { reason: "arrears" } },
      }),
    ).toBeNull();
    expect(partnerDetailsFor({ partnerDetails: { title: "Mr" } }, paid)).toBeNull();
  });

  // The key keeps the text as recorded, unlike the cleaned "AB123456C" and "Sahin" above, and cuts
  // the start date to its day. Missing values stay as empty strings, so the positions don't shift.
  test("a key changes with the partner and with the leave", () => {
    expect(partnerKeyOf({ partnerDetails, sharedParentalPay })).toBe(
      '["ab 12 34 56 c","","Ö.D.-X","Şahin","2026-07-01"]',
    );
    expect(partnerKeyOf({})).toBe('["","","","",""]');
  });

  test("the passport number is sent until HMRC has accepted it", () => {
    expect(passportFor({ passportNo: "AB123 " })).toBe("AB123");
    expect(passportFor({ passportNo: "AB123", passportSent: true })).toBeNull();
    expect(passportFor({ passportNo: "Unknown" })).toBeNull();
  });
});
