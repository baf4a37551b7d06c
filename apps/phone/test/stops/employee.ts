/*
 * Lists the tour's stops for payslips, documents, a discovered job and the summary of a pay run,
 * including the employer's view of a payslip. Where an address contains an id, a function looks it
 * up or creates what is needed through the API before the page opens. An act then brings the
 * opened page to the state to be shown, often by waiting for a text that proves it is there.
 */
import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import { addSecondJob, PHONE_LOGINS } from "@quorvex/demo";
import { DEMO_TODAY } from "@quorvex/server/test/wholeSystem/system";
import { button, type PhoneApp, shown } from "../app.ts";
import { officeOf } from "../office.ts";
import type { Stop } from "../stop.ts";

const AREA = "(app)/employee";

/**
 * Signs in separately as the employee and takes the first payslip of the default employment, so it
 * relies on the list starting with the newest.
 */
async function newestPayslip(app: PhoneApp): Promise<string> {
  const phone = await app.signIn("employee");
  const { defaultLinkId } = await phone.data("GET /employments");
  const { items } = await phone.data<{ items: { pubId: string }[] }>(
    `GET /employments/${defaultLinkId}/payslips`,
  );
  return items[0]?.pubId ?? "";
}

/**
 * The ending is fixed when the list is built, but the id is looked up only when the tour passes in
 * the app. "/full" gives "/employee/payslips/<id>/full".
 */
const ownPayslip = (end: string) => async (app: PhoneApp) =>
  `/employee/payslips/${await newestPayslip(app)}${end}`;

/**
 * The employer opens the payslip that the employee login finds, and the address also has to say
 * whose it is: the id comes from that login, the employeeId from the office's record of Tom.
 */
const staffPayslip = (end: string) => async (app: PhoneApp) => {
  const tom = (await officeOf(app)).employees.find(({ firstName }) => firstName === "Tom");
  return `/employer/payslip/${await newestPayslip(app)}${end}?employeeId=${tom?._id as string}`;
};

const showsPdf: Stop["act"] = ({ page, t }) => shown(page, t("payslips.zoomHint")).waitFor();

export const stops: Stop[] = [
  { name: "employee home, for a leaver", route: AREA, as: "leaver" },
  { name: "payslips", route: `${AREA}/payslips`, as: "employee" },
  { name: "payslip", route: `${AREA}/payslips/[pubId]`, as: "employee", path: ownPayslip("") },
  {
    name: "payslip, download menu",
    route: `${AREA}/payslips/[pubId]`,
    as: "employee",
    path: ownPayslip(""),
    act: ({ page, t }) => button(page, t("payslips.downloadPdf")).click(),
  },
  {
    name: "payslip, share warning",
    route: `${AREA}/payslips`,
    as: "employee",
    async act({ page, t }) {
      // Holding the press for one and a half seconds makes it a long press, which opens the
      // actions instead of the payslip.
      await shown(page, "September").click({ delay: 1_500 });
      await button(page, t("payslips.share")).click();
      await shown(page, t("payslips.shareWarningTitle")).waitFor();
    },
  },
  {
    name: "payslip, in full",
    route: `${AREA}/payslips/[pubId]/full`,
    as: "employee",
    path: ownPayslip("/full"),
    act: showsPdf,
  },
  { name: "documents", route: `${AREA}/documents`, as: "employee" },
  { name: "documents, for a leaver", route: `${AREA}/documents`, as: "leaver" },
  {
    // The tour runs without the document site, which draws a P45. The employee's journeys open a real one.
    name: "document preview, of a missing P60",
    route: `${AREA}/documents/preview`,
    as: "employee",
    path: "/employee/documents/preview?taxYear=2020",
    async act(context) {
      const { page, t } = context;
      // The 404 is what this stop is about, so it is allowed before the wait; other problems still
      // count.
      context.allowProblem(/^404 POST .*preview/u);
      await button(page, t("common.retry")).waitFor();
    },
  },
  { name: "new job, none", route: `${AREA}/discovered`, as: "leaver" },
  {
    name: "new job",
    route: `${AREA}/discovered`,
    as: "employee",
    async path(app) {
      // The job is added to the shared demo data before the page opens. The stop without a new job
      // uses the leaver, whom this does not touch.
      await addSecondJob((await app.system.signIn()).api, PHONE_LOGINS.employee.email, DEMO_TODAY);
      return "/employee/discovered";
    },
  },
  {
    name: "staff payslip",
    route: "(app)/employer/payslip/[pubId]",
    as: "owner",
    path: staffPayslip(""),
  },
  {
    name: "staff payslip, in full",
    route: "(app)/employer/payslip/[pubId]/full",
    as: "owner",
    path: staffPayslip("/full"),
    act: showsPdf,
  },
  {
    name: "summary of a pay run",
    route: "(app)/employer/payruns/[batchId]/summary",
    as: "owner",
    // The summary exists once the office has shared the run.
    async path(app) {
      // Takes the first accepted run of the tax year and shares a small document for it as the
      // office. Only then is there a summary to open at the returned address.
      const { data, company } = await officeOf(app);
      const base = `/payroll/company/${company._id}`;
      const { runs } = await data<{ runs: PayRunTotals[] }>("GET", `${base}/runs?taxYear=2026`);
      const runId = runs.find(({ status }) => status === "accepted")?._id;
      await data("POST", `${base}/batch/${runId}/share-doc`, { html: "<h1>Pay run summary</h1>" });
      return `/employer/payruns/${runId}/summary`;
    },
    act: showsPdf,
  },
];
