import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { POPUP, POPUP_ITEM } from "@quorvex/ui/styles.ts";
import { SearchInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { errorText } from "../../shared/api/failure.ts";
import { useGetCompaniesQuery } from "../companies/companyApi.ts";
import type { ChosenAccount } from "./announcementForm.ts";

const MIN_LETTERS = 2;
const MAX_MATCHES = 8;

interface Props {
  value: ChosenAccount | null;
  onChange: (account: ChosenAccount | null) => void;
  error?: string | false;
}

function Matches({ search, onPick }: { search: string; onPick: Props["onChange"] }) {
  const query = useGetCompaniesQuery({ search, limit: MAX_MATCHES, page: 1 });
  const accounts = (query.currentData?.items ?? []).flatMap(
    ({ agentId, companyName, registryType }) =>
      agentId ? [{ agentId, name: companyName ?? "", registryType }] : [],
  );
  let note = "";
  if (query.isFetching) note = "Searching…";
  else if (query.error) note = errorText(query.error, "Could not search the accounts.");
  else if (accounts.length === 0) note = "No account found.";

  if (note) return <output className="block px-2 py-1.5 text-sm text-muted">{note}</output>;
  return accounts.map(({ agentId, name, registryType }) => (
    <button
      key={agentId}
      type="button"
      className={cn(POPUP_ITEM, "w-full text-left hover:bg-hover focus-visible:bg-hover")}
      onClick={() => onPick({ agentId, name })}
    >
      {name} · {registryType}
    </button>
  ));
}

export function AccountPicker({ value, onChange, error }: Props) {
  const [search, setSearch] = useState("");
  // Each step replaces the control that had the focus, so the next one takes it.
  const [wasUsed, setUsed] = useState(false);
  const takeFocus = wasUsed ? focus : undefined;

  function change(account: ChosenAccount | null) {
    setSearch("");
    setUsed(true);
    onChange(account);
  }

  if (value) {
    return (
      <div className="flex min-h-9 flex-wrap items-center gap-2">
        <Badge tone="info" className="max-w-full">
          <span className="truncate">{value.name}</span>
        </Badge>
        <Button ref={takeFocus} size="sm" variant="ghost" onClick={() => change(null)}>
          Change
        </Button>
      </div>
    );
  }
  return (
    <div className="relative">
      <SearchInput
        ref={takeFocus}
        label="Account"
        placeholder="Search an account by name (2+ letters)"
        className="w-full"
        value={search}
        onChange={setSearch}
        error={error}
      />
      {search.trim().length >= MIN_LETTERS && (
        <div className={cn(POPUP, "absolute inset-x-0 top-10 z-10 max-h-40 overflow-y-auto p-1")}>
          <Matches search={search.trim()} onPick={change} />
        </div>
      )}
    </div>
  );
}

function focus(control: HTMLElement | null): void {
  control?.focus();
}
