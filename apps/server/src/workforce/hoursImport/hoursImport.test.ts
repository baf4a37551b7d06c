import type { ColumnMapping, ImportedPayRow } from "@quorvex/contracts/hoursImport";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { acquire, release } from "../employees/employeeRunLock.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Logs } from "../../records/core/logs.ts";
import { TimesheetImportEmployees } from "../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImportRows } from "../../records/workforce/timesheetImportRows.ts";
import { TimesheetImports } from "../../records/workforce/timesheetImports.ts";
import { TimesheetMappings } from "../../records/workforce/timesheetMappings.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { type TestUpload, uploadHours } from "../../../test/hoursFiles.ts";
import { makeCompany, type SignedInOwner, signedIn } from "../../../test/people.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { beforeNext } from "../../../test/races.ts";
import { mergedSheet, workbook } from "../../../test/workbooks.ts";
import { importedDays, markApplied } from "./apply/usedImports.ts";
import { headerSignature } from "./headerSignature.ts";
import { ImportLock, type MappingResult } from "./importLock.ts";
import { saveMapping } from "./mapping/savedMappings.ts";

let api: TestApi;
let owner: SignedInOwner;

beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  await api.database.clear();
  owner = await signedIn("agent");
});

const upload = (sent: TestUpload) => uploadHours(api, owner, sent);
const path = (rest = "") => `/timesheet-imports/company/${String(owner.company._id)}${rest}`;
const call = (method: string, rest: string, body?: unknown) =>
  api.call(method, path(rest), { token: owner.token, body });
/** As the desktop of an earlier release. */
const callAs = (rev: number) => (method: string, rest: string, body?: unknown) =>
  api.call(method, path(rest), {
    token: owner.token,
    body,
    headers: { "x-client-rev": String(rev) },
  });
const callEarlier = callAs(61);

function worker(fields: Parameters<typeof makeEmployee>[1] = {}) {
  return makeEmployee(owner.company, {
    payrollType: "W1",
    salaryType: "hourly",
    hourlyPrice: 15,
    hoursBand: "D",
    ...fields,
  });
}

const WEEK = { start: "2026-10-19", end: "2026-10-25", freq: "W1" };
const SHIFTS = `Payroll ID,Name,Date,Start,End,Unpaid break,Pay code
E1,Joan Baker,19/10/2026,09:00,17:30,30,
E1,Joan Baker,20/10/2026,09:00,16:20,,basic
E1,Joan Baker,21/10/2026,09:00,11:00,,OT
E2,Sam Carter,19/10/2026,09:00,late,,
E9,Nobody,19/10/2026,09:00,17:00,,
`;
/** What the user adds to the proposal. */
const PAY_CODES = [
  { source: "Basic", kind: "normal" },
  { source: "OT", kind: "overtime", multiplier: 1.5 },
];

/** Uploads the shifts and maps them. */
async function preview(file = SHIFTS, changes: object = {}, arrears = "0") {
  const { body } = await upload({ file, arrears });
  const id = String(body.data.import._id);
  const mapping = { ...(body.data.suggestion.mapping as ColumnMapping), payCodes: PAY_CODES };
  const mapped = await call("POST", `/${id}/map`, { mapping, ...WEEK, ...changes });
  return { id, mapping, mapped };
}

test("hours go from a file to the rows of a pay run, with every problem named", async () => {
  const joan = await worker({ firstName: "Joan", lastName: "Baker", payrollId: "E1" });
  const sam = await worker({ firstName: "Sam", lastName: "Carter", payrollId: "E2" });

  const uploaded = await upload({ file: SHIFTS });
  expect(uploaded.status).toBe(201);
  const { import: imp, ...answer } = uploaded.body.data;
  expect(answer).toMatchObject({
    rows: 5,
    // Of the pay codes, which most rows lack.
    firstValues: expect.arrayContaining([["basic", "OT"]]),
    sample: expect.arrayContaining([["E9", "Nobody", "19/10/2026", "09:00", "17:00", null, null]]),
    suggestion: { template: null, beta: false, mappingId: null, mapping: { layout: "shift" } },
    codes: [
      { source: "basic", rows: 1 },
      { source: "OT", rows: 1 },
    ],
    preview: null,
  });
  expect(imp).toMatchObject({
    status: "parsed",
    file: { name: "hours.csv", format: "csv", encoding: "utf-8", bytes: SHIFTS.length },
    period: { payDate: "2026-10-26", start: "2026-10-19", end: "2026-10-25", source: "file" },
  });
  expect(imp).not.toHaveProperty("lockToken");

  const mapping = { ...answer.suggestion.mapping, payCodes: PAY_CODES };
  const mapped = await call("POST", `/${imp._id}/map`, { mapping, ...WEEK });
  expect(mapped.body.data).toMatchObject({
    import: { status: "previewed", period: { ...WEEK, source: "user" } },
    summary: {
      rows: 5,
      matched: 3,
      unmatched: 1,
      errors: 1,
      employees: 1,
      applicable: 1,
      maxEmployees: 1000,
      tooManyEmployees: false,
    },
  });

  const rows = await call("GET", `/${imp._id}/rows?status=error&code=TIME_INVALID`);
  expect(rows.body.data).toMatchObject({
    total: 1,
    page: 1,
    limit: 100,
    items: [{ rowNo: 5, payrollId: "E2", issues: [{ params: { column: "End" } }] }],
  });
  const employees = await call("GET", `/${imp._id}/employees?applicable=true`);
  expect(employees.body.data.items).toMatchObject([
    {
      employeeId: String(joan._id),
      name: "Joan Baker",
      matchedBy: "payrollId",
      rowNos: [2, 3, 4],
      entries: [{ kind: "normal", centi: 800 }, { kind: "normal", code: "basic", centi: 733 }, {}],
    },
  ]);

  const applied = await call("POST", `/${imp._id}/apply`, {});
  expect(applied.body.data).toEqual({
    rows: [
      {
        employeeId: String(joan._id),
        timesheetImportId: imp._id,
        salaryType: "hourly",
        workingHours: 15.33,
        hourlyPrice: 15,
        additions: { overtimePay: 45, holidayPay: 0, bonus: 0, commission: 0 },
        hourLines: [
          { kind: "normal", hours: 8, rate: 15, multiplier: 1, amount: 120 },
          { kind: "normal", code: "basic", hours: 7.33, rate: 15, multiplier: 1, amount: 109.95 },
          { kind: "overtime", code: "OT", hours: 2, rate: 15, multiplier: 1.5, amount: 45 },
        ],
      },
    ],
    skipped: [],
    leftOut: [
      {
        employeeId: String(sam._id),
        name: "Sam Carter",
        code: "TIME_INVALID",
        params: { column: "End", text: "late" },
      },
    ],
    withoutRecord: ["Nobody"],
    rateUpdates: [],
    overrides: [],
  });

  const daysIn = await importedDays(owner.company._id, [String(imp._id)]);
  expect(daysIn(String(imp._id), String(joan._id))).toMatchObject({
    period: { start: WEEK.start, end: WEEK.end },
    normalDays: [
      { date: "2026-10-19", centi: 800 },
      { date: "2026-10-20", centi: 733 },
    ],
  });
  const actions = (await Logs.find().sort({ _id: 1 })).map(({ action }) => action);
  expect(actions).toEqual([
    "payroll.timesheet.uploaded",
    "payroll.timesheet.previewed",
    "payroll.timesheet.applied",
  ]);
});

