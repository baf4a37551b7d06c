import { addEmployee, createPayRun, workOut } from "@quorvex/demo";
import { personOf } from "../../../test/accounts.ts";
import type { Desktop } from "../../../test/desktop.ts";
import {
  companyWith,
  companyWithLeaverOnLeave,
  enterOnPhone,
  hourly,
  openQuickRun,
  uploadCsv,
} from "../../../test/payRun.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts as importTexts } from "../hoursImport/texts.ts";
import { texts } from "./texts.ts";

const route = "/payroll/:companyId/new";
/** The demonstration has a run for October, so its people are free again in November. */
const november = { route, today: "2026-11-26" } as const;

async function toDetails(app: ClientWindow, language: Language, openRow?: string) {
  const t = texts[language];
  await app.button(t("createPayrollModal.employeeSearch.selectAll")).click();
  await app.button(t("common.next")).click();
  await app.field(`${t("fields.bonus")}, Tom Bailey`).fill("250");
  if (openRow) await app.button(openRow).click();
  return t;
}

async function toReview(app: ClientWindow, language: Language) {
  const t = await toDetails(app, language);
  await app.button(t("common.next")).click();
  return t;
}

function statutoryForm(kind: "ssp" | "smp", name: string): Stop["act"] {
  return async (app, language) => {
    const t = await toDetails(app, language, name);
    await app.button(t("details.addField")).click();
    await app.page
      .getByRole("menuitem", { name: t(`createPayrollModal.statMenu.${kind}Hint`) })
      .click();
    await app.button(t("createPayrollModal.topUp.use")).waitFor();
  };
}

async function withoutEmployees(desktop: Desktop) {
  return { params: { companyId: (await companyWith(desktop, [])).companyId } };
}

async function withoutReferences(desktop: Desktop) {
  const { bureau, companyId } = await companyWith(desktop, [hourly("Ben", "Ash")]);
  await bureau.call("PUT", `/companies/${companyId}`, {
    payeReference1: null,
    payeReference2: null,
    accountOfficeReference: null,
  });
  return { params: { companyId } };
}

async function withHourlyStaff(desktop: Desktop) {
  const { companyId } = await companyWith(desktop, [
    hourly("Ben", "Ash"),
    hourly("Cal", "Birch", 9),
  ]);
  return { params: { companyId } };
}

/** Ann fell sick after October's payday. Dan's pay is too small for the NICs of his year as a director. */
async function withSicknessAndDirector(desktop: Desktop) {
  const client = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Reed", gender: "female", fixedSalary: 36_000 },
    {
      firstName: "Dan",
      lastName: "Cole",
      fixedSalary: 6000,
      jobTitle: "Director",
      director: { code: "AL", appointedOn: "2020-01-06", ceasedOn: "2026-12-10" },
    },
  ]);
  const { bureau, companyId, ids } = client;
  const october = await workOut(client, "2026-10-30", ({ firstName }) =>
    firstName === "Dan" ? { additionalFields: { bonus: 30_000 } } : {},
  );
  await createPayRun(client, "2026-10-30", october);
  const absence = { start: "2026-11-02", end: "2026-11-05", manualAwe: 692.31 };
  const statutorySickPay = { absences: [absence] };
  await bureau.call("PUT", `/employees/${ids[0]}/statutory-sick-pay`, { statutorySickPay });
  return { params: { companyId } };
}

/**
 * Ann is still sick, Ben has no usual hours, Cal leaves, and Dan has a rise and a court order that was entered for October only.
 * Eve has no tax code yet.
 */
async function withPeopleToCheck(desktop: Desktop) {
  const client = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Reed", gender: "female", fixedSalary: 36_000 },
    { ...hourly("Ben", "Ash"), hoursTotal: "" },
    { firstName: "Cal", lastName: "Birch", fixedSalary: 30_000 },
    { firstName: "Dan", lastName: "Cole", fixedSalary: 28_000 },
  ]);
  const { bureau, companyId, ids } = client;
  const courtOrder = { fromNetPay: [{ label: "Court order", amount: 120 }] };
  const october = await workOut(client, "2026-10-30", ({ firstName }) =>
    firstName === "Dan"
      ? { adjustments: courtOrder }
      : firstName === "Ben"
        ? { salaryDetails: { salaryType: "hourly", workingHours: 40, hourlyPrice: 14 } }
        : {},
  );
  await createPayRun(client, "2026-10-30", october);
  const statutorySickPay = { absences: [{ start: "2026-11-16", end: null, manualAwe: 692.31 }] };
  await bureau.call("PUT", `/employees/${ids[0]}/statutory-sick-pay`, { statutorySickPay });
  const leaver = { dateOfLeaving: "2026-11-20", reasonForLeaving: "RES" };
  await bureau.call("PUT", `/employees/${ids[2]}/mark-leaver`, leaver);
  await bureau.call("PUT", `/employees/${ids[3]}`, { fixedSalary: 30_000 });
  const starter = { firstName: "Eve", lastName: "Dale", fixedSalary: 24_000, taxCode: "" };
  await addEmployee(client, personOf(5, { ...starter, dateStarted: "2026-11-02" }));
  return { params: { companyId } };
}

async function withLeaverOnLeave(desktop: Desktop) {
  const { companyId } = await companyWithLeaverOnLeave(desktop);
  return { params: { companyId } };
}

async function withPhoneHours(desktop: Desktop) {
  const client = await companyWith(desktop, [hourly("Ben", "Ash"), hourly("Cal", "Birch", 9)]);
  await enterOnPhone(desktop, client, { "Ben Ash": 90, "Cal Birch": 90 });
  return { params: { companyId: client.companyId } };
}

