/*
 * Shows six figures on the dashboard, three of which link to the page behind them. Each query's
 * data goes through a function in figures.ts, which turns it into a tile's value and hint, or a
 * waiting mark while there is no answer yet. The page therefore draws all its tiles at once and
 * never waits for a slow query.
 */
import { Page, PageHeader } from "@quorvex/ui/Page";
import { StatTile } from "@quorvex/ui/StatTile";
import {
  Activity,
  ArrowLeftRight,
  CalendarCheck,
  CalendarRange,
  Layers,
  LifeBuoy,
} from "lucide-react";
import { Link } from "react-router";
import { SUMMARY_POLLING } from "../../shared/api/baseApi.ts";
import { useGetLiveSummaryQuery } from "../live/liveApi.ts";
import { useGetSupportSummaryQuery } from "../support/supportApi.ts";
import { useGetTaxYearsQuery } from "../taxConfig/taxConfigApi.ts";
import { useGetTransferStatsQuery } from "../transfers/transfersApi.ts";
import { onlineFigure, taxYearFigures, ticketFigure, transferFigure } from "./figures.ts";

/**
 * The link wraps the tile, so the border colour is set on the link's child: hovering anywhere over
 * the link lights up the card's edge.
 */
const LINKED_CARD = "grid rounded-xl *:transition-colors hover:*:border-control";

export default function DashboardPage() {
  // The three summaries share one polling setting. A poll that fails leaves the last data in
  // place, so a tile keeps its figure.
  const { data: live } = useGetLiveSummaryQuery(undefined, SUMMARY_POLLING);
  const { data: tickets } = useGetSupportSummaryQuery(undefined, SUMMARY_POLLING);
  const { data: transfers } = useGetTransferStatsQuery(undefined, SUMMARY_POLLING);
  // Asked without the polling setting, unlike the summaries. One list supplies all three tax-year
  // tiles.
  const years = taxYearFigures(useGetTaxYearsQuery().data);

  return (
    <Page>
      <PageHeader title="Dashboard" />
      <div className="grid gap-4 @md:grid-cols-2 @2xl:grid-cols-3">
        <Link to="/live" className={LINKED_CARD}>
          <StatTile label="Online now" icon={Activity} {...onlineFigure(live)} />
        </Link>
        <Link to="/support" className={LINKED_CARD}>
          <StatTile label="Open tickets" icon={LifeBuoy} {...ticketFigure(tickets)} />
        </Link>
        <Link to="/transfers" className={LINKED_CARD}>
          <StatTile label="Transfers open" icon={ArrowLeftRight} {...transferFigure(transfers)} />
        </Link>
        <StatTile label="Total configs" icon={Layers} value={years.total} />
        <StatTile label="Active years" icon={CalendarRange} value={years.active} />
        <StatTile label="Latest active" icon={CalendarCheck} value={years.latest} />
      </div>
      <p className="text-sm text-muted">
        Manage tax-year configuration under <strong>Tax Year Config</strong>. The main Quorvex app
        reads the <strong>active</strong> config for each year.
      </p>
    </Page>
  );
}
