import { ServerResponse } from "node:http";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { uploadHours } from "../../../../test/hoursFiles.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { type SignedInOwner, signedIn } from "../../../../test/people.ts";
import { savePhoneEntry } from "../phoneEntries.ts";

let api: TestApi;
let owner: SignedInOwner;

beforeAll(async () => {
  api = await startTestApi();
  owner = await signedIn("agent");
});
afterAll(() => api.stop());

const get = (rest: string) => api.call("GET", `/timesheet-imports${rest}`, { token: owner.token });
const ofCompany = (rest: string) => get(`/company/${String(owner.company._id)}${rest}`);

test("a file's problems download as CSV with formulas escaped", async () => {
  await makeEmployee(owner.company, { payrollId: "E1", salaryType: "hourly", hourlyPrice: 12 });
  const file = `Payroll ID,Name,Hours
E1,Joan,20
E1,Joan,-3
=1+1,"@Sam ""the man""",8
E7,Zoë,8
`;
  const { body } = await uploadHours(api, owner, { file, name: "Week 42 (final).csv" });
  const id = String(body.data.import._id);
  await api.call("POST", `/timesheet-imports/company/${String(owner.company._id)}/${id}/map`, {
    token: owner.token,
    body: {
      mapping: body.data.suggestion.mapping,
      start: "2026-10-19",
      end: "2026-10-25",
      freq: "W1",
    },
  });
  const report = await ofCompany(`/${id}/report.csv`);
  expect(report.headers.get("content-disposition")).toBe(
    'attachment; filename="Week_42_final_-problems.csv"',
  );
  const lines = String(report.body).trimEnd().split("\r\n");
  expect(lines.slice(0, 5)).toEqual([
    '"Row","Payroll ID","NINO","Name in file","Status","Problem","Level","Details"',
    '"3","E1","","Joan","error","NEGATIVE_HOURS","error","{""column"":""Hours""}"',
    `"4","'=1+1","","'@Sam ""the man""","unmatched","UNMATCHED","info",""`,
    '"5","E7","","Zoë","unmatched","UNMATCHED","info",""',
    expect.stringMatching(/^"2","E1","","Joan Baker \d+","employee","ROWS_LEFT_OUT","warning"/u),
  ]);
  expect(lines.at(-1)).toContain('"employee","BELOW_NMW","error"');

  const page = await ofCompany(`/${id}/rows?limit=1&page=2&status=unmatched&code=not%20a%20code`);
  expect(page.body.data).toMatchObject({ total: 2, page: 2, limit: 1, items: [{ rowNo: 5 }] });
  const blocked = await ofCompany(`/${id}/employees?applicable=false`);
  expect(blocked.body.data).toMatchObject({ total: 1, items: [{ applicable: false }] });
});

test("a long report of problems is written line by line, so that others are answered meanwhile", async () => {
  const { body } = await uploadHours(api, owner, { file: "Payroll ID,Hours\nE1,20\n" });
  const importId = String(body.data.import._id);
  const rowNos = Array.from({ length: 20_000 }, (_, index) => index + 2);
  await TimesheetImportEmployees.create({
    importId,
    companyId: owner.company._id,
    employeeId: new Types.ObjectId(),
    rowNos,
    issues: Array.from({ length: 30 }, () => ({ code: "ROWS_LEFT_OUT", level: "warning" })),
  });
  const write = vi.spyOn(ServerResponse.prototype, "write");
  const report = String((await ofCompany(`/${importId}/report.csv`)).body);
  const longest = Math.max(...write.mock.calls.map(([piece]) => String(piece).length));
  write.mockRestore();
  expect(report.split(rowNos.join(" "))).toHaveLength(31);
  expect(longest).toBeLessThan((2 * report.length) / 30);
});

