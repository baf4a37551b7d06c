/**
 * A visitor's calls, as the document site passes them on. Nothing about a document leaves before the
 * second factor is answered, and every failure that could tell an outsider something is the same 404.
 */
import type { documentSiteApi } from "@quorvex/contracts/api/documentSite";
import type { Route } from "@quorvex/contracts/api/route";
import { DOWNLOAD_FORMATS } from "@quorvex/contracts/publicLink";
import type { Request } from "express";
import { auditLog } from "../../core/audit/auditLog.ts";
import { AccountTaskLimit } from "../../platform/limits/accountTaskLimit.ts";
import { codeOf } from "../../platform/log.ts";
import { type Responder, routeHandler } from "../../platform/requests/routes.ts";
import { P45Documents } from "../../records/documents/p45Documents.ts";
import { P60Documents } from "../../records/documents/p60Documents.ts";
import { type PublicLink, PublicLinks } from "../../records/documents/publicLinks.ts";
import { issueDownload } from "../files/fileDownload.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { docName } from "../pdf/documentPdf.ts";
import {
  isLocked,
  recordSuccess,
  remainingTries,
  reserveAttempt,
} from "../publicLinks/attempts.ts";
import { checkAnswer, unlockMethods } from "../publicLinks/factors.ts";
import { GRANT_TTL_SEC, grantValid, issueGrant, readRenderGrant } from "../publicLinks/grants.ts";
import { answerLinkFailure } from "../publicLinks/linkFailure.ts";
import { ENTITY_TYPES, type LinkedResource, loadResource } from "../publicLinks/linkResources.ts";
import { resolveLink } from "../publicLinks/publicLinkService.ts";
import { type Refused, refusedByCode } from "../../platform/requests/refused.ts";
import { sendDownload } from "../sendDownload.ts";
import { htmlDownload, pdfDownload } from "./downloads.ts";
import { buildPublicDocument, p45Form, p60Form } from "./publicDocument.ts";
import { countAnswer, TOO_MANY, visitorAddress } from "./visitorLimits.ts";

/**
 * In characters, before trimming. It also caps how much of a visitor's `method` goes into the
 * audit log.
 */
const MAX_ANSWER_LENGTH = 64;
const NOT_FOUND = refusedByCode(404, "NOT_FOUND");
const BUSY = "HTML_SANITIZE_BUSY";
/**
 * Both failures reach the site as a 503 with the one code `HTML_SANITIZE_BUSY`, so it needs to
 * know only that one.
 */
const BUSY_CODES = new Set([BUSY, "TOO_MANY_TASKS"]);

type Verb = "viewed" | "unlock-failed" | "locked" | "unlocked" | "downloaded";

/**
 * Wraps a responder for the site and names it, as in `publicLink/view`. What the responder throws
 * ends here: a busy server becomes a 503, and the rest goes to `answerLinkFailure`.
 */
function siteHandler<R extends Route>(name: string, respond: Responder<R>) {
  return routeHandler<R>(`publicLink/${name}`, respond, (res, error, tag) =>
    BUSY_CODES.has(codeOf(error))
      ? refusedByCode(503, BUSY).send(res)
      : answerLinkFailure(res, error, tag),
  );
}

interface Opened {
  link: PublicLink;
  linked: LinkedResource;
}

/** A document can have 10 MB, and whoever has a link can ask for it many times at once. */
const PER_ACCOUNT = { perAccount: 5, maxWaiting: 1_000 };
/**
 * `view` and `unlock` share this limit, so they compete with each other for an account's turns.
 */
const views = new AccountTaskLimit(PER_ACCOUNT);
/** Printing is slow, and views don't wait for it. */
const downloads = new AccountTaskLimit(PER_ACCOUNT);

/**
 * Finds the link and its resource, then hands both to `answer`. The link is resolved outside the
 * limit, because its account is the key of the limit. Loading the resource and the whole answer
 * run inside it. A bad token and a missing resource give the same `NOT_FOUND`.
 */
