/** Calls to the main API for work that the restricted database user may not do: PDFs, file records and transfers. */
import {
  mobileInternalApi as internal,
  type PhoneUploadKind,
} from "@quorvex/contracts/api/mobileInternal";
import type { BodyOf, DataOf, Route } from "@quorvex/contracts/api/route";
import type { MobileLink } from "../../records/phone/mobileLinks.ts";
import { PhoneError } from "../services/phoneError.ts";
import { mobileConfig } from "./config.ts";
import { fieldsIn } from "./frame/input.ts";
import { refusal, type RefusalName } from "./frame/refusals.ts";
import { textIn } from "../../platform/requests/texts.ts";

const PDF_TIMEOUT_MS = 30_000;

interface Proxied {
  timeoutMs: number;
  unreachable: RefusalName;
  /** For a refusal that comes without them. */
  code: string;
  message: string;
}

const UPLOADS: Proxied = {
  timeoutMs: 15_000,
  unreachable: "uploadUnavailable",
  code: "MOBILE_UPLOAD_FAILED",
  message: "Yükleme başarısız. / Upload failed.",
};
const LETTERS: Proxied = {
  ...UPLOADS,
  timeoutMs: PDF_TIMEOUT_MS,
  unreachable: "documentUnavailable",
};
const TRANSFERS: Proxied = {
  timeoutMs: 30_000,
  unreachable: "transferUnavailable",
  code: "MOBILE_SERVER_ERROR",
  message: "Transfer error",
};

function post<R extends Route>({ path }: R, body: BodyOf<R>, timeoutMs: number): Promise<Response> {
  const { mainApiInternalUrl, internalSecret } = mobileConfig();
  return fetch(mainApiInternalUrl + path, {
    method: "POST",
    headers: { authorization: `Bearer ${internalSecret}`, "content-type": "application/json" },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(timeoutMs),
    redirect: "error",
  });
}

/** Returns the response's `data`. The main API's refusal is passed on with its status, code and message. */
async function proxy<R extends Route>(
  route: R,
  body: BodyOf<R>,
  kind: Proxied,
): Promise<DataOf<R>> {
  const response = await post(route, body, kind.timeoutMs).catch(() => null);
  if (!response) throw refusal(kind.unreachable);
  const {
    data = {},
    code,
    message,
    retryAfter,
  } = fieldsIn(await response.json().catch(() => null));
  if (response.ok) return data as DataOf<R>;
  throw new PhoneError(
    [response.status, textIn(code) || kind.code, textIn(message) || kind.message],
    { retryAfter },
  );
}

export type DocumentAddress = BodyOf<typeof internal.documentPdf>;

/** The PDF, or the status with which the main API refused it. Throws if the main API doesn't answer. */
export async function fetchPdf({
  kind,
  resourceId,
  companyId,
  employeeId,
  version,
}: DocumentAddress): Promise<Buffer | number> {
  const response = await post(
    internal.documentPdf,
    { kind, resourceId, companyId, employeeId, version },
    PDF_TIMEOUT_MS,
  );
  const bytes = Buffer.from(await response.arrayBuffer());
  return response.ok ? bytes : response.status;
}

const fileOf = ({ companyId }: MobileLink, fileId: string) => ({
  fileId,
  companyId: String(companyId),
});

/** The bytes never pass through here: the phone moves them through presigned addresses. */
export const uploads = {
  presign(
    link: MobileLink,
    kind: PhoneUploadKind,
    file: { name?: unknown; mime?: unknown; size?: unknown },
  ) {
    const [originalName, mime, size] = [textIn(file.name), textIn(file.mime), file.size];
    if (!originalName || !mime || typeof size !== "number" || !Number.isInteger(size))
      throw refusal("uploadFieldsMissing");
    const owner = {
      companyId: String(link.companyId),
      employeeId: link.employeeId?.toString(),
      ownerAccountId: String(link.accountId),
    };
    return proxy(internal.filePresign, { ...owner, kind, originalName, mime, size }, UPLOADS);
  },
  complete: (link: MobileLink, fileId: string) =>
    proxy(
      internal.fileComplete,
      { ...fileOf(link, fileId), ownerAccountId: String(link.accountId) },
      UPLOADS,
    ),
  /** The caller must have checked that the link may see the file. */
  downloadUrl: (link: MobileLink, fileId: string) =>
    proxy(internal.fileDownload, fileOf(link, fileId), UPLOADS),
};

/** The address of a letter's PDF. The caller must have checked that the link may see the letter. */
export function letterUrl({ companyId }: MobileLink, letterId: string) {
  return proxy(internal.letterDownload, { letterId, companyId: String(companyId) }, LETTERS);
}

export type TransferCall = BodyOf<typeof internal.transfer>;

export function callTransfer(call: TransferCall): Promise<object> {
  return proxy(internal.transfer, call, TRANSFERS);
}
