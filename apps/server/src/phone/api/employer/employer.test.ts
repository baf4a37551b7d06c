import type { ClientVisibility } from "@quorvex/contracts/sharing";
import { Types } from "mongoose";
import type {
  ContactList,
  EmployerHome,
  FileBrowser,
  PaymentYear,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PermissionKey } from "@quorvex/contracts/phoneAccess";
import type { OpeningYtd } from "@quorvex/contracts/employee";
import type { NiLettersAndValues } from "@quorvex/contracts/payroll";
import type { IssuedLine, PayslipDetail } from "@quorvex/contracts/api/mobile/payslips";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { startTestMobileApi, type TestMobileApi } from "../../../../test/mobileApi.ts";
import { makeEps } from "../../../../test/epss.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeCompany, makeUser } from "../../../../test/people.ts";
import { makeLink, openTransferOf, switchAppsOn } from "../../../../test/phone.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { clock } from "../../../platform/clock.ts";
import { Documents } from "../../../records/documents/documents.ts";
import { FileFolders } from "../../../records/documents/fileFolders.ts";
import { Files } from "../../../records/documents/files.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { MobileInvites } from "../../../records/phone/mobileInvites.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { PayslipPublications } from "../../../records/phone/payslipPublications.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { TimesheetImports } from "../../../records/workforce/timesheetImports.ts";
import { summaryFromPayroll } from "../../services/publication/summary.ts";
import { TimesheetImportEmployees } from "../../../records/workforce/timesheetImportEmployees.ts";
import { markApplied } from "../../../workforce/hoursImport/apply/usedImports.ts";
import { reopenPhoneImports } from "../../../workforce/hoursImport/phoneEntries.ts";
import { type EntryFrequency, hoursPeriods, hoursToCenti } from "./hours.ts";
import { runExtras } from "./runExtras.ts";

let api: TestMobileApi;
beforeAll(async () => {
  api = await startTestMobileApi();
});
afterAll(() => api.stop());

async function business() {
  const { _id: agentId } = await makeUser();
  const company = await makeCompany({ agentId });
  await switchAppsOn(company);
  async function person(fields: Partial<MobileLink>) {
    const { account, phone } = await api.signedIn();
    const linkId = String(
      (await makeLink({ accountId: account._id, companyId: company._id, ...fields }))._id,
    );
    return { phone, linkId, at: `/${fields.employeeId ? "employments" : "companies"}/${linkId}` };
  }
  return { agentId, company, person, ...(await person({ role: "owner" })) };
}

test("the staff list takes a search literally, and a nil payroll is nobody's last pay", async () => {
  const { company, phone, at } = await business();
  const employee = await makeEmployee(company, { firstName: "A.J." });
  await makeEmployee(company, { firstName: "Abja" });
  await makePayRun(company, { payDate: "2026-09-28", payrolls: [{ employee, netSalary: 900 }] });
  await makePayRun(company, { payDate: "2026-08-28", payrolls: [{ employee, netSalary: 800 }] });
  await makePayRun(company, {
    payDate: "2026-10-01",
    payrolls: [{ employee, netSalary: 0, payment: { leaverOnly: true } }],
  });
  expect(await phone.data(`GET ${at}/employees?q=a.j`)).toMatchObject({
    items: [{ lastNet: 900, appState: "none" }],
    counts: { active: 2, left: 0 },
  });
  const fullName = `${employee.firstName} ${employee.lastName}`;
  expect(await phone.data(`GET ${at}/employees?q=${fullName}`)).toMatchObject({
    items: [{ name: fullName }],
  });
});

test("a leaver stays on the staff list after the final pay run; a removed employee doesn't", async () => {
  const { company, phone, at } = await business();
  const inactive = { status: "inactive", deletedAt: new Date() } as const;
  await makeEmployee(company, { firstName: "Robin" });
  const removed = await makeEmployee(company, { firstName: "Robert", ...inactive });
  const leaver = await makeEmployee(company, {
    firstName: "Roberta",
    ...inactive,
    leavingDetails: { status: true, dateOfLeaving: new Date("2026-08-31") },
  });
  expect(await phone.data(`GET ${at}/employees?status=left`)).toMatchObject({
    items: [{ employeeId: String(leaver._id), state: "left", end: "2026-08-31" }],
    counts: { active: 1, left: 1 },
  });
  expect(await phone.data(`GET ${at}/employees?q=rob`)).toMatchObject({
    items: [{ state: "left" }, { state: "active" }],
  });
  expect(await phone.data(`GET ${at}/employees/${String(leaver._id)}`)).toMatchObject({
    state: "left",
  });
  expect(await phone.outcome(`GET ${at}/employees/${String(removed._id)}`)).toBe(
    "404 MOBILE_NOT_FOUND",
  );
});

