/** A local stand-in for an S3-compatible store: PUT, GET, HEAD, copy and DELETE at path-style addresses. */
import { once } from "node:events";
import { mkdir } from "node:fs/promises";
import { createServer, type IncomingMessage, type OutgoingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";
import { ObjectFolder } from "./objectFolder.ts";
import { type Credentials, signatureFault } from "./signature.ts";

/** Dummy credentials that only protect local test data. */
export const CREDENTIALS: Credentials = { accessKeyId: "stand-in", secretAccessKey: "stand-in" };

/** Objects are held in memory while they are read or written. */
const MAX_OBJECT_BYTES = 512 * 1024 ** 2;

export interface ObjectStoreOptions {
  dir: string;
  /**
   * Without a port, 0 is passed on, so the operating system picks a free one; `url` in the result
   * then tells which.
   */
  port?: number;
  /** The clock against which signatures expire. */
  now?: () => number;
}

export interface ObjectStore {
  url: string;
  stop(): Promise<void>;
}

/**
 * Handlers return this instead of writing to the response, so that `startObjectStore` sends
 * successes and failures in one place and adds the cross-origin headers to both.
 */
interface Reply {
  status: number;
  headers?: OutgoingHttpHeaders;
  body?: Buffer;
}

function xml(status: number, text: string): Reply {
  return { status, headers: { "content-type": "application/xml" }, body: Buffer.from(text) };
}

const failure = (status: number, code: string) =>
  xml(status, `<Error><Code>${code}</Code></Error>`);

/**
 * Runs before the signature check, because a browser sends a preflight without the signature of
 * the request that follows. The requested headers are echoed, so a page may send whichever signed
 * headers it has.
 */
function preflight(req: IncomingMessage): Reply {
  const headers = {
    "access-control-allow-methods": "GET, HEAD, PUT",
    "access-control-allow-headers": req.headers["access-control-request-headers"] ?? "",
  };
  return { status: 204, headers };
}

/**
 * Serves HEAD as well: Node leaves out the body of such a response but keeps Content-Length, so
 * the caller still learns the size.
 */
async function get(objects: ObjectFolder, path: string, query: URLSearchParams): Promise<Reply> {
  const object = await objects.read(path);
  if (!object) return failure(404, "NoSuchKey");
  // Both parameters belong to the signed text, from which `canonicalRequest` leaves out only the
  // signature, so changing them in a presigned address makes the signature fail.
  const disposition = query.get("response-content-disposition");
  const cacheControl = query.get("response-cache-control");
  const headers = {
    // Node refuses letters such as ş in a header, so the name is sent as its UTF-8 bytes. This must
    // come before Content-Length: after that header, Node encodes the value once more.
    ...(disposition && { "content-disposition": Buffer.from(disposition).toString("latin1") }),
    ...(cacheControl && { "cache-control": cacheControl }),
    "content-type": object.mime,
    "content-length": object.bytes.length,
  };
  return { status: 200, headers, body: object.bytes };
}

async function copy(objects: ObjectFolder, source: string, path: string): Promise<Reply> {
  // Like the stores that take an encoded slash for a part of a name.
  if (/%2f/iu.test(source)) return failure(404, "NoSuchKey");
  // The source may begin with a slash or not: "/files/a%20b" and "files/a%20b" both read "files/a
  // b". This matches the form in which `answer` passes `path`.
  const object = await objects.read(decodeURIComponent(source).replace(/^\//u, ""));
  if (!object) return failure(404, "NoSuchKey");
  // The stored type travels with the bytes; a Content-Type on the copy request itself isn't looked
  // at.
  await objects.write(path, object);
  return xml(200, "<CopyObjectResult></CopyObjectResult>");
}

async function put(objects: ObjectFolder, path: string, req: IncomingMessage): Promise<Reply> {
  const source = req.headers["x-amz-copy-source"];
  // Must come before the length check, because a copy is a PUT that needs no body and may lack
  // Content-Length.
  if (typeof source === "string") return copy(objects, source, path);
  const length = req.headers["content-length"];
  if (length === undefined) return failure(411, "MissingContentLength");
  // Judged by the declared length before the body is read, so that a refused upload never fills
  // the memory. The limit itself still passes: 536870912 bytes are accepted, one more is not.
  if (Number(length) > MAX_OBJECT_BYTES) return failure(400, "EntityTooLarge");
  const mime = req.headers["content-type"] ?? "application/octet-stream";
  await objects.write(path, { mime, bytes: await buffer(req) });
  return { status: 200 };
}

/**
 * The order matters: nothing touches `objects` until the signature has been checked. An
 * unsupported method therefore gets 405 only if it is correctly signed, and otherwise 403. Errors
 * thrown here or in a handler are left to the caller's catch.
 */
async function answer(objects: ObjectFolder, req: IncomingMessage, nowMs: number): Promise<Reply> {
  const { method = "" } = req;
  if (method === "OPTIONS") return preflight(req);
  // `req.url` holds only the path and the query, so a made-up host completes it for parsing. A
  // signed Host is read from the request's headers instead.
  const url = new URL(`http://store${req.url}`);
  const fault = signatureFault(req, url, CREDENTIALS, nowMs);
  if (fault) return failure(403, fault);
  // The bucket stays the first part of the path: "/files/a%20b" becomes "files/a b".
  const path = decodeURIComponent(url.pathname.slice(1));
  if (method === "GET" || method === "HEAD") return get(objects, path, url.searchParams);
  if (method === "PUT") return put(objects, path, req);
  if (method !== "DELETE") return failure(405, "MethodNotAllowed");
  await objects.delete(path);
  return { status: 204 };
}

export async function startObjectStore(options: ObjectStoreOptions): Promise<ObjectStore> {
  // `now` is kept as a function and called once for each request, so a test can move its clock
  // while the server runs.
  const { dir, port = 0, now = Date.now } = options;
  await mkdir(dir, { recursive: true });
  const objects = new ObjectFolder(dir);
  const server = createServer((req, res) => {
    const send = ({ status, headers, body }: Reply): void => {
      const crossOrigin = {
        "access-control-allow-origin": "*",
        "access-control-expose-headers": "content-disposition",
      };
      res.writeHead(status, { ...crossOrigin, ...headers }).end(body);
    };
    // A malformed percent escape makes `decodeURIComponent` throw a URIError, which is the
    // client's mistake and gives 400. Other errors give 500, so that a failed handler still leads
    // to an answer.
    answer(objects, req, now())
      .then(send)
      .catch((error: unknown) =>
        send(
          error instanceof URIError ? failure(400, "InvalidURI") : failure(500, "InternalError"),
        ),
      );
  });
  // Only this machine can connect. The real port is known once the server listens, so the address
  // is read after this wait; a port that is already taken rejects the promise.
  await once(server.listen(port, "127.0.0.1"), "listening");
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async stop() {
      // The wait for "close" is set up before the connections are ended. Without ending them, a
      // client's idle or busy connection could hold the event back; requests still running are cut
      // off.
      const closed = once(server.close(), "close");
      server.closeAllConnections();
      await closed;
    },
  };
}
