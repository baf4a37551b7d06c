import { useIsFocused } from "expo-router";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { getMessages, listConversations, markRead } from "../../api/chat";
import { isAppActive, onAppStateChange, useIsAppActive } from "../../hooks/useAppState";
import { useBusy } from "../../hooks/useBusy";
import { useKept } from "../../hooks/useKept";
import { useLinkQuery, useQuery } from "../../hooks/useQuery";
import { useWrite } from "../../hooks/useWrite";
import { invalidatePrefix } from "../../lib/queryCache";
import { onRead, presencePing } from "../../lib/realtime";
import { keep } from "../../session/keptWork";
import { getEpoch } from "../../session/session";
import {
  EMPTY_THREAD,
  type NewestPage,
  type Outgoing,
  PAGE_SIZE,
  readSince,
  reopened,
  type Thread,
  withFailure,
  withNewestPage,
  withOlderPage,
  withReadMark,
  withUnsent,
} from "./thread";

/** The link's archived conversations. */
export function useEarlierConversations(linkId: string | null) {
  const query = useLinkQuery(linkId, `conversations:${linkId}`, listConversations);
  return { query, earlier: query.data?.items.filter(({ archived }) => archived) ?? [] };
}

/** Reports the newest message as read while it can be seen, and only when its number rises. */
function useReadMark(linkId: string, conversationId: string, seq: number): void {
  const isFocused = useIsFocused();
  const isSeen = useIsAppActive() && isFocused;
  const reportedSeq = useRef(0);
  const report = useEffectEvent(useWrite().queue);
  useEffect(() => {
    const before = reportedSeq.current;
    if (!isSeen || seq <= before) return;
    reportedSeq.current = seq;
    report({
      send: () => markRead(conversationId, seq),
      onDone() {
        for (const prefix of [`conversations:${linkId}`, `er:${linkId}:home`, `emp:${linkId}:home`])
          invalidatePrefix(prefix);
      },
      onFailed() {
        if (reportedSeq.current === seq) reportedSeq.current = before;
      },
    });
  }, [linkId, conversationId, seq, isSeen]);
}

const NOTHING: Outgoing[] = [];
const PING_INTERVAL_MS = 45_000;

/** The messages of a conversation on the screen need no push. On any other screen, the push gives the banner. */
function usePresence(): void {
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused) return undefined;
    presencePing();
    const timer = setInterval(presencePing, PING_INTERVAL_MS);
    return () => clearInterval(timer);
  }, [isFocused]);
}

export const draftKey = (conversationId: string): string => `chat:${conversationId}`;
const unsentKey = (conversationId: string): string => `chat:${conversationId}:unsent`;

/** What was typed in the link's last open conversation and not sent, for when the chat has been switched off meanwhile. */
export function useUnsent(linkId: string): Outgoing[] {
  const [id] = useKept(`chatOf:${linkId}`, "");
  const [unsent] = useKept<Outgoing[]>(unsentKey(id), NOTHING);
  const [draft] = useKept(draftKey(id), "");
  return withUnsent({ ...EMPTY_THREAD, outbox: reopened(unsent) }, [draft]).outbox;
}

/** Reads a conversation and keeps it current. Unsent messages stay when the person leaves the screen. */
export function useThread(linkId: string, conversationId: string) {
  const [unsent, changeUnsent] = useKept<Outgoing[]>(unsentKey(conversationId), NOTHING);
  const [thread, setThread] = useState<Thread>(() => ({
    ...EMPTY_THREAD,
    outbox: reopened(unsent),
  }));
  const { outbox } = thread;
  const keepUnsent = useEffectEvent((entries: Outgoing[]) => changeUnsent(() => entries));
  useEffect(() => keepUnsent(outbox), [outbox]);
  const readPage = (before?: number) => getMessages(conversationId, { before, limit: PAGE_SIZE });
  const query = useQuery(`messages:${conversationId}`, () => readSince(thread.syncedSeq, readPage));
  const { data, refetch } = query;
  const isOpen = data?.conversation.archived === false;
  useEffect(() => {
    if (isOpen) keep(`chatOf:${linkId}`, conversationId, getEpoch());
  }, [isOpen, linkId, conversationId]);
  const [mergedPage, setMergedPage] = useState<NewestPage>();
  if (data && data !== mergedPage) {
    setMergedPage(data);
    setThread((before) => withNewestPage(before, data));
  }

  useEffect(
    () =>
      onRead(({ conversationId: id, seq = 0 }) => {
        if (id === conversationId) setThread((before) => withReadMark(before, seq));
      }),
    [conversationId],
  );
  // Without waiting for the live channel, which a network can block.
  useEffect(() => onAppStateChange(() => isAppActive() && void refetch()), [refetch]);
  useReadMark(linkId, conversationId, thread.syncedSeq ?? 0);
  usePresence();

  const [isLoadingOlder, run] = useBusy();
  function loadOlder(): void {
    const [oldest] = thread.messages;
    if (!oldest || !thread.hasOlder) return;
    run(async () => {
      const page = await readPage(oldest.seq).catch(() => null);
      if (page) setThread((before) => withOlderPage(before, page.items));
    });
  }

  return {
    thread,
    setThread,
    /** For a send that ends after the screen has gone. */
    forgetUnsent: (clientId: string): void =>
      changeUnsent((entries) => entries.filter((entry) => entry.clientId !== clientId)),
    /** The screen may have gone meanwhile here, too: a chat that is switched off leads away from it. */
    fail: (clientId: string, failure: Pick<Outgoing, "failed" | "failedAt">): void => {
      setThread((before) => withFailure(before, clientId, failure));
      changeUnsent((entries) =>
        entries.map((entry) => (entry.clientId === clientId ? { ...entry, ...failure } : entry)),
      );
    },
    query,
    loadOlder,
    isLoadingOlder,
  };
}

export type ThreadState = ReturnType<typeof useThread>;
