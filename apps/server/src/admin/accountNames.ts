import type { AnyId } from "../platform/database/recordId.ts";
import { Companies } from "../records/workforce/companies.ts";

/** The name of each account's own company, by the owner's id. */
export async function accountNames(ownerIds: AnyId[]): Promise<Map<string, string | undefined>> {
  const companies = await Companies.find({ owner: true, agentId: { $in: ownerIds } })
    .select("agentId companyName")
    .lean();
  return new Map(companies.map(({ agentId, companyName }) => [String(agentId), companyName]));
}
