import { asCount } from "../values/fields.ts";
import { type Command, needsOnDatabase } from "./command.ts";

/** `{profile: 2}` records the database's commands in `system.profile`, and 0 ends that. -1 asks for the level. */
export const profile: Command = {
  fields: [],
  rights: needsOnDatabase("enableProfiler"),
  run({ request: { database, body }, profiler }) {
    const was = profiler.levelOf(database);
    if (body["profile"] !== -1) profiler.setLevel(database, asCount("profile", body["profile"]));
    return { was };
  },
};
