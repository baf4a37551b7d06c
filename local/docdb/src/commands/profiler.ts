import { now } from "../clock.ts";
import { badValue } from "../errors.ts";
import type { Catalog } from "../storage/catalog.ts";
import { measure } from "../storage/workDone.ts";
import { asCount } from "../values/fields.ts";
import type { Document } from "../values/value.ts";
import { type Command, fullNameOf, needsOnDatabase, type Request } from "./command.ts";
import { Batch } from "./cursors.ts";

const COLLECTION = "system.profile";
const OFF = 0;
const ALL_COMMANDS = 2;

/** Records what each command reads, in the databases where that is switched on. */
export class Profiler {
  private readonly databases = new Set<string>();
  private lastId = 0;

  levelOf(database: string): number {
    return this.databases.has(database) ? ALL_COMMANDS : OFF;
  }

  setLevel(database: string, level: number): void {
    if (level !== OFF && level !== ALL_COMMANDS) throw badValue("the level has to be 0 or 2");
    if (level === OFF) this.databases.delete(database);
    else this.databases.add(database);
  }

  run(catalog: Catalog, request: Request, runCommand: () => Document | Batch): Document | Batch {
    const { database, command, body } = request;
    if (!this.databases.has(database) || body[command] === COLLECTION) return runCommand();
    const { outcome, work } = measure(runCommand);
    if (work.plans.size === 0) return outcome;
    const name = `${database}.${COLLECTION}`;
    (catalog.collection(name) ?? catalog.createCollection(name)).insert({
      _id: ++this.lastId,
      ts: new Date(now()),
      ns: fullNameOf(request),
      command: body,
      docsExamined: work.documentsExamined,
      planSummary: [...work.plans].join(", "),
      ...(outcome instanceof Batch && {
        nreturned: outcome.documents.length,
        cursorExhausted: outcome.cursorId === 0,
      }),
    });
    return outcome;
  }
}

/** `{profile: 2}` records the database's commands in `system.profile`, and 0 ends that. -1 asks for the level. */
const profile: Command = {
  fields: [],
  rights: needsOnDatabase("enableProfiler"),
  run({ request: { database, body }, profiler }) {
    const was = profiler.levelOf(database);
    if (body["profile"] !== -1) profiler.setLevel(database, asCount("profile", body["profile"]));
    return { was };
  },
};

export const profilerCommands = { profile };
