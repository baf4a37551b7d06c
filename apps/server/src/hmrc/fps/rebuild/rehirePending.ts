/**
 * Warns of a rehired employee whose previous leaving isn't reported yet. Only a warning: HMRC accepts the new
 * employment and shows both for a while.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { FpsEntry } from "@quorvex/contracts/fps";
import type { RehireWarning } from "@quorvex/contracts/fpsValidation";
import { idText, inBothLanguages, quotable, textOf } from "@quorvex/rules/rti/fieldText";
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import { ninoRegex, normaliseNino } from "@quorvex/rules/rti/nino";
import type { Types } from "mongoose";
import { leaverStatuses } from "../../../workforce/employees/payrollIds/leaverStatus.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { pick } from "../../../platform/database/pick.ts";
import { Employees } from "../../../records/workforce/employees.ts";

const RECORD_FIELDS = [
  "nicNumber",
  "pensionPayee",
  "payrollId",
  "leavingDetails",
] as const satisfies readonly (keyof Employee)[];

type EarlierRecord = Pick<Employee, (typeof RECORD_FIELDS)[number]> & { _id: Types.ObjectId };

interface Starter {
  entry: FpsEntry;
  payId: string;
  nino: RegExp;
}

function startersOf(employeeData: readonly FpsEntry[]): Starter[] {
  return employeeData.flatMap((entry) => {
    const nino = entry.starter?.startDate ? ninoRegex(entry.nino) : null;
    return nino ? [{ entry, payId: textOf(entry.payId).trim(), nino }] : [];
  });
}

/** The number without its suffix, which some records lack. */
function personOf(nino: unknown): string {
  return normaliseNino(nino).slice(0, 8);
}

function payIdOf({ payrollId }: Pick<Employee, "payrollId">): string {
  return textOf(payrollId).trim();
}

function warningOf({ entry, payId }: Starter, record: EarlierRecord): RehireWarning {
  const previousPayrollId = payIdOf(record);
  const previous = quotable(previousPayrollId) || "—";
  const name = quotable(`${entry.forename ?? ""} ${entry.surname}`.trim());
  const texts = {
    tr: `Yeniden işe alınan çalışanın önceki kaydının (${previous}) ayrılışı henüz HMRC'ye bildirilmedi: ${name}. Bu FPS gider; HMRC kısa süre iki açık istihdam görür. Önceki kaydın son bordrosunu da gönderin.`,
    en: `The leaving date of the rehired employee's previous record (${previous}) is not reported to HMRC yet: ${name}. This FPS goes; HMRC sees two open employments for a short time. Send the previous record's final payroll too.`,
  };
  const message = inBothLanguages(texts);
  return { code: "REHIRE_LEAVER_PENDING", payrollId: payId, previousPayrollId, ...texts, message };
}

type OwnRecord = Pick<Employee, "payrollId"> & { _id: Types.ObjectId };

/** For each starter, the other records of the same person and kind whose leaving isn't on this FPS. */
async function recordsBefore(
  starters: readonly Starter[],
  employeeData: readonly FpsEntry[],
  employees: readonly OwnRecord[],
  companyId: AnyId,
): Promise<EarlierRecord[][]> {
  const nicNumber = { $in: starters.map(({ nino }) => nino) };
  const records = await pick(Employees, RECORD_FIELDS)
    .find({ companyId, nicNumber })
    .sort({ _id: 1 });
  const ofPerson = groupBy(records, (record) => personOf(record.nicNumber));
  const ownIdOf = new Map(employees.map((employee) => [payIdOf(employee), idText(employee._id)]));
  const leaving = new Set(
    employeeData.flatMap(({ leavingDate, payId }) => (leavingDate ? [textOf(payId).trim()] : [])),
  );
  return starters.map(({ entry, payId }) => {
    const ownId = ownIdOf.get(payId);
    return (ofPerson.get(personOf(entry.nino)) ?? []).filter((record) => {
      const isOwn = ownId === undefined ? payIdOf(record) === payId : idText(record._id) === ownId;
      const isSameKind = (record.pensionPayee === true) === isYes(entry.occPenInd);
      return isSameKind && !isOwn && !leaving.has(payIdOf(record));
    });
  });
}

/** `employees` are the employee records of the FPS's payrolls. */
export async function rehirePendingWarnings(
  employeeData: readonly FpsEntry[],
  employees: readonly OwnRecord[],
  companyId: AnyId,
): Promise<RehireWarning[]> {
  const starters = startersOf(employeeData);
  if (starters.length === 0) return [];
  const before = await recordsBefore(starters, employeeData, employees, companyId);
  const ids = before.flat().map(({ _id }) => _id);
  const statuses = await leaverStatuses(ids, companyId);
  const isPending = ({ _id, leavingDetails }: EarlierRecord) => {
    const status = statuses.get(idText(_id));
    return status ? !status.reported : leavingDetails?.status === true;
  };
  return starters.flatMap((starter, index) => {
    const pending = before[index]?.find(isPending);
    return pending ? [warningOf(starter, pending)] : [];
  });
}
