/*
 * Answers the requests that list the work areas and that read or change a person's own switches.
 * The handlers check the input and look up the caller's account, then leave storing to
 * `switchModules`, which returns the preferences as they are after the write. `switchState` turns
 * a stored entry, or the lack of one, into the fields that clients receive. Both ways of changing
 * a switch accept only modules with `adminVisible` set, so a hidden module keeps whatever state it
 * had.
 */
import type { modulesApi } from "@quorvex/contracts/api/modules";
import type { Types } from "mongoose";
import { callerId } from "../../core/access/signedInRequest.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { Modules } from "../../records/accounts/modules.ts";
import { accountById } from "../accountLookup.ts";
import {
  type ModuleSwitch,
  type Preference,
  switchModules,
  visibleModules,
} from "./modulePreferences.ts";

const NO_PERSON = "Kullanıcı bulunamadı / User not found";

function switchState(preference: Preference | undefined) {
  // The defaults cover a missing entry as well as missing fields. An entry of a new account has
  // only `activatedAt`, so its `deactivatedAt` is sent as null; no entry at all gives false, null,
  // null.
  const { isActive = false, activatedAt = null, deactivatedAt = null } = preference ?? {};
  return { isActive, activatedAt, deactivatedAt };
}

const entryForm = (preference: Preference) => ({
  moduleId: preference.moduleId,
  ...switchState(preference),
});

export const listVisibleModules = routeHandler<typeof modulesApi.catalogue>(
  "moduleController listVisibleModules",
  async (_req, res) => {
    const data = await visibleModules();
    return res.json({ success: true, data });
  },
);

/**
 * Goes through the visible modules rather than the stored entries. A module that was never
 * switched therefore appears as off, and an entry of a hidden module is left out though it stays
 * stored.
 */
export const getMyModules = routeHandler<typeof modulesApi.mine>(
  "userModuleController getMyModules",
  async (req, res) => {
    const person = await accountById(callerId(req));
    if (!person) return refusedInWords(404, NO_PERSON);
    const entries = person.record.modulePreferences;
    const data = (await visibleModules()).map((module) => ({
      module,
      // Older records can hold two entries of one module; the later one counts.
      ...switchState(entries.findLast(({ moduleId }) => isSameId(moduleId, module._id))),
    }));
    return res.json({ success: true, data });
  },
);

export const toggleModule = routeHandler<typeof modulesApi.toggle>(
  "userModuleController toggleModule",
  async (req, res) => {
    const { isActive } = req.body;
    // Strict on purpose: the string "false" would otherwise count as true.
    if (typeof isActive !== "boolean") {
      const message = "isActive alanı true ya da false olmalıdır / isActive must be true or false";
      return refusedInWords(400, message);
    }
    // A hidden module gets the same 404 as one that doesn't exist. A malformed id gets neither: it
    // fails the query and is answered as an invalid id.
    const module = await Modules.findOne({ _id: req.params.moduleId, adminVisible: true });
    if (!module) {
      const message =
        "Modül bulunamadı veya kullanılabilir değil / Module not found or not available";
      return refusedInWords(404, message);
    }
    const person = await accountById(callerId(req));
    if (!person) return refusedInWords(404, NO_PERSON);
    const entries = await switchModules(person, [{ moduleId: module._id, isActive }]);
    // `switchModules` returns every preference of the person, so the changed one is picked out by
    // the same later-entry rule as in `getMyModules`.
    const changed = entries.findLast(({ moduleId }) => isSameId(moduleId, module._id));
    return res.json({ success: true, data: { moduleId: module._id, ...switchState(changed) } });
  },
);

interface Wish {
  moduleId?: unknown;
  isActive?: unknown;
}

/** Keeps the valid switches and skips the others. A malformed id fails the request. */
async function possibleSwitches(wishes: readonly (Wish | null)[]): Promise<ModuleSwitch[]> {
  // The cast only satisfies the compiler. Mongoose checks the ids when it casts them for the
  // query, which is before anything is written, so one malformed id leaves all switches unchanged.
  const ids = wishes.map((wish) => wish?.moduleId as Types.ObjectId);
  const modules = await Modules.find({ _id: { $in: ids }, adminVisible: true }).select("_id");
  // Keeps the order of the request, which `switchModules` relies on: for note on, then note off,
  // both get through and the later one decides.
  return wishes.flatMap((wish) => {
    const module = modules.find(({ _id }) => isSameId(_id, wish?.moduleId));
    return module && typeof wish?.isActive === "boolean"
      ? [{ moduleId: module._id, isActive: wish.isActive }]
      : [];
  });
}

export const bulkUpdatePreferences = routeHandler<typeof modulesApi.setMany>(
  "userModuleController bulkUpdatePreferences",
  async (req, res) => {
    const { preferences } = req.body;
    if (!Array.isArray(preferences)) {
      const message = "preferences alanı bir dizi olmalıdır / preferences must be an array";
      return refusedInWords(400, message);
    }
    const switches = await possibleSwitches(preferences as (Wish | null)[]);
    const person = await accountById(callerId(req));
    if (!person) return refusedInWords(404, NO_PERSON);
    // With no valid switch left, nothing is written and the current preferences come back.
    const entries = await switchModules(person, switches);
    // Contains all stored entries, also those of hidden modules and those the request didn't
    // touch.
    return res.json({ success: true, data: entries.map(entryForm) });
  },
);
