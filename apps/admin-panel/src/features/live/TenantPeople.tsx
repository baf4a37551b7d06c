/*
 * Lists the people of one account with their presence, polling for as long as the list is mounted.
 * `TenantsCard` mounts it for the open row and also borrows `StateDot` for the owner column.
 */
import type { PresenceState } from "@quorvex/contracts/live";
import { Badge, Dot } from "@quorvex/ui/Badge";
import { POLL, useGetLiveTenantQuery } from "./liveApi.ts";
import { presenceText, ROLE_TEXTS } from "./wording.ts";

const TONES = { online: "success", away: "warning", offline: "neutral" } as const;

export function StateDot({ state }: { state: PresenceState }) {
  return (
    <span title={state} className="inline-flex">
      <Dot tone={TONES[state]} />
    </span>
  );
}

export function TenantPeople({ tenantId }: { tenantId: string }) {
  const { data, error } = useGetLiveTenantQuery(tenantId, POLL);
  // Tested before the data, so a failed poll replaces a list loaded earlier instead of leaving
  // people shown as online.
  if (error) return <p className="text-danger">Could not load the people.</p>;
  if (!data) return <p className="text-muted">Loading…</p>;

  // `||` also lets an empty name give way to the email.
  return (
    <ul aria-label="People" className="flex flex-col gap-2 pl-7">
      {data.people.map((person) => (
        <li key={person.id} className="flex items-center gap-2">
          <StateDot state={person.state} />
          <span className="font-medium">{person.name || person.email}</span>
          <span className="text-muted">{ROLE_TEXTS[person.role]}</span>
          {person.status === "inactive" && <Badge>inactive</Badge>}
          <span className="ml-auto text-muted">{presenceText(person)}</span>
        </li>
      ))}
    </ul>
  );
}
