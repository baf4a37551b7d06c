/**
 * Tracks data reported to HMRC only once: starter, partner, passport and pension payment. Payrolls are marked
 * when their FPS is sent, and employee records are updated when HMRC accepts it.
 */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { PENSION_LISTS } from "@quorvex/rules/pensions/pensionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import { partnerKeyOf, passportKeyOf } from "@quorvex/rules/rti/sentOnce";
import type { AnyBulkWriteOperation } from "mongoose";
import type { FpsRebuild, SentOnce } from "../fps/rebuild/rebuildBatchFps.ts";
import { payrollsOfRun } from "../../workforce/payrollHistory/runLink.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { pick, type Picked } from "../../platform/database/pick.ts";

/**
 * markWhatIsSent sets or removes every field in this list, and SENT_FIELDS is derived from it. A
 * mark added here must also get a value in markWhatIsSent, which the Marks type enforces.
 */
const MARKS = [
  "starterReported",
  "partnerReported",
  "partnerReportedKey",
  "passportReported",
  "passportReportedKey",
] as const satisfies readonly (keyof PayrollPayment)[];
const SENT_FIELDS = ["employee", ...MARKS.map((mark) => `payment.${mark}` as const)] as const;

type Marks = Pick<PayrollPayment, (typeof MARKS)[number]>;

/**
 * Looks up keys by the text of the payroll ID, since two ID objects with the same value would be
 * different Map keys. If an ID occurs twice, the last key wins.
 */
function keys(items: readonly SentOnce[]): ReadonlyMap<string, string> {
  return new Map(items.map(({ id, key }) => [idText(id), key]));
}

/** Marks on each payroll what this FPS reports for it, replacing the marks of an earlier attempt. */
export async function markWhatIsSent(company: RecordId, fps: FpsRebuild): Promise<void> {
  const starters = new Set(fps.starterPayrollIds);
  const partners = keys(fps.partnerPayrolls);
  const passports = keys(fps.passportPayrolls);
  const writes = fps.payrolls.map(({ _id }): AnyBulkWriteOperation<Payroll> => {
    const id = idText(_id);
    // False becomes undefined, so that an absent mark is removed and not stored as false. A
    // payroll listed only among the partners gets partnerReported and its key, and loses the other
    // three marks.
    const marks: Marks = {
      starterReported: starters.has(id) || undefined,
      partnerReported: partners.has(id) || undefined,
      partnerReportedKey: partners.get(id),
      passportReported: passports.has(id) || undefined,
      passportReportedKey: passports.get(id),
    };
    const fields = MARKS.map((mark) => [`payment.${mark}`, marks[mark]] as const);
    const $set = Object.fromEntries(fields.filter(([, value]) => value !== undefined));
    const missing = fields.filter(([, value]) => value === undefined);
    // An undefined value would be left out of the update.
    const $unset = Object.fromEntries(missing.map(([field]) => [field, 1]));
    // The company is part of the filter, so a payroll of another company isn't touched.
    return { updateOne: { filter: { _id, company }, update: { $set, $unset } } };
  });
  // Unordered, so one failing write doesn't keep the others from being tried.
  if (writes.length > 0) await Payrolls.bulkWrite(writes, { ordered: false });
}

type Sent = Picked<Payroll, (typeof SENT_FIELDS)[number]>;

/**
 * Ties the marks on a payroll to the flag on its employee, so that noteToldOnce can treat partners
 * and passports alike. The first two names are payment fields, the third is an employee field.
 */
interface ToldOnce {
  reported: "partnerReported" | "passportReported";
  reportedKey: "partnerReportedKey" | "passportReportedKey";
  sent: "partnerDetailsSent" | "passportSent";
  /** The employee fields that the key is built from. */
  fields: readonly ToldField[];
  keyOf: (employee: Picked<Employee, ToldField>) => string;
}

/**
 * Has to cover whatever partnerKeyOf reads. These fields are both loaded and put in the write's
 * filter, so a change to one left out would go unnoticed.
 */
const PARTNER_FIELDS = [
  "partnerDetails.nino",
  "partnerDetails.forename",
  "partnerDetails.initials",
  "partnerDetails.surname",
  "sharedParentalPay.startDate",
] as const;
type ToldField = (typeof PARTNER_FIELDS)[number] | "passportNo";

