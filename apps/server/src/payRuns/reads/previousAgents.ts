/**
 * What a company's present agent sees of records that another office made before the company moved: no names of its
 * people, and no contact on the messages that it sent. What is stored stays as it is.
 */
import type { RecordId } from "@quorvex/contracts/employee";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { isSameId } from "../../platform/recordId.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { Users } from "../../records/accounts/users.ts";
import { currentAgentOf, withoutForeignContact } from "../../core/transferLock/previousAgent.ts";

export interface Creator {
  _id: Types.ObjectId;
  firstName?: string;
  lastName?: string;
  email: string;
}

type Owned = Pick<Company, "agentId">;

/** An account is named, another office's only by its id. A team member is nobody here. */
export async function hideForeignCreators<T extends { createdBy?: RecordId }>(
  { agentId }: Owned,
  records: readonly T[],
): Promise<(Omit<T, "createdBy"> & { createdBy: Creator | Types.ObjectId | null })[]> {
  const ids = [...new Set(records.map(({ createdBy }) => idText(createdBy)))].filter(Boolean);
  const users = await Users.find({ _id: { $in: ids } })
    .select("firstName lastName email")
    .lean<Creator[]>();
  const creators = new Map(users.map((user) => [String(user._id), user]));
  return records.map((record) => {
    const creator = creators.get(idText(record.createdBy)) ?? null;
    const isForeign = creator && agentId && !isSameId(creator._id, agentId);
    return { ...record, createdBy: isForeign ? creator._id : creator };
  });
}

type WithMessage = Partial<Pick<PayrollBatch, "fpsJSON" | "unfinished">>;

export async function hideForeignAgentContact<T extends WithMessage>(
  company: Owned,
  { unfinished: _lock, ...run }: T,
): Promise<Omit<T, "unfinished">> {
  const { fpsJSON } = run;
  if (!fpsJSON?.agent?.contact) return run;
  return { ...run, fpsJSON: withoutForeignContact(fpsJSON, await currentAgentOf(company)) };
}