test("hours from the phone are offered to the payday of their period, and can be applied", async () => {
  const weekly = { payrollType: "W1", salaryType: "hourly", hourlyPrice: 15 } as const;
  const employee = await makeEmployee(owner.company, weekly);
  const enter = async (start: string, centi: number, freq: "W1" | "W2" = "W1") => {
    const period = { freq, ...periodRange(start, freq), arrears: 0, source: "tax" } as const;
    const companyId = owner.company._id;
    const entry = {
      companyId,
      uploadedBy: new Types.ObjectId(),
      source: "mobile",
      period,
    } as const;
    const { _id } = await TimesheetImports.create({ ...entry, status: "awaiting_review" });
    await TimesheetImportEmployees.create({
      importId: _id,
      companyId,
      employeeId: employee._id,
      name: "Joan Baker",
      entries: [{ kind: "normal", centi }],
      applicable: centi > 0,
    });
    return String(_id);
  };
  const importId = await enter("2026-10-26", 3750);
  await enter("2026-10-19", 0, "W2");
  const earlierId = await enter("2026-10-19", 800);

  const { body } = await ofCompany("/mobile/pending?payDate=2026-10-30");
  const enteredAt = expect.any(String);
  const people = [{ employeeId: employee.id, name: "Joan Baker", hours: 37.5, enteredAt }];
  expect(body.data).toEqual({
    payDate: "2026-10-30",
    earlier: [expect.objectContaining({ importId: earlierId })],
    notWorked: [
      {
        importId: expect.any(String),
        people: [{ ...people[0], hours: 0 }],
        period: expect.objectContaining({ freq: "W2" }),
      },
    ],
    items: [
      {
        importId,
        people,
        period: { start: "2026-10-26", end: "2026-11-01", freq: "W1" },
        summary: {
          rows: 1,
          matched: 1,
          unmatched: 0,
          errors: 0,
          warnings: 0,
          employees: 1,
          applicable: 1,
          maxEmployees: 1000,
          tooManyEmployees: false,
        },
      },
    ],
  });
  // Only the review can say something about the hours of somebody who has a salary by now.
  await employee.set({ salaryType: "fixed" }).save();
  const salaried = await ofCompany("/mobile/pending?payDate=2026-10-30");
  expect(salaried.body.data).toMatchObject({
    items: [{ people: [] }],
    earlier: [{ people: [] }],
    notWorked: [8, 0, 37.5].map((hours) => ({ people: [{ hours }] })),
  });
  await employee.set({ salaryType: "hourly" }).save();

  expect((await ofCompany("/mobile/pending?payDate=soon")).body.code).toBe(
    "TIMESHEET_PAYDATE_INVALID",
  );

  // A later change to the employee record doesn't matter: phone entries have no preview to go stale.
  await employee.set({ hourlyPrice: 16 }).save();
  const applied = await api.call(
    "POST",
    `/timesheet-imports/company/${String(owner.company._id)}/${importId}/apply`,
    { token: owner.token, body: {} },
  );
  expect(applied.body.data).toMatchObject({ rows: [{ workingHours: 37.5, hourlyPrice: 16 }] });
});

