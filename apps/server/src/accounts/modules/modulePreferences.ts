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

/** The module preferences of a new account. */
export async function startingPreferences(): Promise<Preference[]> {
  const modules = await Modules.find({ defaultActiveForNewUsers: true }).select("_id").lean();
  const activatedAt = new Date();
  return modules.map(({ _id }) => ({ moduleId: _id, isActive: true, activatedAt }));
}

export interface ModuleSwitch {
  moduleId: Types.ObjectId;
  isActive: boolean;
}

/** The change for each module. Of several switches of one module, the last wins. */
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

/** Adds the entry if it is missing, then updates it, so that concurrent requests never create two. */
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

/** Returns all of the user's preferences after the change. */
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
