/** Private notes: every query names the owner, so even an account owner can't read a team member's. */
import type { NewNote, NoteChanges, NoteQuery, notesApi } from "@quorvex/contracts/api/notes";
import { NOTE_STATUSES } from "@quorvex/contracts/note";
import { TEMPLATES } from "@quorvex/contracts/workspace";
import type { Actor } from "../../core/audit/actor.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { type Note, Notes } from "../../records/office/notes.ts";
import { syncSoon } from "../inbox/reminders/planReminder.ts";
import { actorHandler, success } from "../shared/actorHandler.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { definedFields, fieldsOf, readDate, searchFilter } from "../shared/input.ts";
import { pagedList } from "../shared/pagedList.ts";
import { NOTE_NOT_FOUND, TITLE_EMPTY, TITLE_REQUIRED } from "../shared/refusals.ts";
import { sentRecordId } from "../shared/sentOnce.ts";
import { saveChanges } from "../shared/saveChanges.ts";
import {
  checkSubject,
  expand,
  expandAll,
  expandChange,
  type Expanded,
  nextSubject,
} from "../shared/subject.ts";
import { auditCreated, auditDeleted, auditUpdated } from "./noteAudit.ts";
import { trimmed } from "../../platform/requests/texts.ts";

const PAGE_SIZE = { default: 12, max: 100 };
const EMPLOYEE_FILTER_NEEDS_COMPANY = refusedInWords(
  400,
  "Çalışan filtresi yalnız şirketle birlikte kullanılabilir / The employee filter needs a company",
);

/**
 * Spread into each filter below, and into a new note as its owner fields. Id and type belong
 * together: a query with only one of them would no longer name the owner.
 */
const ownedBy = ({ ownerId, ownerType }: Actor) => ({ ownerId, ownerType });

function noteView({ ownerId: _ownerId, ownerType: _ownerType, ...view }: Expanded<Note>) {
  return view;
}

/** The record checks the values of a reminder that is switched on. */
function sanitizeReminder(value: unknown) {
  const { enabled, date, offset, repeat } = fieldsOf(value);
  // Switching off drops the rest: `{ enabled: false, offset: "2h" }` is stored as `{ enabled:
  // false }`, so switching on again needs the date, offset and repeat anew.
  if (!enabled) return { enabled: false };
  return { enabled: true, date: date ? readDate(date) : undefined, offset, repeat };
}

/**
 * Gives the company and employee part of the list filter, or a refusal that the caller must
 * return. Neither id gives `{}`, which filters nothing, and an employee without a company is
 * refused before any lookup.
 */
async function subjectFilter(actor: Actor, { companyId, employeeId }: Untrusted<NoteQuery>) {
  if (!companyId) return employeeId ? EMPLOYEE_FILTER_NEEDS_COMPANY : {};
  const subject = await checkSubject(actor, { company: companyId, employee: employeeId });
  if (subject instanceof Refused) return subject;
  // Without an employee the key is left out, so the list of a company holds its notes with and
  // without an employee.
  return subject.employee ? subject : { company: subject.company };
}

export const listNotes = actorHandler<typeof notesApi.list>(
  "noteController listNotes",
  async (actor, { query }) => {
    const subject = await subjectFilter(actor, query);
    if (subject instanceof Refused) return subject;
    // An unknown status or type counts as not sent: `type=nonsense` becomes undefined and is
    // dropped, so it neither fails nor empties the list.
    const filter = {
      ...ownedBy(actor),
      ...definedFields({
        status: oneOf(NOTE_STATUSES, query.status),
        type: oneOf(TEMPLATES, query.type),
      }),
      ...subject,
      ...searchFilter(query.search),
    };
    const paging = readPaging(query, PAGE_SIZE.default, PAGE_SIZE.max);
    // Page and total use the same filter, so they count the same notes. The second sort key,
    // `_id`, settles equal creation times; without it such notes could swap places between
    // requests and show up on two pages or none.
    const [notes, total] = await Promise.all([
      Notes.find(filter)
        .sort({ createdAt: -1, _id: -1 })
        .skip(paging.skip)
        .limit(paging.limit)
        .lean(),
      Notes.countDocuments(filter),
    ]);
    return pagedList((await expandAll(notes, actor.agentId)).map(noteView), paging, total);
  },
);