test("hours that a rejected run took are named until another run pays the period", async () => {
  const { company } = owner;
  const employee = await makeEmployee(company, { salaryType: "hourly", hourlyPrice: 15 });
  const payDate = "2026-12-30";
  const period = { freq: "M1", start: "2026-12-06", end: "2027-01-05", arrears: 0 } as const;
  const payrolls = [{ employee }];
  const { run } = await makePayRun(company, { payDate, payrolls, submissionStatus: "rejected" });
  const companyId = company._id;
  const { _id: importId } = await TimesheetImports.create({
    companyId,
    uploadedBy: new Types.ObjectId(),
    source: "mobile",
    status: "applied",
    appliedBatchId: run._id,
    period: { ...period, source: "tax" },
  });
  await TimesheetImportEmployees.create({
    importId,
    companyId,
    employeeId: employee._id,
    name: "Joan",
    entries: [{ kind: "normal", centi: 820 }],
  });
  const named = async (day: string) =>
    (await ofCompany(`/mobile/pending?payDate=${day}`)).body.data.notWorked.filter(
      (one: { importId: string }) => one.importId === String(importId),
    );
  expect(await named(payDate)).toMatchObject([{ people: [{ hours: 8.2 }] }]);
  expect(await named("2026-12-31")).toMatchObject([{ people: [{ hours: 8.2 }] }]);
  expect(await named("2027-01-29")).toEqual([]);
  // The next run is rejected too.
  await makePayRun(company, { payDate: "2026-12-31", payrolls, submissionStatus: "rejected" });
  expect(await named(payDate)).toMatchObject([{ people: [{ hours: 8.2 }] }]);
  const { _id: employeeId } = employee;
  const target = { companyId, uploadedBy: new Types.ObjectId(), period };
  await savePhoneEntry(target, { employeeId, name: "Joan", centi: 1000 });
  expect(await named(payDate)).toEqual([]);
  await TimesheetImports.deleteMany({ status: { $ne: "applied" }, "period.start": period.start });
  expect(await named(payDate)).toHaveLength(1);
  await makePayRun(company, { payDate: "2026-12-31", payrolls });
  expect(await named(payDate)).toEqual([]);
});

test("the 52-week rates are worked on the pay weeks before the payday's own", async () => {
  const weekly = { payrollType: "W1", salaryType: "hourly", hourlyPrice: 15 } as const;
  const joan = await makeEmployee(owner.company, { ...weekly, payrollId: "H1" });
  const monthly = await makeEmployee(owner.company, { ...weekly, payrollType: "M1" });
  for (const [payDate, hourlyPrice] of [
    ["2026-10-16", 16],
    ["2026-10-30", 30],
  ] as const) {
    const payroll = { salaryType: "hourly", workingHours: 10, hourlyPrice } as const;
    await makePayRun(owner.company, {
      payDate,
      payrolls: [{ employee: joan, ...payroll, payment: { payFreq: "W1" } }],
    });
  }
  const ids = [joan, monthly].map(({ _id }) => String(_id));
  const { body } = await ofCompany(
    `/holiday-rates?payDate=2026-10-30&employeeIds=${ids.join(", ")},x,${String(owner.user._id)}`,
  );
  expect(body.data).toEqual({
    calcDate: "2026-10-26",
    rates: {
      [String(joan._id)]: expect.objectContaining({
        eligible: true,
        holidayHourly: 16,
        weeksUsed: 1,
      }),
      [String(monthly._id)]: { eligible: false, reason: "NOT_WEEKLY" },
    },
  });

  // Everybody in a large run, and more.
  const many = [...Array.from({ length: 1_999 }, () => String(new Types.ObjectId())), ids[0]];
  const all = await ofCompany(`/holiday-rates?payDate=2026-10-30&employeeIds=${many.join(",")}`);
  expect(Object.keys(all.body.data.rates)).toEqual([ids[0]]);

  // The preview has the same rate beside holiday hours, and the user may pay it.
  const file = "Payroll ID,Date,Hours,Pay type\nH1,19/10/2026,10,Holiday\n";
  const uploaded = await uploadHours(api, owner, { file, payDate: "2026-10-30" });
  const { import: imp, suggestion } = uploaded.body.data;
  const base = `/timesheet-imports/company/${String(owner.company._id)}/${imp._id}`;
  const post = (step: string, sent: object) =>
    api.call("POST", `${base}/${step}`, { token: owner.token, body: sent });
  const payCodes = [{ source: "holiday", kind: "holiday" }];
  const period = { start: "2026-10-19", end: "2026-10-25", freq: "W1" };
  await post("map", { mapping: { ...suggestion.mapping, payCodes }, ...period });
  const [previewed] = (await get(`${base.slice("/timesheet-imports".length)}/employees`)).body.data
    .items;
  expect(previewed).toMatchObject({
    holidayRate: { ratePence: 1600, weeksUsed: 1, complete: false },
    issues: expect.arrayContaining([
      { code: "HOLIDAY_RATE", level: "info", params: { rate: 16, weeksUsed: 1, complete: false } },
      { code: "HOLIDAY_RATE_CHECK", level: "warning", params: { rate: 16, used: 15 } },
    ]),
  });
  const usual = await post("apply", {});
  expect(usual.body.data.rows[0].additions.holidayPay).toBe(150);
  const atRate = await post("apply", { useHolidayRates: true });
  expect(atRate.body.data.rows[0].additions.holidayPay).toBe(160);
});