async function withOpened<Result>(
  limit: AccountTaskLimit,
  { token, expectedType }: { token?: unknown; expectedType?: unknown },
  answer: (opened: Opened) => Promise<Result>,
): Promise<Result | typeof NOT_FOUND> {
  const link = await resolveLink(token, expectedType);
  if (!link) return NOT_FOUND;
  return limit.run(link.agentId, async () => {
    const linked = await loadResource(link);
    return linked ? answer({ link, linked }) : NOT_FOUND;
  });
}

/** Recorded in the name of the link's creator. The visitor's answer is never recorded. */
function auditVisit(
  req: Request,
  link: PublicLink,
  verb: Verb,
  details: { name?: string; format?: string; method?: string; lockCount?: number },
): Promise<void> {
  // A link without a creator is recorded in the name of its account. Address and user agent come
  // from the request, so they are cut to 64 and 200 characters.
  return auditLog({
    action: `${link.kind}.public-link.${verb}`,
    entity: { type: ENTITY_TYPES[link.kind], id: link.resourceId, name: details.name ?? "" },
    agentId: link.agentId,
    companyId: link.companyId,
    actorIdOverride: link.createdBy ?? link.agentId,
    meta: {
      linkId: String(link._id),
      channel: link.channel,
      ip: visitorAddress(req).slice(0, 64),
      ua: (req.get("x-viewer-ua") ?? "").slice(0, 200),
      ...details,
    },
  });
}

/**
 * The link is null if it was deleted between the attempt and the second read. The answer is still
 * `LOCKED`, only without an end time.
 */
function locked(link: PublicLink | null): Refused {
  return refusedByCode(429, "LOCKED", { lockedUntil: link?.attempts.lockedUntil ?? null });
}

export const view = siteHandler<typeof documentSiteApi.view>("view", (req, res) =>
  withOpened(views, req.body, async ({ link, linked }) => {
    // Without a valid grant the visitor learns only how to unlock the link: the factor, its
    // methods and the end of a lock. No title or kind is given away.
    if (!(await grantValid(req.body.grant, link))) {
      return refusedByCode(401, "UNLOCK_REQUIRED", {
        factor: link.factor.type,
        methods: await unlockMethods(link),
        lockedUntil: isLocked(link) ? link.attempts.lockedUntil : null,
      });
    }
    // `$inc` adds in the database, so simultaneous views don't overwrite each other's count. The
    // `link` in memory keeps the old number, and `buildPublicDocument` depends on that.
    const counted = { $inc: { viewCount: 1 }, $set: { lastViewedAt: new Date() } };
    await PublicLinks.updateOne({ _id: link._id }, counted);
    const doc = await buildPublicDocument(link, linked);
    await auditVisit(req, link, "viewed", { name: doc.title });
    return res.json({ success: true, doc });
  }),
);

/** `link` is as the reservation of this attempt left it. */
async function refuseAnswer(req: Request, link: PublicLink, method: string): Promise<Refused> {
  // The reservation itself can lock the link, when this wrong answer was the last one allowed.
  // Then the visitor gets a 429 with the end of the lock instead of a 401 with the tries that
  // remain.
  if (isLocked(link)) {
    await auditVisit(req, link, "locked", { method, lockCount: link.attempts.lockCount });
    return locked(link);
  }
  await auditVisit(req, link, "unlock-failed", { method });
  return refusedByCode(401, "INVALID_ANSWER", { remaining: remainingTries(link) });
}

/**
 * An answer passes its gates in a fixed order: its form, the link's lock, the comparison, the
 * visitor's count and the link's own count. Only after both counts does the reply depend on
 * whether it was right, and only a right one gets a grant.
 */
