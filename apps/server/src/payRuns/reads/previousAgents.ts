/**
 * Hides a previous agent's details after a company transfer: its users' names, and the contact on the
 * messages that it sent. Affects responses only, never stored records.
 */
import type { RecordId } from "@quorvex/contracts/employee";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { WithCreator } from "@quorvex/contracts/payRunViews";
import { idText } from "@quorvex/rules/rti/fieldText";
import { isSameId } from "../../platform/database/recordId.ts";
import { pick } from "../../platform/database/pick.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { Users } from "../../records/accounts/users.ts";
import { currentAgentOf, withoutForeignContact } from "../../core/transferLock/previousAgent.ts";

type Owned = Pick<Company, "agentId">;
type Created = { createdBy?: RecordId };

/** One query for all records. The returned function fills in `createdBy` as `WithCreator` describes. */
export async function creatorLookup(
  { agentId }: Owned,
  records: readonly Created[],
): Promise<<T extends Created>(record: T) => WithCreator<T>> {
  const ids = [...new Set(records.map(({ createdBy }) => idText(createdBy)))].filter(Boolean);
  const users = await pick(Users, ["firstName", "lastName", "email"]).find({ _id: { $in: ids } });
  const creators = new Map(users.map((user) => [String(user._id), user]));
  return (record) => {
    const creator = creators.get(idText(record.createdBy)) ?? null;
    const isForeign = creator && agentId && !isSameId(creator._id, agentId);
    return { ...record, createdBy: isForeign ? creator._id : creator };
  };
}

export async function hideForeignCreators<T extends Created>(
  company: Owned,
  records: readonly T[],
): Promise<WithCreator<T>[]> {
  return records.map(await creatorLookup(company, records));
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
