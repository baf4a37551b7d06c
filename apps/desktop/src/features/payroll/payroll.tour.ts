import { addCompany, addEmployee, createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import { personOf } from "../../../test/accounts.ts";
import type { Desktop } from "../../../test/desktop.ts";
import { companyWith, enterOnPhone, hourly } from "../../../test/payRun.ts";
import type { Stop } from "../../../test/stop.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts as fpsMessages } from "../fpsMessages/texts.ts";
import { texts as sharing } from "../sharing/texts.ts";
import { texts } from "./texts.ts";

async function newCompany(desktop: Desktop, companyName: string, payeReference2: string) {
  return addCompany((await desktop.session()).api, { companyName, payeReference2 });
}

async function withoutRuns(desktop: Desktop) {
  return { params: { companyId: (await newCompany(desktop, "Aire Dairy Ltd", "AD1")).companyId } };
}

/** September's run is rejected, and October's is late. */
async function withUnsentRuns(desktop: Desktop) {
  const client = await newCompany(desktop, "Calder Glass Ltd", "CG1");
  await addEmployee(client, personOf(41, { firstName: "Owen", lastName: "Price" }));
  await addEmployee(client, personOf(42, { firstName: "Ravi", lastName: "Patel" }));
  desktop.system.hmrc.next({
    errors: [{ number: "7829", text: "At least two address lines must be present" }],
  });
  await sendPayRun(
    client,
    await createPayRun(client, "2026-09-28", await workOut(client, "2026-09-28")),
  );
  await createPayRun(client, "2026-10-23", await workOut(client, "2026-10-23"));
  return { params: { companyId: client.companyId } };
}

/** September's run was rejected and replaced, and October's was worked out on an old tax code. */
async function outdatedRuns(desktop: Desktop, companyName: string, number: number) {
  const client = await newCompany(desktop, companyName, `WP${number}`);
  const ids = [
    await addEmployee(client, personOf(number, { firstName: "Owen", lastName: "Price" })),
    await addEmployee(client, personOf(number + 1, { firstName: "Ravi", lastName: "Patel" })),
  ];
  const runOn = async (day: string) => createPayRun(client, day, await workOut(client, day));
  desktop.system.hmrc.next({ errors: [{ number: "7829", text: "The address is incomplete" }] });
  await sendPayRun(client, await runOn("2026-09-28"));
  await sendPayRun(client, await runOn("2026-09-28"));
  const runId = await runOn("2026-10-28");
  await client.bureau.call("PUT", `/employees/${ids[0]}`, { taxCode: "D0" });
  return { client, runId, params: { companyId: client.companyId } };
}

async function withOutdatedRuns(desktop: Desktop) {
  const { params } = await outdatedRuns(desktop, "Wharfe Print Ltd", 44);
  return { params };
}

async function withRunToMakeAgain(desktop: Desktop) {
  const { client, runId, params } = await outdatedRuns(desktop, "Wharfe Paper Ltd", 46);
  const run = `/payroll/company/${client.companyId}/batch/${runId}`;
  await client.bureau.call("POST", `${run}/make-again`);
  return { params };
}

async function withoutReference(desktop: Desktop) {
  const client = await companyWith(desktop, [hourly("Ella", "Shaw")]);
  const { bureau, companyId } = client;
  await bureau.call("PUT", `/companies/${companyId}`, { accountOfficeReference: null });
  await createPayRun(client, "2026-10-30", await workOut(client, "2026-10-30"));
  return { params: { companyId } };
}

async function withLateHours(desktop: Desktop) {
  const client = await companyWith(desktop, [hourly("Ella", "Shaw"), hourly("Ben", "Ash")]);
  await createPayRun(client, "2026-10-30", await workOut(client, "2026-10-30"));
  await enterOnPhone(desktop, client, { "Ella Shaw": 142, "Ben Ash": 37.5 });
  return { params: { companyId: client.companyId } };
}

async function acceptedRun(desktop: Desktop) {
  const [{ api }, { companyId }] = await Promise.all([desktop.session(), desktop.demo()]);
  const { data } = await api.call<{ data: { runs: { _id: string }[] } }>(
    "GET",
    `/payroll/company/${companyId}/runs?taxYear=2026`,
  );
  return { params: { batchId: data.runs[1]?._id ?? "" } };
}

async function heldRun(desktop: Desktop) {
  const client = await newCompany(desktop, "Nidd Brewery Ltd", "NB1");
  const { bureau, companyId } = client;
  await addEmployee(client, personOf(43, { firstName: "Sara", lastName: "Holt" }));
  await bureau.call("PUT", `/mobile-access/companies/${companyId}/settings`, { employeeApp: true });
  const batchId = await createPayRun(client, "2026-10-28", await workOut(client, "2026-10-28"));
  await bureau.call("PUT", `/payroll/company/${companyId}/batch/${batchId}/publish`, {
    action: "hold",
  });
  return { params: { companyId, batchId } };
}

const showPayslips: NonNullable<Stop["act"]> = (app, language) =>
  app.page.getByRole("tab", { name: texts[language]("payroll.payslips") }).click();

const RUN = { route: "/payroll/:companyId/run/:batchId", prepare: acceptedRun } as const;

function shareStop(name: string, itemOf: (language: Language) => string): Stop {
  return {
    ...RUN,
    name,
    async act(app, language) {
      await app.button(texts[language]("payRun.share.title")).click();
      await app.page.getByRole("menuitem", { name: itemOf(language) }).click();
      await app.page
        .getByRole("radio", { name: sharing[language]("linkProtection.factors.code") })
        .check();
    },
  };
}

export const stops: Stop[] = [
  { name: "runs", route: "/payroll/:companyId" },
  { name: "empty", route: "/payroll/:companyId", prepare: withoutRuns },
  { name: "rejected", route: "/payroll/:companyId", prepare: withUnsentRuns },
  {
    name: "late",
    route: "/payroll/:companyId",
    prepare: withUnsentRuns,
    act: (app, language) => app.button(texts[language]("banner.send")).click(),
  },
  {
    name: "lateHours",
    route: "/payroll/:companyId",
    prepare: withLateHours,
    act: (app, language) => app.button(texts[language]("banner.send")).click(),
  },
  {
    name: "references",
    route: "/payroll/:companyId",
    prepare: withoutReference,
    async act(app, language) {
      await app.button(fpsMessages[language]("fps.editCompany")).click();
      await app.page.getByRole("textbox").first().waitFor();
    },
  },
  { name: "outdated", route: "/payroll/:companyId", prepare: withOutdatedRuns },
  { name: "again", route: "/payroll/:companyId", prepare: withRunToMakeAgain },
  {
    name: "madeAgain",
    route: "/payroll/:companyId",
    prepare: withRunToMakeAgain,
    act: (app, language) => app.button(texts[language]("again.continue")).click(),
  },
  {
    name: "nextAfterRejected",
    route: "/payroll/:companyId/new",
    prepare: withUnsentRuns,
  },
  { name: "payslips", route: "/payroll/:companyId", act: showPayslips },
  {
    name: "rejectedPayslips",
    route: "/payroll/:companyId",
    prepare: withUnsentRuns,
    act: showPayslips,
  },
  {
    name: "payslip",
    route: "/payroll/:companyId",
    async act(app, language, desktop) {
      await showPayslips(app, language, desktop);
      await app.page.getByRole("rowheader", { name: "Amara Okafor", exact: true }).first().click();
    },
  },
  { ...RUN, name: "stored" },
  { name: "held", route: RUN.route, prepare: heldRun },
  shareStop("email", (language) => texts[language]("payRun.share.email")),
  shareStop("whatsapp", (language) => sharing[language]("documentsModule.sendWhatsapp.title")),
];
