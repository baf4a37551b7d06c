import { asText } from "../values/fields.ts";
import type { Document } from "../values/value.ts";

/** A client's command, such as `{find: "employees", filter: …, $db: "quorvex"}`. */
export interface Request {
  /** The name of the body's first field. */
  command: string;
  database: string;
  body: Document;
  /** The documents to insert. */
  documents: readonly ReceivedDocument[];
}

export interface ReceivedDocument {
  content: Document;
  /** The original BSON, if the document was sent separately from the command body. */
  bytes?: Buffer;
}

/** The collection name, which is the value of the command field: `{find: "employees"}`. */
export function collectionOf({ command, body }: Request): string {
  return asText(command, body[command]);
}

/** The collection's name with the database in front. */
export function fullNameOf(request: Request): string {
  return `${request.database}.${collectionOf(request)}`;
}