test("holiday in a monthly file can be paid at the 52-week rate, without the weeks of a leave", async () => {
  const { company, token } = owner;
  const monthly = { payrollType: "M1", salaryType: "hourly", hourlyPrice: 14 } as const;
  const leave = { startDate: new Date("2026-09-14"), endDate: new Date("2026-09-18") };
  const ann = await makeEmployee(company, {
    ...monthly,
    payrollId: "H3",
    statutoryPaternityPay: leave,
  });
  await makeEmployee(company, { ...monthly, payrollId: "H4", holidayBasis: "rolledUp" });
  const hoursByDate = ["2026-09-08", "2026-09-15"].map((date) => ({ date, centi: 3_750 }));
  const payroll = { salaryType: "hourly", workingHours: 75, hourlyPrice: 16.75 } as const;
  await makePayRun(company, {
    payDate: "2026-09-30",
    payrolls: [{ employee: ann, ...payroll, payment: { payFreq: "M1", hoursByDate } }],
  });
  const file = ["H3", "H4"].map((id) => `${id},19/10/2026,37.5,Holiday\n`).join("");
  const { body } = await uploadHours(api, owner, {
    file: `Payroll ID,Date,Hours,Pay type\n${file}`,
    payDate: "2026-10-30",
  });
  const { import: imp, suggestion } = body.data;
  const base = `/timesheet-imports/company/${String(company._id)}/${imp._id}`;
  const payCodes = [{ source: "holiday", kind: "holiday" }];
  const period = { start: "2026-10-06", end: "2026-11-05", freq: "M1" };
  const mapping = { ...suggestion.mapping, payCodes };
  await api.call("POST", `${base}/map`, { token, body: { mapping, ...period } });
  const previewed = await api.call("GET", `${base}/employees`, { token });
  const people: { payrollId: string; holidayRate?: object }[] = previewed.body.data.items;
  expect(people.map(({ holidayRate }) => holidayRate)).toEqual([
    expect.objectContaining({ ratePence: 1_675, weeksUsed: 1 }),
    undefined,
  ]);
  const applied = await api.call("POST", `${base}/apply`, {
    token,
    body: { useHolidayRates: true },
  });
  expect(applied.body.data.rows[0].additions.holidayPay).toBe(628.13);
});

test("our own layouts have sample files, which are recognised on upload", async () => {
  const list = await get("/templates");
  const withSample = list.body.data.filter(({ hasSample }: { hasSample: boolean }) => hasSample);
  expect(withSample.map(({ key }: { key: string }) => key)).toEqual([
    "quorvex-summary",
    "quorvex-shift",
  ]);
  for (const { key, layout } of withSample) {
    const sample = await get(`/templates/${key}/sample.csv`);
    expect(sample.headers.get("content-disposition")).toBe(
      `attachment; filename="${key}-sample.csv"`,
    );
    const { body } = await uploadHours(api, owner, { file: String(sample.body) });
    expect(body.data.suggestion).toMatchObject({ template: key, beta: false, mapping: { layout } });
  }
  const missing = await get("/templates/constructor/sample.csv");
  expect(missing).toMatchObject({
    status: 404,
    body: {
      success: false,
      code: "TIMESHEET_TEMPLATE_NOT_FOUND",
      message: "Şablon bulunamadı / Template not found",
    },
  });
});
