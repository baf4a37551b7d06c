/*
 * Shows one conversation, with a composer below it or, once it is archived, a read-only strip. The
 * screen takes the conversation id from the route and mounts the inner part only with a link that
 * may chat. There `useThread` supplies the thread, and `useChatWriter` changes it through the
 * callbacks it is given. Sending, retrying, editing and deleting all go through the writer, while
 * the list just draws the state and reports presses.
 */
import type { ClientMessageView } from "@quorvex/contracts/chat";
import { router } from "expo-router";
import { type ReactNode, useRef, useState } from "react";
import { type FlatList, View } from "react-native";
import { AppText } from "../../components/AppText";
import { ReadonlyStrip } from "../../components/BottomBar";
import { BottomSheet } from "../../components/BottomSheet";
import { Composer } from "../../components/Composer";
import { ErrorLine } from "../../components/ErrorLine";
import { Header } from "../../components/Header";
import { LinkGate } from "../../components/LinkGate";
import { ListSurface } from "../../components/ListSurface";
import { Loaded } from "../../components/Loaded";
import { MenuRow } from "../../components/MenuRow";
import { ReloadFailed } from "../../components/ReloadFailed";
import { Screen } from "../../components/Screen";
import { Row } from "../../components/Stack";
import { roundedTop } from "../../components/surfaces";
import { TextLink } from "../../components/TextLink";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useBackAction } from "../../hooks/useBackAction";
import { useReopensAfterLock } from "../../hooks/useKept";
import { useT } from "../../i18n/language";
import { goBack, useParam } from "../../lib/navigation";
import { useTheme } from "../../theme/ThemeProvider";
import { MessageList } from "./MessageList";
import { withUnsent } from "./thread";
import type { ThreadRow } from "./threadRows";
import { type ChatWriter, useChatWriter } from "./useChatWriter";
import { useLeadToConversation } from "./useOpenConversation";
import { useEarlierConversations, useThread } from "./useThread";
import { useTyping } from "./useTyping";

function ChatHeader() {
  const t = useT();
  return <Header flat title={t("chat.title")} onBack={() => goBack()} />;
}

/**
 * Keeps the header, and with it the way back, on the screen while there is no thread to show.
 */
function Placeholder({ children }: { children: ReactNode }) {
  return <ListSurface header={<ChatHeader />}>{children}</ListSurface>;
}

function ChatComposer({ writer, conversationId }: { writer: ChatWriter; conversationId: string }) {
  const t = useT();
  const { isOtherTyping, reportTyping } = useTyping(conversationId);
  // With 12 seconds left the composer is disabled and the notice counts 12; at 0 both the block
  // and the notice go.
  const isWaiting = writer.secondsLeft > 0;
  return (
    <Composer
      placeholder={t("chat.writeMessage")}
      value={writer.text}
      onChangeText={(text) => {
        // Typing is reported on every change of the text, also while a stored message is being
        // edited.
        writer.setText(text);
        reportTyping();
      }}
      onSend={writer.send}
      sending={writer.isBusy}
      disabled={isWaiting}
      notice={isWaiting ? t("chat.rateLimit", { s: writer.secondsLeft }) : undefined}
    >
      {isOtherTyping && (
        <AppText variant="label" color="text2">
          {t("chat.typing")}
        </AppText>
      )}
      <ErrorLine text={writer.failure} />
      {writer.isEditing && (
        <Row style={{ justifyContent: "space-between" }}>
          <AppText variant="label" color="text2">
            {t("chat.editing")}
          </AppText>
          <TextLink label={t("common.cancel")} onPress={writer.cancelEdit} />
        </Row>
      )}
    </Composer>
  );
}

interface ConversationProps {
  linkId: string;
  conversationId: string;
  mayOpenRequest: boolean;
}