test("without payroll IDs, people are paid whom the clerk has chosen for their names", async () => {
  const ann = await worker({ firstName: "Ann", lastName: "Lowe", payrollId: "E1" });
  const bill = await worker({ firstName: "William", lastName: "Hall", payrollId: "E2" });
  const stranger = await makeEmployee(await makeCompany({ agentId: owner.user._id }), {
    payrollId: "E3",
  });
  const file =
    "Client,Name,Hours\nTotal Fitness,Ann Lowe,40\nDale,Bill,30\nDale,Site 4,8\nTotal,,78\n";
  const { data } = (await upload({ file })).body;
  const annsHours = { name: "Ann Lowe", employeeId: String(ann._id) };
  expect(data.people.names).toEqual([
    { name: "Bill", employeeId: null },
    { name: "Site 4", employeeId: null },
    annsHours,
  ]);
  // A client that shows no names must not pay by them.
  expect(data.suggestion.mapping).not.toHaveProperty("people");
  const map = (people?: unknown, more = {}) =>
    call("POST", `/${data.import._id}/map`, {
      mapping: { ...data.suggestion.mapping, ...(people !== undefined && { people }) },
      ...WEEK,
      ...more,
    });
  const problemsOf = async (people?: unknown) => (await map(people)).body.params.problems;
  expect(await problemsOf()).toEqual(["MAPPING_NO_KEY"]);
  expect(await problemsOf([{ name: "Bill", employeeId: String(stranger._id) }])).toEqual([
    "MAPPING_PEOPLE",
  ]);
  expect(await problemsOf([{ name: "Bill" }])).toEqual(["MAPPING_PEOPLE"]);
  // Rows without a name would all be hers.
  expect(await problemsOf([{ name: " ", employeeId: String(ann._id) }])).toEqual([
    "MAPPING_PEOPLE",
  ]);

  const billsHours = { name: "Bill", employeeId: String(bill._id) };
  const nobodys = { name: "Site 4", employeeId: null };
  const { body } = await map([annsHours, billsHours, nobodys], { saveAs: "Typed" });
  expect(body.data.summary).toMatchObject({ matched: 2, unmatched: 1, applicable: 2, warnings: 0 });
  const { items } = (await call("GET", `/${data.import._id}/employees`)).body.data;
  expect(items).toMatchObject([
    { name: "Ann Lowe", payrollId: "E1", entries: [{ centi: 4000 }] },
    { name: "William Hall", payrollId: "E2", entries: [{ centi: 3000 }] },
  ]);

  // Next week's file is read at once, until somebody has left.
  const next = async (others = "") =>
    (await upload({ file: file + others, payDate: "2026-11-02" })).body.data;
  expect(await next()).toMatchObject({
    suggestion: { mapping: { people: [annsHours, billsHours, nobodys] } },
    preview: { matched: 2 },
  });
  // An earlier desktop can't ask about new names.
  expect((await upload({ file, payDate: "2026-11-02", rev: 65 })).body.data).toMatchObject({
    suggestion: { mappingId: null },
    preview: null,
  });
  // William Hall is Bill, so this is somebody else.
  expect((await next("Dale,W Hall,9\n")).people.names).toContainEqual({
    name: "W Hall",
    employeeId: null,
  });
  await Employees.updateOne(
    { _id: bill._id },
    { status: "inactive", "leavingDetails.status": true },
  );
  expect(await next()).toMatchObject({
    suggestion: { mapping: { people: [annsHours, nobodys] } },
    preview: { matched: 1 },
  });

  // What the clerk corrects for one file holds for the next one.
  const { import: read, suggestion } = await next();
  const people = [annsHours, { ...nobodys, employeeId: String(ann._id) }];
  await call("POST", `/${read._id}/map`, { mapping: { ...suggestion.mapping, people }, ...WEEK });
  await call("POST", `/${read._id}/apply`, {});
  const { suggestion: corrected } = await next();
  expect(corrected.mapping.people).toEqual(people);

  // Whoever renames the mapping sees no names.
  await worker({ firstName: "Bill", lastName: "New", payrollId: "E4" });
  await call("PUT", `/mappings/${corrected.mappingId}`, { name: "Weekly" });
  await Employees.updateOne({ _id: bill._id }, { status: "active", leavingDetails: {} });
  const { mappingId } = corrected;
  await TimesheetMappings.updateOne({ _id: mappingId }, { people: [annsHours, billsHours] });
  expect((await next()).suggestion.mapping.people).toEqual([annsHours]);
});

test("whose hours a name has is known from the last paid files, also without a saved mapping", async () => {
  const ann = await worker({ firstName: "Ann", lastName: "Lowe", payrollId: "E1" });
  const stephen = await worker({ firstName: "Stephen", lastName: "Hill", payrollId: "E2" });
  const next = async (payDate = "2026-11-02") => {
    const { body } = await upload({
      file: "Staff,Hours\nAnn Lowe,30\nSteve Hill,40\nSite 4,8\n",
      payDate,
    });
    return body.data;
  };
  const people = [
    { name: "Ann Lowe", employeeId: String(ann._id) },
    { name: "Steve Hill", employeeId: String(stephen._id) },
    { name: "Site 4", employeeId: null },
  ];
  const { import: imp, suggestion } = await next("2026-10-26");
  await call("POST", `/${imp._id}/map`, { mapping: { ...suggestion.mapping, people }, ...WEEK });
  await call("POST", `/${imp._id}/apply`, {});
  // Nobody has been paid by these answers.
  expect((await next()).suggestion.mapping).not.toHaveProperty("people");
  const used = [{ employeeId: "", timesheetImportId: imp._id }];
  await markApplied(owner.company._id, used, owner.user._id);
  expect(await next()).toMatchObject({
    suggestion: { mappingId: null, mapping: { people } },
    people: { names: [people[2], people[0], people[1]] },
    preview: null,
  });
  // These hours can be somebody else's now.
  await worker({ firstName: "Steve", lastName: "Hill", payrollId: "E3" });
  expect((await next()).suggestion.mapping.people).toEqual([people[0], people[2]]);
});

test("the numbers of a clock aren't payroll IDs if the names say whose hours these are", async () => {
  const [ann, tom] = [
    await worker({ firstName: "Ann", lastName: "Lowe", payrollId: "1" }),
    await worker({ firstName: "Tom", lastName: "Reid", payrollId: "2" }),
  ];
  const file = "Staff no,Name,Hours\n1,Tom Reid,30\n2,Ann Lowe,20\n";
  const { data } = (await upload({ file })).body;
  const people = [
    { name: "Tom Reid", employeeId: String(tom._id) },
    { name: "Ann Lowe", employeeId: String(ann._id) },
  ];
  expect(data.people.names).toEqual(people);
  const mapping = { ...data.suggestion.mapping, people };
  await call("POST", `/${data.import._id}/map`, { mapping, ...WEEK });
  const { items } = (await call("GET", `/${data.import._id}/employees`)).body.data;
  expect(items).toMatchObject([
    { name: "Ann Lowe", entries: [{ centi: 2000 }], issues: [] },
    { name: "Tom Reid", entries: [{ centi: 3000 }], issues: [] },
  ]);
  // An earlier desktop can't ask about names.
  const { body } = await upload({ file, rev: 65 });
  expect(body.data.suggestion.mapping.columns).toContainEqual({
    source: "Staff no",
    target: "payrollId",
  });
});

test("names below an empty corner are read, and the next file of that layout needs no choice", async () => {
  const ann = await worker({ firstName: "Ann", lastName: "Lowe", payrollId: "E1" });
  const file = "Timesheet,,,\n,Mon,Tue,Total\nAnn Lowe,8,7,15\n,,,\nTotal hours,8,7,15\n";
  const { data } = (await upload({ file })).body;
  const annsHours = { name: "Ann Lowe", employeeId: String(ann._id) };
  expect(data).toMatchObject({
    import: { headers: ["Column A", "Mon", "Tue", "Total"] },
    people: { names: [annsHours] },
  });
  const mapping = { ...data.suggestion.mapping, people: [annsHours] };
  for (const source of ["Mon", "Tue"])
    mapping.columns.push({ source, target: "hours", kind: "normal" });
  const { body } = await call("POST", `/${data.import._id}/map`, {
    mapping,
    ...WEEK,
    saveAs: "Grid",
  });
  expect(body.data.summary).toMatchObject({ matched: 1, unmatched: 0, applicable: 1 });
  const next = await upload({ file, payDate: "2026-11-02" });
  expect(next.body.data).toMatchObject({ preview: { matched: 1, applicable: 1 } });
});

test("in a list without headings, the first person is paid, too", async () => {
  const ann = await worker({ firstName: "Ann", lastName: "Lowe", payrollId: "E1" });
  const tom = await worker({ firstName: "Tom", lastName: "Reid", payrollId: "E2" });
  const { data } = (await upload({ file: "Ann,30\nTom,20\n" })).body;
  expect(data).toMatchObject({ rows: 2, import: { headers: ["Column A", "Column B"] } });
  const people = [
    { name: "Ann", employeeId: String(ann._id) },
    { name: "Tom", employeeId: String(tom._id) },
  ];
  const { mapping } = data.suggestion;
  const columns = [...mapping.columns, { source: "Column B", target: "hours", kind: "normal" }];
  const sent = { mapping: { ...mapping, columns, people }, ...WEEK, saveAs: "List" };
  const { body } = await call("POST", `/${data.import._id}/map`, sent);
  expect(body.data.summary).toMatchObject({ rows: 2, matched: 2, applicable: 2, warnings: 0 });
  const next = await upload({ file: "Tom,10\nAnn,15\n", payDate: "2026-11-02" });
  expect(next.body.data).toMatchObject({ preview: { rows: 2, matched: 2, applicable: 2 } });
});