export const unlock = siteHandler<typeof documentSiteApi.unlock>("unlock", (req, res) =>
  withOpened(views, req.body, async (opened) => {
    const { method, value } = req.body;
    // An answer of spaces alone, or of 65 characters, is a bad request. It returns before the
    // counting, so it costs neither the visitor nor the link an attempt.
    const isAnswer = typeof value === "string" && value.trim() && value.length <= MAX_ANSWER_LENGTH;
    if (typeof method !== "string" || !isAnswer) return refusedByCode(400, "BAD_REQUEST");
    if (isLocked(opened.link)) return locked(opened.link);
    // Nobody learns the result unless the attempt could be counted. A busy server refuses before that.
    const isRight = await checkAnswer(opened.link, method, value);
    // A right answer gets the same `TOO_MANY` once the connection has 30 wrong ones, so the
    // refusal doesn't reveal that it was right.
    if (!(await countAnswer(req, isRight))) return TOO_MANY;
    const link = await reserveAttempt(opened.link);
    // No reservation means that the link took no further attempt, even though it looked open when
    // it was read. It is read again because `opened.link` is older than the lock.
    if (!link) return locked(await PublicLinks.findById(opened.link._id).lean());
    // `method` is whatever string the visitor sent, so it is shortened before it is logged.
    if (!isRight) return refuseAnswer(req, link, method.slice(0, MAX_ANSWER_LENGTH));
    await recordSuccess(link);
    await auditVisit(req, link, "unlocked", { method });
    return res.json({ success: true, grant: await issueGrant(link), grantTtlSec: GRANT_TTL_SEC });
  }),
);

export const download = siteHandler<typeof documentSiteApi.download>("download", (req, res) =>
  withOpened(downloads, req.body, async ({ link, linked }) => {
    // Downloads check the grant themselves. Having viewed the document before is not enough, and
    // this reply names no methods, unlike that of `view`.
    if (!(await grantValid(req.body.grant, link))) return refusedByCode(401, "UNLOCK_REQUIRED");
    if (linked.kind === "file") {
      // A file is not sent from here: the visitor gets a URL to fetch it from.
      const { url } = await issueDownload(linked.resource);
      await auditVisit(req, link, "downloaded", { name: linked.resource.originalName });
      return res.json({ success: true, url });
    }
    const name = docName(linked);
    // The forms exist only as data and are always printed, so the requested format is ignored and
    // `pdf` is logged.
    if (linked.kind === "p45" || linked.kind === "p60") {
      const pdf = await pdfDownload(linked, link.agentId);
      await auditVisit(req, link, "downloaded", { name, format: "pdf" });
      return sendDownload(res, pdf);
    }
    // A missing or unknown format falls back to `pdf`.
    const format = oneOf(DOWNLOAD_FORMATS, req.body.format) ?? "pdf";
    await auditVisit(req, link, "downloaded", { name, format });
    return sendDownload(res, await htmlDownload(linked, format, link.agentId));
  }),
);

/** For the print page, which the main API's own printer opens. Neither counted nor audited. */
export const render = siteHandler<typeof documentSiteApi.render>("render", async (req, res) => {
  const grant = await readRenderGrant(req.body.renderGrant);
  // The request has to name the same resource as its grant, so a grant for one form doesn't print
  // another.
  if (!grant || req.body.resourceId !== grant.rid) return NOT_FOUND;
  const filter = { _id: grant.rid, company: grant.cid };
  // The lookup runs only for the kind named in the grant, so at most one of the two queries is
  // made. With another kind both stay false, and the answer is `NOT_FOUND`.
  const p45 = grant.k === "p45" && (await P45Documents.findOne(filter).lean());
  const p60 = grant.k === "p60" && (await P60Documents.findOne(filter).lean());
  const snapshot = p45 || p60;
  const form = p45 ? p45Form(p45) : p60 && p60Form(p60);
  if (!snapshot || !form) return NOT_FOUND;
  // The company's name is the one stored with the form, whereas a visitor's view reads it from the
  // company's record.
  const doc = { ...form, id: grant.rid, company: { name: snapshot.companyName } };
  return res.json({ success: true, doc });
});
