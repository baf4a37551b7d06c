/**
 * Receives an hours file from a multipart form. Always settles, with the file or a refusal, even if the
 * client disconnects or sends malformed data.
 */
import { createHash } from "node:crypto";
import { finished, type Readable } from "node:stream";
import busboy, { type Busboy } from "busboy";
import type { Request } from "express";
import { readingLimits } from "../reading/limits.ts";
import { TimesheetError } from "../refusals.ts";

const MAX_FIELDS = 8;
const MAX_FIELD_BYTES = 1_024;
const MAX_PARTS = 10;
const FIELDS = ["payDate", "freq", "arrears", "sheet"] as const;
type Field = (typeof FIELDS)[number];

export interface ReceivedFile {
  name: string;
  bytes: Buffer;
  /** Hashed while streaming: hashing the whole file at the end would block the event loop. */
  sha256: string;
}

export interface ReceivedUpload {
  file: ReceivedFile;
  fields: Partial<Record<Field, string>>;
}

function invalid(): TimesheetError {
  return new TimesheetError("TIMESHEET_UPLOAD_INVALID");
}

function openForm(req: Request, maxBytes: number): Busboy {
  if (!/^multipart\/form-data\b/iu.test(req.get("content-type") ?? "")) throw invalid();
  try {
    return busboy({
      headers: req.headers,
      defParamCharset: "utf8",
      limits: {
        fields: MAX_FIELDS,
        // The parser reports truncation when a part exactly reaches its limit, hence + 1.
        fieldSize: MAX_FIELD_BYTES + 1,
        fileSize: Math.floor(maxBytes) + 1,
        parts: MAX_PARTS,
      },
    });
  } catch {
    throw invalid();
  }
}

function collect(content: Readable, name: string, done: (file: ReceivedFile) => void): void {
  const chunks: Buffer[] = [];
  const digest = createHash("sha256");
  content.on("data", (chunk: Buffer) => {
    chunks.push(chunk);
    digest.update(chunk);
  });
  content.on("end", () => {
    done({ name, bytes: Buffer.concat(chunks), sha256: digest.digest("hex") });
  });
}

export async function receiveUpload(req: Request): Promise<ReceivedUpload> {
  const { maxBytes } = readingLimits();
  const form = openForm(req, maxBytes);
  const fields: ReceivedUpload["fields"] = {};
  let isTaken = false;
  let file: ReceivedFile | undefined;
  try {
    await new Promise<void>((resolve, reject) => {
      form.on("field", (name, value, { valueTruncated }) => {
        const known = FIELDS.find((field) => field === name);
        if (known && !valueTruncated) fields[known] = value;
      });
      form.on("file", (part, content, { filename }) => {
        // The form emits the same error.
        content.on("error", () => {});
        if (isTaken || part !== "file") {
          content.resume();
          return;
        }
        isTaken = true;
        content.on("limit", () => {
          reject(new TimesheetError("TIMESHEET_TOO_LARGE", { max: maxBytes }));
        });
        collect(content, filename ?? "", (received) => {
          file = received;
        });
      });
      form.on("error", () => reject(invalid()));
      form.on("close", resolve);
      finished(req, { writable: false }, (error) => {
        if (error) reject(invalid());
      });
      req.pipe(form);
    });
  } finally {
    // Drain the rest of the request, so that the client can read the response.
    req.unpipe(form);
    req.resume();
  }
  if (!file) throw new TimesheetError("TIMESHEET_NO_FILE");
  return { file, fields };
}
