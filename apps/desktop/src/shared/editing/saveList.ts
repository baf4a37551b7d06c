import { CHANGED_MEANWHILE } from "@quorvex/rules/editing/digest";
import { toFailure } from "../api/failure.ts";

/**
 * Saves a list as a whole. If a colleague has changed it meanwhile, theirs is read for the form (`useRows`)
 * before the refusal is thrown.
 */
export async function saveList<Answer>(
  save: () => Promise<Answer>,
  readNewer: () => Promise<unknown>,
): Promise<Answer> {
  try {
    return await save();
  } catch (error) {
    if (toFailure(error).code === CHANGED_MEANWHILE.code) await readNewer();
    throw error;
  }
}