async function toMapping(app: ClientWindow, language: Language) {
  await app.button(texts[language]("imported.open")).click();
  await uploadCsv(app, [
    "Payroll ID,Name,Normal hours,Overtime hours x1.5,Holiday hours,Sick hours,Tips",
    "T01,Ben Ash,150,4,8,8,25",
    "T02,Cal Birch,100,,,,",
    "T77,Dee Cole,12,,,,",
  ]);
  const run = app.button(importTexts[language]("timesheetImport.mapping.run"));
  await run.waitFor();
  return run;
}

export const stops: Stop[] = [
  { name: "employees", ...november },
  {
    name: "closedBanks",
    ...november,
    act: (app, language) =>
      app.enter({ [texts[language]("createPayrollModal.paymentDate")]: "28/11/2026" }),
  },
  { name: "paid", route },
  { name: "warnings", route, today: "2026-11-13", act: toReview },
  {
    name: "window",
    ...november,
    route: "/employees/:companyId",
    act: (app, language) => openQuickRun(app, "Isla MacLeod", language),
  },
  {
    name: "windowBlocked",
    hasFilterFirst: true,
    route: "/employees/:companyId",
    async act(app, language) {
      await openQuickRun(app, "Tom Bailey", language);
      await app.field(texts[language]("createPayrollModal.employeeSearch.placeholder")).fill("");
    },
  },
  { name: "empty", route, prepare: withoutEmployees },
  { name: "phone", route, prepare: withPhoneHours },
  { name: "phoneDays", ...november, prepare: withPhoneHours },
  {
    name: "phonePreview",
    hasFilterFirst: true,
    route,
    prepare: withPhoneHours,
    async act(app, language) {
      await app.button(texts[language]("phoneHours.review")).click();
      await app.button(importTexts[language]("timesheetImport.preview.apply")).waitFor();
    },
  },
  {
    name: "phoneReplaces",
    hasFilterFirst: true,
    route,
    prepare: withPhoneHours,
    async act(app, language) {
      await (await toMapping(app, language)).click();
      await app.button(importTexts[language]("timesheetImport.preview.apply")).click();
      await app.button(importTexts[language]("common.done")).click();
      await app.button(texts[language]("phoneHours.review")).click();
      await app.button(importTexts[language]("timesheetImport.preview.apply")).waitFor();
    },
  },
  {
    name: "details",
    ...november,
    async act(app, language) {
      // He has left, so his row warns that it starts with the usual salary.
      await app.field("Daniel Price").check();
      const t = await toDetails(app, language);
      await app.field(`${t("fields.overtimePay")}, Ella Shaw`).fill("110");
    },
  },
  { name: "row", ...november, act: (app, language) => toDetails(app, language, "Jack Turner") },
  {
    name: "leave",
    ...november,
    async act(app, language) {
      await toDetails(app, language, "Isla MacLeod");
      await app.button(/Statutory Maternity Pay|doğum ödeneği/u).click();
    },
  },
  {
    name: "holiday",
    ...november,
    async act(app, language) {
      const t = await toDetails(app, language, "Jack Turner");
      await app.button(t("createPayrollModal.holiday.title")).click();
      await app.enter({
        [t("createPayrollModal.holiday.from")]: "30/11/2026",
        [t("createPayrollModal.holiday.to")]: "09/12/2026",
      });
      await app.field(/^(Fri|Cum)$/u).uncheck();
    },
  },
  { name: "sick", ...november, act: statutoryForm("ssp", "Rhys Evans") },
  {
    name: "afterPayday",
    ...november,
    prepare: withSicknessAndDirector,
    async act(app, language) {
      const t = texts[language];
      await app.button(t("createPayrollModal.employeeSearch.selectAll")).click();
      await app.button(t("common.next")).click();
      await app.button("Ann Reed").click();
    },
  },
  {
    name: "checks",
    ...november,
    prepare: withPeopleToCheck,
    async act(app, language) {
      const t = texts[language];
      await app.button(t("createPayrollModal.employeeSearch.selectAll")).click();
      await app.button(t("common.next")).click();
      await app.button(t("common.next")).click();
      await app.button("Ann Reed").click();
    },
  },
  { name: "leavers", route, prepare: withLeaverOnLeave },
  { name: "maternity", ...november, act: statutoryForm("smp", "Isla MacLeod") },
  {
    name: "review",
    ...november,
    act: async (app, language) => {
      await toReview(app, language);
      await app.button("Amara Okafor").click();
    },
  },
  {
    name: "references",
    route,
    prepare: withoutReferences,
    async act(app, language) {
      const t = texts[language];
      await app.button(t("createPayrollModal.employeeSearch.selectAll")).click();
      await app.button(t("common.next")).click();
      await app.button(t("common.next")).click();
      await app.page.getByText(t("missingReferences.title")).waitFor();
    },
  },
  {
    name: "confirm",
    ...november,
    act: async (app, language) =>
      app.button((await toReview(app, language))("createPayrollPage.send")).click(),
  },
  {
    name: "importFile",
    route,
    act: (app, language) => app.button(texts[language]("imported.open")).click(),
  },
  { name: "importColumns", route, prepare: withHourlyStaff, act: toMapping },
  {
    name: "importPreview",
    route,
    hasFilterFirst: true,
    prepare: withHourlyStaff,
    act: async (app, language) => (await toMapping(app, language)).click(),
  },
];