test("somebody who works their notice is active until the day after the last one", async () => {
  vi.spyOn(clock, "today").mockReturnValue("2026-10-26");
  const { company, phone, at, person } = await business();
  const leavingOn = (day: string) =>
    makeEmployee(company, { leavingDetails: { status: true, dateOfLeaving: new Date(day) } });
  const yesterday = await leavingOn("2026-10-25");
  const today = await leavingOn("2026-10-26");
  for (const [state, employee] of [
    ["left", yesterday],
    ["active", today],
  ] as const) {
    const { _id: employeeId } = employee;
    expect(await phone.data(`GET ${at}/employees?status=${state}`)).toMatchObject({
      items: [{ employeeId: String(employeeId), state }],
      counts: { active: 1, left: 1 },
    });
    expect(await phone.data(`GET ${at}/employees/${String(employeeId)}`)).toMatchObject({ state });
    const own = await person({ kind: "employee", employeeId });
    // Nobody who leaves before 5 April gets a P60 for the year.
    expect(await own.phone.data(`GET ${own.at}/p60`)).toMatchObject({
      items: [{ state: "not_eligible", reasonCode: "P60_LEAVER" }],
    });
  }
});

test("people with one name have their payroll ID in the staff list and the pay run", async () => {
  const { company, phone, at } = await business();
  const john = { firstName: "John", lastName: "Smith" };
  const father = await makeEmployee(company, { ...john, payrollId: "P1" });
  const son = await makeEmployee(company, { ...john, payrollId: "P34" });
  const ann = await makeEmployee(company, { firstName: "Ann", lastName: "Lee", payrollId: "P2" });
  const pay = (payDate: string, people: (typeof ann)[]) =>
    makePayRun(company, { payDate, payrolls: people.map((employee) => ({ employee })) });
  const { run } = await pay("2026-09-28", [father, son, ann]);
  const { run: without } = await pay("2026-10-28", [son, ann]);
  const namesOf = (people: { name: string }[]) => people.map(({ name }) => name).toSorted();
  const told = ["Ann Lee", "John Smith (P1)", "John Smith (P34)"];
  const staff = await phone.data<{ items: { name: string }[] }>(`GET ${at}/employees`);
  expect(namesOf(staff.items)).toEqual(told);
  const rowsOf = async (id: string) =>
    namesOf((await phone.data<{ rows: { name: string }[] }>(`GET ${at}/payruns/${id}`)).rows);
  expect(await rowsOf(run.id)).toEqual(told);
  expect(await rowsOf(without.id)).toEqual(["Ann Lee", "John Smith"]);
  // The hours are entered from here.
  const cardOf = ({ id }: { id: string }) => phone.data(`GET ${at}/employees/${id}`);
  expect([await cardOf(son), await cardOf(ann)]).toMatchObject([
    { name: "John Smith (P34)" },
    { name: "Ann Lee" },
  ]);
});

test("after a change of software, a payment says what comes on top, and the year's allowance goes on", async () => {
  const { company, phone, at } = await business();
  const nic = { letter: "A", grossEarnings: 0, atLEL: 0, lelToPT: 0, ptToUEL: 0, employeeNIC: 0 };
  const openingYtd = {
    taxYearStart: 2026,
    lastPayDate: "2026-09-11",
    tax: 900,
    nic: { ...nic, employerNIC: 10_400 },
  } as OpeningYtd;
  const employee = await makeEmployee(company, { openingYtd });
  const rtiSettings = { epsBroughtForward: { 2026: { eaClaimed: true, cisSetOff: 300 } } };
  await Companies.updateOne({ _id: company._id }, { rtiSettings });
  await makeEps(company, { content: { cisSuffered: 340 } });
  const NIlettersAndValues = { totalEmpNICYTD: 10_650 } as NiLettersAndValues;
  const payrolls = [{ employee, figuresToDate: { totalTax: 1000 }, NIlettersAndValues }];
  await makePayRun(company, { payDate: "2026-09-18", payrolls });
  // 100 of tax and 250 of NI, less the last 100 of the allowance and the CIS that wasn't set off yet.
  expect(await phone.data(`GET ${at}/payments/26-27/6`)).toMatchObject({
    hmrc: { amount: 210 },
    alsoReportedBefore: true,
    ea: { used: 10_500, cap: 10_500, usedUpInMonth: 6 },
  });
});

test("a rejected run counts until a later run pays the same period", async () => {
  const { company, phone, at } = await business();
  const employee = await makeEmployee(company);
  const run = { payDate: "2026-09-28", totalNetAmount: 900, payrolls: [{ employee }] };
  const nets = async () => (await runExtras(company._id, 2026)).map(({ net }) => net);
  await makePayRun(company, { ...run, submissionStatus: "rejected" });
  await makePayRun(company, {
    ...run,
    payDate: "2026-10-28",
    totalNetAmount: 700,
    submissionStatus: "draft",
  });
  expect(await nets()).toEqual(expect.arrayContaining([900, 700]));
  await makePayRun(company, { ...run, totalNetAmount: 950, submissionStatus: "accepted" });
  expect(await nets()).not.toContain(900);
  const { items } = await phone.data<PaymentYear>(`GET ${at}/payments?taxYear=26-27`);
  expect(items).toMatchObject([
    { label: "Month 6", netPay: { amount: 950, payDates: ["2026-09-28"] } },
  ]);
});

