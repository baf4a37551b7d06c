/*
 * Lists the requests of the active link under an open and a closed tab, and leads to a single
 * request or a new one. The tab drives the query, and the rows it returns are filtered by status
 * again before they are shown. Rights decide whether the ways to a new request appear, and the
 * role helps decide whether there is a back arrow. A link that ended long ago adds a notice above
 * the rows.
 */
import type { ClientRequestRow } from "@quorvex/contracts/serviceRequest";
import { ukToday } from "@quorvex/rules/calendar/days";
import { router } from "expo-router";
import { useState } from "react";
import { Button } from "../../components/Button";
import { Footnote } from "../../components/Footnote";
import { IconButton } from "../../components/IconButton";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { NoRows } from "../../components/NoRows";
import { Note } from "../../components/Note";
import { Screen } from "../../components/Screen";
import { Segment } from "../../components/Segment";
import { ShellHeader } from "../../components/ShellHeader";
import { useActiveLink } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { hasRequestsClosed } from "../../lib/activeLink";
import { goBack, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { type RequestTab, useRequestList } from "./requestData";
import { aboutOf, isClosed, kindLook, rowTone, titleOf, waitingFirst } from "./requestLook";
import { StatusBadge } from "./StatusBadge";

/**
 * Shared by the header's plus button and the button in the empty state, so both lead to the same
 * place.
 */
const openNewRequest = (): void => router.push(`${PATHS.requests}/new`);

/**
 * `ref` is renamed to `reference` on reading, to keep it apart from React's own use of that word.
 */
function RequestRow({ request }: { request: ClientRequestRow }) {
  const t = useT();
  const { id, kind, status, ref: reference } = request;
  return (
    <ListItem
      testID={`requests.row.${id}`}
      leadingIcon={kindLook(kind).icon}
      tone={rowTone(status)}
      title={titleOf(request, t)}
      subtitle={aboutOf(request)}
      detail={<Footnote>{reference}</Footnote>}
      right={<StatusBadge status={status} />}
      onPress={() => router.push(`${PATHS.requests}/${id}`)}
    />
  );
}

export function RequestsScreen() {
  const t = useT();
  const active = useActiveLink();
  const { link, linkId, company, canRequests, mayOpenRequest: mayOpen, isEmployer } = active;
  // An absent parameter reads as an empty string, so any value at all counts as pushed.
  const isPushed = useParam("pushed") !== "";
  const [tab, setTab] = useState<RequestTab>("open");
  const query = useRequestList(linkId, tab);
  // The query keeps the other tab's rows until this tab's have arrived.
  const ofTab = query.data?.items.filter(({ status }) => isClosed(status) === (tab === "closed"));
  // On the closed tab only rows with a closed status pass the filter, on the open tab only the
  // others, so rows left from the other tab never flash up. An error clears the list even if older
  // rows are held, and the sorting comes last, on the filtered rows.
  const rows = query.error ? [] : waitingFirst(ofTab ?? []);
  // Compares against today's date in the UK, not the date on the phone.
  const isLongGone = hasRequestsClosed(link, ukToday());
  // Employers have no Requests tab. Without the arrow, a notification would lead to a dead end.
  const hasBack = isPushed || isEmployer;

  // The plus button depends on `mayOpenRequest`, not on `canRequests`: the first governs opening a
  // new request, the second only the wording of the empty state.
  const header = (
    <ShellHeader
      flat
      title={t("requests.title")}
      companyName={company?.name}
      onBack={hasBack ? () => goBack() : undefined}
      rightAction={
        mayOpen && <IconButton icon="plus" label={t("requests.new")} onPress={openNewRequest} />
      }
    >
      <Segment
        testIDPrefix="requests.tab"
        options={(["open", "closed"] as const).map((key) => ({ key, label: t(`requests.${key}`) }))}
        value={tab}
        onChange={setTab}
      />
    </ShellHeader>
  );
  // Rows are also empty while the first load runs and after an error, so the query is passed along
  // with the wording for a tab that is really empty.
  const empty = (
    <NoRows
      query={query}
      icon="inbox"
      title={t(tab === "open" ? "requests.emptyOpen" : "requests.emptyClosed")}
      text={t(canRequests ? "requests.emptyBody" : "requests.emptyViewer")}
    >
      {mayOpen && (
        <Button
          testID="requests.empty.new"
          icon="plus"
          label={t("requests.new")}
          onPress={openNewRequest}
        />
      )}
    </NoRows>
  );
  // The gate is rendered only for the closing notice or an empty list. With rows and a current
  // link it is left out, and the list stands alone. The two can also appear together, the notice
  // first.
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={header}
        query={query}
        list={{
          items: rows,
          // The id keeps a row's identity when the sorting moves it.
          keyOf: ({ id }) => id,
          renderItem: (row) => <RequestRow request={row} />,
        }}
      >
        {(isLongGone || rows.length === 0) && (
          <LinkGate state={active}>
            {isLongGone && (
              <Note
                tone="muted"
                icon="lock"
                title={t("requests.formerTitle")}
                text={t("requests.formerBody")}
              />
            )}
            {rows.length === 0 && empty}
          </LinkGate>
        )}
      </ListSurface>
    </Screen>
  );
}
