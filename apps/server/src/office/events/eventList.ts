/** Events as the calendar's list shows them: thousands stay small whatever they hold. */
import { type Desktop, editsFromList } from "../../core/access/clientRevision.ts";
import { type CalendarEvent, Events } from "../../records/office/events.ts";
import { cutAt, latest, startOf, withRest } from "../shared/cutTexts.ts";
import { eventView } from "./eventAccess.ts";

const DESCRIPTION_LENGTH = 1_000;
const NOTE_LENGTH = 300;
const LATEST_NOTES = 5;
const ATTENDEES = 50;

const NOTE_FIELDS = ["_id", "authorId", "authorType", "authorName", "createdAt"];

export const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(Events.schema.paths).map((path) => [path, 1])),
  description: startOf("$description", DESCRIPTION_LENGTH),
  // A bare `$slice` has another meaning in a projection.
  attendees: { $concatArrays: [{ $slice: [{ $ifNull: ["$attendees", []] }, ATTENDEES] }] },
  notes: {
    $map: {
      input: latest("$notes", LATEST_NOTES),
      in: {
        ...Object.fromEntries(NOTE_FIELDS.map((field) => [field, `$$this.${field}`])),
        note: startOf("$$this.note", NOTE_LENGTH),
      },
    },
  },
};

export function listedEvent<Row extends Pick<CalendarEvent, "agentId" | "notes" | "description">>(
  row: Row,
) {
  const event = eventView(row);
  return {
    ...event,
    description: cutAt(DESCRIPTION_LENGTH, row.description),
    notes: event.notes.map((one) => ({ ...one, note: cutAt(NOTE_LENGTH, one.note) })),
  };
}

/** The attendees that the list had left out. A desktop that sends one of them has read the whole event. */
function unlistedAttendees(
  sent: readonly { userName?: string }[],
  stored: CalendarEvent["attendees"],
) {
  const names = new Set(sent.map(({ userName }) => userName));
  const unlisted = stored.slice(ATTENDEES);
  return unlisted.some(({ userName }) => names.has(userName)) ? [] : unlisted;
}

/** An older desktop sends back what the list gave it. What the list had left out stays. */
export function withUnlisted<Sent extends { userName?: string }>(
  desktop: Desktop,
  sent: { description: string | undefined; attendees: Sent[] | undefined },
  stored: Pick<CalendarEvent, "description" | "attendees">,
) {
  const { description, attendees } = sent;
  const unlisted =
    attendees && editsFromList(desktop) ? unlistedAttendees(attendees, stored.attendees) : [];
  return {
    description: withRest(desktop, description, {
      stored: stored.description,
      shown: DESCRIPTION_LENGTH,
    }),
    attendees: attendees && [...attendees, ...unlisted],
  };
}
