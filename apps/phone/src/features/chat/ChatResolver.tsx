import { router, useIsFocused } from "expo-router";
import { useEffect, useState } from "react";
import { errorOf } from "../../api/apiError";
import { openConversation } from "../../api/chat";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { ErrorState } from "../../components/ErrorState";
import { ListSurface } from "../../components/ListSurface";
import { Screen } from "../../components/Screen";
import { ShellHeader } from "../../components/ShellHeader";
import { Spinner } from "../../components/Spinner";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { goBack, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { invalidate } from "../../lib/queryCache";

function Opening({ linkId, canRequests }: { linkId: string; canRequests: boolean }) {
  const t = useT();
  const [failure, setFailure] = useState<{ error: unknown } | null>(null);
  // Without the focus, `replace` would hit the screen that lies above this one.
  const isOpening = useIsFocused() && !failure;

  useEffect(() => {
    if (!isOpening) return undefined;
    let isCurrent = true;
    async function open(): Promise<void> {
      try {
        const { id } = (await openConversation(linkId)).conversation;
        if (!isCurrent) return;
        if (!id) throw new Error("the conversation has no id");
        // A network can block the live channel, so a cached page may be old.
        invalidate(`messages:${id}`);
        router.replace(`${PATHS.chat}/${id}?root=1`);
      } catch (error) {
        if (isCurrent) setFailure({ error });
      }
    }
    void open();
    return () => {
      isCurrent = false;
    };
  }, [linkId, isOpening]);

  if (!failure) return <Spinner label={t("common.loading")} />;
  if (errorOf(failure.error).code !== "MOBILE_CHAT_OFF")
    return <ErrorState message={errorText(failure.error, t)} onRetry={() => setFailure(null)} />;
  return (
    <EmptyState
      icon="chat"
      title={t("chat.off")}
      text={t(canRequests ? "chat.offSendRequest" : "chat.offBody")}
    >
      {canRequests && (
        <Button
          testID="chat.offNewRequest"
          label={t("requests.new")}
          onPress={() => router.push(`${PATHS.requests}/new`)}
        />
      )}
    </EmptyState>
  );
}

function ChatState() {
  const t = useT();
  const { me, linkId, canChat, canRequests, error, refetch } = useActiveLink();
  if (error) return <ErrorState message={errorText(error, t)} onRetry={() => void refetch()} />;
  if (!me) return <Spinner label={t("common.loading")} />;
  if (!linkId || !canChat)
    return <EmptyState icon="chat" title={t("chat.off")} text={t("chat.noAccess")} />;
  return <Opening key={linkId} linkId={linkId} canRequests={canRequests} />;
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
