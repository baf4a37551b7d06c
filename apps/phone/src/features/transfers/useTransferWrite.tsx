import type { DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import { getTransfer, listTransfers } from "../../api/transfers";
import type { ConfirmedWrite } from "../../api/writes";
import { ErrorLine } from "../../components/ErrorLine";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import type { Translator } from "../../i18n/translate";
import { applyInvalidation, invalidationFor } from "../../lib/notificationRoute";
import { peekCached, store } from "../../lib/queryCache";
import { useConfirmedWrite } from "../stepUp/useConfirmedWrite";

/** For `Writer.text`: the codes with which the server refuses a step. */
export const refusals = (t: Translator) => ({
  TRANSFER_TARGET_NOT_FOUND: t("transfers.errTargetNotFound"),
  TRANSFER_ALREADY_YOURS: t("transfers.errAlreadyYours"),
  TRANSFER_RATE: t("transfers.errRate"),
  TRANSFER_DIRECTOR_TOO_NEW: t("transfers.errTooNew"),
  TRANSFER_NOT_TRANSFERABLE: t("transfers.errNotTransferable"),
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

/** Draw `feedback`: it holds the step-up sheet and the line for a failure. */
export function useTransferWrite() {
  const t = useT();
  const { confirm, isBusy, text, sheet } = useConfirmedWrite();
  const write = <Answer,>(step: ConfirmedWrite<Answer>, onDone: (answer: Answer) => void): void =>
    confirm(step, {
      onDone(answer) {
        onDone(answer);
        applyInvalidation(invalidationFor({ type: "transfer_update" }));
      },
    });
  const feedback = (
    <>
      <ErrorLine text={text(refusals(t))} />
      {sheet}
    </>
  );
  return { write, isBusy, feedback };
}
