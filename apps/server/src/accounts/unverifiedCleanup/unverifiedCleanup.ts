/**
 * Deletes accounts that are still unconfirmed after a week and hold nothing but the empty company from
 * registration. Others are kept, with the reason in the result. One run at a time, in the queue worker.
 */
import type { Types } from "mongoose";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import { settings } from "../../platform/settings.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { EmailOutbox } from "../../records/core/emailOutbox.ts";
import { EmailVerifyTokens } from "../../records/accounts/emailVerifyTokens.ts";
import { PasswordResetTokens } from "../../records/accounts/passwordResetTokens.ts";
import { Users } from "../../records/accounts/users.ts";
import { WAITING } from "../emailVerification/confirmationLinks.ts";
import {
  type Candidate,
  type Checked,
  keepReasons,
  referencesTo,
  type Scan,
} from "./keepReasons.ts";
import { modelRefPaths, scannedCollections } from "./references.ts";

type Id = Types.ObjectId;

const AGE_DAYS = 7;
const DAY_MS = 24 * 60 * 60_000;
const PAGE = 500;
/** Well inside the 30 minutes of the job's lock. */
const TIME_BUDGET_MS = 20 * 60_000;
const log = logFor("unverified-cleanup");

export interface SweepOptions {
  now?: Date;
  dryRun?: boolean;
  budgetMs?: number;
}

export interface SweepResult {
  dryRun: boolean;
  /** Candidates looked at. */
  checked: number;
  /** Accounts that hold nothing. */
  deletable: string[];
  deleted: number;
  kept: { id: string; reason: string }[];
  /** The rest is looked at in the next run. */
  stoppedEarly: boolean;
  error?: string;
  /** Record files that failed to load. Without them a reference could be missed. */
  modelLoadFailed?: readonly string[];
  /** Accounts that were deleted but whose company is still to be deleted. */
  unfinished?: number;
}

function candidateFilter(now: Date) {
  return { ...WAITING, createdAt: { $lt: new Date(now.getTime() - AGE_DAYS * DAY_MS) } };
}

/** Links and mails hold the address. */
async function deleteOwnRows(userId: Id): Promise<void> {
  await EmailVerifyTokens.deleteMany({ userId });
  await PasswordResetTokens.deleteMany({ accountModel: "Users", accountId: userId });
  await EmailOutbox.deleteMany({ agentId: userId, kind: "system" });
}

async function deleteMarkedCompany(_id: Id, account: Id): Promise<void> {
  await Companies.deleteOne({ _id, unverifiedDeleteOf: account, owner: true });
}

async function removeMark(_id: Id): Promise<void> {
  await Companies.updateOne({ _id }, { $unset: { unverifiedDeleteOf: 1 } });
}

/** Marks the company, so that the next run can finish the deletion if this one is interrupted. */
async function mark(_id: Id, account: Id): Promise<boolean> {
  const own = { _id, agentId: account, owner: true };
  return (await Companies.updateOne(own, { unverifiedDeleteOf: account })).matchedCount === 1;
}

/** False if the account or its company has changed since it was checked. */
async function deleteAccount({ candidate, ownCompany }: Checked, now: Date): Promise<boolean> {
  const { _id } = candidate;
  if (ownCompany && !(await mark(ownCompany, _id))) return false;
  const { deletedCount } = await Users.deleteOne({ _id, ...candidateFilter(now) });
  if (deletedCount === 0 && ownCompany) await removeMark(ownCompany);
  return deletedCount === 1;
}

/** The audit entry omits the e-mail address, which the deletion is meant to erase. */
async function logDeletion({ type, createdAt, _id }: Candidate, company: Id | null): Promise<void> {
  await auditLog({
    action: ACTIONS.AUTH_UNVERIFIED_ACCOUNT_DELETED,
    category: "Auth",
    actorIdOverride: _id,
    agentId: _id,
    companyId: company,
    entity: { type: "User", id: _id, name: "Unconfirmed account" },
    meta: {
      userType: type,
      createdAt,
      companyId: company?.toHexString() ?? null,
      ageDays: AGE_DAYS,
    },
  });
}

async function deleteRest({ candidate, ownCompany }: Checked): Promise<void> {
  await deleteOwnRows(candidate._id);
  if (ownCompany) await deleteMarkedCompany(ownCompany, candidate._id);
  await logDeletion(candidate, ownCompany);
}

