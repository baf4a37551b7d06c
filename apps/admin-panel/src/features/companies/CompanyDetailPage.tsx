/*
 * Shows one account: its header with the two actions, its counts, its facts, its companies and,
 * for an agent, its managers. The id comes from the route and drives a single query, whose answer
 * may lack the sign-in account, so the name, type and status each fall back to the company record.
 * Those resolved values then feed the badges, the buttons and the facts alike. Changes go through
 * useAccountActions, as they do in the list.
 */
import type { AccountDetail } from "@quorvex/contracts/api/admin/companies";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { StatGrid, StatTile } from "@quorvex/ui/StatTile";
import { Ban, CircleCheck, KeyRound } from "lucide-react";
import { useParams } from "react-router";
import { useBackToList } from "../../shared/address.ts";
import { LoadFailure } from "../../shared/components/LoadFailure.tsx";
import { RecordState } from "../../shared/components/RecordState.tsx";
import { formatDate, inWords } from "../../shared/formats.ts";
import { ClientCompanies, Managers } from "./AccountTables.tsx";
import { useGetCompanyQuery } from "./companyApi.ts";
import { TypeBadge } from "./TypeBadge.tsx";
import { useAccountActions } from "./useAccountActions.tsx";

/**
 * Takes the status as an argument because the caller has already settled whether it comes from the
 * account or the company. The email prefers the account's value, while the city prefers the
 * company's.
 */
function factsOf({ account, company }: AccountDetail, status: string) {
  return [
    { label: "Account", value: account?.name },
    { label: "Email", value: account?.email ?? company.email },
    { label: "Status", value: inWords(status) },
    { label: "Self company", value: company.companyName },
    { label: "Company No", value: company.companyNo },
    { label: "Legal type", value: company.companyType && inWords(company.companyType) },
    { label: "City", value: company.city ?? account?.city },
    { label: "Created", value: formatDate(company.createdAt) },
  ];
}

/**
 * Waits for the first answer, then renders from it. Both action buttons receive the same id, name
 * and status that the page displays, so the confirmation names the account as the admin sees it.
 */
function Account({ id }: { id: string }) {
  const query = useGetCompanyQuery(id, { refetchOnMountOrArgChange: true });
  const actions = useAccountActions();
  const back = { label: "Back", onClick: useBackToList("/companies") };
  const detail = query.data;
  // This return has to stay below the hooks, since React needs the same hooks called on every
  // render. It covers only the time without data: once an answer is held, a failed refetch keeps
  // the page up and LoadFailure gets the query.
  if (!detail) return <RecordState title="Account" query={query} back={back} />;

  const { account, company, stats } = detail;
  // For an account without a name but with a company "Hill Ltd", the title is "Hill Ltd", and the
  // description is then left out because it would repeat the title.
  const name = account?.name ?? company.companyName ?? "Account";
  const type = account?.type ?? company.registryType;
  const status = account?.status ?? company.status;
  // isAgent changes the first tile's label and decides whether managers are listed; isOff flips
  // the second button between enabling and disabling.
  const [isAgent, isOff] = [type === "agent", status === "inactive"];

  return (
    <Page>
      <PageHeader
        title={name}
        description={company.companyName !== name && company.companyName}
        back={back}
        meta={
          <>
            <TypeBadge type={type} />
            {isOff && <Badge tone="danger">disabled</Badge>}
          </>
        }
        actions={
          <>
            <Button
              icon={KeyRound}
              disabled={actions.isResetting}
              onClick={() => actions.askToReset({ id, name, status })}
            >
              {actions.isResetting ? "Resetting…" : "Reset password"}
            </Button>
            <Button
              variant={isOff ? "primary" : "secondary"}
              icon={isOff ? CircleCheck : Ban}
              disabled={actions.isSwitching}
              onClick={() => actions.askToSwitch({ id, name, status })}
            >
              {isOff ? "Enable account" : "Disable account"}
            </Button>
          </>
        }
      />
      <LoadFailure query={query} />
      {actions.outcome}
      <StatGrid>
        <StatTile
          label={isAgent ? "Client companies" : "Companies"}
          value={stats.managedCompanies}
        />
        <StatTile label="Managers" value={stats.managers} />
        <StatTile label="Employees" value={stats.employees} />
        <StatTile label="Payrolls" value={stats.payrolls} />
      </StatGrid>
      <Card>
        <DescriptionList columns={4} items={factsOf(detail, status)} />
      </Card>
      <ClientCompanies rows={detail.companies} isAgent={isAgent} />
      {isAgent && <Managers rows={detail.managers} />}
    </Page>
  );
}

/** The key keeps one account's temporary password and searches off the next account's page. */
export default function CompanyDetailPage() {
  // The type of useParams allows a missing id, so an empty string keeps id a string.
  const { id = "" } = useParams();
  return <Account key={id} id={id} />;
}
