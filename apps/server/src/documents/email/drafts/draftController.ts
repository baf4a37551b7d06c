/*
 * Lists, reads, creates, changes and deletes email drafts. Each handler gets the actor from
 * `draftHandler` and adds `scopeOf(actor)` to its query, so somebody else's draft answers like one
 * that doesn't exist. Titles and subjects are trimmed and measured, bodies are sanitised first and
 * measured afterwards, and only then is anything saved. Creating, updating and deleting each write
 * an audit entry once the database has accepted the change.
 */
import type { emailTemplatesApi } from "@quorvex/contracts/api/emailTemplates";
import {
  EMAIL_TEMPLATE_LIMITS,
  type EmailTemplateCategory,
  type EmailTemplateSummary,
} from "@quorvex/contracts/mail";
import type { Request } from "express";
import type { Types } from "mongoose";
import { type Actor, ownerFieldsOf } from "../../../core/audit/actor.ts";
import { ACTIONS, type AuditEntry, auditLog } from "../../../core/audit/auditLog.ts";
import { readRows } from "../../../platform/requests/readRows.ts";
import { HTML_TOO_COMPLEX } from "../../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../../platform/htmlSanitiser/htmlSanitizePool.ts";
import {
  EmailTemplates,
  type EmailTemplateRow,
} from "../../../records/documents/emailTemplates.ts";
import { actorHandlers } from "../../../core/access/actorHandlers.ts";
import { CHANGED_MEANWHILE, saveOverLoaded } from "../../loadedText.ts";
import { refused, refusedInWords } from "../../../platform/requests/refused.ts";
import { refuseLongText } from "../../../platform/limits/textLimits.ts";
import { hidesBody, listedFields } from "./draftList.ts";
import { textIn, trimmedIn } from "../../../platform/requests/texts.ts";

type Api = typeof emailTemplatesApi;

/**
 * Sent when a client returns a body for a draft whose stored body was withheld from it. The
 * message is in Turkish and English.
 */
const TOO_LONG_FOR_THIS_DESKTOP = refusedInWords(
  409,
  "Bu taslak, uygulamanızın bu sürümünde düzenlenemeyecek kadar uzun. Lütfen uygulamayı güncelleyin. / This draft is too long to edit in this version of the app. Please update it.",
);

const NOT_FOUND_OR_FORBIDDEN = "Taslak bulunamadı veya yetkiniz yok";

const draftHandler = actorHandlers(refusedInWords(404, "Kullanıcı bulunamadı"));

/** An owner reaches all of the account's drafts; a team member only their own. */
function scopeOf({ ownerId, ownerType, agentId }: Actor) {
  return ownerType === "team" ? { ownerId } : { agentId };
}

/** Keeps a link whose whole address is one `{{variable}}`; the send sanitises the result again. */
function sanitizeDraft(html: string, { agentId }: Actor): Promise<string | null> {
  return sanitizeHtml("mail", html, agentId, { allowPlaceholderUrls: true });
}

function audit(
  req: Request,
  { _id, title, category }: EmailTemplateRow,
  entry: Pick<AuditEntry, "action" | "before" | "after" | "meta">,
): Promise<void> {
  const entity = { type: "EmailTemplate", id: _id, name: title };
  // The draft's category goes into every entry, and an action's own `meta` is added to it, such as
  // the previous title on an update.
  return auditLog({ req, entity, ...entry, meta: { category, ...entry.meta } });
}

export const listTemplates = draftHandler<Api["list"]>("listTemplates", async (req, res, actor) => {
  // The cast checks nothing. An empty category adds no condition and lists all drafts in scope,
  // while an unknown one simply matches none.
  const category = textIn(req.query.category) as EmailTemplateCategory | "";
  // Bodies can make the rows large, and `allowDiskUse` lets MongoDB finish a sort that would
  // exceed its memory limit.
  const found = EmailTemplates.find({ ...scopeOf(actor), ...(category && { category }) })
    .sort({ updatedAt: -1 })
    .allowDiskUse(true);
  // The requested fields depend on the client, because some must not receive the body. `show`
  // passes the rows on unchanged and only gives them their type.
  const data = await readRows(found, {
    fields: listedFields(req),
    show: (rows: EmailTemplateSummary<Types.ObjectId, Date>[]) => rows,
  });
  return res.json({ success: true, data });
});

export const getTemplate = draftHandler<Api["get"]>("getTemplate", async (req, res, actor) => {
  const data = await EmailTemplates.findOne({ _id: req.params.id, ...scopeOf(actor) }).lean();
  return data ? res.json({ success: true, data }) : refusedInWords(404, "Taslak bulunamadı");
});

