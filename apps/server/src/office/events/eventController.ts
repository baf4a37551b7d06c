/** The tenant's calendar. Every change of an event replans its reminder. */
import type { EventQuery, eventsApi } from "@quorvex/contracts/api/events";
import { EVENT_LIMITS, EVENT_TYPES } from "@quorvex/contracts/calendarEvent";
import { PRIORITIES, TEMPLATES } from "@quorvex/contracts/workspace";
import { type Actor, ownerFieldsOf } from "../../core/audit/actor.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import { refuseLongText } from "../../platform/limits/textLimits.ts";
import { type CalendarEvent, Events } from "../../records/office/events.ts";
import { syncSoon } from "../inbox/reminders/planReminder.ts";
import { actorHandler, success } from "../shared/actorHandler.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { definedFields, idFilter, optionalDate, readDate, searchFilter } from "../shared/input.ts";
import { scopeOf } from "../shared/ownScope.ts";
import { TITLE_EMPTY, TITLE_REQUIRED } from "../shared/refusals.ts";
import { sentRecordId } from "../shared/sentOnce.ts";
import { saveChanges, saveOverSeen } from "../shared/saveChanges.ts";
import { expand, expandChange, nextSubject } from "../shared/subject.ts";
import { EVENT_NOT_FOUND, eventScope, eventView } from "./eventAccess.ts";
import { auditCreated, auditDeleted, auditMoved, auditUpdated } from "./eventAudit.ts";
import { readEventFields, refuseAttendees } from "./eventInput.ts";
import { readEvents, withUnlisted } from "./eventList.ts";
import { trimmed } from "../../platform/requests/texts.ts";

/** Clients ask for the days that they show. This bounds the response when a request names no days. */
const MAX_LISTED = 5_000;
const START_REQUIRED = refusedInWords(
  400,
  "Başlangıç tarihi zorunludur / A start date is required",
);

/**
 * Turns the query into a filter within the actor's scope. A type, priority or template that isn't
 * in its list yields no condition, so an unknown value widens the list instead of emptying it.
 */
function listFilter(actor: Actor, query: Untrusted<EventQuery>) {
  const { from, to } = query;
  // Either bound may be missing, and both are inclusive. They are compared with the start date
  // alone: an event that starts before `from` isn't found, even if it ends after it.
  const range = {
    ...(from ? { $gte: readDate(from) } : {}),
    ...(to ? { $lte: readDate(to) } : {}),
  };
  return {
    ...scopeOf(actor),
    ...definedFields({
      ownerId: query.onlyMine === "true" ? actor.ownerId : undefined,
      startDate: from || to ? range : undefined,
      type: oneOf(EVENT_TYPES, query.type),
      priority: oneOf(PRIORITIES, query.priority),
      template: oneOf(TEMPLATES, query.template),
      company: idFilter(query.companyId, "companyId"),
    }),
    ...searchFilter(query.search),
  };
}

export const listEvents = actorHandler<typeof eventsApi.list>(
  "eventController listEvents",
  async (actor, req) => {
    // Not awaited here: `readEvents` receives the query itself. Because the earliest events come
    // first, the limit cuts off the latest ones.
    const found = Events.find(listFilter(actor, req.query))
      .sort({ startDate: 1 })
      .limit(MAX_LISTED);
    return success(await readEvents(req, found));
  },
);

export const getEvent = actorHandler<typeof eventsApi.get>(
  "eventController getEvent",
  async (actor, { params }) => {
    // Not `lean`: an event from elsewhere may lack its lists, and the schema adds them.
    const record = await Events.findOne(eventScope(actor, params.id));
    if (!record) return EVENT_NOT_FOUND;
    return success(eventView(await expand<CalendarEvent>(record.toObject())));
  },
);

/**
 * The checks run from the cheap ones on the body to the lookup of the subject, and nothing is
 * stored until all have passed. The reminder, the audit record and the answer then work from the
 * saved record.
 */
export const createEvent = actorHandler<typeof eventsApi.create>(
  "eventController createEvent",
  async (actor, req) => {
    const { body } = req;
    // The id is derived from the actor and the id that the client sent, so a request that is sent
    // again leads to the same record.
    const _id = sentRecordId(actor, body.clientId);
    const sent = await Events.findOne(eventScope(actor, String(_id)));
    // A repeat is answered with the stored event, before the body is checked. It is neither
    // audited nor planned a second time.
    if (sent) {
      const event = await expand<CalendarEvent>(sent.toObject());
      return { ...success(eventView(event)), isRepeat: true } as const;
    }
    const title = trimmed(body.title);
    if (!title) return TITLE_REQUIRED;
    if (!body.startDate) return START_REQUIRED;
    const fields = readEventFields(body);
    const tooLong =
      refuseLongText(EVENT_LIMITS, { title, description: trimmed(body.description) }) ??
      refuseAttendees(fields.attendees);
    if (tooLong) return tooLong;
    const template = oneOf(TEMPLATES, body.template) ?? "default";
    // Refusals are returned as values and not thrown, so each caller has to test for one before it
    // uses the subject.
    const subject = await nextSubject(actor, template, body);
    if (subject instanceof Refused) return subject;
    // Fields that weren't sent are dropped by `definedFields`, so that the record's own defaults
    // apply to them.
    const record = await new Events({
      _id,
      ...ownerFieldsOf(actor),
      template,
      title,
      description: body.description ?? "",
      ...subject,
      ...definedFields(fields),
    }).save();
    // Planned after the save, so an event that the record refuses gets no reminder. It isn't
    // awaited, and the answer doesn't wait for it.
    syncSoon("event", record.id);
    const event = await expand<CalendarEvent>(record.toObject());
    await auditCreated(req, event);
    return success(eventView(event));
  },
  { status: 201 },
);

