/** The phone notifications that the payroll's own features raise. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type LiveApi, startLiveApi } from "../../../test/live.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { makeLink, notifiedTypes, LONG_QUEUE_TIMEOUT } from "../../../test/phone.ts";
import { reportingCompany } from "../../../test/reportableRuns.ts";
import { textFor } from "../../core/notifications/pushTexts.ts";
import { ensureP45 } from "../../documents/taxForms/p45Snapshots.ts";
import { ensureP60 } from "../../documents/taxForms/p60Snapshots.ts";
import { hmrcOutcome } from "../../hmrc/rti/hmrcNotify.ts";
import type { Submission } from "../../hmrc/rti/lifecycle/submissionRecords.ts";
import { scanCompanies } from "../../office/inbox/scanner/scanCompanies.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { MobileNotifications } from "../../records/phone/mobileNotifications.ts";

let api: LiveApi;

beforeAll(async () => {
  api = await startLiveApi(LONG_QUEUE_TIMEOUT);
});
afterAll(() => api.stop());

async function paidOn(payDate: string) {
  const { agent, company } = await reportingCompany();
  const employee = await makeEmployee(company, { taxCode: "1257L", payrollId: "7" });
  const payroll = {
    employee,
    payment: { taxCode: "1257L" },
    figuresToDate: { taxablePay: 900, totalTax: 10 },
    leavingDetails: { dateOfLeaving: "2026-03-27" },
  };
  const { run } = await makePayRun(company, { payDate, payrolls: [payroll] });
  return { agent, company, employee, run };
}

test("an employee hears of a P60 and a P45 when each first exists", async () => {
  const { agent, company, employee } = await paidOn("2026-03-27");
  const link = await makeLink({ companyId: company._id, employeeId: employee._id });
  await ensureP60(employee.id, agent.id, 2025);
  await expect.poll(() => notifiedTypes(link)).toEqual(["p60_ready"]);
  await ensureP60(employee.id, agent.id, 2025);
  await employee.set({ leavingDetails: { status: true, dateOfLeaving: "2026-03-27" } }).save();
  await ensureP45(employee.id, agent.id);
  await expect.poll(() => notifiedTypes(link)).toEqual(["p60_ready", "p45_ready"]);
});

test("employers who may see payments hear once of a PAYE payment and of a rejected run", async () => {
  const { company, run } = await paidOn("2026-09-30");
  const viewerWith = (...permissions: "view.payments"[]) =>
    makeLink({ companyId: company._id, role: "viewer", permissions });
  const links = [
    await viewerWith(),
    await viewerWith("view.payments"),
    await makeLink({ companyId: company._id }),
  ];
  // The desktop's item is raised on the 12th, and again with a higher stage on the 17th.
  for (const today of ["2026-10-12", "2026-10-17"])
    await scanCompanies({ only: [company._id], today });
  await hmrcOutcome(
    "fps",
    await PayrollBatches.findById(run._id).lean<Submission>().orFail(),
    "rejected",
  );
  const heard = ["hmrc_due_soon", "payrun_rejected"];
  await expect.poll(() => Promise.all(links.map(notifiedTypes))).toEqual([[], heard, heard]);
  const notice = await MobileNotifications.findOne({ type: "hmrc_due_soon" }).lean().orFail();
  expect(
    ["en", "tr"].map((language) => textFor(notice.type, language, notice.params)),
  ).toMatchObject([
    { body: "A PAYE payment is due on 22 Oct" },
    { body: "Bir PAYE ödemesinin son günü: 22 Eki" },
  ]);
  expect(textFor(notice.type, "en")).toMatchObject({ body: "A PAYE payment is due soon" });
});
