/** Listing, reading, creating, changing, copying and deleting documents. */
import type {
  DocumentInput,
  DocumentQuery,
  documentsApi,
  LetterSender,
} from "@quorvex/contracts/api/documents";
import {
  DOCUMENT_LIMITS,
  DOCUMENT_STATUSES,
  DOCUMENT_TYPES,
  type DocumentStatus,
} from "@quorvex/contracts/document";
import type { QueryFilter } from "mongoose";
import { type Actor, ownerFieldsOf } from "../../core/audit/actor.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { getsWholeRecords } from "../../core/access/clientRevision.ts";
import { pick } from "../../platform/database/pick.ts";
import { readRows } from "../../platform/requests/readRows.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { type DocumentRow, Documents } from "../../records/documents/documents.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { idOf } from "../input.ts";
import { CHANGED_MEANWHILE, saveOverLoaded } from "../loadedText.ts";
import { COMPANY_MOVED, hasMovedAway } from "../movedCompany.ts";
import { buildMutationFilter, isTeamMember } from "../ownership.ts";
import { LISTED_SHARES, ownShare } from "../shareList.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { refuseLargeValue, refuseLongText } from "../../platform/limits/textLimits.ts";
import {
  auditDocument,
  auditSnapshot,
  buildVisibilityFilter,
  DOCUMENT_NOT_FOUND,
  documentHandler,
  findVisibleDocument,
  NO_ACCESS,
} from "./documentAccess.ts";
import { contentOf } from "./documentContent.ts";
import { cleanContent, nextSubject, verifySubject } from "./documentInput.ts";
import { expandDocument, expanderFor, type ListedDocument } from "./documentView.ts";
import { HAS_READER, hasReader, hasSameReader, isMarkedForPhones } from "./readers.ts";
import { revokeForResource } from "../publicLinks/publicLinkService.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

/**
 * The answer to a team member who asks for scope "tenant-all".
 */
const OWNERS_ONLY = refusedInWords(
  403,
  "Bu görünüm yalnız agent hesabı için / This view is for agent accounts only",
);
const TITLE_REQUIRED = refusedInWords(
  400,
  "Doküman başlığı boş olamaz / The document title cannot be empty",
);

/**
 * The audit action for the status a document has just moved to. "draft" doubles as the plain
 * update, because updateDocument looks it up when the status didn't change. `satisfies` makes a
 * new status a compile error until it has an action here.
 */
const ACTION_OF_NEW_STATUS = {
  draft: ACTIONS.DOCUMENT_UPDATED,
  finalized: ACTIONS.DOCUMENT_FINALIZED,
  archived: ACTIONS.DOCUMENT_ARCHIVED,
} satisfies Record<DocumentStatus, string>;

function describe({ type, status, title, companyName }: DocumentRow) {
  return { type, status, title, companyName: companyName || null };
}

/**
 * `satisfies` checks that each name is a field of LetterSender, but it doesn't notice a field that
 * is left out.
 */
const SENDER_FIELDS = [
  "companyName",
  "companyFullAddress",
  "companyCity",
  "companyPostcode",
  "companyTelephone",
  "companyEmail",
] as const satisfies (keyof LetterSender)[];

/** For the desktop's list: without the content. */
const LISTED_FIELDS = {
  ...Object.fromEntries(
    Object.keys(Documents.schema.paths)
      .filter((path) => !["html", "editorMeta"].includes(path))
      .map((path) => [path, 1]),
  ),
  ...LISTED_SHARES,
};

/**
 * Returns a filter or a refusal, so the caller must test for Refused before it spreads the result.
 * The first match wins. A team member's `ownerId` is ignored and falls through to the visibility
 * filter.
 */
async function scopeFilter({ scope, ownerId }: Untrusted<DocumentQuery>, actor: Actor) {
  const { agentId } = actor;
  if (scope === "tenant-all") return isTeamMember(actor) ? OWNERS_ONLY : { agentId };
  // `agentId` stays in the filter, so the id of an owner in another tenant matches nothing.
  if (ownerId && !isTeamMember(actor)) return { agentId, ownerId: idOf(ownerId) };
  return buildVisibilityFilter(actor, oneOf(["shared", "own", "personal"], scope));
}

/** An unknown type or status matches nothing. */
function queryFilter(query: Untrusted<DocumentQuery>, actor: Actor): QueryFilter<DocumentRow> {
  // The type and status are compared with the known values and never passed on, so an object in
  // the query string can't become a database operator. Type "foo" gives { $in: [] }, while an
  // empty parameter adds no condition. `onlyMine` counts only as the exact string "true".
  const { type, status, company, folderId, onlyMine } = query;
  return {
    ...(Boolean(type) && { type: { $in: DOCUMENT_TYPES.filter((known) => known === type) } }),
    ...(Boolean(status) && {
      status: { $in: DOCUMENT_STATUSES.filter((known) => known === status) },
    }),
    ...(Boolean(company) && { company: idOf(company) }),
    ...(Boolean(folderId) && { folderId: idOf(folderId) }),
    ...(onlyMine === "true" && { ownerId: actor.ownerId }),
  };
}