const PARTNER: ToldOnce = {
  reported: "partnerReported",
  reportedKey: "partnerReportedKey",
  sent: "partnerDetailsSent",
  fields: PARTNER_FIELDS,
  keyOf: partnerKeyOf,
};
const PASSPORT: ToldOnce = {
  reported: "passportReported",
  reportedKey: "passportReportedKey",
  sent: "passportSent",
  fields: ["passportNo"],
  keyOf: passportKeyOf,
};

/**
 * Follows a dotted path. With no partnerDetails on the record, "partnerDetails.nino" gives
 * undefined instead of throwing.
 */
function valueAt(record: object, path: string): unknown {
  return path
    .split(".")
    .reduce<unknown>((value, name) => (value as Record<string, unknown> | null)?.[name], record);
}

/**
 * Compare-and-set: marks an employee only if the record still has the values sent, so that a correction goes
 * on the next FPS.
 */
async function noteToldOnce(payrolls: readonly Sent[], told: ToldOnce): Promise<void> {
  // Maps each employee to the key that was sent. Payrolls without the mark are skipped.
  const sent = new Map(
    payrolls
      .filter(({ payment }) => payment?.[told.reported] === true)
      .map(({ employee, payment }) => [idText(employee), payment?.[told.reportedKey]]),
  );
  if (sent.size === 0) return;
  const employees = await pick(Employees, told.fields).find({ _id: { $in: [...sent.keys()] } });
  // The first of two checks: a correction made before this read gives another key, and the
  // employee is passed over.
  const writes = employees
    .filter((employee) => told.keyOf(employee) === sent.get(String(employee._id)))
    .map((employee): AnyBulkWriteOperation<Employee> => {
      // The second check catches a correction between the read and the write, because the filter
      // repeats the values read. A missing value becomes null, which in a MongoDB filter matches
      // both null and an absent field; undefined wouldn't state that condition reliably.
      const asRead = told.fields.map((field) => [field, valueAt(employee, field) ?? null] as const);
      const filter = { _id: employee._id, ...Object.fromEntries(asRead) };
      return { updateOne: { filter, update: { $set: { [told.sent]: true } } } };
    });
  if (writes.length > 0) await Employees.bulkWrite(writes, { ordered: false });
}

async function noteStarts(company: RecordId, payrolls: readonly Sent[]): Promise<void> {
  // Relies on the marks left at sending, so a starter that this FPS didn't report stays unmarked.
  const started = payrolls.filter(({ payment }) => payment?.starterReported === true);
  if (started.length === 0) return;
  await Employees.updateMany(
    { _id: { $in: started.map(({ employee }) => employee) }, companyId: company },
    { $set: { "starterType.isSended": true } },
  );
}

/**
 * $elemMatch finds employees with a payment linked to these payrolls, and the array filter then
 * marks just the linked entries. Of two lump sums, one linked to this run and one not yet paid,
 * only the first is flagged.
 */
async function notePensionPayments(company: RecordId, payrolls: readonly Sent[]): Promise<void> {
  const linked = { payrollId: { $in: payrolls.map(({ _id }) => _id) } };
  await Promise.all(
    PENSION_LISTS.map((list) =>
      Employees.updateMany(
        { companyId: company, [list]: { $elemMatch: linked } },
        { $set: { [`${list}.$[paid].isSended`]: true } },
        { arrayFilters: [{ "paid.payrollId": linked.payrollId }] },
      ),
    ),
  );
}

/** Call when HMRC has accepted the run's FPS. Idempotent. */
export async function noteWhatHmrcKnows(
  run: Pick<PayrollBatch, "batchId"> & { _id: RecordId },
  company: RecordId,
): Promise<void> {
  const ofRun = payrollsOfRun(run);
  // The writes here and in the helpers set flags to true, so after a failure halfway the whole
  // sequence can be run again.
  await Payrolls.updateMany(ofRun, { $set: { "hmrc.submitted": true } });
  // Reads back the marks that markWhatIsSent left, since the FPS itself isn't passed in.
  const payrolls = await pick(Payrolls, SENT_FIELDS).find(ofRun);
  await noteStarts(company, payrolls);
  await noteToldOnce(payrolls, PARTNER);
  await noteToldOnce(payrolls, PASSPORT);
  await notePensionPayments(company, payrolls);
}
