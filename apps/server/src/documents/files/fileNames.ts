import { FILE_LIMITS } from "@quorvex/contracts/file";
import type { FileRow } from "../../records/documents/files.ts";
import { type Refused, refused } from "../../platform/requests/refused.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

const INVALID_NAME = refused(400, {
  code: "INVALID_NAME",
  tr: "Dosya adı boş olamaz",
  en: "The file name cannot be empty",
});
const NAME_TOO_LONG = refused(400, {
  code: "NAME_TOO_LONG",
  tr: "Dosya adı 255 karakteri geçemez",
  en: "The file name cannot be longer than 255 characters",
});

export function readFileName(value: unknown): string | Refused {
  const name = trimmedIn(value);
  if (!name) return INVALID_NAME;
  return name.length > FILE_LIMITS.name ? NAME_TOO_LONG : name;
}

/** A leading dot starts no extension. */
function splitName(name: string): [base: string, extension: string] {
  const dot = name.lastIndexOf(".");
  return dot > 0 ? [name.slice(0, dot), name.slice(dot).toLowerCase()] : [name, ""];
}

/**
 * The name under which a file is downloaded. A phone sends a name and a type of its own choice: the ending
 * must be that of the type, or a "PDF" could be saved as a program.
 */
export function downloadName({
  pool,
  originalName,
  extension,
}: Pick<FileRow, "pool" | "originalName" | "extension">): string {
  const [base, ending] = splitName(originalName);
  if (pool !== "mobile" || !extension) return originalName;
  const isRight = ending.slice(1).replace("jpeg", "jpg") === extension.replace("jpeg", "jpg");
  if (isRight) return originalName;
  // "Report v1.2" has no ending to replace.
  return `${/^\.[a-z][a-z0-9]*$/u.test(ending) ? base : originalName}.${extension}`;
}

/** The new name with the stored name's extension, so that a rename never changes a file's kind. */
export function keepExtension(storedName: string, newName: string): string {
  const [, storedExtension] = splitName(storedName);
  const [base, extension] = splitName(newName);
  return !storedExtension || extension === storedExtension ? newName : base + storedExtension;
}