test("of a rejected run, only the payments that another run has made again stop counting", async () => {
  const { company } = await business();
  const [ann, ben] = [await makeEmployee(company), await makeEmployee(company)];
  const pay = (employee: typeof ann, netSalary: number) => ({ employee, netSalary });
  const payDate = "2026-09-28";
  await makePayRun(company, {
    payDate,
    totalNetAmount: 900,
    payrolls: [pay(ann, 400), pay(ben, 500)],
    submissionStatus: "rejected",
  });
  await makePayRun(company, { payDate, totalNetAmount: 410, payrolls: [pay(ann, 410)] });
  const nets = (await runExtras(company._id, 2026)).map(({ net }) => net);
  expect(new Set(nets)).toEqual(new Set([410, 500]));
});

test.each([
  ["2026-10-05", "monthly", "Month 6"],
  ["2026-10-06", "monthly", undefined],
  ["2026-10-05", "quarterly", "Quarter 2"],
  ["2026-10-06", "quarterly", undefined],
] as const)("on %s, this month of a %s payer is %s", async (today, hmrcPaymentFrequency, label) => {
  const { company, phone, at } = await business();
  await Companies.updateOne({ _id: company._id }, { rtiSettings: { hmrcPaymentFrequency } });
  const payrolls = [{ employee: await makeEmployee(company) }];
  await makePayRun(company, { payDate: "2026-09-28", payrolls });
  vi.spyOn(clock, "today").mockReturnValue(today);
  const { thisMonth } = await phone.data<EmployerHome>(`GET ${at}/home`);
  expect(thisMonth?.label).toBe(label);
});

test("months that are paid before a change of the frequency stay by themselves", async () => {
  const { company, phone, at } = await business();
  const rtiSettings = {
    hmrcPaymentFrequency: "quarterly",
    frequencyChanges: ["2026-10-06"],
  } as const;
  await Companies.updateOne({ _id: company._id }, { rtiSettings });
  const payrolls = [{ employee: await makeEmployee(company) }];
  const paidOn = async (...payDates: string[]) => {
    for (const payDate of payDates) await makePayRun(company, { payDate, payrolls });
    const { frequency, items } = await phone.data<PaymentYear>(`GET ${at}/payments?taxYear=26-27`);
    return [frequency, ...items.map(({ label }) => label)];
  };
  const months = ["Month 5", "Month 6"];
  expect(await paidOn("2026-08-28", "2026-09-28")).toEqual(["monthly", ...months]);
  expect(await paidOn("2026-10-28", "2026-11-27")).toEqual(["quarterly", ...months, "Quarter 3"]);
});

test("a month's pension is first due for the first payday that has any", async () => {
  const { company, phone, at } = await business();
  const payrolls = [{ employee: await makeEmployee(company) }];
  await makePayRun(company, { payDate: "2026-11-13", payrolls });
  await makePayRun(company, { payDate: "2026-11-27", payrolls, totalEmployerPension: 90 });
  await makePayRun(company, { payDate: "2026-12-03", payrolls });
  expect(await phone.data(`GET ${at}/payments/26-27/8`)).toMatchObject({
    pension: { amount: 90, dueBy: "2027-01-22", firstDueBy: "2026-12-22" },
  });
});

test("a quarter's lines and its credit add up to what is due", async () => {
  const { company, phone, at } = await business();
  const rtiSettings = { hmrcPaymentFrequency: "quarterly" } as const;
  await Companies.updateOne({ _id: company._id }, { rtiSettings });
  const employee = await makeEmployee(company);
  const pay = (payDate: string, totalTax: number, smpYTD: number) =>
    makePayRun(company, { payDate, payrolls: [{ employee, figuresToDate: { totalTax, smpYTD } }] });
  await pay("2026-10-30", 700, 0);
  await pay("2026-11-30", 1_300, 1_500);
  const quarter = () => phone.data(`GET ${at}/payments/26-27/7`);
  const breakdown = { tax: 1_300, statutoryRecovered: 1_380 };
  expect(await quarter()).toMatchObject({ hmrc: { amount: 0 }, credit: 80, breakdown });
  await pay("2027-01-29", 1_800, 1_500);
  expect(await phone.data(`GET ${at}/payments/26-27/10`)).toMatchObject({
    hmrc: { amount: 420 },
    credit: -80,
  });
});

