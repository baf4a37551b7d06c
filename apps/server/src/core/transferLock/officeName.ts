import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import { companyReadModel, userReadModel } from "../../records/readModels.ts";

/** The name of an agent's office, else of its own firm, else "". Never a person's name. */
export async function officeName(agentId: AnyId | null | undefined): Promise<string> {
  if (!agentId || !isRecordId(String(agentId))) return "";
  const agent = await userReadModel().findById(agentId).select("agentName").lean();
  if (!agent) return "";
  const name = agent.agentName?.trim();
  if (name) return name;
  const firm = await companyReadModel()
    .findOne({ agentId, owner: true })
    .select("companyName")
    .lean();
  return firm?.companyName ?? "";
}
