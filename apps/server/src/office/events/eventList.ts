/** Events as the calendar's list shows them. */
import { mongo, type Query } from "mongoose";
import { type Desktop, getsWholeRecords, needs } from "../../core/access/clientRevision.ts";
import { readRows } from "../../platform/requests/readRows.ts";
import { type CalendarEvent, Events } from "../../records/office/events.ts";
import { cutAt, latest, startOf, withRest } from "../shared/cutTexts.ts";
import { expandAll } from "../shared/subject.ts";
import { withDefaults } from "../shared/wholeRecords.ts";
import { eventView } from "./eventAccess.ts";

/**
 * The same numbers drive the projection, the final cut and the merge in `withUnlisted`, so a
 * change here reaches all three together.
 */
const DESCRIPTION_LENGTH = 1_000;
const NOTE_LENGTH = 300;
const LATEST_NOTES = 5;
const ATTENDEES = 50;
/** 50 usual names and addresses need less. With longer ones, the list has only a few. */
const MAX_ATTENDEES_BYTES = 8 * 1024;
const FEW_ATTENDEES = 3;

const NOTE_FIELDS = ["_id", "authorId", "authorType", "authorName", "createdAt"];

/**
 * An event stored without `attendees` counts as an empty list here, so both the size test and the
 * slice have an array to work on.
 */
const firstAttendees = (count: number) => ({ $slice: [{ $ifNull: ["$attendees", []] }, count] });

/**
 * Starts with every schema path, then overrides three of them; the spread must stay first, or its
 * plain 1 would replace the shortened versions. The attendees are measured as a slice of 50. If
 * that slice is over 8,192 bytes the row gets 3 attendees, otherwise up to 50.
 */
const LISTED_FIELDS = {
  ...Object.fromEntries(Object.keys(Events.schema.paths).map((path) => [path, 1])),
  description: startOf("$description", DESCRIPTION_LENGTH),
  attendees: {
    $cond: [
      { $gt: [{ $bsonSize: { value: firstAttendees(ATTENDEES) } }, MAX_ATTENDEES_BYTES] },
      firstAttendees(FEW_ATTENDEES),
      firstAttendees(ATTENDEES),
    ],
  },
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

function listedEvent<Row extends Pick<CalendarEvent, "agentId" | "notes" | "description">>(
  row: Row,
) {
  const event = eventView(row);
  return {
    ...event,
    description: cutAt(DESCRIPTION_LENGTH, row.description),
    notes: event.notes.map((one) => ({ ...one, note: cutAt(NOTE_LENGTH, one.note) })),
  };
}

/**
 * Both branches expand the rows before shaping them. A desktop that takes whole records gets uncut
 * rows with defaults filled in; the others get `LISTED_FIELDS`, with the texts cut once more in
 * `listedEvent`.
 */
export function readEvents(desktop: Desktop, found: Query<unknown, unknown>) {
  if (getsWholeRecords(desktop)) {
    const show = async (events: CalendarEvent[]) =>
      (await expandAll(withDefaults(Events, events))).map(eventView);
    return readRows(found, { show });
  }
  const show = async (events: CalendarEvent[]) => (await expandAll(events)).map(listedEvent);
  return readRows(found, { fields: LISTED_FIELDS, show });
}

/** How many attendees `LISTED_FIELDS` gives. */
function listedCount(attendees: CalendarEvent["attendees"]): number {
  // Measures the same `{ value: … }` wrapper as the projection, so both sides compare equal sizes
  // with the limit. If the two ever disagreed, attendees would be lost or wrongly kept on save.
  const size = mongo.BSON.calculateObjectSize({ value: attendees.slice(0, ATTENDEES) });
  return size > MAX_ATTENDEES_BYTES ? FEW_ATTENDEES : ATTENDEES;
}

/** An older desktop sends back what the list gave it. What the list had left out stays. */
export function withUnlisted<Sent extends { userName?: string }>(
  desktop: Desktop,
  sent: { description: string | undefined; attendees: Sent[] | undefined },
  stored: Pick<CalendarEvent, "description" | "attendees">,
) {
  const { description, attendees } = sent;
  // After its first save, that desktop has the whole list.
  const names = new Set(attendees?.map(({ userName }) => userName));
  // With 60 short names stored, the list showed 50, so the last 10 are added back. With 30 names
  // of about 300 characters it showed 3, so 27 are. Names that were sent are skipped, which
  // prevents duplicates.
  const unlisted = needs(desktop, "editsFromList")
    ? stored.attendees
        .slice(listedCount(stored.attendees))
        .filter(({ userName }) => !names.has(userName))
    : [];
  // Undefined `attendees` stays undefined, while an empty array still gets the unlisted ones
  // appended.
  return {
    description: withRest(desktop, description, {
      stored: stored.description,
      shown: DESCRIPTION_LENGTH,
    }),
    attendees: attendees && [...attendees, ...unlisted],
  };
}