function Conversation({ linkId, conversationId, mayOpenRequest }: ConversationProps) {
  const t = useT();
  const theme = useTheme();
  const listRef = useRef<FlatList<ThreadRow>>(null);
  const state = useThread(linkId, conversationId);
  const writer = useChatWriter({
    linkId,
    conversationId,
    setThread: state.setThread,
    forgetUnsent: state.forgetUnsent,
    fail: state.fail,
    // In the inverted list offset 0 is the newest end, so an own message comes into view even if
    // the reader had scrolled up. The ref is null while the list isn't mounted, hence the optional
    // call.
    onSending: () => listRef.current?.scrollToOffset({ offset: 0, animated: false }),
  });
  // Unfinished work is text in the writer or any outbox entry, whether it is still being sent or
  // has failed.
  useReopensAfterLock(writer.text !== "" || state.thread.outbox.length > 0);
  const { earlier } = useEarlierConversations(linkId);
  const [menuOf, setMenuOf] = useState<ClientMessageView | null>(null);

  // The early return below must stay under all the hooks, since React needs them in the same order
  // on every render.
  const { query } = state;
  // A reload without an answer keeps the thread on the screen.
  if (!query.data)
    return (
      <Placeholder>
        <Loaded query={query} />
      </Placeholder>
    );

  // Turns off every way to write at once: retry, message menu and composer. The composer's text
  // would vanish with it, so the writer's unsent texts are added to the list as bubbles instead.
  // They go into a copy of the thread for drawing, not into the thread that `setThread` changes.
  const isReadOnly = query.data.conversation.archived;
  // A conversation from the earlier list gets no hint to send a request, even if the link may open
  // one. The hint is for a conversation that is archived but not in that list.
  const isEarlier = earlier.some(({ id }) => id === conversationId);
  // Runs the chosen action on the message whose menu is open, then closes the sheet by clearing
  // that message. A press that comes when none is set does nothing but close.
  function choose(action: (message: ClientMessageView) => void): void {
    if (menuOf) action(menuOf);
    setMenuOf(null);
  }
  return (
    <>
      <ChatHeader />
      <View
        style={[
          roundedTop(theme),
          {
            flex: 1,
            overflow: "hidden",
            marginTop: -theme.space.sheetMarginTop,
            backgroundColor: theme.colors.bg,
          },
        ]}
      >
        <MessageList
          listRef={listRef}
          state={isReadOnly ? { ...state, thread: withUnsent(state.thread, writer.unsent) } : state}
          hasEarlier={earlier.length > 0}
          onRetry={isReadOnly ? undefined : writer.retry}
          onMenu={isReadOnly ? undefined : setMenuOf}
        />
        <ReloadFailed query={query} />
      </View>
      {isReadOnly ? (
        <ReadonlyStrip
          text={[
            t("chat.archivedNotice"),
            ...(mayOpenRequest && !isEarlier ? [t("chat.offSendRequest")] : []),
          ].join(" ")}
        />
      ) : (
        <ChatComposer writer={writer} conversationId={conversationId} />
      )}
      <BottomSheet
        visible={menuOf !== null}
        label={t("chat.messageMenu")}
        onClose={() => setMenuOf(null)}
      >
        <MenuRow icon="edit" label={t("chat.edit")} onPress={() => choose(writer.startEdit)} />
        <MenuRow
          danger
          icon="trash"
          label={t("chat.delete")}
          onPress={() => choose(writer.remove)}
        />
      </BottomSheet>
    </>
  );
}

export function ConversationScreen() {
  const t = useT();
  const active = useActiveLink();
  const { linkId, canChat, mayOpenRequest } = active;
  const conversationId = useParam("conversationId");
  const isTab = useParam("root") !== "";
  // The list of earlier conversations pushes its route without `root`, so there the hook gets null
  // instead of the link. It is also null where the link may not chat.
  useLeadToConversation(isTab && canChat ? linkId : null, conversationId);
  // The Chat tab leaves nothing behind this screen, and Android's Back would close the app.
  useBackAction(isTab && !router.canGoBack(), goBack);
  // The key joins link and conversation, so a change of either remounts the inner part. Without it
  // the menu's message and the writer's state could carry over into another conversation.
  return (
    <Screen background="bg" statusBar="light" keyboard>
      {linkId && canChat ? (
        <Conversation
          key={`${linkId}:${conversationId}`}
          linkId={linkId}
          conversationId={conversationId}
          mayOpenRequest={mayOpenRequest}
        />
      ) : (
        <Placeholder>
          <LinkGate
            state={active}
            isAllowed={false}
            title={t("chat.off")}
            text={t("chat.noAccess")}
          />
        </Placeholder>
      )}
    </Screen>
  );
}
