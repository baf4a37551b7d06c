/*
 * Decides what the chat entry shows before a conversation is open. The state of the active link is
 * settled first: failure, loading, waiting, no access. Only a link that may chat mounts the
 * opening step, whose hook looks for the conversation. From there the result is a spinner, an
 * error with a retry, or, for the one error code that means chat is off, a page with the unsent
 * messages and other ways on.
 */
import { router } from "expo-router";
import { useEffect } from "react";
import { errorOf } from "../../api/apiError";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { ErrorState } from "../../components/ErrorState";
import { ListSurface } from "../../components/ListSurface";
import { Screen } from "../../components/Screen";
import { ShellHeader } from "../../components/ShellHeader";
import { Spinner } from "../../components/Spinner";
import { TextLink } from "../../components/TextLink";
import { WaitingState } from "../../components/WaitingState";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { isWaiting } from "../../lib/activeLink";
import { errorText } from "../../lib/errorText";
import { goBack, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { invalidate, peekCached, refresh } from "../../lib/queryCache";
import { ChatBubble } from "./ChatBubble";
import { openConversationKey, useLeadToConversation } from "./useOpenConversation";
import { useEarlierConversations, useUnsent } from "./useThread";

interface OpeningProps {
  linkId: string;
  mayOpenRequest: boolean;
}

/** Nobody would read a message. What an earlier payroll team wrote can still be read. */
function ChatOff({ linkId, mayOpenRequest }: OpeningProps) {
  const t = useT();
  const { earlier } = useEarlierConversations(linkId);
  // These bubbles get no `onRetry`, so messages that never went out can still be read here but not
  // sent again.
  const unsent = useUnsent(linkId);
  return (
    <EmptyState
      icon="chat"
      title={t("chat.off")}
      text={t(mayOpenRequest ? "chat.offSendRequest" : "chat.offBody")}
    >
      {unsent.map(({ clientId, text, failed }) => (
        <ChatBubble key={clientId} mine testID="chat.bubble" text={text} time="" failed={failed} />
      ))}
      {mayOpenRequest && (
        <Button
          testID="chat.offNewRequest"
          label={t("requests.new")}
          onPress={() => router.push(`${PATHS.requests}/new`)}
        />
      )}
      {earlier.length > 0 && (
        <TextLink label={t("chat.earlier")} onPress={() => router.push(`${PATHS.chat}/earlier`)} />
      )}
    </EmptyState>
  );
}

function Opening(props: OpeningProps) {
  const { linkId } = props;
  const t = useT();
  const { data, error, refetch } = useLeadToConversation(linkId);
  useEffect(() => {
    // The tab opens with what it had. A network can block the live channel, so that may be old.
    const known = peekCached(openConversationKey(linkId))?.data as typeof data;
    // Without a cached conversation there is no id to build the `messages:` key from, and nothing
    // old to renew.
    if (!known) return;
    refresh(openConversationKey(linkId));
    invalidate(`messages:${known.conversation.id}`);
  }, [linkId]);

  // Data alone ends nothing here: the spinner stays after a successful answer too, until the
  // conversation takes this screen's place.
  if (!error) return <Spinner label={t("common.loading")} />;
  // Chat being off arrives as an error, but a retry wouldn't change it, so it must be told apart
  // from the failures that get a retry button.
  if (errorOf(error).code !== "MOBILE_CHAT_OFF")
    return <ErrorState message={errorText(error, t)} onRetry={() => void refetch()} />;
  return <ChatOff {...props} />;
}

function ChatState() {
  const t = useT();
  const { me, linkId, canChat, mayOpenRequest, error, refetch } = useActiveLink();
  // Asked before `me`, which can be missing after a failure. In the other order the spinner could
  // stay with no way to retry.
  if (error) return <ErrorState message={errorText(error, t)} onRetry={() => void refetch()} />;
  if (!me) return <Spinner label={t("common.loading")} />;
  // Must come before the general case below, which would tell someone whose link is still waiting
  // that they have no access.
  if (!linkId && me.links.some(isWaiting)) return <WaitingState />;
  if (!linkId || !canChat)
    return <EmptyState icon="chat" title={t("chat.off")} text={t("chat.noAccess")} />;
  // The key remounts the opening step when the active link changes, so its effect and state start
  // anew for the other link.
  return <Opening key={linkId} linkId={linkId} mayOpenRequest={mayOpenRequest} />;
}

/** Opens the active link's conversation, and replaces itself with it. */
export function ChatResolver() {
  const t = useT();
  const { company } = useActiveLink();
  const onBack = useParam("pushed") ? () => goBack() : undefined;
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={
          <ShellHeader flat title={t("chat.title")} companyName={company?.name} onBack={onBack} />
        }
      >
        <ChatState />
      </ListSurface>
    </Screen>
  );
}