test("a saved mapping reads the next file of its layout at once, with its own arrears", async () => {
  await worker({ payrollId: "E1" });
  const { id, mapping } = await preview(SHIFTS, {}, "1");
  const { body } = await call("POST", `/${id}/map`, { mapping, ...WEEK, saveAs: " \u0007Rota " });
  const { mappingId } = body.data;
  expect(body.data.import.mappingId).toBe(mappingId);
  await call("POST", `/${id}/apply`, {});

  const next = await upload({ file: SHIFTS.replaceAll("/10/", "/11/"), payDate: "2026-11-23" });
  expect(next.body.data).toMatchObject({
    import: { status: "previewed", period: { start: "2026-11-16", source: "taxPrevious" } },
    suggestion: { mappingId, mappingName: "Rota", beta: false },
    preview: { matched: 3 },
  });
  // The same headers in another case: the mapping no longer fits, so a new one is proposed.
  const shouted = await upload({ file: SHIFTS.replace("Payroll ID", "PAYROLL ID") });
  expect(shouted.body.data).toMatchObject({ suggestion: { mappingId: null }, preview: null });
  // The last week of a tax year has one day, which is no period to map.
  const undated = SHIFTS.replace(/\d\d\/10\/2026/gu, "");
  const yearEnd = await upload({ file: undated, payDate: "2027-04-12", arrears: "0" });
  expect(yearEnd.status).toBe(201);
  expect(yearEnd.body.data).toMatchObject({
    import: {
      period: { start: "2027-04-05", end: "2027-04-05", arrears: 1, source: "taxPrevious" },
    },
    preview: null,
  });

  const list = await call("GET", "/mappings");
  expect(list.body.data).toMatchObject([
    { _id: mappingId, name: "Rota", lastUsedAt: expect.any(String) },
  ]);
  const records = await TimesheetMappings.find({ companyId: owner.company._id });
  expect(list.body.data).toEqual(JSON.parse(JSON.stringify(records)));
  const { import: other, suggestion } = shouted.body.data;
  const own = { ...suggestion.mapping, payCodes: PAY_CODES };
  await call("POST", `/${other._id}/map`, { mapping: own, ...WEEK, saveAs: "Other" });
  const rename = (name: string) => call("PUT", `/mappings/${mappingId}`, { name });
  expect((await rename("Other")).body.code).toBe("TIMESHEET_MAPPING_NAME_TAKEN");
  expect((await rename(" \u0000 ")).body.code).toBe("TIMESHEET_MAPPING_NAME");
  expect((await rename("Weekly rota")).body.data.name).toBe("Weekly rota");
  expect((await call("DELETE", `/mappings/${mappingId}`)).status).toBe(200);
  expect((await rename("Gone")).body.code).toBe("TIMESHEET_MAPPING_NOT_FOUND");
});

test.each([{ saveAs: "Rota" }, {}])(
  "what a pay code means is asked once, also without a saved mapping: %o",
  async (named) => {
    await worker({ payrollId: "E1" });
    const file = `${SHIFTS}E1,Joan Baker,22/10/2026,09:00,17:00,,Annual leave
E1,Joan Baker,23/10/2026,09:00,17:00,,Bank holiday
`;
    const { id, mapping } = await preview(SHIFTS, named);
    await call("POST", `/${id}/apply`, {});
    await TimesheetImports.updateOne({ _id: id }, { status: "applied" });
    const codesIn = async () => {
      const { import: imp, suggestion } = (await upload({ file })).body.data;
      return { url: `/${imp._id}`, codes: (suggestion.mapping as ColumnMapping).payCodes };
    };
    const first = await codesIn();
    const known = [...PAY_CODES, { source: "Annual leave", kind: "holiday" }];
    expect(first.codes).toEqual(known.map((code) => expect.objectContaining(code)));
    const bankHoliday = { source: "Bank holiday", kind: "overtime", multiplier: 2 };
    const answered = { ...mapping, payCodes: [...first.codes, bankHoliday] };
    await call("POST", `${first.url}/map`, { mapping: answered, ...WEEK });
    await call("POST", `${first.url}/apply`, {});
    await TimesheetImports.updateOne({ _id: first.url.slice(1) }, { status: "applied" });
    expect((await codesIn()).codes.at(-1)).toMatchObject(bankHoliday);
  },
);

test("beside “Sick”, a row for a day can be left out, and one for a whole week can't", async () => {
  const absences = [{ start: "2026-10-20", end: "2026-10-23" }];
  await worker({ payrollId: "E1", statutorySickPay: { status: true, absences } });
  await worker({ payrollId: "E2" });
  const paidIn = async (...rows: string[]) => {
    const { id } = await preview(["Payroll ID,Date,Hours,Notes", ...rows, ""].join("\n"));
    const [first] = (await call("GET", `/${id}/employees`)).body.data.items;
    return first.entries.map(({ kind, centi }: { kind: string; centi: number }) => [kind, centi]);
  };
  // She worked on Monday.
  expect(await paidIn("E1,23/10/2026,8,Sick", "E2,23/10/2026,40,")).toEqual([["normal", 800]]);
  expect(await paidIn("E1,23/10/2026,8,Sick", "E1,19/10/2026,8,")).toEqual([
    ["normal", 800],
    ["sick", 800],
  ]);
});

test("of a hundred saved mappings, a new one replaces that which was out of use for the longest time", async () => {
  const { id, mapping } = await preview();
  const companyId = owner.company._id;
  const made = Array.from({ length: 100 }, (_, day) => ({
    companyId,
    name: `Rota ${day}`,
    headerSignature: "other",
    layout: "summary",
    createdAt: new Date(0),
    updatedAt: new Date(2026, 0, 1 + ((day + 50) % 100)),
  }));
  await TimesheetMappings.collection.insertMany(made);
  const oldest = await TimesheetMappings.findOne({ name: "Rota 50" });
  const earlier = await TimesheetImports.create({
    companyId,
    uploadedBy: owner.user._id,
    mappingId: oldest?._id,
  });
  const save = async (saveAs: string) => {
    expect((await call("POST", `/${id}/map`, { mapping, ...WEEK, saveAs })).status).toBe(200);
    return TimesheetMappings.find({ companyId }).distinct("name");
  };
  for (const names of [await save("New"), await save("New")]) {
    expect(names).toHaveLength(100);
    expect(names).toContain("New");
    expect(names).not.toContain("Rota 50");
  }
  // Saved at the same moment, each new one takes a place of its own.
  const ctx = { company: owner.company, userId: owner.user.id, userType: "agent" } as const;
  const add = (name: string) =>
    saveMapping(ctx, name, { ...mapping, payCodes: [], headerSignature: "other", arrears: 0 });
  await Promise.all(["A", "B", "C", "D"].map(add));
  expect(await TimesheetMappings.countDocuments({ companyId })).toBe(100);
  expect((await TimesheetImports.findById(earlier._id))?.mappingId).toBeNull();
});

const REPEATED = "Payroll ID,Hours,Hours\nE1,8,9\n";

test.each([
  ["as the file has them", ["Payroll ID", "Hours", "Hours"], REPEATED],
  ["with names of their own", ["Payroll ID", "Hours", "Hours (C)"], REPEATED],
  [
    "as an earlier release wrote them",
    ["Payroll ID", "Basic Hrs", "Night Hrs", "Rate"],
    ",Basic,Night,\nPayroll ID,Hrs,Hrs,Rate\nE1,8,9,15\n",
  ],
])("a mapping that was saved for repeated headings is found again: %s", async (...row) => {
  const [, headers, file] = row;
  const { _id } = await TimesheetMappings.create({
    companyId: owner.company._id,
    name: "Rota",
    headerSignature: headerSignature(headers),
    layout: "summary",
    format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
    columns: [
      { source: "Payroll ID", target: "payrollId" },
      { source: headers[2], target: "hours", kind: "normal" },
    ],
  });
  const { body } = await upload({ file });
  const expected = { import: { headers }, suggestion: { mappingId: String(_id) } };
  expect(body.data).toMatchObject(expected);
});

