/*
 * Lists the conversations, followed by the contacts without one, and swaps both for message search
 * results once the search term is long enough. The rows come from the shared chat store, while
 * search results are loaded from the server for each term. Every row ends in onOpen: an existing
 * conversation passes its id, a contact first gets a conversation through the store, and a search
 * hit also passes the message number to open at.
 */
import { type ChatMessagePreview, SEARCH_TERM_LENGTH } from "@quorvex/contracts/chat";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Scroller } from "@quorvex/ui/Scroller";
import { SearchInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { Search } from "lucide-react";
import { type ReactNode, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { chatAPI } from "../../shared/api/services/office.ts";
import { dayLabel, formatTime } from "../../shared/formats/dates.ts";
import { sameDay } from "../../shared/formats/dayGroups.ts";
import { localDay } from "../../shared/formats/localTime.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useSettled } from "../../shared/hooks/useSettled.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { ChatAvatar } from "./ChatAvatar.tsx";
import { chat, useChat } from "./chatStore.ts";
import { ListRow } from "./Panes.tsx";
import { type T, texts } from "./texts.ts";
import { conversationName, personName } from "./wording.ts";

export interface Opened {
  id: string;
  /** The number of the message to open the conversation at. */
  around?: number;
}

type OnOpen = (opened: Opened) => void;

/**
 * Works on the local day of the instant, so a message sent close to midnight gets the date the
 * reader's clock showed.
 */
const shortDate = (instant: string, t: T) => dayLabel(localDay(instant), t.language) ?? "";

/**
 * Gives the time for today and a date for other days, or an empty string when there is no message.
 * "Today" is taken at render, so a row keeps its time past midnight until the next render.
 */
export function whenText(instant: string | null | undefined, t: T): string {
  if (!instant) return "";
  return sameDay(instant, new Date()) ? formatTime(instant) : shortDate(instant, t);
}

/**
 * The order matters: a deleted message is announced as such before its text is looked at. Empty
 * text falls through to the count of references, so text "" with 2 refs gives the links-only
 * wording for 2.
 */
function previewText(last: ChatMessagePreview | null, t: T): string {
  if (!last) return t("chat.noMessages");
  return last.deleted ? t("chat.deleted") : last.text || t("chat.linksOnly", { count: last.refs });
}

export function ConversationList({
  header,
  currentId,
  onOpen,
}: {
  header: ReactNode;
  currentId?: string;
  onOpen: OnOpen;
}) {
  const t = useT(texts);
  const state = useChat();
  const [search, setSearch] = useState("");
  // Trimmed first, so spaces alone don't count towards the minimum length. The view switches on
  // this value and not on the raw input, which may be ahead of it.
  const term = useSettled(search.trim());
  // Contacts whose id is no conversation's peerId. A person moves from here to the conversation
  // rows as soon as the store has a conversation with them, so nobody is listed twice.
  const notStarted = Object.values(state.contacts)
    .filter((person) => person !== undefined)
    .filter(({ id }) => !state.conversations.some(({ peerId }) => peerId === id));

  // The store yields an id only on success; without one the list stays as it is and a toast
  // reports the failure.
  async function openDirect(userId: string): Promise<void> {
    const id = await chat.openDirect(userId);
    if (id) onOpen({ id });
    else toast.error(t("common.failed"));
  }

  return (
    <>
      <div className="flex flex-col gap-2 p-3">
        {header}
        <SearchInput
          label={t("chat.search")}
          value={search}
          onChange={setSearch}
          maxLength={SEARCH_TERM_LENGTH.max}
          className="w-full"
        />
      </div>
      <Scroller className="min-h-0 flex-1 px-1.5 pb-2">
        {term.length >= SEARCH_TERM_LENGTH.min ? (
          <SearchResults term={term} onOpen={onOpen} />
        ) : (
          <div>
            {state.conversations.map((row) => {
              // The name is worked out from the row and the store's state, so it is computed here
              // once for both the avatar and the row.
              const name = conversationName(row, state, t);
              return (
                <ListRow
                  key={row.id}
                  avatar={<ChatAvatar id={row.peerId} name={name} />}
                  name={name}
                  detail={previewText(row.lastMessage, t)}
                  when={whenText(row.lastMessage?.createdAt, t)}
                  unread={row.unread}
                  isCurrent={row.id === currentId}
                  onClick={() => onOpen({ id: row.id })}
                />
              );
            })}
            {notStarted.map(({ id, name }) => (
              <ListRow
                key={id}
                avatar={<ChatAvatar id={id} name={name} />}
                name={name}
                detail={t("chat.start")}
                onClick={() => openDirect(id)}
              />
            ))}
          </div>
        )}
      </Scroller>
    </>
  );
}

/**
 * Mounted only while the term is long enough, so clearing the search drops the results along with
 * their state.
 */
function SearchResults({ term, onOpen }: { term: string; onOpen: OnOpen }) {
  const t = useT(texts);
  const state = useChat();
  // The term is the load's dependency, and the signal is passed on so that a request for an
  // outdated term can be cancelled.
  const { data, error, reload } = useLoad(
    async (signal) => (await chatAPI.search({ q: term }, { signal })).data.results,
    [term],
  );
  // A hit may belong to a conversation that the store doesn't hold; conversationName then receives
  // undefined and has to supply the wording.
  const placeOf = (conversationId: string) =>
    conversationName(
      state.conversations.find(({ id }) => id === conversationId),
      state,
      t,
    );
  return (
    <DataView
      data={data}
      error={serverErrorText(error, t)}
      onRetry={reload}
      empty={<EmptyState compact icon={Search} title={t("chat.noResults")} />}
    >
      {(results) =>
        results.map(({ id, conversationId, senderId, text, seq, createdAt }) => (
          <ListRow
            key={id}
            name={`${placeOf(conversationId)} · ${personName(senderId, state, t)}`}
            detail={text}
            lines={2}
            when={shortDate(createdAt, t)}
            onClick={() => onOpen({ id: conversationId, around: seq })}
          />
        ))
      }
    </DataView>
  );
}
