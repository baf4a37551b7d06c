/** Passes a director's action on a company transfer to the transfer service, which checks the Owner link again. */
import type { DirectorAction, mobileInternalApi } from "@quorvex/contracts/api/mobileInternal";
import type { Response } from "express";
import { fieldsOf } from "../../../office/shared/input.ts";
import { clientIp } from "../../../platform/requests/clientAddress.ts";
import type { RouteHandler } from "../../../platform/requests/routes.ts";
import { PhoneError, sendPhoneError } from "../../services/phoneError.ts";
import { BAD_REQUEST, dataHandler, failWith } from "../phoneHandler.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

/**
 * Both ids arrive exactly as the request body gave them, so an operation cannot assume that they
 * are strings.
 */
interface Director {
  accountId: unknown;
  linkId: unknown;
}

interface Options {
  /** The mobile API has confirmed a step-up for this action. */
  stepUp: boolean;
  ip: string;
  device: string | null;
}

/** `transfers` comes after this folder, so the process hands its operations in. */
export interface DirectorOperations {
  directorList: (dir: Director) => Promise<object>;
  directorGet: (dir: Director, id: unknown) => Promise<object>;
  directorLookupAgent: (dir: Director, code: unknown) => Promise<object>;
  directorStart: (
    dir: Director,
    input: { agentCode: unknown; note: unknown },
    opts: Options,
  ) => Promise<object>;
  directorApprove: (dir: Director, id: unknown, opts: Options) => Promise<object>;
  directorReject: (
    dir: Director,
    id: unknown,
    input: { reason: unknown },
    opts: Options,
  ) => Promise<object>;
  directorCancel: (dir: Director, id: unknown, opts: Options) => Promise<object>;
  directorCreateCode: (dir: Director, opts: Options) => Promise<object>;
  directorRevokeCode: (dir: Director, opts: Options) => Promise<object>;
  directorRevokeArchive: (dir: Director, id: unknown, opts: Options) => Promise<object>;
  /** The answer for a refusal of the transfer service; null for any other error. */
  refusalOf: (
    error: unknown,
  ) => { status: number; code: string; message: string; extra?: object } | null;
}

/**
 * The answer when refusalOf returns null: a fixed message, so the text of the original error does
 * not reach the caller.
 */
const unexpected = failWith([500, "TRANSFER_SERVER_ERROR", "Server error"]);

/**
 * Awaits before wrapping, so a failed operation rejects here as well and still reaches onError
 * instead of becoming a transfer.
 */
const asTransfer = async (view: Promise<object>) => ({ transfer: await view });

/**
 * Builds a closure for each action without running it, so only the one picked by the handler calls
 * the service. The fields stay unknown, and an action ignores those it does not use: reject reads
 * id and reason, lookupAgent only code.
 */
function actionsOf(service: DirectorOperations, dir: Director, body: unknown, opts: Options) {
  const { id, agentCode, note, reason, code } = fieldsOf(body);
  // The satisfies check stops compilation when a DirectorAction has no entry here, so a new action
  // in the contract must be wired up in this table.
  return {
    list: () => service.directorList(dir),
    get: () => asTransfer(service.directorGet(dir, id)),
    start: () => asTransfer(service.directorStart(dir, { agentCode, note }, opts)),
    createCode: () => service.directorCreateCode(dir, opts),
    lookupAgent: () => service.directorLookupAgent(dir, code),
    revokeCode: () => service.directorRevokeCode(dir, opts),
    approve: () => asTransfer(service.directorApprove(dir, id, opts)),
    reject: () => asTransfer(service.directorReject(dir, id, { reason }, opts)),
    cancel: () => asTransfer(service.directorCancel(dir, id, opts)),
    revokeArchive: () => service.directorRevokeArchive(dir, id, opts),
  } satisfies Record<DirectorAction, () => Promise<object>>;
}

export function directorTransfer(
  service: DirectorOperations,
): RouteHandler<typeof mobileInternalApi.transfer> {
  function onError(res: Response, error: unknown, name: string): unknown {
    // The service is asked first because only it can recognise its own errors. A refusal of 429
    // with extra { retryAfter: 5 } becomes an answer with that status, its code and retryAfter
    // beside it; a missing extra spreads to an empty object.
    const refusal = service.refusalOf(error);
    if (!refusal) return unexpected(res, error, name);
    return sendPhoneError(
      res,
      new PhoneError([refusal.status, refusal.code, refusal.message], { ...refusal.extra }),
    );
  }
  return dataHandler<typeof mobileInternalApi.transfer>(
    "internal/mobile/transfer",
    async (req) => {
      const { accountId, linkId } = fieldsOf(req.body.dir);
      const { stepUp, ip, device } = fieldsOf(req.body.opts);
      // Only the boolean true counts as a step-up; "true" or 1 gives false. A blank ip falls back
      // to the address of the request itself, and a blank device becomes null, so operations never
      // receive empty text for the device.
      const opts = {
        stepUp: stepUp === true,
        ip: trimmed(ip) || clientIp(req),
        device: trimmed(device) || null,
      };
      const actions = actionsOf(service, { accountId, linkId }, req.body.body, opts);
      // Searches the table's own entries rather than indexing it with caller input, so an
      // inherited name such as "constructor" finds nothing. The empty array then leaves run
      // undefined, which ends in BAD_REQUEST.
      const [, run] = Object.entries(actions).find(([action]) => action === req.body.action) ?? [];
      if (!run) throw new PhoneError(BAD_REQUEST);
      return run();
    },
    onError,
  );
}
