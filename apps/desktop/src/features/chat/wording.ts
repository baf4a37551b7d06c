/*
 * Turns chat data into words for the screen, and addresses into the chat page they show.
 */
import type { ChatConversationRow } from "@quorvex/contracts/chat";
import type { ChatSnapshot } from "./chatState.ts";
import type { T } from "./texts.ts";

type People = Pick<ChatSnapshot, "me" | "contacts">;

export function personName(id: string | null, { me, contacts }: People, t: T): string {
  // Someone missing from the contacts, or a null id, reads as a former member.
  return id === me ? t("chat.you") : (contacts[id ?? ""]?.name ?? t("chat.formerMember"));
}

export function conversationName(
  row: ChatConversationRow | undefined,
  people: People,
  t: T,
): string {
  // A row that isn't found also gets the team's name.
  return row?.kind === "direct" ? personName(row.peerId, people, t) : t("chat.team");
}

export function chatErrorText(code: string, t: T): string {
  return t.find(`serverErrors.${code}`) ?? t("common.failed");
}

/** The full chat page that this address shows, or null for any other page. */
export function chatPageOf({ pathname, search }: { pathname: string; search: string }) {
  // Ends in `?` or `&` so that a caller can append a parameter: `/team-chat?` and `c=7` give
  // `/team-chat?c=7`.
  if (pathname === "/team-chat") return "/team-chat?";
  const isChatTab = pathname === "/my-team" && new URLSearchParams(search).get("tab") === "chat";
  return isChatTab ? "/my-team?tab=chat&" : null;
}
