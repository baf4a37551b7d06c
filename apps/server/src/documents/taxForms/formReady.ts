import { notifyEmployee } from "../../core/notifications/notifyLinks.ts";
import type { P45Document } from "../../records/documents/p45Documents.ts";

type StoredForm = Pick<P45Document, "_id" | "employee" | "createdAt" | "updatedAt">;

/** Tells the employee's phone when a form was stored for the first time. Nobody waits for it. */
export function announceIfNew(
  kind: "p45" | "p60",
  { _id, employee, createdAt, updatedAt }: StoredForm,
): void {
  if (createdAt.getTime() !== updatedAt.getTime()) return;
  const dedupeKey = `${kind}:${String(_id)}`;
  void notifyEmployee(employee, { type: `${kind}_ready`, refKind: kind, refId: _id, dedupeKey });
}
