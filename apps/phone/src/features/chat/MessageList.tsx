/*
 * Turns a thread into day separators, stored messages and outgoing entries, and draws them in an
 * inverted list. The rows are built oldest first and then reversed, so the newest has index 0 and
 * stands at the bottom. Reaching the far end calls `loadOlder`. The retry and menu callbacks pass
 * through to the rows, and leaving them out is what makes the list read-only.
 */
import type { ClientMessageView } from "@quorvex/contracts/chat";
import { router } from "expo-router";
import type { Ref } from "react";
import { ActivityIndicator, FlatList, View } from "react-native";
import { AppText } from "../../components/AppText";
import { Column } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useT } from "../../i18n/language";
import { PATHS } from "../../lib/paths";
import { useTheme } from "../../theme/ThemeProvider";
import { ChatBubble } from "./ChatBubble";
import { type Outgoing, PAGE_SIZE } from "./thread";
import { dayLabel, type ThreadRow, threadRows, timeLabel } from "./threadRows";
import type { ThreadState } from "./useThread";

/** Both are absent in a read-only conversation. */
interface RowActions {
  onRetry?: (entry: Outgoing) => void;
  onMenu?: (message: ClientMessageView) => void;
}

function MessageRow({
  row,
  readSeqOther,
  onRetry,
  onMenu,
}: RowActions & { row: ThreadRow; readSeqOther: number }) {
  const t = useT();
  const { space } = useTheme();
  // Separators go first because they carry a day and no message; everything below reads
  // `row.message`.
  if (row.kind === "day")
    return (
      <AppText
        variant="status"
        weight={700}
        color="text2"
        center
        style={{ paddingVertical: space.scale[6] }}
      >
        {dayLabel(row.day, t)}
      </AppText>
    );
  const shared = {
    testID: "chat.bubble",
    text: row.message.text,
    time: timeLabel(row.message.createdAt),
  };
  // An outgoing entry has no `seq` yet, so it gets no read mark. `onRetry` stays undefined when
  // absent instead of becoming a function that does nothing, because the bubble shows its retry
  // link whenever it gets one.
  if (row.kind === "outgoing")
    return (
      <ChatBubble
        {...shared}
        mine
        failed={row.message.failed}
        onRetry={onRetry && (() => onRetry(row.message))}
      />
    );
  const { mine, seq, editedAt, deletedAt } = row.message;
  // With `readSeqOther` at 8, a message with `seq` 8 counts as read and one with 9 doesn't; gaps
  // in the numbers don't matter. Received messages get the flag too, but the bubble draws ticks on
  // own ones only. The menu is likewise for own messages, and the bubble drops it for deleted
  // ones.
  return (
    <ChatBubble
      {...shared}
      mine={mine}
      read={seq <= readSeqOther}
      edited={Boolean(editedAt)}
      deleted={Boolean(deletedAt)}
      onLongPress={mine && onMenu ? () => onMenu(row.message) : undefined}
    />
  );
}

interface MessageListProps extends RowActions {
  listRef: Ref<FlatList<ThreadRow>>;
  state: Pick<ThreadState, "thread" | "loadOlder" | "isLoadingOlder">;
  hasEarlier: boolean;
}

/** Keeps the reading position when a message arrives, unless the view is at the newest message. */
const KEEP_POSITION = { minIndexForVisible: 0, autoscrollToTopThreshold: 80 };

/** The list is inverted: it opens at the newest message, and an older page is added at its far end, which moves nothing. */
export function MessageList({ listRef, state, hasEarlier, ...actions }: MessageListProps) {
  const t = useT();
  const { colors, space } = useTheme();
  // Reversing turns `day, m1, m2` into `m2, m1, day`. Drawn from the bottom up, the separator
  // still stands above its messages.
  const { thread, loadOlder, isLoadingOlder } = state;
  // eslint-disable-next-line unicorn/no-array-reverse -- the array is new
  const rows = threadRows(thread).reverse();
  // Passed as the list's footer, which inversion puts above the oldest message. In an empty thread
  // the missing `onRetry` selects the text for a read-only conversation.
  const top = (
    <Column gap={8} style={{ paddingTop: space.scale[8] }}>
      {hasEarlier && (
        <TextLink
          testID="chat.earlier"
          label={t("chat.earlier")}
          onPress={() => router.push(`${PATHS.chat}/earlier`)}
        />
      )}
      {isLoadingOlder && (
        <ActivityIndicator aria-label={t("common.loading")} color={colors.accent} />
      )}
      {rows.length === 0 && (
        <AppText color="text2" center style={{ paddingVertical: space.scale[48] }}>
          {t(actions.onRetry ? "chat.threadEmpty" : "chat.noConversation")}
        </AppText>
      )}
    </Column>
  );
  // Inversion flips the content as well: `flex-end` puts a short thread at the top of the view,
  // and `paddingTop` is the gap under the newest message. The first render has room for a page of
  // 30 messages and one separator.
  return (
    <FlatList
      inverted
      ref={listRef}
      testID="chat.thread"
      tabIndex={0}
      data={rows}
      keyExtractor={({ key }) => key}
      renderItem={({ item }) => (
        <View style={{ paddingVertical: space.scale[3] }}>
          <MessageRow row={item} readSeqOther={thread.readSeqOther} {...actions} />
        </View>
      )}
      ListFooterComponent={top}
      initialNumToRender={PAGE_SIZE + 1}
      onEndReached={loadOlder}
      onEndReachedThreshold={0.3}
      maintainVisibleContentPosition={KEEP_POSITION}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      contentContainerStyle={{
        flexGrow: 1,
        justifyContent: "flex-end",
        paddingHorizontal: space.screenX,
        paddingTop: space.scale[8],
      }}
    />
  );
}
