/*
 * Draws the filter controls for the ticket list and exports the hook through which other code
 * reaches the same filters. The values live in the page address and not in component state, so
 * coming back to the list brings them back. Each control reads and writes its own key. The account
 * filter has no control for choosing: it shows up as a removable button once agentId is in the
 * address, where the link on a ticket's customer card puts it.
 */
import { Button } from "@quorvex/ui/Button";
import { DateInput } from "@quorvex/ui/DateInput";
import { X } from "lucide-react";
import { useAddressFilters } from "../../shared/address.ts";
import { FilterSearch, FilterSelect } from "../../shared/components/FilterControls.tsx";
import { PRIORITY_BADGE, STATUS_OPTIONS } from "./labels.ts";
import { useGetSupportAssigneesQuery } from "./supportApi.ts";

/** `view` is "unread" or "waiting". `account` is the name to show for `agentId`. */
const KEYS = [
  "q",
  "status",
  "view",
  "priority",
  "assignee",
  "agentId",
  "account",
  "from",
  "to",
] as const;

/**
 * Derived from the badge table, so both use the same words: the entry high becomes the value
 * "high" with the label "High".
 */
const PRIORITIES = Object.entries(PRIORITY_BADGE).map(([value, { label }]) => ({ value, label }));

export const useTicketFilters = () => useAddressFilters(KEYS);

export function TicketFilters() {
  const { filters, isFiltered, set, replace } = useTicketFilters();
  const { data: admins = [] } = useGetSupportAssigneesQuery(undefined, {
    refetchOnMountOrArgChange: true,
  });
  // "me" and "none" are words that share the value space with administrator ids.
  const assignees = [
    { value: "me", label: "Assigned to me" },
    { value: "none", label: "Unassigned" },
    ...admins.map(({ _id, name }) => ({ value: _id, label: name })),
  ];
  // Ties a control to one key: bind("status") gives the current status, or "" when none is set,
  // and a handler that changes that key and leaves the other filters alone.
  const bind = (key: (typeof KEYS)[number]) => ({
    value: filters[key] ?? "",
    onChange: (value: string) => set({ [key]: value }),
  });

  return (
    <div className="flex w-full flex-col gap-2">
      <div className="flex flex-wrap gap-2">
        <FilterSearch
          label="Subject, number, person or account"
          className="min-w-56 flex-1"
          {...bind("q")}
        />
        <FilterSelect
          label="Status"
          any="All statuses"
          className="w-52"
          options={STATUS_OPTIONS}
          {...bind("status")}
        />
        <FilterSelect
          label="Priority"
          any="All priorities"
          className="w-36"
          options={PRIORITIES}
          {...bind("priority")}
        />
        <FilterSelect
          label="Assignee"
          any="Any assignee"
          options={assignees}
          {...bind("assignee")}
        />
      </div>
      <div className="flex flex-wrap items-center gap-2 text-sm text-muted">
        Opened from
        <DateInput label="Opened from" hideLabel size="sm" className="w-36" {...bind("from")} />
        to
        <DateInput label="Opened until" hideLabel size="sm" className="w-36" {...bind("to")} />
        (UTC)
        {filters.agentId && (
          <Button size="sm" iconEnd={X} onClick={() => set({ agentId: "", account: "" })}>
            {`Only ${filters.account ?? "one account"}`}
          </Button>
        )}
        {isFiltered && (
          <Button size="sm" variant="ghost" className="ml-auto" onClick={() => replace({})}>
            Clear filters
          </Button>
        )}
      </div>
    </div>
  );
}
