import { mkdirSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import type { Document } from "../values/value.ts";
import type { ChangeLog, Changes } from "./changeLog.ts";
import { lockFolder } from "./folderLock.ts";
import { JournalFile } from "./journalFile.ts";

/** A journal write failed, so memory holds changes that the journal doesn't. The server must exit. */
class JournalError extends Error {}

/** The in-memory state that the journal persists. */
export interface JournaledState {
  /** Rebuilds the state from `replay`, which emits every change in the journal. */
  restore(replay: (changes: Changes) => void): void;
  /** The total length of all documents. */
  sizeInBytes(): number;
  /** Emits the whole current state as changes, split into several records. */
  writeTo(changes: Changes, endRecord: () => void): void;
}

/** A journal shorter than this isn't worth rewriting. */
const MIN_REWRITE_BYTES = 16 * 1024 * 1024;

/**
 * Persists the database as an append-only file of changes. A commit writes to the operating system without
 * fsync: killing the process loses nothing, but a power cut may lose the latest writes. When more than half
 * of the file is outdated, it is rewritten with only the current state.
 */
export class Journal implements ChangeLog {
  private readonly path: string;
  private readonly state: JournaledState;
  private readonly unlock: () => void;
  private file: JournalFile;
  /** The file size at which to check again whether a rewrite is needed. */
  private nextCheck = 0;
  /** After a failed write the file may end in half a record, so nothing may follow. */
  private failure: JournalError | undefined;

  private constructor(folder: string, state: JournaledState, unlock: () => void) {
    this.path = join(folder, "journal");
    this.state = state;
    this.unlock = unlock;
    this.file = new JournalFile(this.path, "continue");
  }

  static async open(folder: string, state: JournaledState): Promise<Journal> {
    mkdirSync(folder, { recursive: true });
    const unlock = await lockFolder(folder);
    try {
      const journal = new Journal(folder, state, unlock);
      state.restore((changes) => journal.file.replay(changes));
      journal.rewriteIfOutdated();
      return journal;
    } catch (error) {
      unlock();
      throw error;
    }
  }

  put(collection: string, document: Buffer): void {
    this.file.put(collection, document);
  }

  remove(collection: string, id: Document): void {
    this.file.remove(collection, id);
  }

  define(name: string, definition: Document | undefined): void {
    this.file.define(name, definition);
  }

  commit(): void {
    if (this.failure) throw this.failure;
    try {
      this.file.writeRecord();
    } catch (error) {
      this.failure = new JournalError(`cannot write ${this.path}`, { cause: error });
      throw this.failure;
    }
    if (this.file.size > this.nextCheck) this.rewriteIfOutdated();
  }

  private rewriteIfOutdated(): void {
    const enough = Math.max(MIN_REWRITE_BYTES, 2 * this.state.sizeInBytes());
    if (this.file.size > enough) this.rewrite();
    this.nextCheck = Math.max(enough, this.file.size);
  }

  /**
   * Compacts the journal. The old file stays in use until the new one is complete, or if the rewrite fails.
   */
  private rewrite(): void {
    const newPath = `${this.path}.new`;
    try {
      const newFile = new JournalFile(newPath, "overwrite");
      this.state.writeTo(newFile, () => newFile.writeRecord());
      newFile.writeRecord();
      newFile.flush();
      renameSync(newPath, this.path);
      this.file.close();
      this.file = newFile;
    } catch (error) {
      console.warn(`[docdb] ${this.path} could not be rewritten and goes on growing:`, error);
      rmSync(newPath, { force: true });
    }
  }

  close(): void {
    this.file.close();
    this.unlock();
  }
}
