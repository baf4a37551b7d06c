/*
 * The team page: a member list and, for those who may chat, a chat tab. MyTeam keeps the open tab
 * in the URL and the open dialog in one state value, so at most one dialog shows at a time.
 * Members loads the list into the store, filters and pages it locally, and hands a card's action
 * up through onOpen. The dialogs call close, which clears that state and unmounts them, so each
 * opening starts fresh.
 */
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Pagination } from "@quorvex/ui/Pagination";
import { Tabs } from "@quorvex/ui/Tabs";
import { SearchInput } from "@quorvex/ui/TextInput";
import { Plus, Users } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { usePersistedState } from "../../shared/hooks/usePersistedState.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useWaitingChats } from "../../shared/notices/waitingChats.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { fetchTeams, selectTeams } from "../../shared/state/slices/teams.ts";
import { TeamMemberTimeline } from "../activity/TeamMemberTimeline.tsx";
import { useChat } from "../chat/chatStore.ts";
import { FullChat } from "../chat/TeamChat.tsx";
import { ChangePasswordModal } from "./ChangePasswordModal.tsx";
import { CreateTeamModal } from "./CreateTeamModal.tsx";
import { type MemberAction, MemberCard } from "./MemberCard.tsx";
import { RemoveTeamModal } from "./RemoveTeamModal.tsx";
import { matchesSearch, type Member, memberName } from "./team.ts";
import { TeamMoveCompanies } from "./TeamMoveCompanies.tsx";
import { texts } from "./texts.ts";

/**
 * Values are strings because the select works with strings; the chosen one is turned back into a
 * number before it is stored.
 */
const PAGE_SIZES = ["12", "24", "48"].map((value) => ({ value, label: value }));

/**
 * Actions on a card carry their member, the two page-level ones do not. The optional undefined
 * member lets opened.member be read for "move" and "assign" alike: "assign" passes no source,
 * which makes TeamMoveCompanies offer the companies nobody holds.
 */
type Opened =
  | { action: MemberAction; member: Member }
  | { action: "create" | "assign"; member?: undefined };

export default function MyTeam() {
  const t = useT(texts);
  const { canChat, totalUnread } = useChat();
  const waitingClients = useWaitingChats().length;
  const [query, setQuery] = useSearchParams();
  // The assign button appears only once the store holds members.
  const hasMembers = useAppSelector(selectTeams).length > 0;
  const [opened, setOpened] = useState<Opened>();
  // Must keep the same identity between renders. SuccessView has onClose among its effect's
  // dependencies, so a new function on each render of this page would restart the current second
  // of its countdown.
  const close = useCallback(() => setOpened(undefined), []);
  // The address alone does not open the chat: with ?tab=chat but without canChat the members tab
  // is shown.
  const tab = canChat && query.get("tab") === "chat" ? "chat" : "members";

  // Changing the tab replaces the history entry, so the back button leaves the page instead of
  // stepping through tabs. The members tab clears the query rather than naming itself. The chat
  // count adds unread messages and waiting clients, so 3 and 2 show as 5.
  return (
    <Page fill={tab === "chat"}>
      <PageHeader
        title={t("myTeam.title")}
        description={t("myTeam.description")}
        actions={
          <>
            {hasMembers && (
              <Button onClick={() => setOpened({ action: "assign" })}>{t("myTeam.assign")}</Button>
            )}
            <Button variant="primary" icon={Plus} onClick={() => setOpened({ action: "create" })}>
              {t("myTeam.add")}
            </Button>
          </>
        }
      />
      <Tabs<"members" | "chat">
        label={t("myTeam.title")}
        className="min-h-0 flex-1"
        value={tab}
        onChange={(next) => setQuery(next === "chat" ? { tab: next } : {}, { replace: true })}
        tabs={[
          { value: "members", label: t("myTeam.members") },
          canChat && {
            value: "chat",
            label: t("myTeam.chat"),
            count: totalUnread + waitingClients,
          },
        ]}
      >
        {tab === "chat" ? <FullChat /> : <Members onOpen={setOpened} />}
      </Tabs>
      {opened?.action === "create" && <CreateTeamModal onClose={close} />}
      {(opened?.action === "move" || opened?.action === "assign") && (
        <TeamMoveCompanies source={opened.member} onClose={close} />
      )}
      {opened?.action === "password" && (
        <ChangePasswordModal member={opened.member} onClose={close} />
      )}
      {opened?.action === "remove" && <RemoveTeamModal member={opened.member} onClose={close} />}
      {opened?.action === "timeline" && (
        <TeamMemberTimeline
          teamId={opened.member._id}
          name={memberName(opened.member)}
          onClose={close}
        />
      )}
    </Page>
  );
}