test("a newer file replaces the open imports for its payday, and no others", async () => {
  const first = await preview();
  const mobile = await TimesheetImports.create({
    companyId: owner.company._id,
    uploadedBy: owner.user._id,
    source: "mobile",
    status: "awaiting_review",
    period: { freq: "W1", start: "2026-10-26", end: "2026-11-01", arrears: 0 },
  });
  const otherDay = await upload({ file: SHIFTS, payDate: "2026-11-02" });
  await upload({
    file: workbook({
      S: [
        ["Payroll ID", "Hours"],
        ["E1", 8],
      ],
    }),
    name: "a.xlsx",
  });
  const statusOf = async (id: unknown) => (await TimesheetImports.findById(id))?.status;
  expect(await statusOf(first.id)).toBe("replaced");
  expect(await statusOf(mobile._id)).toBe("awaiting_review");
  expect(await statusOf(otherDay.body.data.import._id)).toBe("parsed");
  for (const step of ["map", "apply"]) {
    const { status, body } = await call("POST", `/${first.id}/${step}`, {
      mapping: first.mapping,
      ...WEEK,
    });
    expect([status, body.code]).toEqual([409, "TIMESHEET_IMPORT_STATE"]);
  }
});

describe("hours that a pay run has paid before are named", () => {
  const hourLines = [{ kind: "normal" as const, hours: 8, rate: 15, amount: 120 }];
  async function namedIn(file: string) {
    const { id } = await preview(file);
    const { items } = (await call("GET", `/${id}/employees`)).body.data as {
      items: { payrollId: string; issues: { code: string }[] }[];
    };
    const told = items.filter(({ issues }) => issues.some(({ code }) => code === "OPEN_PAYROLL"));
    return told.map(({ payrollId }) => payrollId).toSorted();
  }

  test("by the days of both files, of imported hours only", async () => {
    // From Sunday to Saturday: HMRC's week after it begins on its second day.
    const hoursPeriod = { start: "2026-10-18", end: "2026-10-24" };
    const workedOn = (date: string) => ({ hoursByDate: [{ date, centi: 800 }] });
    for (const [payrollId, submissionStatus, payment] of [
      ["E1", "draft", { hoursPeriod, hourLines, ...workedOn("2026-10-20") }],
      ["E2", "accepted", { hoursPeriod, hourLines, ...workedOn("2026-10-20") }],
      ["E3", "accepted", { hoursPeriod, hourLines, ...workedOn("2026-10-18") }],
      ["E4", "accepted", { hoursPeriod }],
      ["E5", "rejected", { hoursPeriod, hourLines, ...workedOn("2026-10-20") }],
    ] as const) {
      const employee = await worker({ payrollId });
      const payrolls = [{ employee, payment: { payFreq: "W1" as const, ...payment } }];
      await makePayRun(owner.company, { payDate: "2026-10-30", submissionStatus, payrolls });
    }
    const rows = [1, 2, 3, 4, 5].map((n) => `E${n},20/10/2026,8`);
    expect(await namedIn(["Payroll ID,Date,Hours", ...rows].join("\n"))).toEqual(["E1", "E2"]);
  });

  test("without dates, by the file itself", async () => {
    const [joan, sam] = [await worker({ payrollId: "E1" }), await worker({ payrollId: "E2" })];
    const file = "Payroll ID,Hours\nE1,8\nE2,8\n";
    async function payFrom(payDate: string) {
      const { id } = await preview(file);
      const payrolls = [{ employee: joan, payment: { payFreq: "W1" as const, hourLines } }];
      const { run } = await makePayRun(owner.company, { payDate, payrolls });
      const used = [joan, sam].map(({ _id }) => ({ employeeId: _id, timesheetImportId: id }));
      await markApplied(owner.company._id, used, run._id);
    }
    await payFrom("2026-10-16");
    expect(await namedIn(file)).toEqual(["E1"]);
    // The next week's file, though its hours are for the same people.
    expect(await namedIn(file.replace("E2,8", "E2,9"))).toEqual([]);
    // The clerk has paid it again: the hours are the same each week.
    await payFrom("2026-10-09");
    expect(await namedIn(file)).toEqual([]);
    // Another file for the same week.
    await payFrom("2026-10-23");
    expect(await namedIn(file.replace("E2,8", "E2,9"))).toEqual(["E1"]);
  });
});

test("the other week of a paid file isn't taken for hours that were paid before", async () => {
  const joan = await worker({ payrollId: "E1" });
  const file = "Payroll ID,Date,Hours\nE1,13/10/2026,8\nE1,20/10/2026,8\n";
  const week = { start: "2026-10-12", end: "2026-10-18" } as const;
  const first = await preview(file, week);
  const hourLines = [{ kind: "normal" as const, hours: 8, rate: 15, amount: 120 }];
  const payment = { payFreq: "W1" as const, hourLines, hoursPeriod: week };
  const payrolls = [{ employee: joan, payment }];
  const { run } = await makePayRun(owner.company, { payDate: "2026-10-23", payrolls });
  const used = [{ employeeId: joan._id, timesheetImportId: first.id }];
  await markApplied(owner.company._id, used, run._id);
  const codesIn = async (period: object) => {
    const { id } = await preview(file, period);
    const [employee] = (await call("GET", `/${id}/employees`)).body.data.items;
    return employee.issues.map(({ code }: { code: string }) => code);
  };
  expect(await codesIn(week)).toContain("OPEN_PAYROLL");
  expect(await codesIn(WEEK)).not.toContain("OPEN_PAYROLL");
});

test("the next file is read as the last paid one: at its rates, and for the week in hand", async () => {
  await worker({ payrollId: "E1" });
  const file = "Payroll ID,Hours,Rate\nE1,40,15\n";
  const { id } = await preview(file, { start: "2026-10-17", end: "2026-10-23" });
  await call("POST", `/${id}/apply`, { useFileRates: true });
  const next = async (sent: Partial<TestUpload> = {}) => {
    const { body } = await upload({ file, payDate: "2026-11-02", ...sent });
    const { import: imp, suggestion } = body.data;
    return [imp.period.start, suggestion.useFileRates ?? false];
  };
  expect(await next()).toEqual(["2026-11-02", false]);
  await markApplied(owner.company._id, [{ employeeId: "", timesheetImportId: id }], owner.user._id);
  expect(await next()).toEqual(["2026-10-24", true]);
  expect(await next({ payDate: "2026-11-09" })).toEqual(["2026-10-31", true]);
  // Another layout, other people, and HMRC's previous week if somebody chooses it.
  expect(await next({ file: "Payroll ID,Hours\nE1,40\n" })).toEqual(["2026-10-24", false]);
  expect(await next({ freq: "W2" })).toEqual(["2026-11-02", true]);
  expect(await next({ arrears: "1" })).toEqual(["2026-10-26", true]);

  // Bonuses of another week say nothing of when the hours are worked.
  const bonuses = await preview("Payroll ID,Amount\nE1,50\n", {
    start: "2026-11-02",
    end: "2026-11-08",
  });
  const paid = [{ employeeId: "", timesheetImportId: bonuses.id }];
  await call("POST", `/${bonuses.id}/apply`, {});
  await markApplied(owner.company._id, paid, owner.user._id);
  expect(await next()).toEqual(["2026-10-24", true]);
});

test("a mapping that fails half-way releases its import, so it can be retried at once", async () => {
  await worker({ payrollId: "E1" });
  beforeNext(TimesheetImportEmployees, "deleteMany", () => Promise.reject(new Error("disk full")));
  const { id, mapping, mapped } = await preview();
  expect(mapped.status).toBe(500);
  expect((await call("POST", `/${id}/map`, { mapping, ...WEEK })).status).toBe(200);
});

describe("a mapping is refused", () => {
  test.each<[string, object, string, object]>([
    [
      "with columns that can't be",
      { mapping: { columns: [] } },
      "TIMESHEET_MAPPING_INVALID",
      {
        problems: expect.arrayContaining(["MAPPING_NO_KEY"]),
      },
    ],
    ["for half a week", { end: "2026-10-22" }, "TIMESHEET_PERIOD_LENGTH", {}],
    ["for no day", { start: "soon" }, "TIMESHEET_PERIOD_INVALID", {}],
    ["for an irregular payment", { freq: "IR" }, "TIMESHEET_FREQ_INVALID", {}],
    ["without a name to save it under", { saveAs: " " }, "TIMESHEET_MAPPING_NAME", {}],
  ])("%s", async (_name, changes, code, params) => {
    const { id, mapped } = await preview(SHIFTS, changes);
    expect(mapped).toMatchObject({ status: 422, body: { success: false, code, params } });
    expect((await TimesheetImports.findById(id))?.status).toBe("parsed");
  });
});

