import { useIsFocused, router } from "expo-router";
import { useEffect } from "react";
import { isUnanswered } from "../../api/apiError";
import { openConversation } from "../../api/chat";
import { useLinkQuery } from "../../hooks/useQuery";
import { PATHS } from "../../lib/paths";

export const openConversationKey = (linkId: string | null): string => `conversation:${linkId}`;

/** The link's conversation with its current payroll team. The server opens it if there is none. */
export const useOpenConversation = (linkId: string | null) =>
  useLinkQuery(linkId, openConversationKey(linkId), openConversation);

/**
 * Leads the Chat tab to that conversation. `shownId` is the one on the screen, which the tab had opened before: the
 * company can have another payroll team by now, or none that chats.
 */
export function useLeadToConversation(linkId: string | null, shownId?: string) {
  const query = useOpenConversation(linkId);
  // Without the focus, `replace` would hit the screen that lies above this one.
  const isFocused = useIsFocused();
  const id = query.data?.conversation.id;
  const isRefused = Boolean(query.error) && !isUnanswered(query.error);
  const path = id && id !== shownId ? `${PATHS.chat}/${id}?root=1` : undefined;
  const target = shownId && isRefused ? PATHS.chat : path;
  useEffect(() => {
    if (isFocused && target) router.replace(target);
  }, [isFocused, target]);
  return query;
}
