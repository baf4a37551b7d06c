import type { RequestListQuery } from "@quorvex/contracts/api/requests";
import { LINK_KINDS } from "@quorvex/contracts/phoneAccess";
import { REQUEST_KINDS, REQUEST_STATUSES } from "@quorvex/contracts/serviceRequest";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Toolbar } from "@quorvex/ui/Page";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import type { Directory } from "./useDirectory.ts";

const ANY = "any";

type Props = {
  filters: RequestListQuery;
  companies: Directory["companies"];
  onChange: (filters: RequestListQuery) => void;
};

export function RequestFilters({ filters, companies, onChange }: Props) {
  const t = useT(texts);
  const select = (
    name: keyof RequestListQuery,
    label: string,
    anyLabel: string,
    options: { value: string; label: string }[],
  ) => (
    <CustomSelect
      label={label}
      hideLabel
      className="min-w-36 flex-1"
      options={[{ value: ANY, label: anyLabel }, ...options]}
      value={filters[name] ?? ANY}
      onChange={(value) => onChange({ ...filters, [name]: value === ANY ? undefined : value })}
    />
  );
  const statuses = [
    { value: "open", label: t("requests.filters.open") },
    { value: "closed", label: t("requests.filters.closed") },
    ...REQUEST_STATUSES.filter((status) => status !== "open").map((value) => ({
      value,
      label: t(`requests.status.${value}`),
    })),
  ];
  return (
    <Toolbar>
      {select("status", t("requests.filters.status"), t("common.all"), statuses)}
      {select(
        "companyId",
        t("requests.filters.company"),
        t("requests.filters.anyCompany"),
        companies.map(({ _id, companyName = "" }) => ({ value: _id, label: companyName })),
      )}
      {select(
        "kind",
        t("requests.filters.kind"),
        t("requests.filters.anyKind"),
        REQUEST_KINDS.map((value) => ({ value, label: t(`requests.kind.${value}`) })),
      )}
      {select(
        "source",
        t("requests.filters.source"),
        t("requests.filters.anySource"),
        LINK_KINDS.map((value) => ({ value, label: t(`requests.source.${value}`) })),
      )}
      {select(
        "assigned",
        t("requests.filters.assigned"),
        t("requests.assigned.any"),
        (["me", "none"] as const).map((value) => ({
          value,
          label: t(`requests.assigned.${value}`),
        })),
      )}
    </Toolbar>
  );
}