test("a header row can be moved, and the rows follow", async () => {
  await worker({ payrollId: "E1" });
  const file = `Week 43,,\nStaff,Worked\nE1,8\n\nE1,4\n`;
  const { body } = await upload({ file });
  const id = String(body.data.import._id);
  const mapping = {
    ...body.data.suggestion.mapping,
    columns: [
      { source: "Staff", target: "payrollId" },
      { source: "Worked", target: "hours" },
    ],
    format: { ...body.data.suggestion.mapping.format, headerRow: 2 },
  };
  const { body: mapped } = await call("POST", `/${id}/map`, { mapping, ...WEEK });
  expect(mapped.data).toMatchObject({
    import: { headers: ["Staff", "Worked"] },
    summary: { rows: 2 },
  });
  const rows = await TimesheetImportRows.find({ importId: id }).sort({ rowNo: 1 });
  expect(rows.map(({ status }) => status)).toEqual([
    "header",
    "header",
    "matched",
    "raw",
    "matched",
  ]);
});

describe("applying", () => {
  const FILE = "Payroll ID,Hours,Rate\nE1,37.33,16\n";

  async function previewed() {
    const { body } = await upload({ file: FILE });
    const id = String(body.data.import._id);
    await call("POST", `/${id}/map`, { mapping: body.data.suggestion.mapping, ...WEEK });
    return id;
  }

  test("always skips employees changed since the preview, except by its own rate update", async () => {
    const joan = await worker({ payrollId: "E1" });
    const id = await previewed();
    const choices = { useFileRates: true, saveRates: true };
    const first = await call("POST", `/${id}/apply`, choices);
    const employeeId = String(joan._id);
    expect(first.body.data.rateUpdates).toEqual([{ employeeId, from: 15, to: 16 }]);
    expect(await Employees.findById(joan)).toMatchObject({ hourlyPrice: 16, payrollRev: 1 });
    // A refused pay run locks the record and releases it.
    const lock = await acquire([joan._id]);
    if (lock.ok) await release(lock.ids, lock.token);
    const second = await call("POST", `/${id}/apply`, choices);
    expect(second.body.data).toMatchObject({ rows: [{ hourlyPrice: 16 }], rateUpdates: [] });

    await Employees.updateOne({ _id: joan._id }, { hourlyPrice: 14 });
    for (const attempt of [1, 2]) {
      const { body } = await call("POST", `/${id}/apply`, choices);
      expect(body.data.skipped, `attempt ${attempt}`).toMatchObject([{ code: "EMPLOYEE_CHANGED" }]);
    }
    const { mapping } = (await call("GET", `/${id}`)).body.data;
    await call("POST", `/${id}/map`, { mapping, ...WEEK });
    const mappedAgain = await call("POST", `/${id}/apply`, {});
    expect(mappedAgain.body.data).toMatchObject({ rows: [{ hourlyPrice: 14 }], skipped: [] });
    await Employees.deleteOne({ _id: joan._id });
    const { body } = await call("POST", `/${id}/apply`, {});
    expect(body.data.skipped).toMatchObject([{ employeeId, code: "EMPLOYEE_NOT_FOUND" }]);
  });

  test("keeps a new salary on the record if the clerk wants that, and not for earlier desktops", async () => {
    const raised = await worker({ payrollId: "E1", salaryType: "fixed", fixedSalary: 36_000 });
    const { id, mapped } = await preview("Payroll ID,Annual salary\nE1,38400");
    expect(mapped.body.data.summary).toMatchObject({ hasNewSalaries: true });
    const employeeId = String(raised._id);
    const applied = async (choices: object) => {
      const { body } = await call("POST", `/${id}/apply`, { useFileRates: true, ...choices });
      const { newSalaries, leftOut, rateUpdates } = body.data;
      const record = await Employees.findById(raised);
      return [newSalaries ?? leftOut[0].code, rateUpdates.length, record?.fixedSalary];
    };
    expect(await applied({ saveRates: true })).toEqual(["PAY_DIFFERS", 0, 36_000]);
    const paid = [{ employeeId, salary: 38_400 }];
    expect(await applied({ paysSalaries: true })).toEqual([paid, 0, 36_000]);
    const choices = { paysSalaries: true, saveRates: true };
    expect(await applied(choices)).toEqual([paid, 1, 38_400]);
    expect(await applied(choices)).toEqual([paid, 0, 38_400]);
  });

  test("names people who get nothing, although the file may have pay for them", async () => {
    const hourly = await worker({ payrollId: "E1" });
    const salaried = { salaryType: "fixed", fixedSalary: 30_000 } as const;
    const ids: string[] = [];
    for (const payrollId of ["E2", "E3", "E4"]) {
      ids.push(String((await worker({ ...salaried, payrollId }))._id));
    }
    const rows = ["E1,38,,", "E2,38,4,", "E3,900,,50", "E4,38,,"];
    const { id, mapped } = await preview(["Payroll ID,Hours,Overtime,Amount", ...rows].join("\n"));
    expect(mapped.body.data.summary.salaries).toEqual({
      people: [ids[0], ids[2]],
      colleagues: [String(hourly._id)],
    });
    const { body } = await call("POST", `/${id}/apply`, {});
    expect(body.data).toMatchObject({ rows: [{ employeeId: String(hourly._id) }], skipped: [] });
    expect(body.data.leftOut).toMatchObject([
      {
        employeeId: ids[0],
        code: "COLUMN_NOT_IMPORTED",
        params: { header: "Overtime", number: 4 },
      },
      { employeeId: ids[1], code: "COLUMN_NOT_IMPORTED", params: { kind: "bonus", amount: 50 } },
      { employeeId: ids[1], code: "HOURS_IMPOSSIBLE" },
    ]);
    expect(body.data).not.toHaveProperty("inSalary");
    const answered = await callAs(64)("POST", `/${id}/apply`, {});
    expect(answered.body.data.inSalary).toMatchObject([{ employeeId: ids[2], hours: 38 }]);

    const exact = { code: "COLUMN_NOT_IMPORTED", params: { header: "Overtime" } };
    const nearest = { code: "VALUE_INVALID", params: { column: "Overtime" }, exact };
    for (const list of ["rows", "employees"]) {
      for (const [get, issue] of [[call, exact] as const, [callEarlier, nearest] as const]) {
        const { items } = (await get("GET", `/${id}/${list}`)).body.data;
        const named = items.find((item: { issues: unknown[] }) => item.issues.length > 0);
        expect(named).toMatchObject({ issues: [issue] });
      }
    }
  });

  test("names everything that the file has for somebody whose rows all have errors", async () => {
    await worker({ payrollId: "E1" });
    const { _id } = await worker({ payrollId: "E2" });
    // The pay for the hours isn't owed beside them.
    const rows = ["E1,38,570,,,", "E2,x7,570,150,12.5,", "E2,y7,30,,4,Hol Friday"];
    const headings = "Payroll ID,Hours,Pay,Bonus,Expenses,Notes";
    const { id } = await preview([headings, ...rows].join("\n"));
    const { body } = await call("POST", `/${id}/apply`, {});
    const person = { employeeId: String(_id), code: "COLUMN_NOT_IMPORTED" };
    expect(body.data.leftOut).toMatchObject([
      { ...person, params: { kind: "bonus", amount: 150 } },
      { ...person, params: { header: "Expenses", number: 16.5 } },
      { ...person, params: { header: "Notes", text: "Hol Friday" } },
      { employeeId: String(_id), code: "HOURS_INVALID" },
    ]);
  });

  test("earlier desktops get no code that they have no text for", async () => {
    await worker({ payrollId: "E1" });
    const lines = ["Payroll ID,Date,Start,End,Hours,Paid hrs", "E1,20/10/2026,9:00,17:00,8,7"];
    const { id } = await preview([...lines, "E1,21/10/2026,9:00,5:00,,"].join("\n"));
    const codesFor = async (get: typeof call) => {
      const rows = (await get("GET", `/${id}/rows?status=error`)).body.data.items;
      const { doubts = [] } = (await get("POST", `/${id}/apply`, {})).body.data.rows[0];
      return [...rows[0].issues, ...doubts].map(({ code }: { code: string }) => code);
    };
    expect(await codesFor(callEarlier)).toEqual(["TIME_INVALID"]);
    expect(await codesFor(call)).toEqual(["TIME_HALF_UNCLEAR", "HOURS_DIFFER"]);
  });

  test("quotes a note that needs no answer, also for the pay run", async () => {
    const { _id } = await worker({ payrollId: "E1" });
    const { id } = await preview("Payroll ID,Hours,Notes,Comments\nE1,38,Sat 8th,Covered for Jan");
    const issuesFor = async (get: typeof call) =>
      (await get("GET", `/${id}/employees`)).body.data.items[0].issues;
    const notes = ["“Sat 8th”", "“Covered for Jan”"];
    expect(await issuesFor(call)).toMatchObject([
      { code: "NOTES", level: "info", params: { notes } },
    ]);
    const text = "Sat 8th”, “Covered for Jan";
    expect(await issuesFor(callAs(65))).toMatchObject([
      {
        code: "COLUMN_NOT_IMPORTED",
        level: "warning",
        params: { header: "Notes, Comments", text },
      },
    ]);
    const { body } = await call("POST", `/${id}/apply`, {});
    expect(body.data.notes).toEqual([{ employeeId: String(_id), notes }]);
  });

  test("pays below the minimum wage only for a reason, which is kept", async () => {
    const joan = await worker({ payrollId: "E1", hourlyPrice: 12.7 });
    const id = await previewed();
    const employeeId = String(joan._id);
    const refused = await call("POST", `/${id}/apply`, {});
    expect(refused.body.data).toMatchObject({ rows: [], skipped: [{ code: "BELOW_NMW" }] });
    const byFile = await call("POST", `/${id}/apply`, { useFileRates: true });
    expect(byFile.body.data.rows).toHaveLength(1);
    const nmwOverrides = [{ employeeId, reason: "OTHER", note: "lives in our flat" }];
    const overridden = await call("POST", `/${id}/apply`, { nmwOverrides });
    expect(overridden.body.data).toMatchObject({
      rows: [{ employeeId }],
      overrides: [{ employeeId, reason: "OTHER" }],
    });
    const log = await Logs.findOne({ action: "payroll.timesheet.applied" }).sort({ _id: -1 });
    expect(log?.meta).toMatchObject({ overrides: [{ note: "lives in our flat" }] });
  });

  test("pays hours for another pay frequency only if the clerk chooses so", async () => {
    const joan = await worker({ payrollId: "E1", payrollType: "M1" });
    const id = await previewed();
    const { body } = await call("GET", `/${id}/employees?applicable=false`);
    expect(body.data.items).toHaveLength(1);
    const left = await call("POST", `/${id}/apply`, {});
    expect(left.body.data).toMatchObject({ rows: [], skipped: [{ code: "OTHER_FREQUENCY" }] });
    const otherFrequency = [String(joan._id)];
    const chosen = await call("POST", `/${id}/apply`, { otherFrequency });
    expect(chosen.body.data).toMatchObject({ rows: [{ workingHours: 37.33 }], skipped: [] });
    expect(chosen.body.data.rows[0].leftOut).toBeUndefined();

    // Its desktop can't say so, and would pay the usual hours instead.
    const lastRelease = callAs(62);
    const shown = await lastRelease("GET", `/${id}/employees`);
    expect(shown.body.data.items).toMatchObject([
      { applicable: true, issues: [{ code: "OTHER_FREQUENCY", level: "warning" }, {}] },
    ]);
    const applied = await lastRelease("POST", `/${id}/apply`, {});
    expect(applied.body.data).toMatchObject({ rows: [{ workingHours: 37.33 }], skipped: [] });
  });

  test("at the file's rates, whoever they leave below the minimum wage isn't ready", async () => {
    const joan = await worker({ firstName: "Joan", payrollId: "E1" });
    await worker({ firstName: "Sam", payrollId: "E2", hourlyPrice: 12 });
    await worker({ firstName: "Tom", payrollId: "E3", hourlyPrice: 12 });
    const { body } = await upload({
      file: "Payroll ID,Hours,Rate\nE1,10,12\nE2,10,13\nE3,10,\n",
    });
    const { import: imp, suggestion } = body.data;
    const mapped = await call("POST", `/${imp._id}/map`, { mapping: suggestion.mapping, ...WEEK });
    expect(mapped.body.data.summary).toMatchObject({ applicable: 1, applicableAtFileRates: 1 });
    const namesOf = async (query: string) =>
      (await call("GET", `/${imp._id}/employees?${query}`)).body.data.items.map(
        ({ payrollId }: { payrollId: string }) => payrollId,
      );
    expect(await namesOf("applicable=false")).toEqual(["E2", "E3"]);
    expect(await namesOf("applicable=false&useFileRates=true")).toEqual(["E1", "E3"]);
    expect(await namesOf("applicable=true&useFileRates=true")).toEqual(["E2"]);

    const employeeId = String(joan._id);
    const nmwOverrides = [{ employeeId, reason: "FAMILY_WORKER" }];
    const applied = await call("POST", `/${imp._id}/apply`, { useFileRates: true, nmwOverrides });
    expect(applied.body.data).toMatchObject({
      rows: [{ employeeId }, {}],
      skipped: [{ name: expect.stringContaining("Tom"), code: "BELOW_NMW" }],
      overrides: nmwOverrides,
    });
  });

  test("waits for a mapping run, as does discarding; a dead run's lock expires", async () => {
    await worker({ payrollId: "E1" });
    const id = await previewed();
    const lockedFor = (ms: number) =>
      TimesheetImports.updateOne({ _id: id }, { lockUntil: new Date(Date.now() + ms) });
    await lockedFor(60_000);
    const mapping = (await TimesheetImports.findById(id))?.mapping;
    const steps: [string, string, object?][] = [
      ["POST", `/${id}/apply`, {}],
      ["POST", `/${id}/map`, { mapping, ...WEEK }],
      ["DELETE", `/${id}`],
    ];
    for (const step of steps) {
      expect((await call(...step)).body.code).toBe("TIMESHEET_IMPORT_STATE");
    }
    await lockedFor(-1);
    for (const step of steps.toReversed().slice(1)) {
      expect((await call(...step)).status).toBe(200);
    }
    expect((await call("DELETE", `/${id}`)).status).toBe(200);
    expect(await TimesheetImportRows.countDocuments()).toBe(0);
    expect(await TimesheetImportEmployees.countDocuments()).toBe(0);
    expect((await call("POST", `/${id}/apply`, {})).status).toBe(409);
  });

  test("never sees the result of a superseded mapping run", async () => {
    const id = new Types.ObjectId(await previewed());
    const result = { mapping: {}, summary: {} } as MappingResult;
    const [first, old] = [await ImportLock.take(id), new Date(0)];
    await TimesheetImports.updateOne({ _id: id }, { lockUntil: old });
    const second = await ImportLock.take(id);
    await expect(first.finish(result)).rejects.toThrow("TIMESHEET_IMPORT_STATE");
    await first.release();
    await expect(ImportLock.take(id)).rejects.toThrow("TIMESHEET_IMPORT_STATE");
    await TimesheetImports.updateOne({ _id: id }, { status: "replaced" });
    await expect(second.finish(result)).rejects.toThrow("TIMESHEET_IMPORT_STATE");
    expect((await TimesheetImports.findById(id))?.status).toBe("replaced");
  });

  test("ends when a pay run has taken the hours, which are then kept", async () => {
    await worker({ payrollId: "E1" });
    const id = await previewed();
    const batchId = owner.user._id;
    const used = [id, id, undefined, "x"].map((timesheetImportId) => ({
      employeeId: "",
      timesheetImportId,
    }));
    await markApplied(owner.company._id, used, batchId);
    const imp = await TimesheetImports.findById(id).lean();
    expect(imp).toMatchObject({ status: "applied", appliedBatchId: batchId });
    expect(imp).not.toHaveProperty("expiresAt");
    expect((await call("POST", `/${id}/apply`, {})).status).toBe(409);
  });

  test("goes on for the first of two files for a payday, if a pay run has taken hours from both", async () => {
    await worker({ payrollId: "E1" });
    const ids = [await previewed(), await previewed()];
    const employeeId = "";
    const used = ids.map((timesheetImportId) => ({ employeeId, timesheetImportId }));
    await markApplied(owner.company._id, used, owner.user._id);
    const imports = await TimesheetImports.find({ _id: { $in: ids } }).lean();
    expect(imports.map(({ status }) => status)).toEqual(["applied", "applied"]);
  });
});

