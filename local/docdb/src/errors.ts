/*
 * Defines the error that commands throw to answer a client, and the table of codes and names
 * behind it. The constructor turns a name into its number and `codeName` goes the other way
 * through a reversed map, so the error itself stores only the number.
 */
import type { Document } from "bson";

/** The named error codes this server answers with. Codes without a name are called "Location<code>". */
const codes = {
  BadValue: 2,
  UnknownError: 8,
  FailedToParse: 9,
  UserNotFound: 11,
  Unauthorized: 13,
  TypeMismatch: 14,
  ProtocolError: 17,
  AuthenticationFailed: 18,
  IllegalOperation: 20,
  InvalidBSON: 22,
  NamespaceNotFound: 26,
  IndexNotFound: 27,
  PathNotViable: 28,
  RoleNotFound: 31,
  ConflictingUpdateOperators: 40,
  CursorNotFound: 43,
  NamespaceExists: 48,
  MaxTimeMSExpired: 50,
  DollarPrefixedFieldName: 52,
  InvalidIdField: 53,
  NotSingleValueField: 54,
  EmptyFieldName: 56,
  CommandNotFound: 59,
  ImmutableField: 66,
  CannotCreateIndex: 67,
  InvalidOptions: 72,
  InvalidNamespace: 73,
  IndexOptionsConflict: 85,
  IndexKeySpecsConflict: 86,
  ViewDepthLimitExceeded: 165,
  CommandNotSupportedOnView: 166,
  InvalidPipelineOperator: 168,
  CannotIndexParallelArrays: 171,
  InvalidIndexSpecificationOption: 197,
  NotImplemented: 238,
  ConversionFailure: 241,
  QueryExceededMemoryLimitNoDiskUseAllowed: 292,
  MechanismUnavailable: 334,
  UnsupportedOpQueryCommand: 352,
  BSONObjectTooLarge: 10334,
  DuplicateKey: 11000,
} as const;

/**
 * Needs the codes to be distinct: of two names with the same code, the later would win.
 */
const names = new Map<number, string>(Object.entries(codes).map(([name, code]) => [code, name]));

/** An error that is returned to the client, with code, code name, message and optional extra fields. */
export class DatabaseError extends Error {
  readonly code: number;
  readonly details: Document;

  /**
   * A name must be in the table, which the type checker ensures. A number is taken as it is.
   */
  constructor(code: keyof typeof codes | number, message: string, details: Document = {}) {
    super(message);
    this.code = typeof code === "number" ? code : codes[code];
    this.details = details;
  }

  /**
   * 11000 gives "DuplicateKey", even if it was passed as a number, and 51091 gives
   * "Location51091".
   */
  get codeName(): string {
    return names.get(this.code) ?? `Location${this.code}`;
  }
}

export function badValue(message: string): DatabaseError {
  return new DatabaseError("BadValue", message);
}
