import type { BulkSkipCode } from "@quorvex/contracts/phoneAccess";

/** The server ignores ids beyond this many in one request. */
const MAX_PER_REQUEST = 200;

export interface InviteResult {
  sent: number;
  skipped: { employeeId: string; code: BulkSkipCode }[];
}

export interface InviteOutcome extends InviteResult {
  /** The ids of the request that failed and of those after it. */
  unsent: string[];
  failure?: unknown;
}

/** Stops at the first failed request, and keeps the results of the earlier ones. */
export async function inviteInBatches(
  ids: string[],
  send: (employeeIds: string[]) => Promise<InviteResult>,
): Promise<InviteOutcome> {
  if (ids.length === 0) return { sent: 0, skipped: [], unsent: [] };
  let first: InviteResult;
  try {
    first = await send(ids.slice(0, MAX_PER_REQUEST));
  } catch (failure) {
    return { sent: 0, skipped: [], unsent: ids, failure };
  }
  const rest = await inviteInBatches(ids.slice(MAX_PER_REQUEST), send);
  return { ...rest, sent: first.sent + rest.sent, skipped: [...first.skipped, ...rest.skipped] };
}