test("only who may use the company reaches its imports, and nothing changes while it moves", async () => {
  const { id, mapping } = await preview();
  const stranger = await signedIn("agent");
  expect((await api.call("GET", path(`/${id}`), { token: stranger.token })).status).toBe(403);
  const own = `/timesheet-imports/company/${String(stranger.company._id)}/${id}`;
  const found = await api.call("GET", own, { token: stranger.token });
  expect([found.status, found.body.code]).toEqual([404, "TIMESHEET_IMPORT_NOT_FOUND"]);

  await Companies.updateOne(
    { _id: owner.company._id },
    { transferState: { status: "completing" } },
  );
  expect((await call("POST", `/${id}/map`, { mapping, ...WEEK })).body.code).toBe(
    "COMPANY_TRANSFERRING",
  );
  expect((await upload({ file: SHIFTS })).status).toBe(423);
  expect((await call("GET", `/${id}`)).status).toBe(200);
});

test("a leaver's late hours are paid, and a rehire's go to the new record", async () => {
  const leavingDetails = { status: true, dateOfLeaving: "2026-10-23" };
  const left = { status: "inactive" as const, leavingDetails };
  const [joan, sam] = ["AB123456C", "CE111111A"];
  const leaver = await worker({ ...left, payrollId: "E1", nicNumber: joan });
  await worker({ ...left, payrollId: "E2", nicNumber: sam });
  const back = await worker({ payrollId: "E3", nicNumber: sam });
  await worker({ status: "inactive", payrollId: "E4" });
  const { body } = await upload({ file: `NI number,Payroll ID,Hours\n,E1,8\n${sam},,8\n,E4,8\n` });
  const id = body.data.import._id as string;
  await call("POST", `/${id}/map`, { mapping: body.data.suggestion.mapping, ...WEEK });
  const { rows } = (await call("POST", `/${id}/apply`, {})).body.data;
  const paid = rows.map(({ employeeId }: { employeeId: string }) => employeeId);
  expect(paid.toSorted()).toEqual([leaver, back].map(({ _id }) => String(_id)).toSorted());
});

