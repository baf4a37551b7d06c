/**
 * An email address belongs to one record. A new record takes it over from one that no longer needs it: that of the same
 * person, who has left this company, or one that was removed before it was ever in a pay run.
 */
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { idText } from "@quorvex/rules/rti/fieldText";
import { ninoRegex, normaliseNino } from "@quorvex/rules/rti/nino";
import type { Types } from "mongoose";
import { logged } from "../../../platform/log.ts";
import { pick } from "../../../platform/database/pick.ts";
import { isSameId } from "../../../platform/database/recordId.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { emailsMayRepeatElsewhere } from "../../../records/workforce/employeeEmailIndex.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";

export interface EmailHolder {
  _id: Types.ObjectId;
  email: string;
  /** The person with this NI number takes the address over; nobody if it is empty. */
  heir: string;
  /** Anybody takes it over. */
  isFree: boolean;
}

const FIELDS = [
  "companyId",
  "email",
  "nicNumber",
  "status",
  "deletedAt",
  "leavingDetails",
] as const;

/** The records because of which the database would refuse one of the addresses. */
export async function emailHolders(
  { _id: companyId, agentId }: Pick<CompanyRecord, "_id" | "agentId">,
  emails: readonly string[],
): Promise<EmailHolder[]> {
  const isPerCompany = await emailsMayRepeatElsewhere(Employees.collection);
  const holders = await pick(Employees, FIELDS).find({
    email: { $in: emails.filter(Boolean) },
    ...(isPerCompany && { companyId }),
  });
  const removed = holders.filter(isRemoved);
  const companies = { _id: { $in: removed.map((one) => idText(one.companyId)) }, agentId };
  const [paid, ofOffice] = await Promise.all([
    Payrolls.distinct("employee", { employee: { $in: removed.map(({ _id }) => _id) } }),
    Companies.distinct("_id", companies),
  ]);
  return holders.map((one) => {
    const hasLeftHere =
      one.status === "inactive" &&
      one.leavingDetails?.status === true &&
      isSameId(one.companyId, companyId);
    return {
      _id: one._id,
      email: one.email ?? "",
      heir: hasLeftHere ? normaliseNino(one.nicNumber) : "",
      isFree:
        isRemoved(one) &&
        !paid.some((id) => isSameId(id, one._id)) &&
        ofOffice.some((id) => isSameId(id, one.companyId)),
    };
  });
}

export function givesUpEmail({ heir, isFree }: EmailHolder, nino: unknown): boolean {
  return isFree || ninoRegex(nino)?.test(heir) === true;
}

/** Frees the new record's address. Returns how to give it back, or null if its holder still needs it. */
export async function takeEmailOver(
  company: CompanyRecord,
  { email = "", nicNumber }: EmployeeRecord,
): Promise<(() => Promise<void>) | null> {
  const holders = await emailHolders(company, [email]);
  if (!holders.every((holder) => givesUpEmail(holder, nicNumber))) return null;
  const _id = { $in: holders.map((holder) => holder._id) };
  await Employees.updateMany({ _id, email }, { $set: { email: "" } });
  return async () => {
    await Employees.updateMany({ _id, email: "" }, { $set: { email } }).catch(
      logged("employee create", "email address not given back:"),
    );
  };
}