test("the home names the payment that is due next, also when the next month has a pay run", async () => {
  const { company, phone, at } = await business();
  const employee = await makeEmployee(company);
  for (const [payDate, totalTax] of [
    ["2026-08-28", 100],
    ["2026-09-28", 200],
    ["2026-10-28", 300],
  ] as const)
    await makePayRun(company, { payDate, payrolls: [{ employee, figuresToDate: { totalTax } }] });
  const dueOn = async (today: string) => {
    vi.spyOn(clock, "today").mockReturnValue(today);
    const { thisMonth, dueNext } = await phone.data<EmployerHome>(`GET ${at}/home`);
    return [thisMonth?.label, dueNext?.label, dueNext?.hmrc.dueDate];
  };
  expect(await dueOn("2026-10-20")).toEqual(["Month 7", "Month 6", "2026-10-22"]);
  expect(await dueOn("2026-10-23")).toEqual(["Month 7", "Month 7", "2026-11-20"]);
  expect(await dueOn("2026-11-21")).toEqual([undefined, undefined, undefined]);
});

test("the list of payments names last year's last one until its due date", async () => {
  const { company, phone, at } = await business();
  const payrolls = [{ employee: await makeEmployee(company), figuresToDate: { totalTax: 100 } }];
  await makePayRun(company, { payDate: "2026-03-27", payrolls });
  const listedOn = async (today: string, query = "") => {
    vi.spyOn(clock, "today").mockReturnValue(today);
    const { items, dueNext } = await phone.data<PaymentYear>(`GET ${at}/payments${query}`);
    return [items.length, dueNext && `${dueNext.taxYear} ${dueNext.label}`];
  };
  expect(await listedOn("2026-04-22")).toEqual([0, "25-26 Month 12"]);
  expect(await listedOn("2026-04-22", "?taxYear=25-26")).toEqual([1, undefined]);
  expect(await listedOn("2026-04-23")).toEqual([0, undefined]);
});

test("the home shows the state of the next pay date's runs, until each of them is settled", async () => {
  const { company, phone, at } = await business();
  vi.spyOn(clock, "today").mockReturnValue("2026-09-25");
  const [weekly, monthly] = [await makeEmployee(company), await makeEmployee(company)];
  const nextPay = async () => {
    const { nextPayDate, nextPayStatus } = await phone.data<EmployerHome>(`GET ${at}/home`);
    return [nextPayDate, nextPayStatus];
  };
  const pay = (employee: typeof weekly, submissionStatus: "accepted" | "draft" | "rejected") =>
    makePayRun(company, { payDate: "2026-09-28", payrolls: [{ employee }], submissionStatus });
  expect(await nextPay()).toEqual([null, undefined]);
  await pay(monthly, "accepted");
  expect(await nextPay()).toEqual(["2026-09-28", "accepted"]);
  await pay(weekly, "rejected");
  expect(await nextPay()).toEqual(["2026-09-28", "rejected"]);
  const { run } = await pay(weekly, "draft");
  expect(await nextPay()).toEqual(["2026-09-28", "draft"]);
  await run.set({ submissionStatus: "accepted" }).save();
  expect(await nextPay()).toEqual(["2026-09-28", "accepted"]);
});

