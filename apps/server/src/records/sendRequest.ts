/** The request to send a pay run or an EPS. It is stored with the record, because a queue can lose a job. */
import { type Query, Schema } from "mongoose";
import { subRecord } from "./subRecord.ts";

export const sendRequest = subRecord({
  at: Date,
  lastAttempt: Date,
  auditContext: Schema.Types.Mixed,
});

/**
 * A hook for updates. Every change of the status ends the request, unless the update renews it. An attempt to send keeps it,
 * so that it can be repeated, and so does an update that only finds records which have this status already.
 */
export function endSendRequest(this: Query<unknown, unknown>): void {
  const status: unknown = this.get("submissionStatus");
  const isSame = status === this.getFilter()["submissionStatus"];
  const isSet = ["hmrc", "hmrc.sendRequest"].some((path) => this.get(path) !== undefined);
  if (status === undefined || status === "submitting" || isSame || isSet) return;
  this.set({ "hmrc.sendRequest": null });
}