export const listDocuments = documentHandler<typeof documentsApi.list>(
  "listDocuments",
  async (req, res, actor) => {
    const { query } = req;
    const visible = await scopeFilter(query, actor);
    if (visible instanceof Refused) return visible;
    // $and keeps the two filters apart, because both can hold `ownerId`. If an account asks for
    // owner X with onlyMine, both conditions must hold. Spreading one over the other would drop X
    // and list the actor's own documents.
    const found = Documents.find({ ...visible, $and: [queryFilter(query, actor)] })
      .sort({ updatedAt: -1 })
      .allowDiskUse(true);
    // Clients that don't get whole records receive the listed fields, plus `ownShares`, worked out
    // for this actor.
    const data = await readRows(found, {
      ...(!getsWholeRecords(req) && {
        fields: { ...LISTED_FIELDS, ownShares: ownShare(actor.ownerId) },
      }),
      // expanderFor runs once for the rows it is given, so the names are looked up together and
      // not row by row.
      show: async (rows: ListedDocument[]) => rows.map(await expanderFor(rows, actor)),
    });
    return res.json({ success: true, data });
  },
);

export const getSender = documentHandler<typeof documentsApi.sender>(
  "getSender",
  async (_req, res, { agentId }) => {
    // A tenant without a company marked as owner gets an empty object, not an error. `_id` is
    // taken out of the answer.
    const { _id, ...data } =
      (await pick(Companies, SENDER_FIELDS).findOne({ agentId, owner: true })) ?? {};
    return res.json({ success: true, data });
  },
);

export const getDocument = documentHandler<typeof documentsApi.get>(
  "getDocument",
  async (req, res, actor) => {
    // An id that doesn't exist and a document the actor may not see get the same 404, so the
    // answer doesn't reveal which it was.
    const row = await findVisibleDocument(actor, req.params.id);
    if (!row) return DOCUMENT_NOT_FOUND;
    return res.json({ success: true, data: await expandDocument(row, actor) });
  },
);

/**
 * Each check returns before anything is stored. The title and length checks come first, because
 * verifying the subject and sanitising the HTML cost more.
 */
export const createDocument = documentHandler<typeof documentsApi.create>(
  "createDocument",
  async (req, res, actor) => {
    const { body } = req;
    const title = trimmedIn(body.title);
    if (!title) return TITLE_REQUIRED;
    const tooLong =
      refuseLongText(DOCUMENT_LIMITS, { title }) ?? refuseLargeValue("editorMeta", body.editorMeta);
    if (tooLong) return tooLong;
    const subject = await verifySubject(nextSubject(body), actor);
    if (subject instanceof Refused) return subject;
    // HTML that isn't a string counts as empty, so a document can be created before it has text.
    const content = await cleanContent(
      typeof body.html === "string" ? body.html : "",
      actor.agentId,
    );
    if (content instanceof Refused) return content;

    // The body is never spread into the record, so a field that isn't named here, such as an
    // owner, can't be set by a request. `satisfies` demands an entry for every field of
    // DocumentInput.
    const fields = {
      title,
      ...subject,
      ...content,
      type: body.type || "offer",
      status: body.status || "draft",
      editorMeta: body.editorMeta ?? {},
    } satisfies Record<keyof DocumentInput, unknown>;
    const record = new Documents(ownerFieldsOf(actor)).set(fields);
    const row = (await record.save()).toObject();
    await auditDocument(req, row, {
      action: ACTIONS.DOCUMENT_CREATED,
      after: auditSnapshot(row),
      meta: { ...describe(row), employeeName: row.employeeName || null },
    });
    return res.status(201).json({ success: true, data: await expandDocument(row) });
  },
);

/**
 * Changes are made on the loaded record in memory and written by saveOverLoaded near the end. A
 * refusal before that point leaves the stored document as it was.
 */