describe("hours", () => {
  test.each([
    [744.01, "range"],
    [1000, "invalid"],
    [-1, "invalid"],
    ["12.345", "invalid"],
    ["8.", "invalid"],
    [true, "invalid"],
  ])("%s is refused as %s", (hours, problem) => {
    expect(() => hoursToCenti(hours)).toThrow(
      expect.objectContaining({ extra: { fields: { hours: problem } } }) as Error,
    );
  });

  test.each<[EntryFrequency, Day, last: [Day, Day]]>([
    ["W1", "2027-04-05", ["2027-03-29", "2027-04-04"]],
    ["W1", "2027-04-06", ["2027-03-29", "2027-04-04"]],
    ["W1", "2028-04-06", ["2028-03-28", "2028-04-03"]],
    ["W4", "2027-04-06", ["2027-03-08", "2027-04-04"]],
    ["W1", "2027-04-13", ["2027-04-06", "2027-04-12"]],
    ["M1", "2027-04-06", ["2027-03-06", "2027-04-05"]],
  ])("%s staff on %s: the last whole period can be entered", (freq, today, [start, end]) => {
    expect(hoursPeriods(freq, today)[1]).toEqual({ key: "last", start, end });
  });

  test("first saves at once make one import, and the last entry wins", async () => {
    const { company, phone, at } = await business();
    const staff = await Promise.all(
      [1, 2, 3, 4].map(() => makeEmployee(company, { salaryType: "hourly", payrollType: "M1" })),
    );
    const paths = staff.map(({ _id }) => `${at}/employees/${String(_id)}/hours`);
    await Promise.all(
      paths.map((path) => phone.data(`POST ${path}`, { periodKey: "this", hours: "37.50" })),
    );
    await phone.data(`POST ${paths[0]}`, { periodKey: "this", hours: 0 });
    expect(await TimesheetImports.find({ companyId: company._id }).lean()).toMatchObject([
      {
        summary: { employees: 4, applicable: 3 },
        period: { start: "2026-10-06", end: "2026-11-05" },
      },
    ]);
    expect(await phone.data(`GET ${paths[1]}`)).toMatchObject({
      periodType: "month",
      periods: [{ hours: 37.5 }, { hours: null }],
    });
  });

  test("a repeat gets what its first send stored, whatever has become of those hours", async () => {
    const { company, phone, at } = await business();
    const people = await Promise.all(
      ["Ann", "Ben"].map((firstName) =>
        makeEmployee(company, { firstName, salaryType: "hourly", payrollType: "M1" }),
      ),
    );
    const save = (index: number, hours: number, clientId: string) =>
      phone.data(`POST ${at}/employees/${people[index]?.id}/hours`, {
        periodKey: "this",
        hours,
        clientId,
      });
    const waiting = async () => {
      const imports = await TimesheetImports.find({
        companyId: company._id,
        status: "awaiting_review",
      }).lean();
      const entries = await TimesheetImportEmployees.find({
        importId: { $in: imports.map(({ _id }) => _id) },
      })
        .sort({ name: 1 })
        .lean();
      return entries.map(({ entries: [entry] }) => entry?.centi);
    };
    await save(0, 142, "ann-1");
    await save(0, 150, "ann-2");
    await save(1, 80, "ben-1");
    // A later entry has replaced the first one.
    const repeated = { hours: 142, periodKey: "this", isRepeat: true };
    expect(await save(0, 160, "ann-1")).toMatchObject(repeated);
    expect(await waiting()).toEqual([15_000, 8_000]);

    // A pay run takes Ann's hours. Ben's go on waiting in a new import.
    const [imp] = await TimesheetImports.find({ companyId: company._id }).lean();
    const batchId = new Types.ObjectId();
    const used = [{ employeeId: people[0]?._id, timesheetImportId: String(imp?._id) }];
    await markApplied(company._id, used, batchId);
    // Whoever adds hours to them enters the total.
    expect(await phone.data(`GET ${at}/employees/${people[0]?.id}/hours`)).toMatchObject({
      periods: [{ hours: 150 }, { hours: null }],
    });
    expect(await save(0, 150, "ann-2")).toMatchObject({ hours: 150, isRepeat: true });
    expect(await save(1, 80, "ben-1")).toMatchObject({ hours: 80, isRepeat: true });
    expect(await waiting()).toEqual([8_000]);

    // The run is discarded, and its import takes the waiting one in.
    await reopenPhoneImports(company._id, batchId);
    for (const [index, hours, clientId] of [
      [0, 142, "ann-1"],
      [1, 80, "ben-1"],
    ] as const)
      expect(await save(index, 1, clientId)).toMatchObject({ hours, isRepeat: true });
    expect(await waiting()).toEqual([15_000, 8_000]);
  });

  test.each([
    ["this", "2026-10-06", "2026-10-06"],
    ["last", "2026-09-06", "2026-09-06"],
    ["last", undefined, "2026-10-06"],
    ["last", "2026-08-06", undefined],
  ])("saved after the midnight that ended a period: %s, shown from %s", async (...row) => {
    const [periodKey, periodStart, savedTo] = row;
    const { company, phone, at } = await business();
    const { _id } = await makeEmployee(company, { salaryType: "hourly", payrollType: "M1" });
    vi.spyOn(clock, "today").mockReturnValue("2026-11-06");
    await phone.ask(`POST ${at}/employees/${String(_id)}/hours`, {
      periodKey,
      periodStart,
      hours: 8,
    });
    const [saved] = await TimesheetImports.find({ companyId: company._id }).lean();
    expect(saved?.period?.start).toBe(savedTo);
  });
});

test("a letter is listed for those whom it is marked for", async () => {
  const { agentId, company, phone, at, person } = await business();
  const employee = await makeEmployee(company);
  const [ann, bob] = [
    await person({ kind: "employee", role: undefined, employeeId: employee._id }),
    await person({ kind: "employee", employeeId: (await makeEmployee(company))._id }),
  ];
  const viewer = await person({ role: "viewer", permissions: [] });
  const marked = async (title: string, marks: Partial<ClientVisibility>, inPhoneApp = true) => {
    const unmarked = { employer: false, employee: false, employerScope: "all" } as const;
    const clientVisibility = { ...unmarked, ...marks };
    const owner = { agentId, ownerId: agentId, ownerType: "agent", company: company._id } as const;
    const letter = { ...owner, employee: employee._id, title, clientVisibility, inPhoneApp };
    return String((await Documents.create(letter))._id);
  };
  const contract = await marked("Contract", { employee: true });
  await marked("Offer", { employer: true });
  await marked("Salaries", { employer: true, employerScope: "owner" });
  await marked("Of an earlier release", { employer: true, employee: true }, false);

  const namesFor = async (who: Pick<typeof ann, "phone" | "at">, list: string) => {
    const { items } = await who.phone.data<{ items: { name: string }[] }>(`GET ${who.at}/${list}`);
    return items.map(({ name }) => name).toSorted();
  };
  expect(await namesFor(ann, "documents")).toEqual(["Contract.pdf"]);
  expect(await namesFor(bob, "documents")).toEqual([]);
  expect(await namesFor({ phone, at }, "files")).toEqual(["Offer.pdf", "Salaries.pdf"]);
  expect(await namesFor(viewer, "files")).toEqual(["Offer.pdf"]);
  expect(await bob.phone.outcome(`GET ${bob.at}/documents/${contract}/url`)).toBe(
    "404 MOBILE_NOT_FOUND",
  );
});

