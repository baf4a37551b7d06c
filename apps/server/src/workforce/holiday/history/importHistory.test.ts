import { createHash } from "node:crypto";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { type EmployeeRecord } from "../../../records/workforce/employees.ts";
import { HolidayHistories } from "../../../records/workforce/holidayHistories.ts";
import { Logs } from "../../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { makeEmployee } from "../../../../test/payRuns.ts";
import { signedIn, type SignedInOwner } from "../../../../test/people.ts";

const HEADER = "Payroll ID,NINO,Week starting,Hours,Pay,Commission and overtime,Excluded";

let api: TestApi;
let office: SignedInOwner;
let joan: EmployeeRecord;
// The fixed day sets the range of weeks: below, 2026-10-18 and 2024-10-13 are accepted, while
// 2026-10-25, the day itself, and 2024-10-06 are refused.
beforeAll(async () => {
  // A Sunday.
  api = await startTestApi({ QUORVEX_TODAY: "2026-10-25" });
});
afterAll(() => api.stop());
beforeEach(async () => {
  office = await signedIn("agent");
  joan = await makeEmployee(office.company, { payrollId: "1001", nicNumber: "AB123456C" });
});

/**
 * Both parameters are `unknown` so that a test can send what a client shouldn't, such as no text
 * or the string "true".
 */
async function send(csv: unknown, apply: unknown = false) {
  const path = `/holiday/company/${office.company.id}/history`;
  const { status, body } = await api.call("POST", path, {
    token: office.token,
    body: { csv, apply },
  });
  return { status, ...body };
}
const file = (...rows: string[]) => [HEADER, ...rows].join("\n");
const storedWeeks = () =>
  HolidayHistories.find({ companyId: office.company._id }).sort({ weekStart: 1 }).lean();

test("weeks are checked, then saved, and replaced by a later file", async () => {
  // The blank second row isn't counted. The third has no payroll ID and finds joan by a NINO in
  // lower case with spaces. "£1,476.63" needs its quotes because of the comma, and becomes 147,663
  // pence.
  const csv = file(
    '1001,,2026-09-06,37.5,"£1,476.63",10,',
    "",
    ",ab 12 34 56 c,30/8/2026,0,0,, SICK ",
  );
  const found = { rows: 2, employees: 1, weeks: 2, errors: [], errorCount: 0 };
  // The string "true" isn't the boolean, so this is only a check: nothing is saved and the reply
  // has no `sha256`.
  expect(await send(csv, "true")).toEqual({
    status: 200,
    success: true,
    data: { ...found, saved: 0 },
  });
  expect(await storedWeeks()).toEqual([]);

  const sha256 = createHash("sha256").update(csv).digest("hex");
  expect((await send(csv, true)).data).toEqual({ ...found, saved: 2, sha256 });
  // Sorted by week, so the sick week comes first although it is last in the file.
  expect(await storedWeeks()).toMatchObject([
    { weekStart: "2026-08-30", hoursCenti: 0, payPence: 0, extrasPence: 0, excluded: "sick" },
    {
      employeeId: joan._id,
      weekStart: "2026-09-06",
      hoursCenti: 3_750,
      payPence: 147_663,
      extrasPence: 1_000,
      excluded: null,
      source: "import-history",
      importedBy: office.user._id,
      fileSha256: sha256,
    },
  ]);
  expect(await Logs.findOne({ companyId: office.company._id }).lean()).toMatchObject({
    action: "payroll.holiday-history.imported",
    entity: { type: "Company", name: office.company.companyName },
    meta: { weeks: 2, employees: 1, sha256 },
  });

  // The same employee and week overwrite the stored week, and the empty extras cell turns 1,000
  // pence into 0. The sick week isn't in this file and keeps the hash of the first one.
  await send(file("1001,,2026-09-06,40,500,,"), true);
  expect(await storedWeeks()).toMatchObject([
    { excluded: "sick", fileSha256: sha256 },
    { hoursCenti: 4_000, payPence: 50_000, extrasPence: 0 },
  ]);
});

