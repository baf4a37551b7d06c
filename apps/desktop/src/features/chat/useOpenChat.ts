import { useLocation, useNavigate } from "react-router";
import { chat } from "./chatStore.ts";
import { chatPageOf } from "./wording.ts";

/** Opens a conversation of the team, or with null the clients' side: on the chat page if it is shown, else in the bubble. */
export function useOpenChat(): (conversationId: string | null) => void {
  const location = useLocation();
  const navigate = useNavigate();
  return (conversationId) => {
    const page = chatPageOf(location);
    const place = conversationId ? `c=${conversationId}` : "side=clients";
    if (page) void navigate(page + place, { replace: true });
    else chat.openBubble(conversationId, conversationId ? "team" : "clients");
  };
}