export const updateEvent = actorHandler<typeof eventsApi.update>(
  "eventController updateEvent",
  async (actor, req) => {
    const { body, params } = req;
    const record = await Events.findOne(eventScope(actor, params.id));
    if (!record) return EVENT_NOT_FOUND;
    // A copy taken before the record is changed. The checks below compare with it, and the audit
    // record needs it as the state before.
    const stored: CalendarEvent = record.toObject();
    // Undefined means that no title was sent and the old one stays. An empty string means that a
    // blank one was sent, which is refused, hence the strict comparison.
    const title = trimmed(body.title);
    if (title === "") return TITLE_EMPTY;
    // A missing start date leaves the stored one, but null or an empty string would clear it, and
    // an event needs a start.
    if (body.startDate !== undefined && !body.startDate) return START_REQUIRED;
    const template = oneOf(TEMPLATES, body.template) ?? stored.template;
    const subject = await nextSubject(actor, template, body, stored);
    if (subject instanceof Refused) return subject;
    const fields = readEventFields(body);
    const texts = withUnlisted(
      req,
      { description: trimmed(body.description), attendees: fields.attendees },
      stored,
    );
    // The stored values go along so that a text which was already too long doesn't block an
    // unrelated change.
    const tooLong =
      refuseLongText(EVENT_LIMITS, { title, description: texts.description }, stored) ??
      refuseAttendees(texts.attendees, stored.attendees);
    if (tooLong) return tooLong;
    // The order matters: `texts` comes after `fields`, so its attendees replace those read
    // directly from the body.
    const changes = { ...fields, title, ...texts, template, ...subject };
    // The digests come from the client, for the attendees and the description that it had loaded.
    // A refusal ends the request before the reminder is replanned or the change is audited.
    const refusal = await saveOverSeen(record, changes, {
      digests: { attendees: body.loadedDigest, description: body.descriptionDigest },
      notFound: EVENT_NOT_FOUND,
    });
    if (refusal) return refusal;
    syncSoon("event", record.id);
    const { before, after } = await expandChange<CalendarEvent>(stored, record.toObject());
    await auditUpdated(req, before, after);
    return success(eventView(after));
  },
);

/**
 * For a change of dates alone: title, subject and attendees are neither read from the body nor
 * checked.
 */
export const moveEvent = actorHandler<typeof eventsApi.move>(
  "eventController moveEvent",
  async (actor, req) => {
    const { body, params } = req;
    if (!body.startDate) return START_REQUIRED;
    const record = await Events.findOne(eventScope(actor, params.id));
    if (!record) return EVENT_NOT_FOUND;
    const before: CalendarEvent = record.toObject();
    const changes = { startDate: readDate(body.startDate), endDate: optionalDate(body.endDate) };
    // A save that doesn't go through is answered like an event that isn't there, and leaves the
    // reminder and the audit log untouched.
    if (!(await saveChanges(record, changes))) return EVENT_NOT_FOUND;
    syncSoon("event", record.id);
    const after: CalendarEvent = record.toObject();
    await auditMoved(req, before, after);
    // The expanded event is returned, except for `employee`, which is set back to the value that
    // the record holds.
    return success(eventView({ ...(await expand(after)), employee: after.employee }));
  },
);

export const deleteEvent = actorHandler<typeof eventsApi.remove>(
  "eventController deleteEvent",
  async (actor, req) => {
    // Finding and deleting are one operation, so of two simultaneous requests one gets the event
    // and the other a 404. The returned copy is what the reminder and the audit record are made
    // from.
    const event = await Events.findOneAndDelete(eventScope(actor, req.params.id)).lean();
    if (!event) return EVENT_NOT_FOUND;
    // The record can't be loaded any more, so its tenant is passed along.
    syncSoon("event", String(event._id), { gone: true, doc: { agentId: event.agentId } });
    await auditDeleted(req, await expand(event), trimmed(req.body.reason));
    return { success: true, message: "Etkinlik silindi / Event deleted" } as const;
  },
);
