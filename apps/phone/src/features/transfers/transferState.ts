import type { DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";

type Transfer = Pick<DirectorTransfer, "status" | "flow" | "nextAction">;

const ENDED = {
  rejected: ["neutral", "transfers.stDeclined"],
  completed: ["green", "transfers.stCompleted"],
  expired: ["neutral", "transfers.stExpired"],
  cancelled: ["neutral", "transfers.stCancelled"],
  reverted: ["neutral", "transfers.stReverted"],
} as const;

const hasEnded = (status: string): status is keyof typeof ENDED => Object.hasOwn(ENDED, status);

export const isOpen = ({ status }: Transfer): boolean => !hasEnded(status);

export function stBadge({ status, flow, nextAction }: Transfer) {
  if (hasEnded(status)) return ENDED[status];
  if (nextAction === "approve") return ["amber", "transfers.stNeedsYou"] as const;
  return flow === "director"
    ? (["blue", "transfers.stStartedByYou"] as const)
    : (["blue", "transfers.stepReview"] as const);
}

export function stepsOf(transfer: Transfer) {
  const { status } = transfer;
  return [
    ["transfers.stepRequested", "done"],
    ["transfers.stepReview", isOpen(transfer) ? "current" : "done"],
    status === "rejected"
      ? (["transfers.stepDeclined", "declined"] as const)
      : (["transfers.stepCompleted", status === "completed" ? "done" : "pending"] as const),
  ] as const;
}
