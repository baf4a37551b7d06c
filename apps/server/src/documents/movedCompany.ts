/**
 * What an office had shared with a company stays in that company's phone app after the company has moved to
 * another agent. The former office may withdraw or delete it, but change nothing that the company reads.
 */
import type { Types } from "mongoose";
import { Companies } from "../records/workforce/companies.ts";
import { refused } from "../platform/requests/refused.ts";

export const COMPANY_MOVED = refused(409, {
  code: "COMPANY_MOVED",
  tr: "Bu şirket artık başka bir büroda. Paylaşımı geri çekebilir veya silebilirsiniz.",
  en: "This company is with another agent now. You can withdraw what you shared, or delete it.",
});

export async function hasMovedAway(record: {
  agentId: Types.ObjectId;
  company?: Types.ObjectId | null;
}): Promise<boolean> {
  const { agentId, company } = record;
  if (!company) return false;
  return (await Companies.exists({ _id: company, agentId: { $ne: agentId } })) !== null;
}
