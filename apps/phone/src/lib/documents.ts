/** Turns a single-use address into a local PDF. The address needs the access token, so it never leaves the app. */
import type { DocumentRef } from "@quorvex/contracts/api/mobile/employee";
import type { DownloadAddress } from "@quorvex/contracts/api/mobile/shared";
import { downloadDocument, previewDocument } from "../api/employee";
import { downloadPayrun } from "../api/employer";
import { headersFor } from "../api/transport";
import { type FetchedFile, pdfFiles } from "../device/pdfFiles";
import { getAccessToken } from "../session/session";

export type DocRef = (DocumentRef & { employeeId?: string }) | { kind: "payrun"; batchId: string };
export type AddressSource = (linkId: string, docRef: DocRef) => Promise<DownloadAddress>;

interface SourceOption {
  fetchUrl?: AddressSource;
}

const DEFAULT_FILENAME = "document.pdf";
const UNAVAILABLE = "MOBILE_DOC_UNAVAILABLE";

/** A pay run's summary has one kind of address for both purposes. */
function defaultSource(forEmployee: typeof downloadDocument): AddressSource {
  return (linkId, ref) =>
    ref.kind === "payrun" ? downloadPayrun(linkId, ref.batchId) : forEmployee(linkId, ref);
}

function isPdf({ status, headers }: FetchedFile): boolean {
  const contentType = headers["content-type"] ?? headers["Content-Type"] ?? "";
  return status === 200 && /application\/pdf/iu.test(contentType);
}

/** Rejects unless the answer is a PDF, so that an error body is never shown or shared as one. */
export async function toLocalFile(url: string, filename: string): Promise<string> {
  const headers = await headersFor(getAccessToken());
  const file = await pdfFiles.fetch(url, filename || DEFAULT_FILENAME, headers);
  if (isPdf(file)) return file.uri;
  await pdfFiles.remove(file.uri);
  throw Object.assign(new Error(UNAVAILABLE), { code: UNAVAILABLE });
}

/** The copy stays in the cache directory. */
export async function previewToLocalFile(
  linkId: string,
  docRef: DocRef,
  { fetchUrl = defaultSource(previewDocument) }: SourceOption = {},
): Promise<{ uri: string; filename: string }> {
  const { url, filename } = await fetchUrl(linkId, docRef);
  return { uri: await toLocalFile(url, filename), filename };
}

/** A phone saves a file through its share sheet. */
export async function download(
  linkId: string,
  docRef: DocRef,
  { fetchUrl = defaultSource(downloadDocument) }: SourceOption = {},
): Promise<{ filename: string; opened: true }> {
  const { url, filename } = await fetchUrl(linkId, docRef);
  await pdfFiles.handOver(await toLocalFile(url, filename), filename || DEFAULT_FILENAME);
  return { filename, opened: true };
}

/** The caller shows the warning first. */
export async function share(linkId: string, docRef: DocRef, options?: SourceOption) {
  const { filename, opened } = await download(linkId, docRef, options);
  return { filename, shared: opened };
}
