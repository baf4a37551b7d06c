/*
 * Translates between a document's shares and the members ticked in the dialog. Only shares of type
 * `team` count as the selection, so the others can't be removed through it.
 */
import type { TeamRow } from "@quorvex/contracts/api/team";
import type { ShareRecipient } from "@quorvex/contracts/sharing";
import { fullName } from "../../shared/formats/names.ts";

export type MemberOption = ShareRecipient & { email?: string };

/**
 * Falls back to the email when there is no name, and to an empty string when both are missing.
 */
export function memberOption({
  _id,
  employee,
  email,
}: Pick<TeamRow, "employee" | "email"> & { _id: string }): MemberOption {
  return { userId: _id, userType: "team", userName: fullName(employee) || (email ?? ""), email };
}

/**
 * "Grace Hill" gives "GR", and an empty name gives "?".
 */
export const badgeLetters = (name: string): string => name.slice(0, 2).toUpperCase() || "?";

export function teamShareIds(sharedWith: readonly ShareRecipient[]): string[] {
  return sharedWith.filter(({ userType }) => userType === "team").map(({ userId }) => userId);
}

/** The requests that turn a document's shares into the selection. Shares with other agents stay. */
export function shareChanges(
  sharedWith: readonly ShareRecipient[],
  selectedIds: readonly string[],
  members: readonly MemberOption[],
): { targets: ShareRecipient[]; removedIds: string[] } {
  const current = teamShareIds(sharedWith);
  // A selected id without a member gives no target, but a team share whose member is missing is
  // still removed once it isn't selected.
  return {
    targets: members
      .filter(({ userId }) => selectedIds.includes(userId) && !current.includes(userId))
      .map(({ userId, userType, userName }) => ({ userId, userType, userName })),
    removedIds: current.filter((id) => !selectedIds.includes(id)),
  };
}
