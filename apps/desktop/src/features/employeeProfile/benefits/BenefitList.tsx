/*
 * Shows an employee's active benefits in a paged table and lets them be added, edited and deleted
 * while the employee is active. The page number drives the request, and the list is loaded again
 * after each successful change. `editing` and `deleting` hold what the two dialogs work on, and a
 * dialog is drawn only while its state is set. `earlier` runs through the table, the form and the
 * delete question, so that all three word past payments from the same data.
 */
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Menu, MenuItem } from "@quorvex/ui/Menu";
import { Pagination } from "@quorvex/ui/Pagination";
import { Table, type Column } from "@quorvex/ui/Table";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { benefitsAPI } from "../../../shared/api/services/benefits.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import type { ProfileEmployee } from "../profile.ts";
import { Gift, Pencil, Plus, Trash2 } from "lucide-react";
import type { Benefit } from "./benefitForm.ts";
import { BenefitsModal } from "./BenefitsModal.tsx";
import { type EarlierPayments, inPayrollText, staysTaxedText } from "./earlierPayments.ts";
import { PaymentNote } from "./PaymentNote.tsx";

/**
 * Used both as the limit of the request and as the page size of the pager. The two must agree, or
 * the pager would count pages that the server cuts differently.
 */
const PAGE_SIZE = 10;

/**
 * Both handlers get the whole record and not its id, because the dialogs they open show its name
 * and its payments.
 */
type BenefitActions = Record<"edit" | "remove", (benefit: Benefit) => void>;

function nameOf({ category }: Benefit, t: T): string {
  return t(`benefitNames.${category}`);
}

/**
 * With `false` for `actions` the last entry of the list is `false` too, so a reader who can't edit
 * gets no menu column. The caller passes `false` for an employee who isn't active.
 */
function benefitColumns(
  t: T,
  earlier: EarlierPayments,
  actions: BenefitActions | false,
): (Column<Benefit> | false)[] {
  return [
    {
      key: "name",
      header: t("benefits.fields.category"),
      cell: (row) => (
        <>
          <p>{nameOf(row, t)}</p>
          <p className="text-xs text-muted">{row.description}</p>
        </>
      ),
    },
    {
      key: "amount",
      header: t("benefits.fields.amount"),
      align: "right",
      cell: (row) => formatMoney(row.amount),
    },
    {
      key: "frequency",
      header: t("benefits.fields.paymentFrequency"),
      cell: (row) => t(`benefits.frequencies.${row.paymentFrequency}`),
    },
    {
      key: "from",
      header: t("benefits.fields.effectiveDate"),
      cell: (row) => formatDate(row.effectiveDate),
    },
    { key: "to", header: t("benefits.fields.endDate"), cell: (row) => formatDate(row.endDate) },
    {
      key: "payroll",
      header: t("benefits.inPayroll"),
      // The text needs the earlier payments as well as the row, which is why `earlier` is handed
      // down to the columns.
      cell: (row) => inPayrollText(row, earlier, t),
    },
    actions && {
      key: "actions",
      header: t("employeeProfile.actions"),
      hideHeader: true,
      align: "right",
      // The label includes the benefit's name, so that a screen reader can tell the menus of
      // different benefits apart.
      cell: (row) => (
        <Menu label={`${t("employeeProfile.actions")}: ${nameOf(row, t)}`}>
          <MenuItem icon={Pencil} onClick={() => actions.edit(row)}>
            {t("common.edit")}
          </MenuItem>
          <MenuItem danger icon={Trash2} onClick={() => actions.remove(row)}>
            {t("common.delete")}
          </MenuItem>
        </Menu>
      ),
    },
  ];
}

interface Props {
  employee: ProfileEmployee;
  earlier: EarlierPayments;
}

export function BenefitList({ employee, earlier }: Props) {
  const t = useT(texts);
  const [page, setPage] = useState(1);
  // Three cases share this state: undefined means no dialog, an empty object opens the form for a
  // new benefit, and an object with `benefit` opens that record. A bare `Benefit` couldn't tell
  // the first two apart.
  const [editing, setEditing] = useState<{ benefit?: Benefit }>();
  const [deleting, setDeleting] = useState<Benefit>();
  const canEdit = employee.status === "active";
  // Asks for one page of active benefits: on page 2 the request carries page 2 and limit 10. The
  // employee's id and the page are given to `useLoad` separately, the page as its `view`.
  const list = useLoad(
    async () =>
      (await benefitsAPI.getByEmployee(employee._id, { isActive: true, page, limit: PAGE_SIZE }))
        .data,
    [employee._id],
    { view: page },
  );

  const remove = useAction(
    async ({ _id }: Benefit) => {
      // The server comes first. If the call fails, none of the steps below run, so the question
      // stays open and the benefit can be tried again.
      await benefitsAPI.delete(_id);
      toast.success(t("benefits.messages.deleted"));
      setDeleting(undefined);
      // The deleted row may have been the only one on its page. With eleven benefits, deleting the
      // eleventh leaves page 2 without rows, so the list goes back to page 1.
      setPage(1);
      // Needed as well as `setPage`: when page 1 is already shown, setting it again changes
      // nothing and wouldn't fetch the shorter list.
      list.reload();
    },
    { fallback: t("slices.benefits.deleteFailed") },
  );

  const columns = benefitColumns(
    t,
    earlier,
    canEdit && { edit: (benefit) => setEditing({ benefit }), remove: setDeleting },
  );

  // The pager counts with the server's total and not with the rows at hand, which are at most one
  // page. Saving in the form reloads the list but leaves the page number alone, unlike deleting.
  return (
    <Card
      flush
      title={t("benefits.title")}
      actions={
        canEdit && (
          <Button size="sm" icon={Plus} onClick={() => setEditing({})}>
            {t("benefits.add")}
          </Button>
        )
      }
    >
      <DataView
        data={list.data}
        error={serverErrorText(list.error, t)}
        onRetry={list.reload}
        isEmpty={({ benefits }) => benefits.length === 0}
        empty={<EmptyState compact icon={Gift} title={t("benefits.empty")} />}
      >
        {({ benefits, pagination }) => (
          <>
            <Table
              label={t("benefits.title")}
              rows={benefits}
              rowKey={(row) => row._id}
              columns={columns}
            />
            <Pagination
              className="border-t px-5 py-2.5"
              currentPage={page}
              totalItems={pagination.totalRecords}
              pageSize={PAGE_SIZE}
              onPageChange={setPage}
            />
          </>
        )}
      </DataView>
      {editing && (
        <BenefitsModal
          employee={employee}
          benefit={editing.benefit}
          earlier={earlier}
          onSuccess={list.reload}
          onClose={() => setEditing(undefined)}
        />
      )}
      {deleting && (
        <ConfirmDialog
          danger
          title={t("benefits.deleteTitle", { name: nameOf(deleting, t) })}
          message={t("benefits.deleteText")}
          confirmLabel={t("common.delete")}
          onConfirm={() => remove.attempt(deleting)}
          onClose={() => setDeleting(undefined)}
        >
          <PaymentNote text={staysTaxedText(deleting, earlier, t)} />
        </ConfirmDialog>
      )}
    </Card>
  );
}
