/** The company counts and the newest companies. */
import type { CompanyCounts } from "@quorvex/contracts/api/dashboard";
import { Companies } from "../../records/workforce/companies.ts";
import type { Scope } from "../viewer.ts";

const RECENT_COMPANIES = 10;

/** `status` is any text, because "pending" is counted although the model never writes it. */
function count({ companyFilter }: Scope, status: string): Promise<number> {
  // The status is added to the scope's filter, so the count stays within the caller's companies.
  return Companies.countDocuments(companyFilter).where("status").equals(status).exec();
}

export async function countFor(scope: Scope): Promise<CompanyCounts> {
  const [active, inactive] = await Promise.all([count(scope, "active"), count(scope, "inactive")]);
  return { active, inactive };
}

/**
 * The three counts run side by side, as neither needs the other's result.
 */
export async function statsFor(scope: Scope): Promise<CompanyCounts & { pending: number }> {
  const [counts, pending] = await Promise.all([countFor(scope), count(scope, "pending")]);
  return { ...counts, pending };
}

/**
 * Companies of any status are listed. The `_id` decides between equal creation times, so that the
 * order and the cut at ten stay the same from one call to the next.
 */
export function recentCompanies({ companyFilter }: Scope) {
  return Companies.find(companyFilter)
    .select("companyName createdAt status")
    .sort({ createdAt: -1, _id: -1 })
    .limit(RECENT_COMPANIES)
    .lean()
    .exec();
}
