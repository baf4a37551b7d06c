/**
 * After HMRC has accepted a run, the forms that were given out to its employees get the figures that HMRC has. They keep
 * their ids, so that links and the phone show the new figures.
 */
import { isDeepStrictEqual } from "node:util";
import type { RecordId } from "@quorvex/contracts/employee";
import type { P45Data } from "@quorvex/contracts/p45";
import type { P60Figures } from "@quorvex/contracts/p60";
import { buildP45Data, checkP45Readiness, selectP45Payroll } from "@quorvex/rules/employment/p45";
import { buildP60Data, checkP60 } from "@quorvex/rules/employment/p60";
import { idText } from "@quorvex/rules/rti/fieldText";
import { clock } from "../../platform/clock.ts";
import { type AnyId, isSameId } from "../../platform/database/recordId.ts";
import { logged } from "../../platform/log.ts";
import { type P45Document, P45Documents } from "../../records/documents/p45Documents.ts";
import { type P60Document, P60Documents } from "../../records/documents/p60Documents.ts";
import { OCCUPYING, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { entriesOf, withdrawP45 } from "../../workforce/employees/leaving/storedP45.ts";
import { taxYearStartOf } from "../../workforce/payrollHistory/priorPayrolls.ts";
import { payrollsOfRun } from "../../workforce/payrollHistory/runLink.ts";
import { countingPayrolls, type FormSubject } from "./formSubject.ts";

const P45_FIGURES = [
  "leavingDate",
  "taxCode",
  "weekMonth1",
  "lastEntries",
  "thisEmployment",
] as const satisfies (keyof P45Data)[];

const P60_FIGURES = [
  "previous",
  "thisEmployment",
  "total",
  "taxCode",
  "weekMonth1",
  "ni",
  "studentLoan",
  "postgradLoan",
  "statutory",
  "lastPayDate",
] as const satisfies (keyof P60Figures)[];

/** The figures to write, or null if the form has them already. */
function newFigures<Form>(
  figures: readonly (keyof Form)[],
  stored: Form,
  made: Form,
): Record<string, unknown> | null {
  const figuresOf = (form: Form) => Object.fromEntries(figures.map((name) => [name, form[name]]));
  // As the database stores them, without what is undefined.
  const [before, after] = [stored, made].map((form): unknown =>
    JSON.parse(JSON.stringify(figuresOf(form))),
  );
  return isDeepStrictEqual(before, after) ? null : entriesOf(figuresOf(made));
}

async function renewP45(subject: FormSubject, { _id, data }: P45Document): Promise<void> {
  const { employee, company } = subject;
  // Earlier releases kept the P45 when the leaving was cancelled.
  if (employee.leavingDetails?.status !== true) return withdrawP45(subject);
  const payroll = selectP45Payroll(employee, await countingPayrolls(subject, OCCUPYING));
  if (!payroll || !checkP45Readiness(employee, payroll, company).ready) return;
  // An earlier run was accepted. The final one renews the form once HMRC has it.
  const accepted = await countingPayrolls(subject, ["accepted"]);
  if (!accepted.some(({ _id: id }) => isSameId(id, payroll._id))) return;
  const made = buildP45Data(employee, payroll, company, new Date());
  const $set = newFigures<P45Data>(P45_FIGURES, data, made);
  if ($set) await P45Documents.updateOne({ _id }, { $set });
}

async function renewP60(subject: FormSubject, { _id, data, taxYear }: P60Document): Promise<void> {
  const { employee, company } = subject;
  const payrolls = await countingPayrolls(subject, ["accepted"]);
  const check = checkP60(employee, company, payrolls, taxYear, clock.today());
  if (!check.ok) return;
  const made = buildP60Data(employee, company, check.finalPayroll, taxYear);
  const $set = newFigures<P60Figures>(P60_FIGURES, data, made);
  if ($set) await P60Documents.updateOne({ _id }, { $set });
}

export async function renewForms(accepted: { _id: AnyId; company: RecordId }): Promise<void> {
  const { _id, company: companyId } = accepted;
  const run = await PayrollBatches.findOne({ _id, company: companyId }).select("batchId").lean();
  if (!run) return;
  const paid = await Payrolls.find(payrollsOfRun(run))
    .select("employee payment.paymentDate payment.period")
    .lean();
  const employee = { $in: paid.map((payroll) => idText(payroll.employee)) };
  const given = { company: idText(companyId), employee };
  const taxYear = { $in: [...new Set(paid.flatMap((payroll) => taxYearStartOf(payroll) ?? []))] };
  const [p45s, p60s, company] = await Promise.all([
    P45Documents.find(given).lean(),
    P60Documents.find({ ...given, taxYear }).lean(),
    Companies.findById(given.company),
  ]);

  /** One form that can't be made must not keep the others from being renewed. */
  async function renewEach<Form extends P45Document | P60Document>(
    forms: readonly Form[],
    renew: (subject: FormSubject, form: Form) => Promise<void>,
  ): Promise<void> {
    for (const form of forms) {
      const record = await Employees.findById(form.employee);
      if (!record || !company) continue;
      const failed = logged("tax forms", `${String(form._id)} not renewed:`);
      await renew({ employee: record, company }, form).catch(failed);
    }
  }
  await renewEach(p45s, renewP45);
  await renewEach(p60s, renewP60);
}
