/*
 * Wraps the running of commands and, for databases at level 2, stores one document per recorded
 * command in that database's `system.profile`. The level is kept in memory only, as membership of
 * a set.
 */
import { now } from "../clock.ts";
import { badValue } from "../errors.ts";
import type { Catalog } from "../storage/catalog.ts";
import { measure } from "../storage/workDone.ts";
import type { Document } from "../values/value.ts";
import { fullNameOf, type Request } from "./request.ts";
import { Batch } from "./cursors.ts";

export const PROFILE = "system.profile";
const OFF = 0;
const ALL_COMMANDS = 2;

/** Records what each command reads, in the databases where that is switched on. */
export class Profiler {
  private readonly databases = new Set<string>();
  /**
   * Shared by all databases, so ids rise within each profile collection but can have gaps.
   */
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
    // Commands on the profile collection itself aren't recorded, otherwise reading the records
    // would add to them.
    if (!this.databases.has(database) || body[command] === PROFILE) return runCommand();
    const { outcome, work } = measure(runCommand);
    // `getMore` has no plan of its own, but sends documents.
    if (work.plans.size === 0 && !(outcome instanceof Batch)) return outcome;
    const name = `${database}.${PROFILE}`;
    // Creates the collection on the first record, and again if it was dropped while profiling was
    // on.
    (catalog.collection(name) ?? catalog.createCollection(name)).insert({
      _id: ++this.lastId,
      ts: new Date(now()),
      ns: outcome instanceof Batch ? outcome.collection : fullNameOf(request),
      command: body,
      docsExamined: work.documentsExamined,
      // MongoDB itself can't tell.
      fewestDocsExamined: work.fewestExamined,
      planSummary: [...work.plans].join(", "),
      ...(outcome instanceof Batch && {
        nreturned: outcome.documents.length,
        responseLength: outcome.documents.reduce((sum, { length }) => sum + length, 0),
        cursorExhausted: outcome.cursorId === 0,
      }),
    });
    return outcome;
  }
}
