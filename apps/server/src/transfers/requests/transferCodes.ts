/** One-time codes with which a new agent claims a company. The current agent or the director makes them. */
import { createHmac, randomBytes } from "node:crypto";
import { bareCode, CODE_BYTES, makeTransferCode } from "@quorvex/rules/transfers/references";
import { DAYS, daysAfter } from "@quorvex/rules/transfers/transferRules";
import type { Request } from "express";
import type { Types } from "mongoose";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { isDuplicateKey } from "../../platform/database/connection.ts";
import { settings } from "../../platform/settings.ts";
import { type TransferCode, TransferCodes } from "../../records/transfers/transferCodes.ts";
import { type Actor, assertOwner, companyForFrom } from "../shared/actors.ts";
import { assertTransferable, type MovingCompany } from "../shared/companies.ts";
import { ownerLinkLive } from "../shared/directors.ts";
import { assertBelowDailyLimit, CODE_PER_DAY, inLastDay } from "../shared/limits.ts";
import { refusal } from "../shared/transferError.ts";
import { assertNoneOpen } from "./newTransfer.ts";

const MAX_DRAWS = 5;

export interface IssuedCode {
  code: string;
  expiresAt: Date;
}

/**
 * The keyed hash gives the same result for the same code, so a typed code can be found by equality
 * while the database holds no plain code. Changing the key in use leaves every outstanding code
 * unmatchable.
 */
function hashOf(code: unknown): string {
  const key = settings().TRANSFER_CODE_KEY || settings().SECRETS_ENCRYPTION_KEY;
  // The prefix keeps these hashes apart from others made with the same key, which matters when the
  // shared encryption key is used.
  return createHmac("sha256", key)
    .update(`transfer-code:${bareCode(code)}`)
    .digest("hex");
}

function liveCode(code: unknown) {
  return { codeHash: hashOf(code), usedAt: null, expiresAt: { $gt: new Date() } };
}

/**
 * Each draw that hits a live code spends one try: five hits in a row bring `drawsLeft` from 5 to
 * 0, and the next call throws. Used or expired codes don't count as hits.
 */
async function drawCode(drawsLeft = MAX_DRAWS): Promise<string> {
  if (drawsLeft === 0) throw refusal.codeFailed();
  const code = makeTransferCode(randomBytes(CODE_BYTES));
  return (await TransferCodes.exists(liveCode(code))) ? drawCode(drawsLeft - 1) : code;
}

/** Closes every unused code of the company, expired ones too. */
export async function closeCodes(companyId: Types.ObjectId): Promise<{ revoked: number }> {
  const result = await TransferCodes.updateMany(
    { companyId, usedAt: null },
    { $set: { usedAt: new Date() } },
  );
  return { revoked: result.modifiedCount };
}

/**
 * Doesn't check that the maker may act for the company; the caller must do so first. The returned
 * object is the only place where the plain code appears.
 */
export async function issueCode(
  company: MovingCompany | null,
  maker: Pick<TransferCode, "createdBy" | "createdByType">,
): Promise<IssuedCode> {
  assertTransferable(company);
  await assertNoneOpen(company);
  const companyId = company._id;
  // Counts by creation time alone, so revoked and used codes still count. With five made in the
  // last day, the sixth is refused.
  assertBelowDailyLimit(
    await TransferCodes.countDocuments({ companyId, ...inLastDay() }),
    CODE_PER_DAY,
  );
  const code = await drawCode();
  const expiresAt = daysAfter(new Date(), DAYS.code);
  // Comes after all checks, so a refused request leaves the earlier code working. If the insert
  // below fails, the earlier codes stay closed.
  await closeCodes(companyId);
  try {
    await TransferCodes.create({ companyId, codeHash: hashOf(code), expiresAt, ...maker });
  } catch (error) {
    throw isDuplicateKey(error) ? refusal.state() : error;
  }
  return { code, expiresAt };
}

/** Uses up a live code and returns its company's id. A director's code ends with that director's link. */
export async function redeemCode(
  code: unknown,
  usedBy: Types.ObjectId,
): Promise<Types.ObjectId | null> {
  const found = await TransferCodes.findOne(liveCode(code)).lean();
  if (!found) return null;
  const { _id, companyId, createdBy, createdByType } = found;
  // A link that can't be read also counts as ended. The code isn't used up then and can be tried
  // again.
  if (createdByType === "director" && !(await ownerLinkLive(createdBy, companyId))) return null;
  // Repeating `usedAt: null` settles a race: if two callers found the same code, only the first
  // update matches and the other gets null.
  const result = await TransferCodes.updateOne(
    { _id, usedAt: null },
    { $set: { usedAt: new Date(), usedBy } },
  );
  return result.matchedCount > 0 ? companyId : null;
}

export async function createCode(
  actor: Actor,
  companyId: unknown,
  req?: Request,
): Promise<IssuedCode> {
  assertOwner(actor);
  const company = await companyForFrom(actor, companyId);
  const issued = await issueCode(company, { createdBy: actor.id, createdByType: "agent" });
  await auditLog({
    req,
    action: ACTIONS.COMPANY_TRANSFER_CODE_CREATED,
    category: "Company",
    companyId: company._id,
    entity: { type: "Company", id: company._id, name: company.companyName },
    meta: { expiresAt: issued.expiresAt.toISOString() },
  });
  return issued;
}

export async function revokeCode(actor: Actor, companyId: unknown): Promise<{ revoked: number }> {
  assertOwner(actor);
  // Skips the transferable check, so codes can be withdrawn even when a new one would be refused.
  return closeCodes((await companyForFrom(actor, companyId))._id);
}