test("a sick day is in the record only until a leave has ended the sickness", async () => {
  const statutorySickPay = { absences: [{ start: "2026-04-20", end: null }] };
  const statutoryMaternityPay = { status: true, startDate: "2026-05-18", endDate: "2026-08-16" };
  await worker({ payrollId: "E1", firstName: "Joan", statutorySickPay });
  await worker({ payrollId: "E2", firstName: "Sam", statutorySickPay, statutoryMaternityPay });
  const byId = "Payroll ID,Date,Hours,Pay code\nE1,20/10/2026,8,Sick\nE2,20/10/2026,8,Sick\n";
  const byName = byId.replace("Payroll ID", "Name").replace("E1", "Joan").replace("E2", "Sam");
  const missing = { code: "SICK_NO_ABSENCE", params: { days: ["2026-10-20"] } };
  for (const file of [byId, byName]) {
    const { import: imp, suggestion, people } = (await upload({ file })).body.data;
    const mapping = { ...suggestion.mapping, ...(people && { people: people.names }) };
    await call("POST", `/${imp._id}/map`, { mapping, ...WEEK });
    const found = await TimesheetImportEmployees.find({ importId: imp._id })
      .sort({ payrollId: 1 })
      .lean();
    expect(found).toMatchObject([{ issues: [] }, { issues: [missing] }]);
  }
});

test.each([
  ["Payroll ID,Hours,Sick days", ",1", "8,"],
  ["Payroll ID,Hours,Sick days", "0,1", "8,0"],
  ["Payroll ID,Hours,Sick from,Sick to", ",20/10/2026,20/10/2026", "8,,"],
  ["Payroll ID,Date,Start,End,Type", "20/10/2026,,,Sick", "20/10/2026,09:00,17:00,Worked"],
])("whoever was only off sick joins the run with 0 hours: %s %s", async (headings, sick, hours) => {
  const statutorySickPay = { absences: [{ start: "2026-10-19", end: null }] };
  const staff = [
    await worker({ payrollId: "worked" }),
    await worker({ payrollId: "sick", hoursTotal: 8 }),
    await worker({ payrollId: "recorded", statutorySickPay }),
    await worker({ payrollId: "empty" }),
    await worker({ payrollId: "salaried", salaryType: "fixed", fixedSalary: 26_000 }),
    await worker({ payrollId: "monthly", payrollType: "M1" }),
  ];
  const nothing = hours.replaceAll(/[^,]/gu, "");
  const lines = staff.map(({ payrollId }) => {
    const own = { worked: hours, empty: nothing }[String(payrollId)] ?? sick;
    return `${payrollId},${own}`;
  });
  const { body } = await upload({ file: [headings, ...lines].join("\n") });
  const id = String(body.data.import._id);
  await call("POST", `/${id}/map`, { mapping: body.data.suggestion.mapping, ...WEEK });
  const { rows, skipped } = (await call("POST", `/${id}/apply`, {})).body.data;
  const idOf = (name: string) => String(staff.find(({ payrollId }) => payrollId === name)?._id);
  const inRun = rows.map((row: ImportedPayRow) => [row.employeeId, row.workingHours]);
  expect(new Map(inRun)).toEqual(
    new Map([
      [idOf("worked"), 8],
      [idOf("sick"), 0],
      [idOf("recorded"), 0],
    ]),
  );
  expect(skipped).toMatchObject([{ employeeId: idOf("monthly"), code: "OTHER_FREQUENCY" }]);
  const told = rows.find((row: ImportedPayRow) => row.employeeId === idOf("sick"));
  expect([...(told.leftOut ?? []), ...(told.doubts ?? [])]).toMatchObject([
    { code: expect.stringMatching(/^SICK_/u) },
  ]);
});

test("an employee's other company is named only to users with access to it", async () => {
  const bakery = await makeCompany({ agentId: owner.user._id, companyName: "Bakery Ltd" });
  await makeEmployee(bakery, { nicNumber: "AB123456C" });
  const { body } = await upload({ file: "NI number,Hours\nAB123456,8\nCE111111A,8\n" });
  const id = body.data.import._id as string;
  await call("POST", `/${id}/map`, { mapping: body.data.suggestion.mapping, ...WEEK });
  const { items } = (await call("GET", `/${id}/rows`)).body.data;
  expect(items.map(({ issues }: { issues: { params: object }[] }) => issues[0]?.params)).toEqual([
    { company: "Bakery Ltd" },
    {},
  ]);
  expect((await call("GET", `/${id}/report.csv`)).body).toContain("Bakery Ltd");

  const { user, token } = await signedIn("team", { agentId: owner.user._id });
  await owner.company.set({ teamID: user._id }).save();
  const rows = await api.call("GET", path(`/${id}/rows`), { token });
  const report = await api.call("GET", path(`/${id}/report.csv`), { token });
  for (const { status, body: told } of [rows, report]) {
    expect([status, JSON.stringify(told)]).toEqual([200, expect.not.stringContaining("Bakery")]);
  }
});

test("a payroll ID that is merged over a person's days counts for each, and a merged number of hours is a problem", async () => {
  await worker({ firstName: "Joan", lastName: "Baker", payrollId: "1001" });
  await worker({ firstName: "Sam", lastName: "Carter", payrollId: "1002" });
  const rows = [
    ["Payroll ID", "Name", "Date", "Hours"],
    [1001, "Joan Baker", "19/10/2026", 5],
    [null, null, "20/10/2026", 5.25],
    [null, null, "21/10/2026", 4.75],
    [null, null, "22/10/2026", 5.72],
    [1002, "Sam Carter", "19/10/2026", 7.5],
    [null, null, "20/10/2026", 16],
    [null, null, "21/10/2026", null],
  ];
  const file = workbook({ Week: mergedSheet(rows, ["A2:A5", "B2:B5", "A6:A8", "B6:B8", "D7:D8"]) });
  const { body } = await upload({ file, name: "hours.xlsx" });
  const { import: imp, sample, suggestion } = body.data;
  expect(sample[1]).toEqual([1001, "Joan Baker", "20/10/2026", 5.25]);
  const mapped = await call("POST", `/${imp._id}/map`, { mapping: suggestion.mapping, ...WEEK });
  expect(mapped.body.data.summary).toMatchObject({
    rows: 7,
    matched: 5,
    unmatched: 0,
    employees: 2,
  });

  const problems = await call("GET", `/${imp._id}/rows?status=error`);
  const merged = { code: "MERGED_CELLS", params: { column: "Hours" } };
  expect(problems.body.data.items).toMatchObject([
    { rowNo: 7, payrollId: "1002", issues: [merged] },
    { rowNo: 8, payrollId: "1002", issues: [merged] },
  ]);
  const employees = await call("GET", `/${imp._id}/employees`);
  expect(employees.body.data.items).toMatchObject([
    { name: "Joan Baker", entries: [{ centi: 2072 }], paidPence: 31_080, applicable: true },
    { name: "Sam Carter", entries: [{ centi: 750 }], issues: [{ code: "ROWS_LEFT_OUT" }] },
  ]);
});

