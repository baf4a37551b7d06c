/**
 * Somebody who comes back while HMRC doesn't know yet that the job before has ended. HMRC accepts the new employment
 * and shows two for a while, so this is only pointed out.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { FpsEntry } from "@quorvex/contracts/fps";
import type { RehireWarning } from "@quorvex/contracts/fpsValidation";
import { idText, inBothLanguages, quotable, textOf } from "@quorvex/rules/rti/fieldText";
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import { ninoRegex, normaliseNino } from "@quorvex/rules/rti/nino";
import type { Types } from "mongoose";
import { leaverStatuses } from "../../employees/payrollIds/leaverStatus.ts";
import { groupBy } from "../../platform/groupBy.ts";
import type { AnyId } from "../../platform/recordId.ts";
import { Employees } from "../../records/employees.ts";

/**
 * Serves both as the query's selection and as the source of `EarlierRecord`, so a field dropped
 * here also leaves the type.
 */
const RECORD_FIELDS = [
  "nicNumber",
  "pensionPayee",
  "payrollId",
  "leavingDetails",
] as const satisfies readonly (keyof Employee)[];

type EarlierRecord = Pick<Employee, (typeof RECORD_FIELDS)[number]> & { _id: Types.ObjectId };

/**
 * An FPS entry with a start date and a usable NI number; the pattern finds the person's other
 * records.
 */
interface Starter {
  entry: FpsEntry;
  payId: string;
  nino: RegExp;
}

function startersOf(employeeData: readonly FpsEntry[]): Starter[] {
  return employeeData.flatMap((entry) => {
    // Entries without a start date, or whose NI number gives no pattern, are left out and never
    // lead to a warning.
    const nino = entry.starter?.startDate ? ninoRegex(entry.nino) : null;
    return nino ? [{ entry, payId: textOf(entry.payId).trim(), nino }] : [];
  });
}

/** The number without its suffix, which some records lack. */
function personOf(nino: unknown): string {
  // "AB123456C" and "AB123456" both come to "AB123456", so they count as one person.
  return normaliseNino(nino).slice(0, 8);
}

/**
 * Trimmed like the entries' pay ids, so that the two can be compared as text.
 */
function payIdOf({ payrollId }: Pick<Employee, "payrollId">): string {
  return textOf(payrollId).trim();
}

function warningOf({ entry, payId }: Starter, record: EarlierRecord): RehireWarning {
  const previousPayrollId = payIdOf(record);
  const previous = quotable(previousPayrollId) || "—";
  // A missing forename leaves no stray space: the name is then the surname alone.
  const name = quotable(`${entry.forename ?? ""} ${entry.surname}`.trim());
  const texts = {
    tr: `Yeniden işe alınan çalışanın önceki kaydının (${previous}) ayrılışı henüz HMRC'ye bildirilmedi: ${name}. Bu FPS gider; HMRC kısa süre iki açık istihdam görür. Önceki kaydın son bordrosunu da gönderin.`,
    en: `The leaving date of the rehired employee's previous record (${previous}) is not reported to HMRC yet: ${name}. This FPS goes; HMRC sees two open employments for a short time. Send the previous record's final payroll too.`,
  };
  const message = inBothLanguages(texts);
  return { code: "REHIRE_LEAVER_PENDING", payrollId: payId, previousPayrollId, ...texts, message };
}

/** `employees` are the records of the FPS's payrolls. */
export async function rehirePendingWarnings(
  employeeData: readonly FpsEntry[],
  employees: readonly (Pick<Employee, "payrollId"> & { _id: Types.ObjectId })[],
  companyId: AnyId,
): Promise<RehireWarning[]> {
  const starters = startersOf(employeeData);
  // An FPS without starters costs no query.
  if (starters.length === 0) return [];
  // The fixed order keeps the choice steady when a person has several earlier records, as the
  // warning names the first pending one.
  const records = await Employees.find({
    companyId,
    nicNumber: { $in: starters.map(({ nino }) => nino) },
  })
    .select([...RECORD_FIELDS])
    .sort({ _id: 1 })
    .lean<EarlierRecord[]>();
  // Leads from a pay id on the FPS to the employee record it belongs to, so a starter's own record
  // can be told from earlier ones.
  const ownIdOf = new Map(employees.map((employee) => [payIdOf(employee), idText(employee._id)]));
  // Pay ids whose leaving date goes out in this same FPS; their records need no warning.
  const leaving = new Set(
    employeeData.flatMap(({ leavingDate, payId }) => (leavingDate ? [textOf(payId).trim()] : [])),
  );
  const ofPerson = groupBy(records, ({ nicNumber }) => personOf(nicNumber));
  const earlierOf = ({ entry, payId }: Starter): EarlierRecord[] =>
    (ofPerson.get(personOf(entry.nino)) ?? []).filter((record) => {
      const ownId = ownIdOf.get(payId);
      // The record id decides where it is known. Otherwise the payroll id has to: a record with
      // the starter's own pay id is then taken as its own.
      const isOwn = ownId === undefined ? payIdOf(record) === payId : idText(record._id) === ownId;
      // A pension and a job are separate employments, so a pension starter is compared with
      // pension records and a job starter with job records.
      const isSameKind = (record.pensionPayee === true) === isYes(entry.occPenInd);
      return isSameKind && !isOwn && !leaving.has(payIdOf(record));
    });
  const pairs = starters.map((starter) => ({ starter, earlier: earlierOf(starter) }));
  // The ids of all starters are gathered first, so one call fetches every status.
  const ids = pairs.flatMap(({ earlier }) => earlier.map(({ _id }) => _id));
  const statuses = await leaverStatuses(ids, companyId);
  return pairs.flatMap(({ starter, earlier }) => {
    const pending = earlier.find((record) => {
      const status = statuses.get(idText(record._id));
      // A reported leaving is never pending. With a status that isn't reported, the record is
      // pending; with no status at all, it is pending just when the record itself is marked as
      // left. Somebody still employed in the earlier job, with no status, therefore raises
      // nothing.
      return !status?.reported && (status !== undefined || record.leavingDetails?.status === true);
    });
    // At most one warning per starter, even if several earlier records are pending.
    return pending ? [warningOf(starter, pending)] : [];
  });
}
