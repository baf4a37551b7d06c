/** Uploads hours files as the desktop does. */
import type { Answer, TestApi } from "./api.ts";

/**
 * Apart from `file`, `name` and `rev`, each property becomes a form field of the same name.
 */
export interface TestUpload {
  file: string | Uint8Array;
  name?: string;
  payDate?: string;
  freq?: string;
  isFreqGuessed?: "1";
  arrears?: string;
  sheet?: string;
  /** The revision of an earlier desktop. */
  rev?: number;
}

export async function uploadHours(
  { url }: Pick<TestApi, "url">,
  { token, company }: { token: string; company: { _id: unknown } },
  { file, name = "hours.csv", payDate = "2026-10-26", freq = "W1", rev, ...fields }: TestUpload,
): Promise<Answer> {
  const form = new FormData();
  // Leave an optional field out instead of passing undefined, which the form would turn into the
  // text "undefined".
  for (const [field, value] of Object.entries({ payDate, freq, ...fields })) form.set(field, value);
  form.set("file", new Blob([typeof file === "string" ? file : new Uint8Array(file)]), name);
  // No content type is set here, because `fetch` adds the multipart one with its boundary. Without
  // `rev`, or with 0, the revision header isn't sent.
  const response = await fetch(`${url}/timesheet-imports/company/${String(company._id)}`, {
    method: "POST",
    headers: {
      authorization: `Bearer ${token}`,
      "user-agent": "Quorvex-Desktop",
      ...(rev && { "x-client-rev": String(rev) }),
    },
    body: form,
  });
  const { status, headers } = response;
  return { status, headers, body: await response.json() };
}
