/**
 * `backfill-payroll-ids`: for records that predate payroll-ID protection, fills the ledger, the ID that each
 * accepted payroll carried, and the ID that HMRC holds for each employee. Also clears the placeholder ID.
 */
import type { PayrollIdAtHmrc } from "@quorvex/contracts/employee";
import { companyPayeRef, isNewerHmrcRecord } from "@quorvex/rules/employment/payrollIdAtHmrc";
import type { CompanyRefFields } from "@quorvex/rules/rti/employerRefs";
import type { mongo } from "mongoose";
import { PayrollIdLedger } from "../../../records/workforce/payrollIdLedger.ts";
import { connect, countWritten, databaseUri, type Script } from "../../script.ts";
import { fillLedger } from "./ledger.ts";
import { EMPLOYEE_FIELDS, isPlaceholder, type OldEmployee, usableId } from "./oldEmployee.ts";
import { fillSentIds, type SentId, type SentIds } from "./sentIds.ts";

type NewRecord = Omit<PayrollIdAtHmrc, "payeRef" | "at">;

function isSameRecord(held: PayrollIdAtHmrc, sent: SentId): boolean {
  const timeOf = (date: Date | string | undefined): number => new Date(date ?? 0).getTime();
  return (
    held.source === "fps" &&
    held.id === sent.id &&
    (held.taxYearStart ?? null) === sent.taxYearStart &&
    timeOf(held.submittedAt) === timeOf(sent.submittedAt)
  );
}

/** What to store as the ID that HMRC holds; null if the employee's record should stay as it is. */
function newHmrcRecord(employee: OldEmployee, sent: SentId | undefined): NewRecord | null {
  const held = employee.payrollIdHmrc;
  if (sent) {
    if (held && isSameRecord(held, sent)) return null;
    // No PAYE reference is compared: an old FPS says nothing about a scheme that the company has joined since.
    return isNewerHmrcRecord(held, sent, "") ? { ...sent, source: "fps" } : null;
  }
  // A record that exists may carry `unknownOld` or `firstMonthAck`, which a guess must not overwrite.
  if (held || employee.starterType?.source !== "existing") return null;
  const id = usableId(employee.previousPayrollId?.oldId) || usableId(employee.payrollId);
  return id ? { id, source: "previous-software" } : null;
}

async function updateEmployees(
  db: mongo.Db,
  { newest, sentAsPlaceholder }: SentIds,
  payeRefs: ReadonlyMap<string, string>,
  apply: boolean,
) {
  const employees = db.collection<OldEmployee>("employees");
  const counts = { hmrcRecords: 0, placeholders: 0 };
  for await (const employee of employees.find({}, EMPLOYEE_FIELDS)) {
    const { _id, payrollId, payrollIdHmrc: held = null } = employee;
    const record = newHmrcRecord(employee, newest.get(String(_id)));
    if (record) {
      const payeRef = payeRefs.get(String(employee.companyId)) ?? "";
      const $set = { payrollIdHmrc: { ...record, payeRef, at: new Date() } };
      counts.hmrcRecords += await countWritten(apply, () =>
        employees.updateOne({ _id, payrollIdHmrc: held }, { $set }),
      );
    }
    if (isPlaceholder(payrollId) && !sentAsPlaceholder.has(String(_id))) {
      counts.placeholders += await countWritten(apply, () =>
        employees.updateOne({ _id, payrollId }, { $unset: { payrollId: "" } }),
      );
    }
  }
  return counts;
}

export async function run(db: mongo.Db, apply: boolean): Promise<void> {
  const companies = db
    .collection<CompanyRefFields>("companies")
    .find({}, { projection: { payeReference1: 1, payeReference2: 1 } });
  const payeRefs = new Map<string, string>();
  let ledgerRows = 0;
  for await (const company of companies) {
    const payeRef = companyPayeRef(company);
    payeRefs.set(String(company._id), payeRef);
    ledgerRows += await fillLedger(db, { company: company._id, payeRef }, apply);
  }
  const sentIds = await fillSentIds(db, apply);
  const { hmrcRecords, placeholders } = await updateEmployees(db, sentIds, payeRefs, apply);
  if (apply) {
    await PayrollIdLedger.createIndexes();
    await db
      .collection("employees")
      .createIndex({ "payrollIdInFlight.batch": 1 }, { sparse: true }, {});
  }
  console.log(`Ledger rows: ${ledgerRows}`);
  console.log(`Payrolls given their sent ID: ${sentIds.filled}`);
  console.log(`Employees given the ID that HMRC holds: ${hmrcRecords}`);
  console.log(`Placeholder IDs cleared: ${placeholders}`);
  console.log(apply ? "Applied." : "Dry run: nothing written. Add --apply to write.");
}

export const backfillPayrollIds: Script = {
  async run(args) {
    await run(await connect(databaseUri.fromAnyVariable()), args.includes("--apply"));
    return 0;
  },
  onError(error) {
    console.error(error);
    return 1;
  },
};
