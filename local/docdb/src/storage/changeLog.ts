import type { Document } from "../values/value.ts";

/** Is told what changes. */
export interface Changes {
  /** A document that is new or has new content. */
  put(collection: string, document: Buffer): void;
  remove(collection: string, id: Document): void;
  /** The indexes of a collection or the pipeline of a view; nothing when it is dropped. */
  define(name: string, definition: Document | undefined): void;
}

/** Takes note of all changes, so that they outlive the process. */
export interface ChangeLog extends Changes {
  /** Makes what changed since the last call last. The answers to commands wait for this. */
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
