import type { Document } from "../values/value.ts";

/** Receives every change to the database. */
export interface Changes {
  /** A document that is new or has new content. */
  put(collection: string, document: Buffer): void;
  remove(collection: string, id: Document): void;
  /** A collection's indexes or a view's pipeline. `undefined` means that it was dropped. */
  define(name: string, definition: Document | undefined): void;
}

/** Records all changes so that they survive a restart. */
export interface ChangeLog extends Changes {
  /** Persists the changes since the last commit. Replies to commands are sent only after this. */
  commit(): void;
  close(): void;
}

/** For tests: everything is gone when the process ends. */
export const memoryOnly: ChangeLog = {
  put: () => {},
  remove: () => {},
  define: () => {},
  commit: () => {},
  close: () => {},
};