test("a Viewer without the key sees neither an Owner's file nor its folder", async () => {
  const { agentId, company, person, phone, at } = await business();
  const owned = {
    agentId,
    ownerId: agentId,
    ownerType: "agent",
    company: company._id,
    pool: "pool",
  } as const;
  const { _id: folderId } = await FileFolders.create({ ...owned, name: "Board" });
  const clientVisibility = { employer: true, employerScope: "owner" } as const;
  const file = await Files.create({
    ...owned,
    folderId,
    clientVisibility,
    status: "uploaded",
    originalName: "a.pdf",
    key: "a",
    mime: "application/pdf",
    extension: "pdf",
    size: 1,
  });
  const viewer = await person({ role: "viewer", permissions: [] });
  expect(await phone.data(`GET ${at}/files`)).toMatchObject({ folders: [{ count: 1 }], items: [] });
  expect(await phone.data(`GET ${at}/files?folderId=${String(folderId)}`)).toMatchObject({
    path: [{ name: "Board" }],
    items: [{ source: "accountant" }],
  });
  expect(await viewer.phone.outcome(`GET ${viewer.at}/files?folderId=${String(folderId)}`)).toBe(
    "403 MOBILE_FORBIDDEN",
  );
  expect(await viewer.phone.outcome(`GET ${viewer.at}/files/${String(file._id)}/url`)).toBe(
    "404 MOBILE_NOT_FOUND",
  );
});

test("payslips among the files need the key to each person's pay, and no closed folder is named", async () => {
  const { agentId, company, person } = await business();
  const owned = { agentId, ownerId: agentId, ownerType: "agent", company: company._id } as const;
  const folder = async (name: string) =>
    (await FileFolders.create({ ...owned, name, pool: "documents" }))._id;
  const shared = { employer: true, employerScope: "all" } as const;
  const file = (originalName: string, fields: object) =>
    Files.create({
      ...owned,
      originalName,
      key: `${String(company._id)}/${originalName}`,
      status: "uploaded",
      ...fields,
    });
  await file("Summary.pdf", { pool: "documents", clientVisibility: shared });
  const pay = await folder("Pay");
  const payslip = await file("Payslip Ada.pdf", { pool: "payslips", clientVisibility: shared });
  await file("Payslip Bob.pdf", { pool: "payslips", clientVisibility: shared, folderId: pay });
  await file("Letter.pdf", { pool: "documents", folderId: await folder("Dismissal of Rhys") });
  await folder("Empty");

  const seenBy = async (...permissions: PermissionKey[]) => {
    const { phone, at } = await person({ role: "viewer", permissions });
    const { folders, items } = await phone.data<FileBrowser>(`GET ${at}/files`);
    return {
      folders: folders.map(({ name, count }) => `${name} ${count}`),
      files: items.map(({ name }) => name).toSorted(),
      payslip: await phone.outcome(`GET ${at}/files/${String(payslip._id)}/url`),
    };
  };
  expect(await seenBy("act.upload")).toEqual({
    folders: ["Empty 0"],
    files: ["Summary.pdf"],
    payslip: "404 MOBILE_NOT_FOUND",
  });
  expect(await seenBy("act.upload", "view.personPay")).toEqual({
    folders: ["Empty 0", "Pay 1"],
    files: ["Payslip Ada.pdf", "Summary.pdf"],
    payslip: expect.stringMatching(/^200/u) as string,
  });
});

test("a shared file is found through its folders, beside files and names that stay hidden", async () => {
  const { agentId, company, person, phone, at } = await business();
  const viewer = await person({ role: "viewer", permissions: [] });
  const owned = { agentId, ownerId: agentId, ownerType: "agent", company: company._id } as const;
  const folder = async (name: string, parentId: Types.ObjectId | null = null) =>
    (await FileFolders.create({ ...owned, name, parentId, pool: "documents" }))._id;
  const file = (originalName: string, folderId: Types.ObjectId, clientVisibility?: object) =>
    Files.create({
      ...owned,
      pool: "documents",
      folderId,
      originalName,
      key: originalName,
      status: "uploaded",
      ...(clientVisibility && { clientVisibility }),
    });
  const year = await folder("2026");
  const october = await folder("October", year);
  const scans = await folder("Scans", october);
  await folder("Redundancies", year);
  await folder("Empty", october);
  await file("Notes.txt", year);
  await file("Summary.pdf", october, { employer: true, employerScope: "owner" });
  await file("Receipt.pdf", scans, { employer: true, employerScope: "owner" });

  const open = async (id: Types.ObjectId | "") => {
    const { folders, items } = await phone.data<FileBrowser>(
      `GET ${at}/files?folderId=${String(id)}`,
    );
    return [folders.map(({ name, count }) => [name, count]), items.map(({ name }) => name)];
  };
  expect(await open("")).toEqual([[["2026", 2]], []]);
  expect(await open(year)).toEqual([[["October", 2]], []]);
  expect(await open(october)).toEqual([
    [
      ["Empty", 0],
      ["Scans", 1],
    ],
    ["Summary.pdf"],
  ]);
  const refused = `GET ${viewer.at}/files?folderId=${String(year)}`;
  expect(await viewer.phone.outcome(refused)).toBe("403 MOBILE_FORBIDDEN");

  // Damaged parents: each folder still counts its files once.
  await FileFolders.updateOne({ _id: year }, { parentId: scans });
  expect(await open(october)).toMatchObject([
    [
      ["Empty", 0],
      ["Scans", 2],
    ],
    ["Summary.pdf"],
  ]);
});

