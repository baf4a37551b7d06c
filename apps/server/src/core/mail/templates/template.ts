/** The definition of one system mail. */
export interface Template<Vars> {
  /** Stored in the outbox and the audit log, so it must never hold a link or a code. */
  subject(vars: Vars): string;
  /** Blocks from `blocks.ts`, in order. */
  body(vars: Vars): string[];
  /** The mail is refused when one of these is missing or empty. */
  required: readonly (keyof Vars)[];
  /** Links and codes that let their holder act as the recipient. Never stored or logged. */
  secret?: readonly (keyof Vars)[];
}

/** A table of templates, from a type that maps each key to its variables. */
export type Templates<VarsByKey> = { readonly [Key in keyof VarsByKey]: Template<VarsByKey[Key]> };
