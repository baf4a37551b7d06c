/**
 * Receives an hours file from a multipart form, and stores it without ever holding it in memory. Always settles,
 * with the file or a refusal, even if the client disconnects or sends malformed data.
 */
import { createHash } from "node:crypto";
import { finished, type Readable } from "node:stream";
import { Busboy, type BusboyInstance } from "@fastify/busboy";
import type { Request } from "express";
import { isDiskError, writePrivate } from "../../../platform/privateFolder.ts";
import { readingLimits } from "../reading/readingLimits.ts";
import { TimesheetError } from "../refusals.ts";

const MAX_FIELDS = 8;
const MAX_FIELD_BYTES = 1_024;
const MAX_PARTS = 10;
const FIELDS = ["payDate", "freq", "isFreqGuessed", "arrears", "sheet"] as const;
type Field = (typeof FIELDS)[number];

export interface ReceivedFile {
  name: string;
  path: string;
  size: number;
  sha256: string;
}

export interface ReceivedUpload {
  file: ReceivedFile;
  fields: Partial<Record<Field, string>>;
}

function invalid(): TimesheetError {
  return new TimesheetError("TIMESHEET_UPLOAD_INVALID");
}

function openForm(req: Request, maxBytes: number): BusboyInstance {
  const contentType = req.get("content-type") ?? "";
  if (!/^multipart\/form-data\b/iu.test(contentType)) throw invalid();
  try {
    return new Busboy({
      headers: { "content-type": contentType },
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

async function store(content: Readable, name: string, folder: string): Promise<ReceivedFile> {
  const digest = createHash("sha256");
  let size = 0;
  async function* measured(): AsyncGenerator<Buffer> {
    for await (const chunk of content as AsyncIterable<Buffer>) {
      size += chunk.length;
      digest.update(chunk);
      yield chunk;
    }
  }
  const path = await writePrivate(folder, "upload", measured());
  return { name, path, size, sha256: digest.digest("hex") };
}

/** The file is stored in `folder`. */
export async function receiveUpload(req: Request, folder: string): Promise<ReceivedUpload> {
  const { maxBytes } = readingLimits();
  const form = openForm(req, maxBytes);
  const fields: ReceivedUpload["fields"] = {};
  let storing: Promise<ReceivedFile> | undefined;
  let file: Readable | undefined;
  try {
    await new Promise<void>((resolve, reject) => {
      form.on("field", (name, value, _isNameCut, isValueCut) => {
        const known = FIELDS.find((field) => field === name);
        if (known && !isValueCut) fields[known] = value;
      });
      form.on("file", (part, content, filename: string | undefined) => {
        // The form emits the same error.
        content.on("error", () => {});
        if (storing || part !== "file") {
          content.resume();
          return;
        }
        content.on("limit", () => {
          reject(new TimesheetError("TIMESHEET_TOO_LARGE", { max: maxBytes }));
        });
        file = content;
        storing = store(content, filename ?? "", folder);
        storing.catch((error: unknown) => reject(isDiskError(error) ? error : invalid()));
      });
      form.on("error", () => reject(invalid()));
      form.on("finish", resolve);
      finished(req, { writable: false }, (error) => {
        if (error) reject(invalid());
      });
      req.pipe(form);
    });
  } finally {
    // Drain the rest of the request, so that the client can read the response.
    req.unpipe(form);
    req.resume();
    // Ends a file that is still being stored, so that its folder can be removed.
    form.destroy();
    file?.destroy();
    await storing?.catch(() => {});
  }
  if (!storing) throw new TimesheetError("TIMESHEET_NO_FILE");
  return { file: await storing, fields };
}