test("a Viewer's step-up isn't spent at an Owner's route, and a transfer freezes the contacts", async () => {
  const { company, person, phone, at } = await business();
  const viewer = await person({ role: "viewer" });
  const header = await viewer.phone.stepUp("contact_invite");
  const invite = () =>
    viewer.phone.outcome(`POST ${viewer.at}/contacts`, { email: "a@example.com" }, header);
  expect([await invite(), await invite()]).toEqual([
    "403 MOBILE_PERMISSION_DENIED",
    "403 MOBILE_PERMISSION_DENIED",
  ]);
  await openTransferOf(company);
  expect(await phone.data(`GET ${at}/contacts`)).toMatchObject({ frozen: true });
  expect(await phone.outcome(`DELETE ${at}/contacts/${viewer.linkId}`)).toBe(
    "409 MOBILE_LINKS_FROZEN",
  );
});

test("an Owner reads who is invited, and takes back only the company's own Viewers", async () => {
  const { company, person, phone, at } = await business();
  const viewer = await person({ role: "viewer" });
  const invite = async () =>
    phone.data(
      `POST ${at}/contacts`,
      { email: "kate@home.example" },
      await phone.stepUp("contact_invite"),
    );
  const invited = async (who = phone, of = at) =>
    (await who.data<ContactList>(`GET ${of}/contacts`)).invited;
  await invite();
  const before = new Date().toISOString();
  await invite();
  const [first, ...others] = (await invited()) ?? [];
  expect(others).toEqual([]);
  expect(first).toMatchObject({ role: "viewer", email: "k•••@home.example" });
  expect((first?.sentAt ?? "") >= before).toBe(true);
  expect(await invited(viewer.phone, viewer.at)).toEqual([]);

  const takeBack = async (who = phone, of = at) => {
    const row = await MobileInvites.findOne({ companyId: company._id }).sort({ _id: -1 }).lean();
    return who.outcome(`DELETE ${of}/contacts/${String(row?._id)}`);
  };
  const stranger = await business();
  expect([
    await takeBack(viewer.phone, viewer.at),
    await takeBack(stranger.phone, stranger.at),
    await takeBack(),
  ]).toEqual(["403 MOBILE_PERMISSION_DENIED", "404 MOBILE_NOT_FOUND", "200"]);
  expect(await invited()).toEqual([]);
  await invite();
  await MobileInvites.updateMany({ companyId: company._id }, { role: "owner" });
  expect(await takeBack()).toBe("404 MOBILE_NOT_FOUND");
  expect(await invited()).toHaveLength(1);
  await MobileInvites.updateMany({ companyId: company._id }, { expiresAt: new Date() });
  expect(await invited()).toEqual([]);
});

test("an employee sees the latest visible version of each own payslip, in the order of the pay dates", async () => {
  const { company, person } = await business();
  const [employee, colleague] = [await makeEmployee(company), await makeEmployee(company)];
  const { phone, at } = await person({
    kind: "employee",
    role: undefined,
    employeeId: employee._id,
  });
  async function publish(payDate: string, versions: object[], paid = employee) {
    await makePayRun(company, {
      payDate,
      payrolls: [
        {
          employee: paid,
          grossSalary: 2_000,
          totalAdditions: 350,
          additions: { overtimePay: 300, bonus: 50 },
          payment: { overtimeHours: 12.5 },
          payslipHtml: "snapshot",
        },
      ],
    });
    const { _id: payrollId } = await Payrolls.findOne({
      employee: paid._id,
      "payment.paymentDate": payDate,
    }).orFail();
    const shared = {
      payrollId,
      batchId: payrollId,
      companyId: company._id,
      employeeId: paid._id,
      publishedAt: new Date(),
      period: { label: payDate, paymentDate: payDate },
    };
    const made = await PayslipPublications.insertMany(
      versions.map((fields, index) => ({ ...shared, version: index + 1, ...fields })),
    );
    return made.map(({ _id }) => String(_id));
  }
  const [september, withdrawn] = await publish("2026-09-28", [{}, { withdrawnAt: new Date() }]);
  const [, corrected] = await publish("2026-08-28", [{ html: "first" }, {}]);
  const [foreign] = await publish("2026-08-28", [{}], colleague);

  expect(await phone.data(`GET ${at}/payslips`)).toMatchObject({
    items: [
      { pubId: september, corrected: false },
      { pubId: corrected, corrected: true },
    ],
  });
  expect(await phone.data(`GET ${at}/payslips/${corrected}`)).toMatchObject({
    versions: [{ version: 2 }, { version: 1 }],
    earnings: [
      { key: "salary", amount: 1_650 },
      { key: "overtimePay", amount: 300, hours: 12.5 },
      { key: "bonus", amount: 50 },
    ],
  });
  expect(
    await PayslipPublications.exists({ _id: corrected, viewedAt: { $ne: null } }),
  ).not.toBeNull();
  expect([
    await phone.data(`GET ${at}/payslips/${corrected}/html`),
    await phone.data(`GET ${at}/payslips/${corrected}/html?version=1`),
  ]).toEqual([{ html: "snapshot" }, { html: "first" }]);
  expect([
    await phone.outcome(`GET ${at}/payslips/${withdrawn}`),
    await phone.outcome(`POST ${at}/documents/download`, { kind: "payslip", pubId: foreign }),
  ]).toEqual(["404 MOBILE_NOT_FOUND", "404 MOBILE_NOT_FOUND"]);
});