export const getNote = actorHandler<typeof notesApi.get>(
  "noteController getNote",
  async (actor, { params }) => {
    // Another person's note gets the same answer as one that doesn't exist, so the answer doesn't
    // reveal that it is there.
    const note = await Notes.findOne({ _id: params.id, ...ownedBy(actor) }).lean();
    return note ? success(noteView(await expand(note, actor.agentId))) : NOTE_NOT_FOUND;
  },
);

export const createNote = actorHandler<typeof notesApi.create>(
  "noteController createNote",
  async (actor, req) => {
    const { body } = req;
    // The id comes from the actor and the client's own id, so a request that is sent again finds
    // the note of the first one instead of storing a second.
    const _id = sentRecordId(actor, body.clientId);
    const sent = await Notes.findOne({ _id, ...ownedBy(actor) }).lean();
    // A repeat returns before validation and ignores the fields it carries. The answer is the note
    // as it is stored now, and neither the reminder sync nor the audit log runs again.
    if (sent)
      return {
        ...success(noteView(await expand<Note>(sent, actor.agentId))),
        isRepeat: true,
      } as const;
    const title = trimmed(body.title);
    if (!title) return TITLE_REQUIRED;
    const type = oneOf(TEMPLATES, body.type) ?? "default";
    const subject = await nextSubject(actor, type, body);
    if (subject instanceof Refused) return subject;
    // `satisfies` makes the build fail when the contract gains a field that is not handled here.
    // An unknown status becomes undefined, which leaves it to the record's default.
    const fields = {
      type,
      title,
      description: body.description ?? "",
      status: oneOf(NOTE_STATUSES, body.status),
      ...subject,
      reminder: sanitizeReminder(body.reminder),
    } satisfies Record<keyof NewNote, unknown>;
    // Saving comes first: when the record refuses a value this throws, and no reminder is synced
    // and no audit record is written for a note that doesn't exist.
    const record = await new Notes({ _id, ...ownedBy(actor), ...fields }).save();
    syncSoon("note", record.id);
    const note = await expand<Note>(record.toObject(), actor.agentId);
    await auditCreated(req, note);
    return success(noteView(note));
  },
  { status: 201 },
);

export const updateNote = actorHandler<typeof notesApi.update>(
  "noteController updateNote",
  async (actor, req) => {
    const { body, params } = req;
    const record = await Notes.findOne({ _id: params.id, ...ownedBy(actor) });
    if (!record) return NOTE_NOT_FOUND;
    // A copy from before the changes. `saveChanges` works on `record`, so the audit log's `before`
    // has to be taken here.
    const stored: Note = record.toObject();
    const title = trimmed(body.title);
    // Only a title that is sent and blank is refused: `" "` trims to `""`. An undefined title
    // passes and leaves the stored one.
    if (title === "") return TITLE_EMPTY;
    const type = oneOf(TEMPLATES, body.type) ?? stored.type;
    // The stored note goes along because the request may name only part of the subject. A change
    // of type can also clear the company or require one.
    const subject = await nextSubject(actor, type, body, stored);
    if (subject instanceof Refused) return subject;
    // Undefined means unchanged. A reminder that is sent replaces the stored one as a whole and is
    // not merged with it.
    const changes = {
      title,
      description: trimmed(body.description),
      status: oneOf(NOTE_STATUSES, body.status),
      type,
      ...subject,
      reminder: body.reminder === undefined ? undefined : sanitizeReminder(body.reminder),
    } satisfies Record<keyof NoteChanges, unknown>;
    // The note can be deleted after it was read above. Nothing is synced or logged then.
    if (!(await saveChanges(record, changes))) return NOTE_NOT_FOUND;
    syncSoon("note", record.id);
    const { before, after } = await expandChange<Note>(stored, record.toObject(), actor.agentId);
    await auditUpdated(req, before, after);
    return success(noteView(after));
  },
);

export const deleteNote = actorHandler<typeof notesApi.remove>(
  "noteController deleteNote",
  async (actor, req) => {
    // Finding and deleting are one step, and the deleted note comes back, which the audit record
    // below needs.
    const note = await Notes.findOneAndDelete({ _id: req.params.id, ...ownedBy(actor) }).lean();
    if (!note) return NOTE_NOT_FOUND;
    // The owner is passed along, since the note can no longer be read from the database.
    syncSoon("note", String(note._id), { gone: true, doc: ownedBy(actor) });
    await auditDeleted(req, await expand(note, actor.agentId), trimmed(req.body.reason));
    return { success: true, message: "Not silindi / Note deleted" } as const;
  },
);
