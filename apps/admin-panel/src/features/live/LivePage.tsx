/*
 * Polls the live summary, turns it into four counter tiles and hands the same counts, with the
 * time they were fetched, to the history card. The accounts and system cards get no props and do
 * not depend on that answer, so they still render when the summary fails.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { StatGrid, StatTile } from "@quorvex/ui/StatTile";
import { LoadFailure } from "../../shared/components/LoadFailure.tsx";
import { NONE } from "../../shared/formats.ts";
import { HistoryCard } from "./HistoryCard.tsx";
import { POLL, useGetLiveSummaryQuery } from "./liveApi.ts";
import { SystemCards } from "./SystemCards.tsx";
import { TenantsCard } from "./TenantsCard.tsx";
import { outageOf } from "./wording.ts";

const COUNTERS = [
  { key: "agents", label: "Agents", hint: "Owners of bureaus" },
  { key: "employers", label: "Employers", hint: "Owners of employer accounts" },
  { key: "managers", label: "Managers", hint: "Team members" },
  { key: "sockets", label: "Connections", hint: "Counted once a minute" },
] as const;

export default function LivePage() {
  const summary = useGetLiveSummaryQuery(undefined, POLL);
  // RTK Query keeps the last good data after a failed poll; dropping it here stops old counts from
  // standing beside the failure message.
  const answer = summary.error ? undefined : summary.data;
  const outage = answer && outageOf(answer);
  // During an outage the answer's counts are 0, which must not look like "nobody is online".
  const live = outage ? undefined : answer;
  // `NONE` says the figures cannot be had, the ellipsis that the first answer is still on its way.
  // A real 0 shows as 0, since the tiles fall back with `??`.
  const unknown = summary.error || outage ? NONE : "…";

  return (
    <Page>
      <PageHeader title="Live" description="Who is connected now. Refreshes every 10 seconds." />
      <LoadFailure query={summary} />
      {outage && (
        <Banner tone="warning" title={outage.title}>
          {outage.text}
        </Banner>
      )}
      <StatGrid>
        {COUNTERS.map(({ key, label, hint }) => (
          <StatTile key={key} label={label} hint={hint} value={live?.[key] ?? unknown} />
        ))}
      </StatGrid>
      <HistoryCard live={live} readAtMs={summary.fulfilledTimeStamp} />
      <TenantsCard />
      <SystemCards />
    </Page>
  );
}