test("the app's payslip says what the issued payslip says, and an earlier version what it said", async () => {
  const { company, person } = await business();
  const employee = await makeEmployee(company);
  const link = { kind: "employee", role: undefined, employeeId: employee._id } as const;
  const { phone, at } = await person(link);
  await makePayRun(company, {
    payDate: "2026-09-28",
    payrolls: [
      {
        employee,
        salary: 1_110.65,
        grossSalary: 1_499.29,
        totalAdditions: 0,
        deductions: { incomeTax: 90.2, nino: 35.12 },
        totalDeductions: 125.32,
        netSalary: 1_293.97,
        payment: {
          sncpPeriod: 388.64,
          adjustments: {
            nonTaxOrNIC: [],
            fromNetPay: [{ label: "Season ticket", amount: 80 }],
            payrollGiving: 0,
          },
        },
        figuresToDate: { taxablePay: 17_256, totalTax: 900 },
      },
    ],
  });
  const payroll = await Payrolls.findOne({ employee: employee._id }).orFail().lean();
  const { summary } = summaryFromPayroll(payroll);
  const publish = (version: number, net: number) =>
    PayslipPublications.create({
      payrollId: payroll._id,
      batchId: payroll._id,
      companyId: company._id,
      employeeId: employee._id,
      publishedAt: new Date(),
      version,
      summary: { ...summary, net },
    });
  const [first, second] = [await publish(1, 1_000), await publish(2, summary.net)];
  const detailOf = ({ _id }: { _id: unknown }) =>
    phone.data<PayslipDetail>(`GET ${at}/payslips/${String(_id)}`);

  const { issued } = await detailOf(second);
  const named = (lines: IssuedLine[] = []) => lines.map(({ name, amount }) => [name.en, amount]);
  expect([
    named(issued?.payments),
    named(issued?.deductions),
    named(issued?.adjustments),
    named(issued?.yearToDate).slice(0, 2),
  ]).toEqual([
    [
      ["Basic pay", 1_110.65],
      ["Statutory Neonatal Care Pay", 388.64],
    ],
    [
      ["Income tax", 90.2],
      ["National Insurance", 35.12],
    ],
    [["Season ticket", -80]],
    [
      ["Taxable pay", 17_256],
      ["Income tax", 900],
    ],
  ]);
  expect(issued).toMatchObject({ totalDeductions: 125.32 });
  expect(issued?.payments[1]?.name.tr).toBe("Yenidoğan bakım ödeneği (SNCP)");
  const earlier = await detailOf(first);
  expect([earlier.summary.net, earlier.issued]).toEqual([1_000, undefined]);
});

test("one phone can't use up the main API's calls for all offices", async () => {
  const { phone, at, person } = await business();
  const other = await person({ role: "owner" });
  loadTestSettings({ ...api.env, MOBILE_RATE_DISABLE: "" });
  const complete = (who: typeof phone, path: string) =>
    who.outcome(`POST ${path}/files/${"a".repeat(24)}/complete`);
  const outcomes = await Promise.all(Array.from({ length: 25 }, () => complete(phone, at)));
  expect(outcomes.filter((one) => one === "429 MOBILE_RATE_LIMITED")).toHaveLength(5);
  expect(await complete(other.phone, other.at)).not.toContain("429");
  // Whoever has used up the uploads can still open files, as often.
  const open = () => phone.outcome(`GET ${at}/files/${"a".repeat(24)}/url`);
  const opened = await Promise.all(Array.from({ length: 21 }, open));
  expect(opened.filter((one) => one === "429 MOBILE_RATE_LIMITED")).toHaveLength(1);
  loadTestSettings(api.env);
});
