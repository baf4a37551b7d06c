import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { focusUnreadable } from "@quorvex/ui/formState.ts";
import { TableFrame, Td, Th } from "@quorvex/ui/TableParts";
import { useCallback, useRef, useState } from "react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { DirectorEditModal } from "../../employeeForms/DirectorEditModal.tsx";
import { PAGE_SIZE, pageOf, Pager } from "../parts/Pager.tsx";
import { TotalLabel } from "../parts/TotalLabel.tsx";
import type { StepProps } from "../parts/stepProps.ts";
import { paymentOpened } from "../run/runState.ts";
import { texts } from "../texts.ts";
import { DetailsRow, FIGURE_CLASS, GRID_FIELDS, GRID_FIGURES } from "./DetailsRow.tsx";
import { RowPanel } from "./RowPanel.tsx";
import { RunOptions } from "./RunOptions.tsx";
import { useGridKeys } from "./useGridKeys.ts";

/** The window has no pager for an ordinary run, but a very long one is paged so that typing stays fast. */
const MODAL_PAGE_SIZE = 100;

function Head() {
  const t = useT(texts);
  return (
    <thead>
      <tr>
        <Th>{t("createPayrollPage.table.employee")}</Th>
        <Th align="right">{t("details.basic")}</Th>
        {GRID_FIELDS.map((field) => (
          <Th key={field} align="right">
            {t(`fields.${field}`)}
          </Th>
        ))}
        {GRID_FIGURES.map((column) => (
          <Th key={column} align="right" className={FIGURE_CLASS[column]}>
            {t(`createPayrollPage.table.${column}`)}
          </Th>
        ))}
        <Th>
          <span className="sr-only">{t("common.remove")}</span>
        </Th>
      </tr>
    </thead>
  );
}

export function StepDetails({ run, variant }: StepProps) {
  const t = useT(texts);
  const { worked, totals, activeId, dispatch } = run;
  const size = variant === "page" ? PAGE_SIZE : MODAL_PAGE_SIZE;
  const [wantedPage, setPage] = useState(1);
  const activePage = Math.floor(worked.findIndex(({ row }) => row.id === activeId) / size) + 1;
  if (activePage > 0 && activePage !== wantedPage) setPage(activePage);
  const { page, items } = pageOf(worked, wantedPage, size);
  const grid = useRef<HTMLDivElement>(null);
  const [directorId, setDirectorId] = useState<string>();

  const openRow = useCallback(
    (id: string | null) => {
      if (!focusUnreadable(grid.current?.querySelector("[data-row-panel]")))
        dispatch(paymentOpened, id);
    },
    [dispatch],
  );

  function openPage(to: number) {
    if (!focusUnreadable(grid.current))
      dispatch(paymentOpened, worked[(to - 1) * size]?.row.id ?? null);
  }

  useGridKeys(grid, {
    toggleRow: (id) => openRow(id === activeId ? null : id),
    turnPage(by) {
      if (page + by < 1 || (page + by - 1) * size >= worked.length) return false;
      dispatch(paymentOpened, null);
      setPage(page + by);
      return true;
    },
  });

  return (
    <>
      <Card flush>
        <div
          ref={grid}
          className="@container [&_td]:not-first:not-last:px-1.5 [&_th]:not-first:not-last:px-1.5"
        >
          <TableFrame label={t("createPayrollPage.steps.details")}>
            <Head />
            <tbody>
              {items.map((item) => (
                <DetailsRow
                  key={item.row.id}
                  worked={item}
                  paymentDate={run.paymentDate}
                  dispatch={dispatch}
                  onOpen={openRow}
                  onEditDirector={setDirectorId}
                >
                  {item.row.id === activeId ? <RowPanel run={run} worked={item} /> : null}
                </DetailsRow>
              ))}
            </tbody>
            <tfoot>
              <tr>
                <Td colSpan={GRID_FIELDS.length + 2}>
                  <TotalLabel refused={totals.refused} />
                </Td>
                {GRID_FIGURES.map((column) => (
                  <Td key={column} align="right" className={cn("bg-sunken", FIGURE_CLASS[column])}>
                    {formatMoney(totals[column])}
                  </Td>
                ))}
                <Td />
              </tr>
            </tfoot>
          </TableFrame>
        </div>
        <Pager total={worked.length} page={page} size={size} onPage={openPage} />
      </Card>
      <RunOptions run={run} mayAdd={() => !focusUnreadable(grid.current)} />
      {directorId && (
        <DirectorEditModal
          type="employee"
          id={directorId}
          onClose={() => {
            setDirectorId(undefined);
            void run.refresh();
          }}
        />
      )}
    </>
  );
}
