/** Creates and sends pay runs as the desktop does: loads the rows, calculates each payment, and posts the figures. */
import { setTimeout as delay } from "node:timers/promises";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry, SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { ListedPayroll, PayRunDetail, PayslipEmployee } from "@quorvex/contracts/payRunViews";
import type { TaxYearConfig, TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { poundsOf } from "@quorvex/rules/money/pounds";
import { calculatePayment } from "@quorvex/rules/pay/calculatePayment";
import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Api } from "./api.ts";
import type { Client } from "./office.ts";

interface DataResponse<Data> {
  data: Data;
}

const POLL_MS = 250;
const HMRC_TIMEOUT_MS = 60_000;

/** The facts needed to calculate each employee's pay, leavers included. */
export async function payrollRows({ bureau, companyId }: Client): Promise<PayrollCreateRow[]> {
  const path = `/employees/company/${companyId}/payroll-create`;
  return (await bureau.call<DataResponse<PayrollCreateRow[]>>("GET", path)).data;
}

/** The rates of every tax year that the API has. */
async function taxYearRates(api: Api): Promise<TaxYearRates> {
  type Year = DataResponse<{ taxYear: string; config: TaxYearConfig; availableYears: string[] }>;
  const { data: current } = await api.call<Year>("GET", "/tax-config");
  const years = await Promise.all(
    current.availableYears.map((label) => api.call<Year>("GET", `/tax-config/${label}`)),
  );
  return Object.fromEntries(years.map(({ data }) => [data.taxYear, data.config]));
}

function usualPay({ salaryType, fixedSalary = 0, hoursTotal, hourlyPrice }: PayrollCreateRow) {
  return salaryType === "hourly"
    ? { salaryType, workingHours: hoursTotal, hourlyPrice }
    : { salaryType, fixedSalary: poundsOf(Math.round((fixedSalary * 100) / 12)) };
}

function withFigures(
  row: PayrollCreateRow,
  entry: PayRunEntry,
  rates: TaxYearRates,
): SentPayRunEntry {
  const result = calculatePayment(row, entry, rates);
  if (result.ok) return { ...entry, ...result.figures };
  throw new Error(`${row.firstName} ${row.lastName}: ${JSON.stringify(result.errors)}`);
}

/** Calculates a month's usual pay for every active employee. `typed` adds what a clerk would enter in a row. */
export async function workOut(
  client: Client,
  paymentDate: Day,
  typed: (row: PayrollCreateRow) => Partial<PayRunEntry> = () => ({}),
): Promise<SentPayRunEntry[]> {
  const [rows, rates] = await Promise.all([payrollRows(client), taxYearRates(client.bureau)]);
  const employed = rows.filter(({ status }) => status === "active");
  return employed.map((row) => {
    const employeeId = idText(row._id);
    const entry = { employeeId, paymentDate, salaryDetails: usualPay(row), ...typed(row) };
    return withFigures(row, entry, rates);
  });
}

/** Links, PDFs and the phone app show a payslip as the desktop drew it, so the desktop sends one for every payroll. */
export async function sendPayslips({ bureau, companyId }: Client, runId: string): Promise<void> {
  const base = `/payroll/company/${companyId}`;
  const { data: run } = await bureau.call<DataResponse<PayRunDetail>>(
    "GET",
    `${base}/batch/${runId}`,
  );
  type Records = DataResponse<{
    payrolls: { employee: PayslipEmployee; payrolls: ListedPayroll[] }[];
  }>;
  const { data } = await bureau.call<Records>("GET", `${base}?run=${run.batch.batchId}&limit=1000`);
  const items = data.payrolls.flatMap(({ employee, payrolls }) =>
    payrolls.map((payroll) => ({
      payrollId: idText(payroll._id),
      html: generatePayslipHtmlString({ payroll, employee, company: run.company }),
    })),
  );
  await bureau.call("PUT", `${base}/batch/${runId}/payslip-html`, { items });
}

/** Returns the run's id. */
export async function createPayRun(
  { bureau, companyId }: Client,
  paymentDate: Day,
  employees: readonly SentPayRunEntry[],
): Promise<string> {
  const { data } = await bureau.call<DataResponse<{ batch: { _id: string } }>>(
    "POST",
    `/payroll/company/${companyId}/multi`,
    { employees, paymentDate, multi: true },
  );
  return data.batch._id;
}

/** Submits a ready run and waits for HMRC's answer. Throws with the API's reason if the run was not sent. */
export async function sendPayRun(
  { bureau, companyId }: Client,
  runId: string,
): Promise<"accepted" | "rejected"> {
  const path = `/payroll/company/${companyId}/batch/${runId}`;
  await bureau.call("POST", `${path}/submit`);
  const sentAt = Date.now();
  while (Date.now() - sentAt < HMRC_TIMEOUT_MS) {
    type State = DataResponse<{ submissionStatus: SubmissionStatus; lastError: string | null }>;
    const { data } = await bureau.call<State>("GET", `${path}/poll-status`);
    const { submissionStatus: state, lastError } = data;
    if (state === "accepted" || state === "rejected") return state;
    if (state === "draft" || (state === "ready" && lastError)) {
      throw new Error(`the pay run was not sent: ${lastError ?? "it has to be checked again"}`);
    }
    await delay(POLL_MS);
  }
  throw new Error("HMRC has not answered");
}
