/**
 * Takes an hours file from a form. It always comes to an end, with the file or with a refusal, also when the client
 * goes away or sends what it shouldn't.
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
  /** Taken while the bytes came in: at the end it would hold up everybody. */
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
        // The reader calls a part cut that just reaches its limit.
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
        // Its own error comes with the form's.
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
    // What is still to come is thrown away, so that the client can read the answer.
    req.unpipe(form);
    req.resume();
  }
  if (!file) throw new TimesheetError("TIMESHEET_NO_FILE");
  return { file, fields };
}