/** A failure affects only this account. The mark on its company lets the next run finish the deletion. */
async function settle(checked: Checked, now: Date, result: SweepResult): Promise<void> {
  const id = checked.candidate._id.toHexString();
  const keep = (reason: string) => result.kept.push({ id, reason });
  result.checked += 1;
  if (checked.reason) return void keep(checked.reason);
  if (result.dryRun) return void result.deletable.push(id);
  try {
    if (!(await deleteAccount(checked, now))) return void keep("changed");
  } catch (error) {
    log.error(`${id} not deleted: ${codeOf(error)}`);
    return void keep("error");
  }
  result.deletable.push(id);
  result.deleted += 1;
  try {
    await deleteRest(checked);
  } catch (error) {
    log.error(`${id} deleted, its company not yet: ${codeOf(error)}`);
    result.unfinished = (result.unfinished ?? 0) + 1;
  }
}

async function finishOne(company: Id, account: Id, scan: Scan): Promise<void> {
  const isNeeded =
    (await Users.exists({ _id: account })) !== null ||
    (await referencesTo([company], scan, { users: [], companies: [company] })).size > 0;
  if (isNeeded) return removeMark(company);
  await deleteOwnRows(account);
  await deleteMarkedCompany(company, account);
}

/** Finishes the companies whose account an interrupted run was deleting. */
async function finishInterrupted(scan: Scan): Promise<void> {
  const marked = await Companies.find({ unverifiedDeleteOf: { $type: "objectId" } })
    .select("unverifiedDeleteOf")
    .lean();
  for (const { _id, unverifiedDeleteOf: account } of marked) {
    if (account) await finishOne(_id, account, scan);
  }
}

function nextPage(now: Date, after: Id | undefined): Promise<Candidate[]> {
  return Users.find({ ...candidateFilter(now), ...(after && { _id: { $gt: after } }) })
    .sort({ _id: 1 })
    .limit(PAGE)
    .select("email type status createdAt")
    .lean<Candidate[]>();
}

/**
 * Returns the page's last id if there may be another page. Checks the whole page before deleting anything.
 */
async function sweepPage(
  page: readonly Candidate[],
  scan: Scan,
  now: Date,
  result: SweepResult,
): Promise<Id | undefined> {
  for (const checked of await keepReasons(page, scan)) {
    await settle(checked, now, result);
  }
  return page.length === PAGE ? page.at(-1)?._id : undefined;
}

async function sweepPages(scan: Scan, now: Date, result: SweepResult): Promise<void> {
  let last: Id | undefined;
  do {
    if (Date.now() >= scan.deadline) {
      result.stoppedEarly = true;
      return;
    }
    // Pages by id, so that kept accounts never hide later ones.
    last = await sweepPage(await nextPage(now, last), scan, now, result);
  } while (last);
}

export async function sweep(options: SweepOptions = {}): Promise<SweepResult> {
  const { now = new Date(), dryRun = false, budgetMs = TIME_BUDGET_MS } = options;
  const scan = { collections: await scannedCollections(), deadline: Date.now() + budgetMs };
  const { failed } = await modelRefPaths();
  const result: SweepResult = {
    dryRun: dryRun || failed.length > 0,
    checked: 0,
    deletable: [],
    deleted: 0,
    kept: [],
    stoppedEarly: false,
    ...(failed.length > 0 && { modelLoadFailed: failed }),
  };
  if (failed.length > 0)
    log.error(`nothing is deleted, these records don't load: ${failed.join(", ")}`);
  const fail = (what: string, error: unknown): void => {
    result.error = codeOf(error);
    log.error(`${what}: ${result.error}`);
  };
  try {
    if (!result.dryRun) await finishInterrupted(scan);
  } catch (error) {
    fail("interrupted deletes not finished", error);
  }
  try {
    await sweepPages(scan, now, result);
  } catch (error) {
    result.stoppedEarly = true;
    fail("page not checked", error);
  }
  return result;
}

export type JobResult =
  | { skipped: "off" }
  | (Pick<SweepResult, "dryRun" | "checked" | "deleted" | "stoppedEarly"> & { kept: number });

/** The nightly job. `UNVERIFIED_CLEANUP` selects on, off or dry-run. */
export async function runJob(): Promise<JobResult> {
  const mode = settings().UNVERIFIED_CLEANUP.toLowerCase() || "on";
  if (mode === "off") return { skipped: "off" };
  const result = await sweep({ dryRun: mode === "dry-run" });
  const { dryRun, checked, deletable, deleted, stoppedEarly } = result;
  const kept = result.kept.length;
  if (stoppedEarly) log.info("stopped early, the rest is checked in the next run");
  if (checked > 0) {
    const counts = { dryRun, checked, deletable: deletable.length, deleted, kept, stoppedEarly };
    log.info(JSON.stringify(counts));
  }
  return { dryRun, checked, deleted, kept, stoppedEarly };
}