/**
 * Mounted only while the members tab is open. Going to the chat and back therefore clears the
 * search and the page and fetches the list again, while the page size is kept by
 * usePersistedState.
 */
function Members({ onOpen }: { onOpen: (opened: Opened) => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { items, loading, error } = useAppSelector((state) => state.teams);
  const navigate = useNavigate();
  const [search, setSearch] = useState("");
  const [pageSize, setPageSize] = usePersistedState("myTeam.pageSize", 12);
  const [wantedPage, setPage] = useState(1);
  // void makes the callback return undefined, which lets the same function serve as an effect:
  // React accepts only a cleanup function or nothing from one, not a promise.
  const load = useCallback(() => void dispatch(fetchTeams()), [dispatch]);
  useEffect(load, [load]);
  const found = items.filter((member) => matchesSearch(member, search));
  // Holds the page within range when the list shrinks, for example after a removal. With 30
  // matches and a size of 12 there are 3 pages, so a wanted page 5 becomes 3. The inner max keeps
  // page 1 when nothing matches.
  const page = Math.min(wantedPage, Math.max(1, Math.ceil(found.length / pageSize)));

  // The error is passed on only while there are no items, so a failed refresh leaves the loaded
  // cards in place. Page 2 at size 12 slices indexes 12 to 23. alwaysShow depends on the smallest
  // size, not the chosen one: it is on from 13 matches.
  return (
    <DataView
      data={items}
      loading={loading.list}
      error={items.length === 0 && serverErrorText(error, t)}
      onRetry={load}
      empty={
        <Card>
          <EmptyState
            icon={Users}
            title={t("myTeam.empty")}
            description={t("createTeamModal.noneText")}
            action={
              <Button onClick={() => void navigate("/companies")}>
                {t("myTeam.goToCompanies")}
              </Button>
            }
          />
        </Card>
      }
    >
      {() => (
        <>
          <SearchInput
            label={t("myTeam.search")}
            value={search}
            onChange={(text) => {
              setSearch(text);
              // A new search starts at its first matches; the clamp alone would leave the user on
              // a later page whenever that page still exists.
              setPage(1);
            }}
          />
          {found.length === 0 && <EmptyState compact icon={Users} title={t("myTeam.noMatch")} />}
          <div className="grid gap-5 @2xl:grid-cols-2 @5xl:grid-cols-3">
            {found.slice((page - 1) * pageSize, page * pageSize).map((member) => (
              <MemberCard
                key={member._id}
                member={member}
                onAction={(action) => onOpen({ action, member })}
              />
            ))}
          </div>
          <Pagination
            numbered
            alwaysShow={found.length > 12}
            currentPage={page}
            pageSize={pageSize}
            totalItems={found.length}
            onPageChange={setPage}
          >
            <CustomSelect
              label={t("myTeam.pageSize")}
              hideLabel
              size="sm"
              value={String(pageSize)}
              options={PAGE_SIZES}
              onChange={(size) => {
                setPageSize(Number(size));
                // The same page number covers other members at another size, so paging starts
                // over.
                setPage(1);
              }}
            />
          </Pagination>
        </>
      )}
    </DataView>
  );
}