export const updateDocument = documentHandler<typeof documentsApi.update>(
  "updateDocument",
  async (req, res, actor) => {
    const { body } = req;
    const record = await Documents.findOne(buildMutationFilter(actor, req.params.id));
    if (!record) return NO_ACCESS;
    // Must be taken before record.set, since the later comparisons and the audit record need the
    // old values.
    const before = record.toObject();
    // A missing or blank title keeps the old one, whereas createDocument refuses it.
    const title = trimmedIn(body.title) || before.title;
    const tooLong =
      refuseLongText(DOCUMENT_LIMITS, { title }, before) ??
      refuseLargeValue("editorMeta", body.editorMeta, before.editorMeta);
    if (tooLong) return tooLong;
    // Without a string in `html` nothing is set. Otherwise html and preview are replaced together,
    // so the preview keeps matching the text.
    const content =
      typeof body.html === "string" ? await cleanContent(body.html, actor.agentId) : {};
    if (content instanceof Refused) return content;
    const wanted = nextSubject(body, before);
    // Decides much of what follows: whether the subject is verified again, the phone marks are
    // cleared and the public links are revoked.
    const keepsReader = hasSameReader(before, wanted);
    // A letter stays with a company that has left the office.
    const subject = keepsReader ? {} : await verifySubject(wanted, actor);
    if (subject instanceof Refused) return subject;

    record.set({
      title,
      type: body.type || before.type,
      status: body.status || before.status,
      ...content,
      ...subject,
    });
    // Leaving out `editorMeta` keeps the stored value, while null resets it to an empty object.
    if (body.editorMeta !== undefined) record.set("editorMeta", body.editorMeta ?? {});
    // The marks were made for the previous reader, so a new company or employee must not inherit
    // them.
    if (!keepsReader) record.set({ clientVisibility: undefined, inPhoneApp: undefined });
    // Reads the marks from `before`, as the line above may have cleared them on the record.
    // isModified works only after record.set, and sending an unchanged title doesn't count as a
    // change.
    const changesPhones = isMarkedForPhones(before) && record.isModified(["html", "title"]);
    if (keepsReader && changesPhones && (await hasMovedAway(before))) return COMPANY_MOVED;
    // The client opts in to this question. HAS_READER is returned without saving, and the same
    // request without `asksAboutReader` skips the check. A change of title alone doesn't ask.
    const asks = body.asksAboutReader === true && keepsReader && record.isModified("html");
    if (asks && (await hasReader(before))) return HAS_READER;
    const loaded = { stored: before, loadedDigest: body.loadedDigest };
    if (!(await saveOverLoaded(record, "html", loaded))) return CHANGED_MEANWHILE;
    const row = record.toObject();
    // Links are revoked only after the save has succeeded, so a refused update leaves them
    // working.
    if (!keepsReader) {
      const { _id: resourceId, agentId } = row;
      await revokeForResource({ kind: "document", resourceId, agentId });
    }
    // Draft to finalized is logged as DOCUMENT_FINALIZED. An edit that stays finalized looks up
    // "draft" and is logged as DOCUMENT_UPDATED.
    await auditDocument(req, row, {
      action: ACTION_OF_NEW_STATUS[row.status === before.status ? "draft" : row.status],
      before: auditSnapshot(before),
      after: auditSnapshot(row),
      meta: { ...describe(row), previousStatus: before.status },
    });
    return res.json({ success: true, data: await expandDocument(row) });
  },
);

export const cloneDocument = documentHandler<typeof documentsApi.clone>(
  "cloneDocument",
  async (req, res, actor) => {
    // Being able to see a document is enough to copy it. The copy belongs to the actor, not to the
    // owner of the source.
    const source = await findVisibleDocument(actor, req.params.id);
    if (!source) return DOCUMENT_NOT_FOUND;
    // The copy drops a company and employee that its owner may not work on.
    const subject = await verifySubject(source, actor);
    const content = contentOf(source);
    // A refused subject doesn't stop the copy. The company is also cleared inside `editorMeta`,
    // which would otherwise still name it.
    const withoutSubject = {
      company: undefined,
      companyName: "",
      employee: undefined,
      employeeName: "",
      editorMeta: { ...content.editorMeta, selectedCompanyId: null },
    };
    // The order matters: the title and the subject must follow `content`, or the source's values
    // would overwrite them.
    const copy = await Documents.create({
      ...ownerFieldsOf(actor),
      ...content,
      title: `${source.title} (copy)`,
      ...(subject instanceof Refused ? withoutSubject : subject),
    });
    await auditDocument(req, copy, {
      action: ACTIONS.DOCUMENT_CLONED,
      meta: {
        title: copy.title,
        sourceDocId: source._id,
        sourceDocTitle: source.title,
        sourceOwnerName: source.ownerName || null,
        type: copy.type,
      },
    });
    const data = await expandDocument(copy.toObject(), actor);
    return res.status(201).json({ success: true, data });
  },
);

export const deleteDocument = documentHandler<typeof documentsApi.remove>(
  "deleteDocument",
  async (req, res, actor) => {
    // Finding and deleting in one operation leaves no gap between the ownership check and the
    // removal, and it returns the row that the audit record needs.
    const row = await Documents.findOneAndDelete(buildMutationFilter(actor, req.params.id)).lean();
    if (!row) return NO_ACCESS;
    await auditDocument(req, row, {
      action: ACTIONS.DOCUMENT_DELETED,
      before: auditSnapshot(row),
      reason: trimmedIn(req.body.reason),
      meta: describe(row),
    });
    return res.json({ success: true, message: "Doküman silindi / Document deleted" });
  },
);
