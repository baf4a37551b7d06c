/** Who may access an event, and the view of it that they get. */
import type { Actor } from "../../core/audit/actor.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import type { CalendarEvent } from "../../records/office/events.ts";
import { scopeOf } from "../shared/ownScope.ts";

export const EVENT_NOT_FOUND = refusedInWords(404, "Etkinlik bulunamadı / Event not found");

/** The filter for one event, if the actor may reach it. */
export function eventScope(actor: Actor, id: string) {
  return { _id: id, ...scopeOf(actor) };
}

/** Without the tenant and the authors' e-mail addresses. */
export function eventView<Row extends Pick<CalendarEvent, "agentId" | "notes">>(event: Row) {
  const { agentId: _agentId, notes, ...view } = event;
  return { ...view, notes: notes.map(({ authorEmail: _email, ...note }) => note) };
}