export const createTemplate = draftHandler<Api["create"]>(
  "createTemplate",
  async (req, res, actor) => {
    const title = trimmedIn(req.body.title);
    if (!title) return refusedInWords(400, "Taslak başlığı boş olamaz");
    const subject = trimmedIn(req.body.subject);
    if (!subject) return refusedInWords(400, "E-posta konusu boş olamaz");
    // Title and subject are measured before the body is sanitised, so a request that fails here
    // doesn't cost that work.
    const tooLong = refuseLongText(EMAIL_TEMPLATE_LIMITS, { title, subject });
    if (tooLong) return tooLong;
    const body = await sanitizeDraft(textIn(req.body.body), actor);
    if (body === null) return refused(400, HTML_TOO_COMPLEX);
    // Checked after sanitising, because a body that held nothing but forbidden markup is empty
    // only now. The length below is likewise that of the text to be stored.
    if (!body.trim()) return refusedInWords(400, "E-posta içeriği boş olamaz");
    const bodyTooLong = refuseLongText(EMAIL_TEMPLATE_LIMITS, { body });
    if (bodyTooLong) return bodyTooLong;

    const draft = new EmailTemplates({ ...ownerFieldsOf(actor), title, subject, body });
    // Without a category the field stays untouched, which leaves it to the model's default.
    if (req.body.category) draft.set("category", req.body.category);
    const data = (await draft.save()).toObject();
    await audit(req, data, { action: ACTIONS.EMAIL_TEMPLATE_CREATED, after: data });
    return res.status(201).json({ success: true, data });
  },
);

export const updateTemplate = draftHandler<Api["update"]>(
  "updateTemplate",
  async (req, res, actor) => {
    // Loaded as a full Mongoose document, without `lean`, because it is changed and saved below.
    const draft = await EmailTemplates.findOne({ _id: req.params.id, ...scopeOf(actor) });
    if (!draft) return refusedInWords(404, NOT_FOUND_OR_FORBIDDEN);
    // A plain copy taken before any change. The length checks, the comparison on saving and the
    // audit entry all need the old values.
    const before = draft.toObject();
    const { title, subject, body, category } = req.body;
    // A missing or blank title or subject keeps the stored one: sending only a new body changes
    // neither.
    const texts = {
      title: trimmedIn(title) || draft.title,
      subject: trimmedIn(subject) || draft.subject,
    };
    const tooLong = refuseLongText(EMAIL_TEMPLATE_LIMITS, texts, before);
    if (tooLong) return tooLong;
    // A client that never saw the long body would otherwise replace it with what it has. Requests
    // that leave `body` out may still change the title, subject or category.
    if (body !== undefined && hidesBody(req, before.body)) {
      return TOO_LONG_FOR_THIS_DESKTOP;
    }
    draft.set(texts);
    if (typeof body === "string") {
      const cleanBody = await sanitizeDraft(body, actor);
      if (cleanBody === null) return refused(400, HTML_TOO_COMPLEX);
      const bodyTooLong = refuseLongText(EMAIL_TEMPLATE_LIMITS, { body: cleanBody }, before);
      if (bodyTooLong) return bodyTooLong;
      draft.body = cleanBody;
    }
    if (category) draft.set("category", category);

    const loaded = { stored: before, loadedDigest: req.body.loadedDigest };
    // `loadedDigest` stands for the text that the client started from. If the save is refused
    // because the draft has changed since, nothing is audited and the client gets
    // `CHANGED_MEANWHILE`.
    if (!(await saveOverLoaded(draft, "body", loaded))) return CHANGED_MEANWHILE;
    const after = draft.toObject();
    const meta = { previousTitle: before.title };
    await audit(req, after, { action: ACTIONS.EMAIL_TEMPLATE_UPDATED, before, after, meta });
    return res.json({ success: true, data: after });
  },
);

export const deleteTemplate = draftHandler<Api["remove"]>(
  "deleteTemplate",
  async (req, res, actor) => {
    const filter = { _id: req.params.id, ...scopeOf(actor) };
    // Finds and deletes in one step, so the audit entry holds the draft exactly as it was removed.
    // Of two simultaneous requests only one gets the row, and the other gets the 404.
    const before = await EmailTemplates.findOneAndDelete(filter).lean();
    if (!before) return refusedInWords(404, NOT_FOUND_OR_FORBIDDEN);
    await audit(req, before, { action: ACTIONS.EMAIL_TEMPLATE_DELETED, before });
    return res.json({ success: true, message: "Taslak silindi" });
  },
);