describe("rows", () => {
  // Payroll ID 1001 finds joan in each case; what varies is whether the row's NINO contradicts her
  // record. An empty cell doesn't, nor does any number when the record says "UNKNOWN".
  test.each([
    ["QQ12345", "CE123456A", 1],
    ["QQ12345", "qq 12345", 0],
    ["QQ12345", "", 0],
    ["UNKNOWN", "CE123456A", 0],
  ])(
    "with NI number %s on the record and '%s' in the file: %i errors",
    async (nicNumber, nino, count) => {
      // `collection` is the driver's own, so the value is stored without Mongoose's casting,
      // validation or setters.
      await joan.collection.updateOne({ _id: joan._id }, { $set: { nicNumber } });
      const { data } = await send(file(`1001,${nino},2026-10-18,1,10,,`));
      expect(data.errors).toEqual(count ? [{ line: 2, code: "HOLIDAY_HISTORY_ID_NINO" }] : []);
    },
  );

  test("each get one error with its line, and any error saves nothing", async () => {
    // These IDs differ only in case, so "TWIN" fits both. With 2002 they also share a NINO, which
    // therefore identifies nobody by itself.
    await makeEmployee(office.company, { payrollId: "Twin", nicNumber: "CE123456A" });
    await makeEmployee(office.company, { payrollId: "twin", nicNumber: "CE123456A" });
    // A second employment of the same person.
    await makeEmployee(office.company, { payrollId: "2002", nicNumber: "CE123456A" });
    // Each row stands beside the end of its expected code, or null. The last is a duplicate of the
    // first, with its date written the other way.
    const rows = [
      ["1001,,2026-10-18,37.5,476.63,0,", null],
      [",,,,,,", null],
      ["TWIN,,2026-10-18,1,10,,", "ID_AMBIGUOUS"],
      ["gone,CE123456A,2026-10-18,1,10,,", "NINO_AMBIGUOUS"],
      ["1001,CE123456A,2026-10-18,1,10,,", "ID_NINO"],
      ["1001,HJ123456A,2026-10-18,1,10,,", "ID_NINO"],
      ["2002,CE123456A,2026-10-18,1,10,,", null],
      ["gone,AB123456C,2026-10-11,1,10,,", null],
      ["gone,,2026-10-18,1,10,,", "NO_EMPLOYEE"],
      [",,2026-10-18,1,10,,", "NO_KEY"],
      ["1001,,31/02/2026,1,10,,", "DATE"],
      ["1001,,2026-10-17,1,10,,", "NOT_SUNDAY"],
      ["1001,,2026-10-25,1,10,,", "DATE_RANGE"],
      ["1001,,2024-10-06,1,10,,", "DATE_RANGE"],
      ["1001,,2024-10-13,1,10,,", null],
      ["1001,,2026-10-04,,10,,", "NUMBER"],
      ["1001,,2026-10-04,-1,10,,", "NUMBER"],
      ["1001,,2026-10-04,1.234,10,,", "NUMBER"],
      ["1001,,2026-10-04,168.01,10,,", "NUMBER"],
      ["1001,,2026-10-04,1,100000.01,,", "NUMBER"],
      ["1001,,2026-10-04,1,10,x,", "NUMBER"],
      ["1001,,2026-10-04,0,10,,", "NO_HOURS"],
      ["1001,,2026-10-04,1,10,,holiday", "EXCLUDED"],
      ["1001,,18/10/2026,37.5,476.63,0,", "DUPLICATE"],
    ] as const;
    const errors = rows.flatMap(([, problem], index) =>
      problem ? [{ line: index + 2, code: `HOLIDAY_HISTORY_${problem}` }] : [],
    );
    // The blank row isn't counted. The four valid weeks are three of joan's and one of employee
    // 2002.
    const data = {
      rows: rows.length - 1,
      employees: 2,
      weeks: 4,
      errors,
      errorCount: errors.length,
      saved: 0,
    };
    const csv = file(...rows.map(([row]) => row));
    expect(await send(csv)).toMatchObject({ status: 200, data });
    expect(await send(csv, true)).toMatchObject({
      status: 422,
      code: "HOLIDAY_HISTORY_INVALID",
      data,
    });
    expect(await storedWeeks()).toEqual([]);
  });

  test("with a hundred errors are all counted, and the first fifty are listed", async () => {
    const { data } = await send(file(...Array.from({ length: 120 }, () => "1001,,x,1,1,,")));
    expect([data.errorCount, data.errors.length, data.errors.at(-1).line]).toEqual([120, 50, 51]);
  });
});

describe("a file", () => {
  const ROW = "1001,2026-09-06,1,1";
  const short = (rows: number) =>
    `works number,week commencing,hours,pay\n${`${ROW}\n`.repeat(rows)}`;

  test.each([
    ["without text", undefined, 400, "EMPTY", undefined],
    ["without rows", " \n ", 400, "EMPTY", undefined],
    ["above 2 MB", "é".repeat(2_097_153), 413, "TOO_LARGE", { max: 2_097_152 }],
    ["of 60,001 rows", short(60_001), 400, "TOO_MANY_ROWS", { max: 60_000 }],
    ["with an open quote", file('"1001,,', ROW), 400, "PARSE", { line: 3 }],
    ["with a row of 20,000 characters", file("x".repeat(20_000)), 400, "PARSE", { line: 2 }],
    ["without a key", "Week start,Hours,Pay\n", 400, "COLUMNS", undefined],
  ])("%s is refused", async (_what, csv, status, code, data) => {
    expect(await send(csv)).toEqual({
      status,
      success: false,
      code: `HOLIDAY_HISTORY_${code}`,
      message: expect.stringContaining(" / "),
      ...(data && { data }),
    });
  });

  test("may have 60,000 rows, and headers in any order and case", async () => {
    // All the rows are for one week, so a single week is accepted although 60,000 rows are read.
    expect((await send(short(60_000))).data).toMatchObject({ rows: 60_000, weeks: 1 });
    // The byte order mark, quotes, spaces and unknown "Colour" column must not hide the headers.
    // The NINO finds joan without its last letter.
    const csv =
      '\uFEFF"PAY ",Colour, Hours Worked ,Week Commencing,NI Number\r\n12,red,1,2026-09-06,AB123456';
    expect((await send(csv, true)).data).toMatchObject({ saved: 1 });
    expect(await storedWeeks()).toMatchObject([{ payPence: 1_200, hoursCenti: 100 }]);
  });

  test("with only headers saves nothing", async () => {
    expect((await send(file())).data).toMatchObject({ rows: 0, weeks: 0, errorCount: 0 });
    // A blank row passes the check, but applying it is refused because no week is left to save.
    expect(await send(file(",,"), true)).toMatchObject({ code: "HOLIDAY_HISTORY_EMPTY" });
  });
});