test("“Type” says how the hours are paid, and a title whose week they are", async () => {
  const week = ["Week ending,25/10/2026", "Payroll ID,Type,Hours", "E1,Normal,30", "E1,Sick,8"];
  const { body } = await upload({ file: week.join("\n"), payDate: "2026-10-30" });
  const { import: imp, suggestion } = body.data;
  expect(imp.period).toMatchObject({ start: "2026-10-19", end: "2026-10-25" });
  expect(suggestion.mapping).toMatchObject({
    columns: expect.arrayContaining([{ source: "Type", target: "payCode" }]),
    payCodes: [
      { source: "Normal", kind: "normal" },
      { source: "Sick", kind: "sick" },
    ],
  });
  const [, ...untitled] = week;
  const name = "hours we 25.10.26.csv";
  const named = await upload({ file: untitled.join("\n"), payDate: "2026-10-30", name });
  expect(named.body.data.import.period).toMatchObject({ start: "2026-10-19", end: "2026-10-25" });
  // Hours of an older week may have been paid.
  const older = week.with(0, "Week ending,11/10/2026").join("\n");
  const other = await upload({ file: older, payDate: "2026-10-30" });
  expect(other.body.data.import.period).toMatchObject({ start: "2026-10-26", end: "2026-11-01" });
});

test("the weeks in the headings say which month was worked, and nothing is asked about them", async () => {
  await worker({ payrollId: "E1", payrollType: "M1" });
  const file = "Payroll ID,w/c 30 Nov,w/c 7 Dec,w/c 14 Dec,Total hours\nE1,30,30,30,90\n";
  const { body } = await upload({ file, payDate: "2027-01-15", freq: "M1" });
  const { import: imp, suggestion } = body.data;
  expect(imp.period).toMatchObject({ start: "2026-12-01", end: "2026-12-31", source: "file" });
  const { start, end, freq } = imp.period;
  await call("POST", `/${imp._id}/map`, { mapping: suggestion.mapping, start, end, freq });
  const employees = await call("GET", `/${imp._id}/employees`);
  expect(employees.body.data.items).toMatchObject([{ entries: [{ centi: 9000 }], issues: [] }]);
});

test("of a sheet for each month, the payment's own is read, for the whole month", async () => {
  const hours = [
    ["Payroll ID", "Hours"],
    ["E1", 150],
  ];
  const months = { June: hours, July: hours, August: hours, September: [["Payroll ID", "Hours"]] };
  const read = async (sheets: Parameters<typeof workbook>[0], sent: Partial<TestUpload> = {}) => {
    const asked = { payDate: "2026-08-27", freq: "M1", name: "hours.xlsx", ...sent };
    const { body } = await upload({ file: workbook(sheets), ...asked });
    const { file, period } = body.data.import;
    return [file.sheet, file.otherSheets?.join() ?? "", period.start, period.end];
  };
  const august = ["2026-08-01", "2026-08-31"];
  const taxMonth = ["2026-08-06", "2026-09-05"];
  expect(await read(months)).toEqual(["August", "", ...august]);
  expect(await read(months, { payDate: "2026-09-04" })).toEqual(["August", "", ...august]);
  expect(await read(months, { arrears: "1" })).toEqual(["July", "", "2026-07-01", "2026-07-31"]);
  // Nobody has filled in September.
  expect(await read(months, { payDate: "2026-09-28" })).toEqual(["August", "", ...august]);
  const places = { Bar: hours, August: hours, "Week 1": hours };
  expect(await read(places)).toEqual(["August", "Bar,Week 1", ...august]);
  const withYears = { "Apr 26": hours, "Jul 26": hours, "Aug 26": hours };
  expect(await read(withYears)).toEqual(["Aug 26", "", ...august]);
  // The months before may have been paid.
  const copies = { Hours: hours, June: hours, July: hours };
  expect(await read(copies)).toEqual(["Hours", "June,July", ...taxMonth]);
  const weekly = await read(months, { payDate: "2026-07-03", freq: "W1" });
  expect(weekly.slice(0, 2)).toEqual(["July", "June"]);
  const titled = (title: string) =>
    read({ Sheet1: [[title], ...hours] }).then(([, , ...period]) => period);
  expect(await titled("Hours for August 2026")).toEqual(august);
  expect(await titled("August 2026 (6 Aug to 5 Sep)")).toEqual(taxMonth);
  expect(await titled("Hours for July 2026")).toEqual(["2026-07-01", "2026-07-31"]);

  // The last file had the hours of the month before, so the next one has, too. Its sheet can be named after the payday.
  await worker({ payrollId: "E1", payrollType: "M1" });
  const july = { file: workbook(months), name: "hours.xlsx", payDate: "2026-07-30", freq: "M1" };
  const period = { start: "2026-06-01", end: "2026-06-30", freq: "M1" };
  for (const [sheet, next] of [
    ["June", "July"],
    ["July", "August"],
  ] as const) {
    const { import: imp, suggestion } = (await upload({ ...july, sheet })).body.data;
    await call("POST", `/${imp._id}/map`, { mapping: suggestion.mapping, ...period });
    await call("POST", `/${imp._id}/apply`, {});
    const paid = [{ employeeId: "", timesheetImportId: String(imp._id) }];
    await markApplied(owner.company._id, paid, owner.user._id);
    expect(await read(months)).toEqual([next, "", "2026-07-01", "2026-07-31"]);
  }
});

test("the pay frequency of everybody in the file counts, unless the clerk has chosen one", async () => {
  await worker({ payrollId: "E1" });
  for (const payrollId of ["E2", "E3"]) await worker({ payrollId, payrollType: "M1" });
  const read = async (ids: readonly string[], sent: Partial<TestUpload> = {}) => {
    const file = ["Payroll ID,Hours", ...ids.map((id) => `${id},40`)].join("\n");
    const { body } = await upload({ file, ...sent });
    const { freq, start, end } = body.data.import.period;
    return [freq, start, end];
  };
  const [week, month] = [
    ["W1", "2026-10-26", "2026-11-01"],
    ["M1", "2026-10-06", "2026-11-05"],
  ];
  const guessed = { isFreqGuessed: "1" } as const;
  expect(await read(["E2", "E3", "E9"], guessed)).toEqual(month);
  expect(await read(["E1", "E2"], guessed)).toEqual(week);
  expect(await read(["E2", "E3"])).toEqual(week);
  expect(await read(["E9"], guessed)).toEqual(week);
  // Far below the others, somebody is paid weekly.
  expect(await read([...Array<string>(100).fill("E2"), "E1"], guessed)).toEqual(week);
});

test("a column of zeros and dashes is known to be empty", async () => {
  const rows = ["Payroll ID,Hours,Overtime,Double time,Holiday", "E1,8,0:00,-,", "E2,8,0,,½"];
  const { body } = await upload({ file: rows.join("\n") });
  expect(body.data.emptyColumns).toEqual(["Overtime", "Double time"]);
});

test("the first values of a column are those of people, in pounds and pence", async () => {
  const rows = ["Name,Hours,Bonus", "Ann Lowe,8,£536.4", "Tom Reid,7,", "Total,15,£536.4"];
  const { body } = await upload({ file: rows.join("\n") });
  expect(body.data.firstValues).toEqual([["Ann Lowe", "Tom Reid"], ["8", "7"], ["£536.40"]]);
});

test.each([
  ["20.10", true],
  ["26.80", true],
  // The basic rate, or one that nothing explains.
  ["13.40", undefined],
  ["21", undefined],
  ["", undefined],
])("overtime at %s beside a rate of 13.40 needs no multiplier: %s", async (rate, expected) => {
  const rows = [
    "Payroll ID,Pay type,Units,Rate",
    "E1,Basic,37,13.40",
    `E1,Overtime,2,${rate}`,
    "E2,Basic,37,14",
    "E2,Overtime,2,21.00",
  ];
  const own = rate === "21" ? rows.filter((row) => !row.includes("E2,Basic")) : rows;
  const { body } = await upload({ file: own.join("\n") });
  expect(body.data.codes[1].areRatesMultiplied).toBe(expected);
});

test("cells say what a heading means, and a text above the table is named unless it is the company's name", async () => {
  await worker({ payrollId: "E1" });
  const companyName = "Double Bakery Ltd";
  await Companies.updateOne({ _id: owner.company._id }, { companyName });
  const lines = [companyName, "Sunday is paid double", "Payroll ID,Hours,Rate", "E1,8,Basic"];
  const { body } = await upload({ file: lines.join("\n") });
  const { import: imp, suggestion, codes } = body.data;
  expect(codes).toEqual([{ source: "Basic", rows: 1 }]);
  const mapping = { ...suggestion.mapping, payCodes: PAY_CODES };
  await call("POST", `/${imp._id}/map`, { mapping, ...WEEK });
  const employees = await call("GET", `/${imp._id}/employees`);
  expect(employees.body.data.items).toMatchObject([
    { issues: [{ code: "REMARK", params: { words: ["“Sunday is paid double”"] } }] },
  ]);
});
