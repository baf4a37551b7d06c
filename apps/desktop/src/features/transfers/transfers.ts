/** What the screens derive from the server's view of a transfer. The rules themselves are the server's. */
import {
  OPEN_TRANSFER_STATUSES,
  type OpenItem,
  type OpenItemCode,
  type OpenWork,
  TODO_KEYS,
  type TodoKey,
  type TransferErrorBody,
} from "@quorvex/contracts/companyTransfer";
import type { TransferView } from "@quorvex/contracts/companyTransferViews";
import type { Tone } from "@quorvex/ui/tone.ts";
import { toFailure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { TRANSFERS_CHANGED_EVENT } from "../../shared/realtime/counters.ts";
import type { T } from "./texts.ts";

const WARNING_OF_TODO: Partial<Record<TodoKey, OpenItemCode>> = {
  carried_drafts: "DRAFT_CARRIED",
  rejected_submissions: "LAST_REJECTED",
  year_end: "YEAR_END_UNSENT",
  modules: "MODULE_MISSING",
};

export const STATUS_TONES = {
  draft: "neutral",
  requested: "info",
  accepted: "info",
  approved: "info",
  disputed: "warning",
  completing: "info",
  completed: "success",
  rejected: "danger",
  cancelled: "neutral",
  expired: "neutral",
  reverted: "neutral",
} satisfies Record<TransferView["status"], Tone>;

/** Each item's text once, however many pay runs it stands for. */
export function openItemTexts(items: readonly OpenItem[], kind: keyof OpenWork, t: T): string[] {
  return [...new Set(items.map(({ code }) => code))].map((code) =>
    // It is only a warning once the new agent has taken it over.
    code === "YEAR_END_UNSENT" && kind === "warnings"
      ? t("companyTransfer.yearEndHandedOver")
      : t(`companyTransfer.items.${code}`),
  );
}

export function transferError(error: unknown, t: T): string {
  if (!error) return "";
  const { code = "", unconfirmed } = toFailure(error);
  if (unconfirmed) return serverErrorText(error, t);
  const known = /^[A-Z_]+$/u.test(code)
    ? (t.find(`companyTransfer.errors.${code}`) ?? t.find(`serverErrors.${code}`))
    : undefined;
  return known ?? t("companyTransfer.errors.TRANSFER_SERVER_ERROR");
}

/** What must be settled before a refused step. The dialog lists it, as `transferError` doesn't. */
export function blockersIn(error: unknown): OpenItem[] {
  return (error ? toFailure<TransferErrorBody>(error).blockers : undefined) ?? [];
}

/** An approved transfer waits for open work, which often only the reader can settle. */
export function nextStep({
  status,
  nextAction,
  openItems,
  canRevert,
  revertRequest,
}: Pick<TransferView, "status" | "nextAction" | "openItems" | "canRevert" | "revertRequest">) {
  if (canRevert && revertRequest && !revertRequest.byMe) return "answerReversal";
  return status === "approved" && openItems.blockers.length > 0 ? "seeOpen" : nextAction;
}

export function announceChange(): void {
  window.dispatchEvent(new Event(TRANSFERS_CHANGED_EVENT));
}

export const companyLabel = ({ company }: TransferView): string =>
  company?.name || company?.payeRefMasked || NO_VALUE;

export const isOpen = ({ status }: Pick<TransferView, "status">): boolean =>
  OPEN_TRANSFER_STATUSES.some((open) => open === status);

/** Only the agent who started a transfer cancels it. */
export function canCancel({
  status,
  flow,
  myRole,
}: Pick<TransferView, "status" | "flow" | "myRole">): boolean {
  return isOpen({ status }) && status !== "completing" && flow === `${myRole}_agent`;
}

/** Once the director has approved, the previous agent can only raise a concern with the platform. */
export const declineIsConcern = ({ myRole, approvals }: TransferView): boolean =>
  myRole === "from" && approvals.director.state === "approved";

export function todoRows({
  status,
  myRole,
  openItems,
  carry,
}: Pick<TransferView, "status" | "myRole" | "openItems" | "carry">): TodoKey[] {
  if (status !== "completed") return [];
  return TODO_KEYS[myRole].filter((key) => {
    if (key === "closed_links") return carry.linksClosing > 0;
    const warning = WARNING_OF_TODO[key];
    return !warning || openItems.warnings.some(({ code }) => code === warning);
  });
}
