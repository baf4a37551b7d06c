/** The notes on an event. Each is added or removed with one atomic update, so simultaneous ones all count. */
import type { eventsApi } from "@quorvex/contracts/api/events";
import { EVENT_LIMITS } from "@quorvex/contracts/calendarEvent";
import { Types } from "mongoose";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { refuseLongText } from "../../platform/limits/textLimits.ts";
import { Events } from "../../records/office/events.ts";
import { actorHandler, success } from "../shared/actorHandler.ts";
import { authorFieldsOf, mayDelete } from "../shared/author.ts";
import { NOTE_NOT_FOUND } from "../shared/refusals.ts";
import { expand } from "../shared/subject.ts";
import { EVENT_NOT_FOUND, eventScope, eventView } from "./eventAccess.ts";
import { auditNoteAdded, auditNoteDeleted } from "./eventAudit.ts";
import { trimmed } from "../../platform/requests/texts.ts";

const NOTE_EMPTY = refusedInWords(400, "Not boş olamaz / The note cannot be empty");
const TOO_MANY_NOTES = refusedInWords(
  400,
  `Bir etkinlikte en fazla ${EVENT_LIMITS.notes} not olabilir / An event can have at most ${EVENT_LIMITS.notes} notes`,
);
const NOT_YOUR_NOTE = refusedInWords(
  403,
  "Bu notu silme yetkiniz yok / You cannot delete this note",
);

export const addEventNote = actorHandler<typeof eventsApi.addNote>(
  "eventController addEventNote",
  async (actor, req) => {
    // Trimming comes first, so a note of spaces counts as empty and surrounding spaces don't count
    // towards the length limit.
    const text = trimmed(req.body.note);
    if (!text) return NOTE_EMPTY;
    const tooLong = refuseLongText(EVENT_LIMITS, { note: text });
    if (tooLong) return tooLong;
    const note = {
      _id: new Types.ObjectId(),
      note: text,
      ...authorFieldsOf(actor),
      createdAt: new Date(),
    };
    const scope = eventScope(actor, req.params.id);
    // Asks whether the last permitted position is taken. With a limit of 500 the path is
    // `notes.499`, which exists once there are 500 notes, so the list needn't be loaded to be
    // counted.
    const isFull = { ...scope, [`notes.${EVENT_LIMITS.notes - 1}`]: { $exists: true } };
    if (await Events.exists(isFull)) return TOO_MANY_NOTES;
    // The scope is part of the filter, so an event outside the actor's reach gives null and then a
    // 404. `$push` also creates the array on an event stored without one.
    const event = await Events.findOneAndUpdate(
      scope,
      { $push: { notes: note } },
      { returnDocument: "after" },
    ).lean();
    if (!event) return EVENT_NOT_FOUND;
    await auditNoteAdded(req, event, note);
    // The answer carries `employee` as it is stored, not as `expand` returned it.
    return success(eventView({ ...(await expand(event)), employee: event.employee }));
  },
  { status: 201 },
);

export const deleteEventNote = actorHandler<typeof eventsApi.removeNote>(
  "eventController deleteEventNote",
  async (actor, req) => {
    const { id, noteId } = req.params;
    const stored = await Events.findOne(eventScope(actor, id));
    if (!stored) return EVENT_NOT_FOUND;
    // An id that isn't a valid ObjectId equals no note, so it ends as a 404 and not as a cast
    // error.
    const note = stored.notes.find(({ _id }) => _id.equals(noteId));
    if (!note) return NOTE_NOT_FOUND;
    if (!mayDelete(actor, note.authorId)) return NOT_YOUR_NOTE;
    // The filter names the note again. If another request removed it after the read above, nothing
    // matches, the answer is a 404 and no second audit row is written. Notes added meanwhile
    // survive, because `$pull` takes out only this one.
    const event = await Events.findOneAndUpdate(
      { _id: stored._id, "notes._id": note._id },
      { $pull: { notes: { _id: note._id } } },
      { returnDocument: "after" },
    ).lean();
    if (!event) return NOTE_NOT_FOUND;
    // The audit gets the note from the first read, since the updated event no longer contains it.
    await auditNoteDeleted(req, event, note, trimmed(req.body.reason));
    return success(eventView(event));
  },
);
