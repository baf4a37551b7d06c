/**
 * Allows one mapping run per import. The lock has a token and expires after a few minutes unless renewed, so
 * a crashed run leaves no lasting lock, and a run that has lost the lock stops writing.
 */
import { randomUUID } from "node:crypto";
import type { ColumnMapping, ImportPeriod, ImportSummary } from "@quorvex/contracts/hoursImport";
import type { QueryFilter, Types } from "mongoose";
import {
  type TimesheetImport,
  TimesheetImports,
} from "../../records/workforce/timesheetImports.ts";
import { OPEN } from "./importContext.ts";
import { TimesheetError } from "./refusals.ts";

const HELD_MS = 5 * 60_000;
const RENEWED_AFTER_MS = 60_000;
const FREE = { lockUntil: null, lockToken: null };

/** A filter for updates that must not happen while a mapping run is writing. */
export function notLocked(): QueryFilter<TimesheetImport> {
  return { $or: [{ lockUntil: null }, { lockUntil: { $lte: new Date() } }] };
}

export interface MappingResult {
  mapping: ColumnMapping;
  template: string | null;
  period: ImportPeriod;
  summary: ImportSummary;
  headers?: string[];
  headerSignature?: string;
}

/** A conditional update: applies only while the import is open and matches `condition`. */
async function changeOpen(
  importId: Types.ObjectId,
  condition: QueryFilter<TimesheetImport>,
  changes: Partial<TimesheetImport>,
): Promise<void> {
  const filter = { _id: importId, status: { $in: OPEN }, ...condition };
  const { matchedCount } = await TimesheetImports.updateOne(filter, { $set: changes });
  if (matchedCount === 0) throw new TimesheetError("TIMESHEET_IMPORT_STATE");
}

export class ImportLock {
  readonly #importId: Types.ObjectId;
  readonly #token = randomUUID();
  #heldSince = 0;

  private constructor(importId: Types.ObjectId) {
    this.#importId = importId;
  }

  /** Until the run has ended, its import has no preview that could be applied. */
  static async take(importId: Types.ObjectId): Promise<ImportLock> {
    const lock = new ImportLock(importId);
    await changeOpen(importId, notLocked(), { status: "parsed", ...lock.#held() });
    return lock;
  }

  /** Call before each write. Renews the lock at most once a minute. */
  async hold(): Promise<void> {
    if (Date.now() - this.#heldSince < RENEWED_AFTER_MS) return;
    await changeOpen(this.#importId, { lockToken: this.#token }, this.#held());
  }

  async finish(result: MappingResult): Promise<void> {
    await changeOpen(
      this.#importId,
      { lockToken: this.#token },
      { ...result, status: "previewed", previewId: this.#token, ...FREE },
    );
  }

  async release(): Promise<void> {
    await TimesheetImports.updateOne({ _id: this.#importId, lockToken: this.#token }, FREE);
  }

  #held(): Pick<TimesheetImport, "lockUntil" | "lockToken"> {
    this.#heldSince = Date.now();
    return { lockUntil: new Date(this.#heldSince + HELD_MS), lockToken: this.#token };
  }
}
