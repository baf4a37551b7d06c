/** Validates a new announcement. */
import { ANNOUNCEMENT_LIMITS as LIMITS } from "@quorvex/contracts/api/admin/announcements";
import { ANNOUNCEMENT_LEVELS } from "@quorvex/contracts/api/announcements";
import { DAY_MS } from "@quorvex/rules/reminders/londonTime";
import { z } from "zod";
import { ROLES } from "../../../core/realtime/rooms.ts";
import { WINDOW_DAYS } from "../../../office/announcements/announcements.ts";
import { Users } from "../../../records/accounts/users.ts";
import { ApiError } from "../../pipeline/ApiError.ts";
import { requireDatabase } from "../../pipeline/database.ts";
import { recordId } from "../../pipeline/validate.ts";
import {
  checkedLink,
  invalidExpiry,
  invalidInput,
  linkField,
  optionalDate,
  optionalText,
  requiredText,
} from "../contentRules.ts";
import { ACTIVE_OWNER } from "./audience.ts";

/**
 * Only the kind is compulsory here. Whether an account or a role must come with it depends on the
 * kind, which checkedTarget settles.
 */
const targetRules = z.object({
  kind: z.enum(["all", "agent", "role"], "Target: all, agent or role"),
  agentId: recordId("Account id").nullish(),
  role: z.enum(ROLES, "Role: agent, employer or team").nullish(),
});

export const createRules = z.object({
  title: requiredText("Title", LIMITS.title),
  body: optionalText("Text", LIMITS.body),
  level: z.enum(ANNOUNCEMENT_LEVELS, "Level: info, important or urgent"),
  // Spread, so that a missing target is reported as a missing kind.
  target: z.preprocess((target) => ({ ...(target as object) }), targetRules),
  link: linkField,
  expiresAt: optionalDate("End date"),
});

/**
 * The type after parsing: texts are trimmed, and the end date is a Date, null or undefined, no
 * longer a string.
 */
export type Draft = z.output<typeof createRules>;

/** Keeps only the field that the kind needs. */
async function checkedTarget({ kind, agentId, role }: Draft["target"]) {
  if (kind === "all") return { kind, agentId: null, role: null };
  if (kind === "role" && role) return { kind, agentId: null, role };
  // Catches an account target without an id and a role target without a role, which the field
  // rules let through.
  if (kind !== "agent" || !agentId) throw invalidInput("Target: everyone, one account or one role");
  // Only a single account has to be looked up, so the other two kinds return before this point.
  requireDatabase();
  // A pending owner passes, since only the inactive status is excluded. The id of a team member
  // finds nothing here.
  const account = await Users.exists({ _id: agentId, ...ACTIVE_OWNER });
  if (!account) throw ApiError.badRequest("Account not found or not active", "TARGET_NOT_FOUND");
  return { kind, agentId: account._id, role: null };
}

function checkedEnd(expiresAt: Date | null | undefined, now: Date): Date | null {
  if (!expiresAt) return null;
  const aheadMs = expiresAt.getTime() - now.getTime();
  // The upper limit is inclusive: with a window of 90 days, exactly 90 days ahead passes and one
  // millisecond more is refused, as is the present moment itself. An unusable date gives NaN,
  // fails both comparisons and is refused too.
  if (aheadMs > 0 && aheadMs <= WINDOW_DAYS * DAY_MS) return expiresAt;
  throw invalidExpiry(`End date: in the future, within ${WINDOW_DAYS} days`);
}

/** The fields to store. Throws for the first of target, link and end date that is unusable. */
export async function normalise(draft: Draft, now: Date) {
  // The values are worked out from top to bottom, so an unusable target is reported before the
  // link is looked at.
  return {
    title: draft.title,
    body: draft.body ?? "",
    level: draft.level,
    target: await checkedTarget(draft.target),
    link: checkedLink(draft.link),
    expiresAt: checkedEnd(draft.expiresAt, now),
  };
}
