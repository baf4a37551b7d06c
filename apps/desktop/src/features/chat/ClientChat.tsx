/*
 * Lets the office choose a company, lists its chats and shows the opened one. The company and the
 * archive switch decide what is loaded, and the open chat is kept as an id and found again in the
 * loaded list. Waiting chats of other companies stand above that list as shortcuts. Live client
 * messages and changes in the open chat both reload the list, which keeps the rows and the open
 * chat's header current.
 */
import type { ClientConversationRow } from "@quorvex/contracts/chat";
import { Avatar } from "@quorvex/ui/Avatar";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { Combobox } from "@quorvex/ui/Combobox";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Scroller } from "@quorvex/ui/Scroller";
import { Smartphone } from "lucide-react";
import { type ReactNode, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { clientChatAPI } from "../../shared/api/services/office.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useWaitingChats } from "../../shared/notices/waitingChats.ts";
import { useLiveReload } from "../../shared/realtime/useLive.ts";
import { ClientConversation } from "./ClientConversation.tsx";
import { whenText } from "./ConversationList.tsx";
import { ListRow, PaneHeader, Panes } from "./Panes.tsx";
import { texts } from "./texts.ts";

/** The office's side of the phone app's chats, one company at a time. */
export function ClientChat({ header }: { header?: ReactNode }) {
  const t = useT(texts);
  const { companies, notice } = useAllCompanies();
  const signals = useWaitingChats();
  // Starts on the company of the last waiting signal, if there is one. This is read on mount only,
  // so a later signal does not move the user to another company.
  const [chosenId, setChosenId] = useState(signals.at(-1)?.companyId);
  const [archived, setArchived] = useState(false);
  const [openId, setOpenId] = useState<string>();
  // Worked out in each render, so the default appears as soon as the companies have loaded. With
  // no choice made, the first company without `owner` wins, then the first of all; the id is empty
  // while there are none.
  const companyId = chosenId ?? (companies.find(({ owner }) => !owner) ?? companies[0])?._id ?? "";
  // Without a company no request is sent and the list is empty. The archive flag is passed only
  // when it is on.
  const list = useLoad(
    async (signal) =>
      companyId
        ? (
            await clientChatAPI.conversations(
              { companyId, archived: archived || undefined },
              { signal },
            )
          ).data.conversations
        : [],
    [companyId, archived],
  );
  // An event with a messageId is a client's message, the same test ChatBridge uses; other chat
  // events leave this list alone.
  useLiveReload("chat:message", list.reload, (event) => "messageId" in event);
  const companyName = (id: string) => companies.find(({ _id }) => _id === id)?.companyName ?? "";
  // A chat without an employee goes by the company's name. An empty name, such as that of a
  // company not yet loaded, falls back to the label of the chat's kind.
  const nameOf = ({ employeeId, employeeName, kind }: ClientConversationRow) =>
    (employeeId ? employeeName : companyName(companyId)) || t(`chat.clients.${kind}`);
  const avatarOf = (row: ClientConversationRow) => (
    <Avatar name={nameOf(row)} square={!row.employeeId} />
  );
  // Undefined once the list lacks the opened chat, as after a change of company, so the
  // conversation closes without openId being reset.
  const current = list.data?.find(({ id }) => id === openId);

  // Clearing the company box is ignored, so a chosen company stays chosen. Signals of the current
  // company are left out of the shortcuts because its own list is shown below. The empty state is
  // withheld when there is a notice and no company, as nothing has been looked up then.
  const side = (
    <>
      <div className="flex flex-col gap-2 p-3">
        {header}
        <Combobox
          label={t("chat.ref.company")}
          hideLabel
          hint={notice}
          value={companyId}
          onChange={(id) => id && setChosenId(id)}
          options={companies.map(({ _id }) => ({ value: _id, label: companyName(_id) }))}
        />
        <Checkbox
          label={t("chat.clients.showArchived")}
          checked={archived}
          onChange={setArchived}
        />
      </div>
      <Scroller className="min-h-0 flex-1 px-1.5 pb-2">
        {signals
          .filter((signal) => signal.companyId !== companyId)
          .map((signal) => (
            <ListRow
              key={signal.conversationId}
              name={companyName(signal.companyId)}
              detail={t("chat.clients.notice")}
              unread={1}
              onClick={() => {
                // Both ids are set in one click: the chat belongs to another company, so it can
                // open only once that company's list has loaded and contains it.
                setChosenId(signal.companyId);
                setOpenId(signal.conversationId);
              }}
            />
          ))}
        <DataView
          data={list.data}
          error={serverErrorText(list.error, t)}
          onRetry={list.reload}
          empty={
            !(notice && companyId === "") && (
              <EmptyState
                compact
                icon={Smartphone}
                title={t("chat.clients.none")}
                description={t("chat.clients.noneText")}
              />
            )
          }
        >
          {(rows) =>
            rows.map((row) => (
              <ListRow
                key={row.id}
                avatar={avatarOf(row)}
                name={nameOf(row)}
                detail={t(`chat.clients.${row.kind}`)}
                when={whenText(row.lastMessageAt, t)}
                unread={row.unread}
                isCurrent={row === current}
                onClick={() => setOpenId(row.id)}
              />
            ))
          }
        </DataView>
      </Scroller>
    </>
  );

  // The key gives each chat its own ClientConversation, so state held for one is not carried over
  // to the next.
  return (
    <Panes list={side}>
      {current && (
        <>
          <PaneHeader
            avatar={avatarOf(current)}
            name={nameOf(current)}
            detail={`${t(`chat.clients.${current.kind}`)} · ${companyName(companyId)}`}
            onBack={() => setOpenId(undefined)}
          />
          <ClientConversation key={current.id} id={current.id} onChanged={list.reload} />
        </>
      )}
    </Panes>
  );
}
