/** Lets an account find and link, without an invitation, the employee records that carry its verified address. */
import type { DiscoveredItem, LinkView } from "@quorvex/contracts/phoneAccess";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import { isDuplicateKey, retryDuplicate } from "../../../platform/database/connection.ts";
import { countAttempt, unlocked } from "../../../platform/limits/lockout.ts";
import { isRecordId, isSameId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import type { Attempts } from "../../../records/phone/fields.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { MobileDiscoveredAttempts } from "../../../records/phone/mobileDiscoveredAttempts.ts";
import { MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { ANY_CASE } from "../../../records/workforce/employeeEmailIndex.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { NOT_FOUND, PhoneError, type PhoneRefusal } from "../phoneError.ts";
import { isSameEmail } from "./addresses.ts";
import { employeeNeeds, employeeProof, lockedError, wrongAnswerError } from "./answers.ts";
import {
  type AccountRef,
  createLink,
  LINK_TAKEN,
  linkedEmployeeIds,
  linkView,
  rememberNino,
} from "./links.ts";

const UNAUTHENTICATED: PhoneRefusal = [
  401,
  "MOBILE_UNAUTHENTICATED",
  "Oturum açmanız gerekiyor. / Please sign in.",
];

/** The account's records at companies whose employee app is on, whether linked or not. */
async function recordsOf(account: AccountRef, onlyId?: string) {
  const stored = await MobileAccounts.findById(account._id).select("email emailVerifiedAt").lean();
  if (!stored?.email || !stored.emailVerifiedAt) return [];
  const { email } = stored;
  const employees = await Employees.find({
    ...(onlyId && { _id: onlyId }),
    email: email.trim(),
    status: { $ne: "inactive" },
  })
    .collation(ANY_CASE)
    .select("companyId email dateStarted dateOfBirth nicNumber")
    .lean();
  const own = employees.filter((employee) => isSameEmail(employee.email, email));
  if (own.length === 0) return [];
  const companies = await companyReadModel()
    .find({
      _id: { $in: own.map(({ companyId }) => companyId) },
      "mobileSettings.employeeApp": true,
    })
    .select("companyName")
    .lean();
  return own.flatMap((employee) => {
    const company = companies.find(({ _id }) => isSameId(_id, employee.companyId));
    return company ? [{ employee, company }] : [];
  });
}

export async function discoveredCandidates({
  account,
}: {
  account: AccountRef;
}): Promise<DiscoveredItem[]> {
  const records = await recordsOf(account);
  const linked = await linkedEmployeeIds(records.map(({ employee }) => employee._id));
  return records
    .filter(({ employee }) => !linked.has(String(employee._id)))
    .map(({ employee, company }) => ({
      candidateId: String(employee._id),
      companyName: company.companyName ?? "",
      startMonth: isoDateInput(employee.dateStarted)?.slice(0, 7) ?? null,
      needs: employeeNeeds(employee),
    }));
}

/** Counts an attempt before its answer is checked. Returns the counter afterwards, or null when it is locked. */
export async function discCountFail(key: string): Promise<Attempts | null> {
  const now = new Date();
  const count = () =>
    MobileDiscoveredAttempts.findOneAndUpdate(
      { _id: key, ...unlocked("", now) },
      [{ $set: { expiresAt: new Date(now.getTime() + DAY_MS) } }, ...countAttempt("", now)],
      { upsert: true, updatePipeline: true, returnDocument: "after" },
    ).lean();
  // A locked counter doesn't match, so the upsert collides with it. The first collision can also be
  // with a parallel first attempt, which the retry tells apart.
  return retryDuplicate(count).catch((error: unknown) => {
    if (isDuplicateKey(error)) return null;
    throw error;
  });
}

interface Confirmation {
  account: AccountRef | null | undefined;
  candidateId: unknown;
  answers: unknown;
}

export async function confirmDiscovered({
  account,
  candidateId,
  answers,
}: Confirmation): Promise<{ link: LinkView }> {
  if (!account) throw new PhoneError(UNAUTHENTICATED);
  const [found] = isRecordId(candidateId) ? await recordsOf(account, candidateId) : [];
  if (!found) throw new PhoneError(NOT_FOUND);
  const { employee, company } = found;
  const taken = await MobileLinks.findOne({ employeeId: employee._id, status: "active" }).lean();
  // The phone confirms a job again if the answer was lost.
  if (taken && isSameId(taken.accountId, account._id)) return { link: linkView(taken) };
  if (taken) throw new PhoneError(LINK_TAKEN);

  const key = `${String(account._id)}:${String(employee._id)}`;
  const counter = await discCountFail(key);
  if (!counter) throw lockedError(await MobileDiscoveredAttempts.findById(key).lean());
  const verifiedBy = employeeProof(employee, answers);
  if (!verifiedBy) throw wrongAnswerError(counter);
  await MobileDiscoveredAttempts.deleteOne({ _id: key }).catch(
    logged("mobile links", "failed answers not cleared:"),
  );

  const link = await createLink({
    accountId: account._id,
    kind: "employee",
    companyId: company._id,
    employeeId: employee._id,
    status: "active",
    verifiedBy,
  });
  await rememberNino(account._id, employee.nicNumber);
  return { link: linkView(link) };
}
