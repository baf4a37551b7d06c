import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import type { DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import { useState } from "react";
import { getTransfer, listTransfers } from "../../api/transfers";
import { ErrorLine } from "../../components/ErrorLine";
import { useBusy } from "../../hooks/useBusy";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import type { Translator } from "../../i18n/translate";
import { errorText } from "../../lib/errorText";
import { applyInvalidation, invalidationFor } from "../../lib/notificationRoute";
import { peekCached, store } from "../../lib/queryCache";
import { useStepUp } from "../stepUp/useStepUp";

export const refusalText = (error: unknown, t: Translator): string =>
  errorText(error, t, {
    TRANSFER_TARGET_NOT_FOUND: t("transfers.errTargetNotFound"),
    TRANSFER_ALREADY_YOURS: t("transfers.errAlreadyYours"),
    TRANSFER_RATE: t("transfers.errRate"),
    TRANSFER_DIRECTOR_TOO_NEW: t("transfers.errTooNew"),
  });

const listKey = (linkId: string | null): string => `transfers:${linkId}`;
const transferKey = (linkId: string | null, id: string): string => `transfer:${linkId}:${id}`;

export const useTransfers = (linkId: string | null) =>
  useLinkQuery(linkId, listKey(linkId), listTransfers);
export const useTransfer = (linkId: string | null, id: string) =>
  useLinkQuery(linkId, transferKey(linkId, id), (link) => getTransfer(link, id));

/** Shows a change as a write has left it, also while nothing can be read. */
export function showTransfer(linkId: string, transfer: DirectorTransfer): void {
  store(transferKey(linkId, transfer.id), { transfer });
  const key = listKey(linkId);
  const list = peekCached(key)?.data as Awaited<ReturnType<typeof listTransfers>> | undefined;
  if (!list) return;
  const isNew = list.items.every(({ id }) => id !== transfer.id);
  const items = list.items.map((other) => (other.id === transfer.id ? transfer : other));
  store(key, { ...list, items: isNew ? [transfer, ...items] : items });
}

interface TransferWrite<Answer> {
  /** The step-up that the write needs. */
  action: StepUpAction;
  send: (stepUpToken: string) => Promise<Answer>;
  /**
   * Reads the record. True if it no longer needs the write, because an earlier try has arrived or somebody else has
   * decided.
   */
  isSettled: () => Promise<boolean>;
  /** Without an answer if the record was already settled. */
  onDone?: (answer?: Answer) => void;
}

/** A write behind the step-up sheet. Draw `feedback`: it holds the sheet and the line for a failure. */
export function useTransferWrite() {
  const t = useT();
  const stepUp = useStepUp();
  const [isBusy, run] = useBusy();
  const [failure, setFailure] = useState("");

  function write<Answer>({ action, send, isSettled, onDone }: TransferWrite<Answer>): void {
    function finish(answer?: Answer): void {
      setFailure("");
      onDone?.(answer);
      applyInvalidation(invalidationFor({ type: "transfer_update" }));
    }
    const needsNothing = () => isSettled().catch(() => false);
    run(async () => {
      // A password and a code would be asked for in vain. No live event tells that somebody else has decided.
      if (await needsNothing()) return finish();
      setFailure("");
      stepUp.confirm(action, (token) =>
        run(async () => {
          try {
            finish(await send(token));
          } catch (error) {
            if (await needsNothing()) finish();
            else setFailure(refusalText(error, t));
          }
        }),
      );
    });
  }

  const feedback = (
    <>
      <ErrorLine text={failure} />
      {stepUp.sheet}
    </>
  );
  return { write, isBusy, feedback };
}
