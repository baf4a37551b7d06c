import { Page, PageHeader } from "@quorvex/ui/Page";
import { StatTile } from "@quorvex/ui/StatTile";
import { CalendarCheck, CalendarRange, Layers } from "lucide-react";
import { NONE } from "../../shared/formats.ts";
import { useGetTaxYearsQuery } from "../taxConfig/taxConfigApi.ts";

/** Until a figure's first answer, and after a failed request. */
const WAITING = "…";

function TaxYearTiles() {
  const { data: configs } = useGetTaxYearsQuery();
  const active = configs?.filter(({ status }) => status === "active");
  const latest = active ? (active[0]?.taxYear ?? NONE) : WAITING;
  return (
    <>
      <StatTile label="Total configs" icon={Layers} value={configs?.length ?? WAITING} />
      <StatTile label="Active years" icon={CalendarRange} value={active?.length ?? WAITING} />
      <StatTile label="Latest active" icon={CalendarCheck} value={latest} />
    </>
  );
}

export default function DashboardPage() {
  return (
    <Page>
      <PageHeader title="Dashboard" />
      <div className="grid gap-4 @md:grid-cols-2 @2xl:grid-cols-3">
        <TaxYearTiles />
      </div>
      <p className="text-sm text-muted">
        Manage tax-year configuration under <strong>Tax Year Config</strong>. The main Quorvex app
        reads the <strong>active</strong> config for each year.
      </p>
    </Page>
  );
}
