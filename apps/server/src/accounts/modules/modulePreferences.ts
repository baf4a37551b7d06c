/** Which of the desktop's optional work areas a person has switched on. */
import type { ModulePreference } from "@quorvex/contracts/account";
import type { Types } from "mongoose";
import { Modules, type WorkModule } from "../../records/accounts/modules.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { type Account, accountById } from "../accountLookup.ts";

export type Preference = ModulePreference<Types.ObjectId, Date>;

export function visibleModules(): Promise<WorkModule[]> {
  return Modules.find({ adminVisible: true }).sort({ sidebarOrder: 1, name: 1 }).lean();
}

/** The switches of a new account. */
export async function startingPreferences(): Promise<Preference[]> {
  const modules = await Modules.find({ defaultActiveForNewUsers: true }).select("_id").lean();
  const activatedAt = new Date();
  return modules.map(({ _id }) => ({ moduleId: _id, isActive: true, activatedAt }));
}

export interface ModuleSwitch {
  moduleId: Types.ObjectId;
  isActive: boolean;
}

/** What a module's entry gets; of several switches of one module the last one holds. */
function changesOf(switches: readonly ModuleSwitch[]): Map<string, Omit<Preference, "moduleId">> {
  const now = new Date();
  const changes = new Map<string, Omit<Preference, "moduleId">>();
  for (const { moduleId, isActive } of switches) {
    const id = moduleId.toHexString();
    const stamp = isActive ? { activatedAt: now } : { deactivatedAt: now };
    changes.set(id, { ...changes.get(id), isActive, ...stamp });
  }
  return changes;
}

/** First sees to it that there is one entry, then sets it: two clicks at once never make two. */
function writesOf(_id: Types.ObjectId, moduleId: string, change: object) {
  const fields = Object.entries(change).map(([name, value]: [string, unknown]) => [
    `modulePreferences.$[entry].${name}`,
    value,
  ]);
  return [
    {
      updateOne: {
        filter: { _id, "modulePreferences.moduleId": { $ne: moduleId } },
        update: { $push: { modulePreferences: { moduleId } } },
      },
    },
    {
      updateOne: {
        filter: { _id },
        update: { $set: Object.fromEntries(fields) as object },
        arrayFilters: [{ "entry.moduleId": moduleId }],
      },
    },
  ];
}

/** Gives all entries of the person afterwards. */
export async function switchModules(
  { model, record }: Account,
  switches: readonly ModuleSwitch[],
): Promise<readonly Preference[]> {
  const writes = [...changesOf(switches)].flatMap(([moduleId, change]) =>
    writesOf(record._id, moduleId, change),
  );
  if (writes.length > 0) {
    await (model === "Users" ? Users.bulkWrite(writes) : Teams.bulkWrite(writes));
  }
  const changed = await accountById(record._id);
  return changed?.record.modulePreferences ?? [];
}
