import { randomUUID } from "node:crypto";

/** A browser has six connections to a server. */
const MOST_AT_ONCE = 6;
const MOST_WAITING = 200;
/** No page has more than a few. The framework needs half a second for 3,000. */
const MOST_PARAMETERS = 50;
/** A page is still drawn for a moment after its visitor has left. */
const ABANDONED_MS = 1_000;

/** The framework answers some requests by a second one to itself, which has the headers of the first. */
const OWN_HEADER = "x-has-turn";
const ownMark = randomUUID();

/**
 * As in `src/lib/viewer.ts`. Undefined for our own processes, which don't come through the reverse proxy.
 * @param {import("node:http").IncomingMessage} req
 */
function addressOf({ headers }) {
  const fromCdn = process.env["TRUST_CF_CONNECTING_IP"] === "1" && headers["cf-connecting-ip"];
  return fromCdn || headers["x-forwarded-for"];
}

/**
 * Answers a few requests of each address at once. Drawn all together, a thousand pages would fill the site's memory,
 * and every other visitor would wait for them.
 * @param {import("node:http").RequestListener} answer
 * @returns {import("node:http").RequestListener}
 */
export function takeTurns(answer) {
  /** @type {Map<string, { running: number, waiting: (() => void)[] }>} */
  const visitors = new Map();
  return (req, res) => {
    if ((req.url ?? "").split("&").length > MOST_PARAMETERS) {
      res.writeHead(414).end();
      return;
    }
    const address = String(addressOf(req) ?? "")
      .split(",")
      .at(-1)
      ?.trim();
    if (!address || req.headers[OWN_HEADER] === ownMark) {
      answer(req, res);
      return;
    }
    req.headers[OWN_HEADER] = ownMark;
    const own = visitors.get(address) ?? { running: 0, waiting: [] };
    visitors.set(address, own);
    const end = () => {
      own.running -= 1;
      while (own.running < MOST_AT_ONCE && own.waiting.length > 0) own.waiting.shift()?.();
      if (own.running === 0) visitors.delete(address);
    };
    const start = () => {
      if (res.destroyed) return;
      own.running += 1;
      res.once("close", () => (res.writableFinished ? end() : setTimeout(end, ABANDONED_MS)));
      answer(req, res);
    };
    if (own.running < MOST_AT_ONCE) start();
    else if (own.waiting.length < MOST_WAITING) own.waiting.push(start);
    else res.writeHead(503, { "retry-after": "5" }).end();
  };
}
