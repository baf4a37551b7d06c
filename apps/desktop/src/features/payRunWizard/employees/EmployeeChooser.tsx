import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { containsText } from "@quorvex/rules/text/search";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Toolbar } from "@quorvex/ui/Page";
import { SearchInput } from "@quorvex/ui/TextInput";
import { Users } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { PAGE_SIZE, pageOf, Pager } from "../parts/Pager.tsx";
import {
  type Candidate,
  isBulkSelectable,
  isSelectionFull,
  rowSelectable,
} from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import type { StepProps } from "../parts/stepProps.ts";
import { texts } from "../texts.ts";
import { EmployeeCards, EmployeesTable } from "./EmployeeLists.tsx";

const CARD_PAGE_SIZES = [10, 25, 50, 100];

interface Filter {
  search: string;
  freq: string;
  withNotes: boolean;
}

function matches({ name, facts, flags }: Candidate, { search, freq, withNotes }: Filter): boolean {
  return (
    containsText(name, search) &&
    (!freq || facts.payrollType === freq) &&
    (!withNotes || flags.hasOpenPayrollThisPeriod || palOnly(facts))
  );
}

/** A preselected employee who can't be paid is searched for, so that their notes are in view. */
function initialFilter({ candidates, preselectedEmployeeId }: PayrollRun): Filter {
  const blocked = candidates.find(
    (candidate) => candidate.id === preselectedEmployeeId && !rowSelectable(candidate),
  );
  return { search: blocked?.name ?? "", freq: "", withNotes: false };
}

/** The filters and the paged list of step 1: a table on the page, cards in the window. */
export function EmployeeChooser({ run, variant, toolbar }: StepProps & { toolbar: ReactNode }) {
  const t = useT(texts);
  const [filter, setFilter] = useState(() => initialFilter(run));
  const [wantedPage, setPage] = useState(1);
  const [size, setSize] = useState(PAGE_SIZE);
  const listed = run.candidates.filter((candidate) => matches(candidate, filter));
  const { page, items } = pageOf(listed, wantedPage, size);
  const frequencies = [
    ...new Set(run.candidates.flatMap(({ facts }) => normaliseFreq(facts.payrollType) ?? [])),
  ];
  const List = variant === "page" ? EmployeesTable : EmployeeCards;

  function changeFilter(change: Partial<Filter>) {
    setFilter({ ...filter, ...change });
    setPage(1);
  }

  return (
    <Card flush>
      <Toolbar className="gap-x-3 border-b px-5 py-3">
        <SearchInput
          size="sm"
          className="w-52"
          label={t("createPayrollModal.employeeSearch.placeholder")}
          value={filter.search}
          onChange={(search) => changeFilter({ search })}
        />
        <CustomSelect
          size="sm"
          hideLabel
          className="w-40"
          label={t("createPayrollPage.table.frequency")}
          value={filter.freq}
          onChange={(freq) => changeFilter({ freq })}
          options={[
            { value: "", label: t("createPayrollPage.filter.allFrequencies") },
            ...frequencies.map((value) => ({ value, label: t(`frequency.${value}`) })),
          ]}
        />
        <Checkbox
          label={t("createPayrollPage.filter.withNotes")}
          checked={filter.withNotes}
          onChange={(withNotes) => changeFilter({ withNotes })}
        />
        <span className="ml-auto flex gap-2">
          {toolbar}
          <Button
            size="sm"
            disabled={!listed.some(isBulkSelectable)}
            onClick={() => run.toggleAll(listed)}
          >
            {t(
              `createPayrollModal.employeeSearch.${isSelectionFull(run.candidates, listed, run.ticks) ? "deselectAll" : "selectAll"}`,
            )}
          </Button>
        </span>
      </Toolbar>
      {items.length > 0 ? (
        <List run={run} candidates={items} />
      ) : (
        <EmptyState compact icon={Users} title={t("createPayrollPage.table.none")} />
      )}
      <Pager total={listed.length} page={page} size={size} onPage={setPage}>
        {variant === "modal" && listed.length > Math.min(...CARD_PAGE_SIZES) && (
          <CustomSelect
            size="sm"
            hideLabel
            label={t("createPayrollModal.employeeSelection.pageSize")}
            value={String(size)}
            options={CARD_PAGE_SIZES.map((n) => ({
              value: String(n),
              label: t("createPayrollModal.employeeSelection.perPage", { n }),
            }))}
            onChange={(value) => {
              setSize(Number(value));
              setPage(1);
            }}
          />
        )}
      </Pager>
    </Card>
  );
}
