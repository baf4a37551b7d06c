/*
 * Reads transfers under a `linkId` and builds the writes that start, decide or end them. Apart
 * from the agent lookup, these writes are only described here and go out later with a step-up
 * token. Those wrapped in `shared` make `findArrived` run their `ask` even if no earlier send got
 * lost. So an `ask` must return null while the wanted state isn't reached, or the write is skipped
 * as done.
 */
import {
  type DirectorTransfer,
  mobileTransfersApi as api,
} from "@quorvex/contracts/api/mobile/transfers";
import { OPEN_TRANSFER_STATUSES } from "@quorvex/contracts/companyTransfer";
import { call, confirmed } from "./client";
import type { ConfirmedWrite } from "./writes";

export const getAgent = (linkId: string) => call(api.getAgent, { query: { linkId } });
export const listTransfers = (linkId: string) => call(api.listTransfers, { query: { linkId } });
export const getTransfer = (linkId: string, id: string) =>
  call(api.getTransfer, { params: { id }, query: { linkId } });
export const lookupAgent = (linkId: string, code: string) =>
  call(api.lookupAgent, { body: { linkId, code }, ifLost: "changesNothing" });

/** Another Owner can decide the same, and no live event tells. */
const shared = <Data>(write: ConfirmedWrite<Data>): ConfirmedWrite<Data> => ({
  ...write,
  isShared: true,
});

export const startTransfer = (linkId: string, start: { toAgentCode: string; note?: string }) =>
  shared(
    confirmed("transfer_start", api.startTransfer, {
      body: { linkId, ...start },
      ifLost: {
        // The first transfer with an open status stands for the lost answer, also if another Owner
        // has started it.
        async ask() {
          const { items } = await listTransfers(linkId);
          const transfer = items.find(({ status }) =>
            OPEN_TRANSFER_STATUSES.some((open) => open === status),
          );
          return transfer ? { transfer } : null;
        },
      },
    }),
  );

/** Nobody can read a code that got lost. The next one replaces it. */
export const createTransferCode = (linkId: string) =>
  confirmed("transfer_start", api.createTransferCode, { body: { linkId }, ifLost: "sendAgain" });
export const revokeTransferCode = (linkId: string) =>
  shared(
    confirmed("transfer_code_revoke", api.revokeTransferCode, {
      body: { linkId },
      ifLost: {
        // While `codeExpiresAt` is set, a code still stands and the answer is null. Otherwise `{
        // revoked: 0 }` counts as arrived, since the object is truthy despite its 0.
        ask: async () => ((await listTransfers(linkId)).codeExpiresAt ? null : { revoked: 0 }),
      },
    }),
  );

/**
 * Builds the `ask` for a decision on one transfer. It reads the transfer afresh and returns the
 * whole answer, so the caller gets its present state.
 */
const onceItIs = (
  linkId: string,
  id: string,
  isDecided: (transfer: DirectorTransfer) => boolean,
) => ({
  async ask() {
    const answer = await getTransfer(linkId, id);
    return isDecided(answer.transfer) ? answer : null;
  },
});
/**
 * Tells that no approval is awaited any more, not which way it went. Approve and reject share it,
 * so the outcome has to be read from the returned transfer.
 */
const isAnswered = ({ nextAction }: DirectorTransfer): boolean => nextAction !== "approve";

export const approveTransfer = (linkId: string, id: string) =>
  shared(
    confirmed("transfer_approve", api.approveTransfer, {
      params: { id },
      body: { linkId },
      ifLost: onceItIs(linkId, id, isAnswered),
    }),
  );
export const rejectTransfer = (linkId: string, id: string, reason: string) =>
  shared(
    confirmed("transfer_reject", api.rejectTransfer, {
      params: { id },
      body: { linkId, reason },
      ifLost: onceItIs(linkId, id, isAnswered),
    }),
  );
/**
 * A transfer that can't be cancelled any more counts as settled, whatever the cause.
 */
export const cancelTransfer = (linkId: string, id: string) =>
  shared(
    confirmed("transfer_cancel", api.cancelTransfer, {
      params: { id },
      body: { linkId },
      ifLost: onceItIs(linkId, id, ({ canCancel }) => !canCancel),
    }),
  );
export const endArchiveAccess = (linkId: string, id: string) =>
  shared(
    confirmed("transfer_archive_revoke", api.endArchiveAccess, {
      params: { id },
      body: { linkId },
      ifLost: {
        // Access is over once no listed archive has this id. With archives a and b, asking for b
        // gives null; with a alone, or an empty list, it gives `{ revoked: true }`.
        async ask() {
          const { archives } = await listTransfers(linkId);
          const isOver = archives.every((archive) => archive.id !== id);
          return isOver ? ({ revoked: true } as const) : null;
        },
      },
    }),
  );
