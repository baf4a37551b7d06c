/*
 * Hands a linked document to the browser as a download. `answer` checks the type and the format,
 * `download` asks the API with the visitor's grant, and the result is the file's bytes, a redirect
 * to the file or a redirect to the unlock page. `GET` looks at the outcome last, and swaps a
 * failure for an error page if the caller accepts HTML.
 */
import type { FileAddress } from "@quorvex/contracts/api/documentSite";
import {
  DOWNLOAD_FORMATS,
  type DownloadFormat,
  type ViewType,
} from "@quorvex/contracts/publicLink";
import { downloadLink } from "../../../../../../lib/api.ts";
import { isLinkViewType, unlockPathFor } from "../../../../../../lib/documentTypes.ts";
import { EXTENSIONS } from "../../../../../../lib/downloads.ts";
import { jsonResponse, NO_STORE, redirectResponse } from "../../../../../../lib/http.ts";
import { log } from "../../../../../../lib/logger.ts";
import { getViewerContext, readGrant } from "../../../../../../lib/request.ts";

const notAvailable = (status: number): Response => jsonResponse(status, { error: "Not available" });

async function fileResponse(upstream: Response, format: DownloadFormat): Promise<Response> {
  // Reads the whole file into memory, which gives its exact length for the header. A transfer that
  // breaks off throws here, before anything has been sent, and so still becomes a 502 in `answer`.
  const body = await upstream.arrayBuffer();
  const fallbackName = `attachment; filename="document.${EXTENSIONS[format]}"`;
  return new Response(body, {
    headers: {
      ...NO_STORE,
      "Content-Type": upstream.headers.get("content-type") ?? "application/octet-stream",
      "Content-Disposition": upstream.headers.get("content-disposition") ?? fallbackName,
      "Content-Length": String(body.byteLength),
    },
  });
}

async function download(type: ViewType, token: string, format: DownloadFormat): Promise<Response> {
  const [grant, context] = await Promise.all([readGrant(token), getViewerContext()]);
  const upstream = await downloadLink(token, type, grant, format, context);
  if (!upstream) return jsonResponse(503, { error: "Backend not configured" });
  if (upstream.status === 401) return redirectResponse(303, unlockPathFor(type, token));
  // A 404 stays a 404, while any other failure of the API, such as a 429 or a 500, becomes a 502.
  if (!upstream.ok) return notAvailable(upstream.status === 404 ? 404 : 502);
  if (type !== "file") return fileResponse(upstream, format);
  // A shared file never passes through the site: the browser fetches it from the object store.
  const { url } = (await upstream.json()) as Partial<FileAddress>;
  return url ? redirectResponse(302, url) : notAvailable(502);
}

async function answer(request: Request, type: string, token: string): Promise<Response> {
  if (!isLinkViewType(type)) return jsonResponse(404, { error: "Not found" });
  const asked = new URL(request.url).searchParams.get("format");
  try {
    // Without the `await`, a rejected download would slip past the `catch` below. A format that is
    // missing or not in the list falls back to "pdf".
    return await download(type, token, DOWNLOAD_FORMATS.find((id) => id === asked) ?? "pdf");
  } catch (error) {
    const reason = error instanceof Error ? error.message : "unknown";
    log("error", { msg: `[download] upstream error: ${reason}` });
    return jsonResponse(502, { error: "Failed to fetch document" });
  }
}

export async function GET(
  request: Request,
  { params }: { params: Promise<{ type: string; token: string }> },
): Promise<Response> {
  const { type, token } = await params;
  const response = await answer(request, type, token);
  // A browser navigates to this route, so it would show a failure's JSON in place of the document.
  const wantsPage = request.headers.get("accept")?.includes("text/html");
  // Redirects are below 400 and go out as they are, so the 303 to the unlock page still works. Of
  // the failures, a 404 leads to "not-found", and a 502 or 503 to "server-error".
  if (response.status < 400 || !wantsPage) return response;
  return redirectResponse(303, `/error/${response.status === 404 ? "not-found" : "server-error"}`);
}
